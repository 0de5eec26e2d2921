#include "transcoder/market/level2/containers.h"

#include <algorithm>
#include <new>
#include <ranges>
#include <unordered_map>
#include <utility>

#include "common/volume.h"
#include "transcoder/market/day/realtime_files.h"
#include "transcoder/market/files/file_failures.h"

namespace transcoder {

using common::TickFileEntryOffset;

Level2Containers::Level2Containers(MarketHost& host, Level2Pushes& pushes, int market)
    : host_(host), pushes_(pushes), market_(market), path_(RealtimeFiles(host, market).ContractPath()) {
    Clear();
}

void Level2Containers::Clear() {
    auto set = std::make_shared<Level2Set>();
    set->report_ = std::make_shared<CTradeReport>(pushes_, market_);
    set_.Publish(std::move(set));
}

bool Level2Containers::TakeCodes(const QuoteList& quotes) {
    try {
        set_.Publish(Arrange(quotes));
    } catch (const std::bad_alloc&) {
        Clear();
        return false;
    }
    for (const auto& slot : set_->slots_) {
        slot->ticks.TakeTicksAgain();
        slot->snapshot.Reset();
    }
    return true;
}

std::shared_ptr<const Level2Set> Level2Containers::Arrange(const QuoteList& quotes) const {
    struct Known {
        int place;
        std::shared_ptr<Level2Slot> slot;
    };
    std::unordered_map<std::string_view, Known> before;
    for (const auto& slot : set_->absent_) before[slot->Code()] = {kNoPlace, slot};
    for (int place = 0; place < set_->Count(); ++place)
        before[set_->Slot(place)->Code()] = {place, set_->slots_[place]};

    auto set = std::make_shared<Level2Set>();
    set->slots_.resize(quotes.Count());
    // Where those that were there stand now.
    std::vector<int> places(set_->Count(), kNoPlace);
    // From the end, as a code that comes twice is found at its latest place.
    for (int place = quotes.Count() - 1; place >= 0; --place) {
        const std::string_view code = quotes[place].Code();
        if (const auto known = before.extract(code)) {
            if (known.mapped().place != kNoPlace) places[known.mapped().place] = place;
            set->slots_[place] = known.mapped().slot;
        } else {
            set->slots_[place] =
                std::make_shared<Level2Slot>(host_, PushTarget{pushes_, market_, std::string(code)});
        }
    }
    for (const auto& [code, known] : before)
        if (known.slot->ticks.Held().GetCount() > 0) set->absent_.push_back(known.slot);
    const bool hasMoved = !std::ranges::equal(places, std::views::iota(0, set_->Count()));
    set->report_ = hasMoved ? std::make_shared<CTradeReport>(*set_->report_, places) : set_->report_;
    return set;
}

bool Level2Containers::SaveTickFile() {
    // Another transcoder has written its own.
    if (host_.settings.ContractNum <= 0 || host_.state.standsBy[market_]) return true;
    const auto write = [&](platform::File& file) { return WriteTicks(file); };
    return CheckFile(market_, "写", path_, platform::ReplaceFile(path_, write));
}

Result Level2Containers::WriteTicks(platform::File& file) const {
    const auto count = static_cast<uint32_t>(set_->Count());
    Result result = file.SetLength(TickFileEntryOffset(count));
    if (!Failed(result)) result = file.WriteAt(0, common::RecordBytes(count));
    for (int i = 0; i < set_->Count() && !Failed(result); ++i)
        result = set_->slots_[i]->ticks.SaveToFile(file, i, set_->slots_[i]->countedVolume);
    return result;
}

bool Level2Containers::LoadTickFile(const std::function<int(std::string_view)>& findCodeIndex) {
    platform::File file;
    const Result opened = file.Open(path_, platform::Access::kRead);
    if (opened == platform::kNotFound) return true;
    return CheckFile(market_, "读", path_, Failed(opened) ? opened : ReadTicks(file, findCodeIndex));
}

Result Level2Containers::ReadTicks(const platform::File& file,
                                   const std::function<int(std::string_view)>& findCodeIndex) {
    uint32_t count = 0;
    Result result = file.ReadAt(0, common::MutableRecordBytes(count));
    if (result == platform::kIncomplete) return platform::DeleteFile(path_);

    for (uint32_t i = 0; i < count; ++i) {
        common::TickFileEntry entry;
        const Result read = file.ReadAt(TickFileEntryOffset(i), common::MutableRecordBytes(entry));
        if (Failed(read)) return read;
        Level2Slot* const slot = Slot(findCodeIndex(common::FieldText({entry.code, sizeof(entry.code)})));
        if (!slot) continue;
        const bool pointsAtEntries = entry.count > 0 && entry.offset < TickFileEntryOffset(count);
        const Result loaded =
            pointsAtEntries ? platform::SystemError(EBADMSG) : slot->ticks.LoadFromFile(file, entry);
        if (Failed(loaded)) result = loaded;
        const bool isKnown = !Failed(loaded) && (entry.count == 0 || entry.dayVolume != 0);
        slot->countedVolume = isKnown ? common::UnpackVolume(entry.dayVolume) : -1;
    }
    return result;
}

}  // namespace transcoder
