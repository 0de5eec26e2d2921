// The one clock of the system. Wall time is the time of day in China; ticks measure intervals and never jump.
//
// An environment variable lets all programs of a made trading day agree (see MadeClock). A test drives the
// clock by hand with a ManualClock; a Sleep then only moves it.
#pragma once

#include <cstdint>
#include <string>

#include "common/calendar.h"

namespace platform {

// Milliseconds or seconds since 1970-01-01 00:00:00 UTC.
int64_t WallMillis();
int64_t WallSeconds();
common::CalendarTime WallTime();

// Real time since the machine started, for time-outs of sockets, stops and the watchdog.
uint64_t TickMillis();
uint64_t TickMicros();
// Time since the machine started at the pace of the wall time, for the waits of the market's day.
uint64_t PacedMillis();

// Real milliseconds that a wait of the market's day takes at the present pace.
int64_t RealMillis(int64_t pacedMillis);

// What common::kClockVariable says. Whoever starts the programs of a made day makes one, and reads their time
// from it.
struct MadeClock {
    int64_t wallSeconds;
    int64_t tickMillis;
    double pace;

    // Begins now, at this time.
    static MadeClock From(const common::CalendarTime& start, double pace);
    int64_t PassedMillis() const;
    // "NAME=VALUE", for an environment.
    std::string Setting() const;
};

// While one lives, wall time and all ticks stand still and move only by Advance and by Sleep. For tests.
class ManualClock {
public:
    explicit ManualClock(const common::CalendarTime& start);
    ~ManualClock();
    ManualClock(const ManualClock&) = delete;
    ManualClock& operator=(const ManualClock&) = delete;

    // Sets the wall time alone; ticks never jump.
    void SetTime(const common::CalendarTime& time);
    void Advance(int64_t millis);

    // What a Sleep does: moves the clock that lives, or gives false when none does.
    static bool Pass(int64_t millis);
};

}  // namespace platform
