#include "PublicLibrary/EngineLib/UnitCode/watch_object.h"

#include <cstring>

#include "common/text.h"
#include "platform/clock.h"
#include "platform/paths.h"

namespace engine {

namespace {

constinit ObjectList<MWatchObject> watchList;

uint32_t Tick() { return static_cast<uint32_t>(platform::TickMillis()); }

}  // namespace

void MWatchObject::ShortText::Set(std::string_view text) {
    text = common::Cut(text, bytes_.size());
    for (size_t i = 0; i < bytes_.size(); ++i)
        bytes_[i].store(i < text.size() ? text[i] : '\0', std::memory_order_relaxed);
}

std::string MWatchObject::ShortText::Get() const {
    const std::string all(bytes_.begin(), bytes_.end());
    return std::string(common::FieldText(all));
}

MWatchObject::MWatchObject(const char* className)
    : className_(className), touchedTick_(Tick()), entry_(watchList, *this) {}

void MWatchObject::SetSourceLocation(const char* path, uint16_t line) {
    if (!path || std::strlen(path) < 3) return;
    sourceFile_.Set(platform::FileNamePart(path));
    sourceLine_ = line;
}

void MWatchObject::SetBusy() {
    Touch();
    isBusy_.store(true, std::memory_order_release);
}

void MWatchObject::Touch() { touchedTick_.store(Tick(), std::memory_order_release); }

uint32_t MWatchObject::GetAgeMillis() const {
    // Read before the clock: a touch in between must not look like one in the future.
    const uint32_t touched = touchedTick_;
    return Tick() - touched;
}

bool MWatchObject::Check(uint32_t limitMillis, std::vector<std::string>& lines) const {
    if (!isBusy_) return false;
    if (headGuard_ != kHeadGuard || tailGuard_ != kTailGuard)
        lines.push_back(common::Format("对象<%s>%s内存被破坏(0x%x 0x%x)]", className_, label_.Get().c_str(),
                                       headGuard_, tailGuard_));
    const uint32_t age = GetAgeMillis();
    if (age < limitMillis) return false;

    std::string line = common::Format("对象<%s:线%d>%s停止响应%d秒[附加数据%d]", className_, GetThreadId(),
                                      label_.Get().c_str(), age / 1000, GetExtraData());
    if (const std::string file = sourceFile_.Get(); !file.empty())
        line += common::Format("(%s-%u)", file.c_str(), GetSourceLine());
    lines.push_back(line);
    return true;
}

bool MWatchObject::CheckAll(uint32_t limitMillis, const LineCallback& print) {
    bool isAnyHung = false;
    std::vector<std::string> lines;
    watchList.ForEach([&](const MWatchObject& object) { isAnyHung |= object.Check(limitMillis, lines); });
    for (const std::string& line : lines) PrintLine(print, line);
    return isAnyHung;
}

}  // namespace engine
