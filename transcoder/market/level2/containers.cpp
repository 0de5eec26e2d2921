#include "transcoder/market/level2/containers.h"

#include <algorithm>
#include <new>

#include "transcoder/market/day/realtime_files.h"
#include "transcoder/market/files/file_failures.h"

namespace transcoder {

using common::TickFileEntryOffset;

Level2Containers::Level2Containers(MarketHost& host, Level2Pushes& pushes, int market)
    : host_(host), pushes_(pushes), market_(market), path_(RealtimeFiles(host, market).ContractPath()) {
    auto set = std::make_shared<Level2Set>();
    set->report_ = std::make_shared<CTradeReport>(pushes, market);
    set_.Publish(std::move(set));
}

bool Level2Containers::Grow(int capacity) {
    try {
        auto set = std::make_shared<Level2Set>(*set_);
        for (int index = Capacity(); index < capacity; ++index)
            set->slots_.push_back(std::make_shared<Level2Slot>(host_, PushTarget{pushes_, market_, index}));
        set_.Publish(std::move(set));
    } catch (const std::bad_alloc&) {
        return false;
    }
    for (const auto& slot : set_->slots_) slot->ticks.TakeTicksAgain();
    return true;
}

void Level2Containers::ClearTicksAndReport() {
    for (const auto& slot : set_->slots_) slot->ticks.Clear();
    Report().Clear();
}

void Level2Containers::RealignTicks() {
    for (const auto& slot : set_->slots_) {
        slot->ticks.Clear();
        slot->ticks.SetCode(slot->snapshot.Code());
    }
}

void Level2Containers::ClearOrdersAndSnapshots() {
    for (const auto& slot : set_->slots_) {
        slot->orders.Clear();
        slot->queue.Clear();
        slot->snapshot.Reset();
    }
}

bool Level2Containers::SaveTickFile(int count) {
    if (host_.settings.ContractNum <= 0) return true;
    const auto write = [&](platform::File& file) {
        return WriteTicks(file, std::clamp(count, 0, Capacity()));
    };
    return CheckFile(market_, "写", path_, platform::ReplaceFile(path_, write));
}

Result Level2Containers::WriteTicks(platform::File& file, uint32_t count) {
    Result result = file.SetLength(TickFileEntryOffset(count));
    if (!Failed(result)) result = file.WriteAt(0, common::RecordBytes(count));
    for (int i = 0; i < static_cast<int>(count) && !Failed(result); ++i)
        result = Slot(i)->ticks.SaveToFile(file, i);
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
    }
    return result;
}

}  // namespace transcoder
