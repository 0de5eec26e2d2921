// Time keeping of the drivers: a point in time in whole seconds, read in China time, two stopwatches in real
// time, and the rate of a growing total. An object is used by one thread at a time.
#pragma once

#include <cstdint>

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"
#include "common/calendar.h"

namespace engine {

// Seconds since 1970-01-01 00:00:00 UTC in 32 bits. 0 is empty. Every negative value is invalid: it reads as
// 0 or kInvalidTime and prints as "无效的日期或时间".
class MDateTime {
public:
    MDateTime() = default;
    explicit MDateTime(int32_t seconds) : seconds_(seconds) {}
    // Fields out of range carry over.
    MDateTime(uint16_t year, uint16_t month, uint16_t day, uint16_t hour, uint16_t minute, uint16_t second)
        : seconds_(common::Seconds32Of({year, month, day, hour, minute, second})) {}
    static MDateTime FromDate(uint16_t year, uint16_t month, uint16_t day) {
        return {year, month, day, 0, 0, 0};
    }
    // On 1970-01-01; invalid before 08:00:00.
    static MDateTime FromTime(uint16_t hour, uint16_t minute, uint16_t second) {
        return {1970, 1, 1, hour, minute, second};
    }
    static MDateTime Now();
    void SetNow() { *this = Now(); }
    bool IsEmpty() const { return seconds_ == 0; }
    void Clear() { seconds_ = 0; }

    // From a text as the Format functions give it; fields missing at the end count as 0. 1, or kInvalidTime,
    // which the value is then.
    Result ParseDateTime(const MString& text);
    Result ParseDate(const MString& text);
    Result ParseTime(const MString& text);
    // "2007-03-14 09:30:15" and its halves.
    MString FormatDateTime() const;
    MString FormatDate() const;
    MString FormatTime() const;

    int32_t GetSeconds() const { return seconds_; }
    // YYYYMMDD and HHMMSS.
    int32_t GetDate8() const { return IsValid() ? Fields().Date8() : 0; }
    int32_t GetTime6() const { return IsValid() ? Fields().Time6() : 0; }
    // An invalid time leaves the three as they are.
    Result GetDate(uint16_t& year, uint16_t& month, uint16_t& day) const;
    Result GetTime(uint16_t& hour, uint16_t& minute, uint16_t& second) const;
    Result GetYear() const { return IfValid(Fields().year); }
    Result GetMonth() const { return IfValid(Fields().month); }
    Result GetDay() const { return IfValid(Fields().day); }
    Result GetHour() const { return IfValid(Fields().hour); }
    Result GetMinute() const { return IfValid(Fields().minute); }
    Result GetSecond() const { return IfValid(Fields().second); }
    // 0 is Sunday, and the first of January.
    Result GetWeekDay() const { return IfValid(common::WeekDay(DayNumber())); }
    Result GetYearDay() const { return IfValid(DayNumber() - common::DayNumber(Fields().year, 1, 1)); }

    // In seconds. Beyond the 32 bits the results wrap.
    int32_t Diff(const MDateTime& other) const { return (*this - other.seconds_).seconds_; }
    MDateTime operator+(int32_t seconds) const {
        return MDateTime(static_cast<int32_t>(int64_t{seconds_} + seconds));
    }
    MDateTime operator-(int32_t seconds) const {
        return MDateTime(static_cast<int32_t>(int64_t{seconds_} - seconds));
    }
    MDateTime& operator+=(int32_t seconds) { return *this = *this + seconds; }
    MDateTime& operator-=(int32_t seconds) { return *this = *this - seconds; }
    int32_t SecondsSince() const { return Now().Diff(*this); }
    // "25:00:00".
    MString FormatElapsed() const;
    auto operator<=>(const MDateTime&) const = default;

private:
    bool IsValid() const { return seconds_ >= 0; }
    Result IfValid(int field) const { return IsValid() ? field : kInvalidTime; }
    common::CalendarTime Fields() const { return common::TimeOfSeconds(seconds_); }
    int32_t DayNumber() const;
    Result TakeParsed(int fieldsFound, const common::CalendarTime& time);

    int32_t seconds_ = 0;
};

// Milliseconds; one that is clear counts from the start of the machine.
class MCounter {
public:
    // The tick count that it starts at.
    uint32_t Start();
    // Right across one wrap of the 32-bit count.
    uint32_t GetElapsed() const;
    // "61[234]".
    MString FormatElapsed() const;
    bool IsClear() const { return start_ == 0; }
    void Clear() { start_ = 0; }

private:
    uint32_t start_ = 0;
};

// Measures an interval in microseconds.
class MHighResTimer {
public:
    void Start();
    uint64_t GetElapsedMicros() const;
    uint64_t GetElapsed() const { return GetElapsedMicros(); }
    MString FormatElapsed() const;
    bool IsClear() const { return start_ == 0; }
    void Clear() { start_ = 0; }

private:
    uint64_t start_ = 0;
};

// The amount per second, smoothed: at the end of each period it moves four fifths of the way to that
// period's. Every operation first ends a period that is over.
class MRateMeter {
public:
    // 0 is 1.
    explicit MRateMeter(uint32_t periodSeconds = 1);
    // 0 is 20. Gives the period in milliseconds.
    uint32_t SetPeriod(uint32_t seconds);

    void Add(uint32_t amount) { Updated().total_ += amount; }
    uint32_t GetRate() { return Updated().rate_; }
    uint32_t GetMaxRate() { return Updated().maxRate_; }
    MDateTime GetMaxTime() { return Updated().maxTime_; }
    // The amount of the last whole period.
    uint32_t GetLastDelta() { return Updated().lastDelta_; }
    uint64_t GetTotal() { return Updated().total_; }

private:
    MRateMeter& Updated();

    uint64_t total_ = 0;
    uint64_t totalAtUpdate_ = 0;
    uint32_t lastDelta_ = 0;
    MCounter sinceUpdate_;
    uint32_t rate_ = 0;
    uint32_t maxRate_ = 0;
    MDateTime maxTime_;
    uint32_t periodMillis_;
};

}  // namespace engine
