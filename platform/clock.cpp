#include "platform/clock.h"

#include <atomic>
#include <cassert>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <optional>

#include "common/environment.h"
#include "common/text.h"
#include "platform/report.h"

namespace platform {
namespace {

std::optional<MadeClock> ReadMadeClock() {
    const char* setting = std::getenv(common::kClockVariable);
    if (!setting) return {};

    common::CalendarTime start;
    long long tick = 0;
    int length = 0;
    const int fields = std::sscanf(setting, "%4d%2d%2d%2d%2d%2d@%lld*%n", &start.year, &start.month,
                                   &start.day, &start.hour, &start.minute, &start.second, &tick, &length);
    const double pace = length > 0 ? common::ParseDouble(setting + length) : 0;
    if (fields != 7 || !(pace > 0)) {
        Report(Severity::kError,
               common::Format("%s设置无效,使用系统时间: %s", common::kClockVariable, setting));
        return {};
    }
    return MadeClock{common::SecondsOf(start), tick, pace};
}

const std::optional<MadeClock>& TheMadeClock() {
    static const std::optional<MadeClock> made = ReadMadeClock();
    return made;
}

// The clock of a ManualClock. Plain atomics, as quotes read the time without a lock.
std::atomic<bool> isManual = false;
std::atomic<int64_t> manualWallMillis = 0;
std::atomic<int64_t> manualTickMillis = 0;

int64_t MachineMicros() {
    const auto sinceStart = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::microseconds>(sinceStart).count();
}

}  // namespace

MadeClock MadeClock::From(const common::CalendarTime& start, double pace) {
    return {common::SecondsOf(start), MachineMicros() / 1000, pace};
}

int64_t MadeClock::PassedMillis() const {
    const double passed = static_cast<double>(MachineMicros()) / 1000 - static_cast<double>(tickMillis);
    return static_cast<int64_t>(std::floor(passed * pace));
}

std::string MadeClock::Setting() const {
    const common::CalendarTime start = common::TimeOfSeconds(wallSeconds);
    return common::Format("%s=%08d%06d@%ld*%g", common::kClockVariable, start.Date8(), start.Time6(),
                          tickMillis, pace);
}

int64_t WallMillis() {
    if (isManual) return manualWallMillis;
    if (const auto& made = TheMadeClock()) return made->wallSeconds * 1000 + made->PassedMillis();
    const auto since1970 = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(since1970).count();
}

int64_t WallSeconds() { return WallMillis() / 1000; }

common::CalendarTime WallTime() { return common::TimeOfSeconds(WallSeconds()); }

uint64_t TickMillis() { return TickMicros() / 1000; }

uint64_t TickMicros() { return static_cast<uint64_t>(isManual ? manualTickMillis * 1000 : MachineMicros()); }

uint64_t PacedMillis() {
    if (isManual) return TickMillis();
    const auto& made = TheMadeClock();
    return made ? static_cast<uint64_t>(made->tickMillis + made->PassedMillis()) : TickMillis();
}

int64_t RealMillis(int64_t pacedMillis) {
    const auto& made = TheMadeClock();
    if (isManual || !made || pacedMillis <= 0) return pacedMillis;
    // Rounded up, so that a loop that waits never spins.
    return static_cast<int64_t>(std::ceil(static_cast<double>(pacedMillis) / made->pace));
}

ManualClock::ManualClock(const common::CalendarTime& start) {
    assert(!isManual);
    manualTickMillis = MachineMicros() / 1000;
    SetTime(start);
    isManual = true;
}

ManualClock::~ManualClock() { isManual = false; }

void ManualClock::SetTime(const common::CalendarTime& time) {
    manualWallMillis = common::SecondsOf(time) * 1000;
}

void ManualClock::Advance(int64_t millis) { Pass(millis); }

bool ManualClock::Pass(int64_t millis) {
    if (!isManual) return false;
    manualWallMillis += millis;
    manualTickMillis += millis;
    return true;
}

}  // namespace platform
