// A point in time in whole seconds, read in China time, and a stopwatch in milliseconds.
#pragma once

#include <cstdint>

#include "transcoder/base/error_code.h"
#include "transcoder/base/mstring.h"
#include "transcoder/base/object.h"

namespace transcoder {

// Seconds since 1970-01-01 00:00:00 UTC in 32 bits. Every negative value is invalid: it reads as 0 or
// kInvalidTime and prints as "无效时间日期".
class MDateTime : public MObject {
public:
    static constexpr const char* kClassName = "MDateTime";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MDateTime>; }

    MDateTime() = default;
    explicit MDateTime(int32_t seconds) : seconds_(seconds) {}
    MDateTime(uint16_t year, uint16_t month, uint16_t day, uint16_t hour, uint16_t minute, uint16_t second);
    // Midnight of the day.
    static MDateTime FromDate(uint16_t year, uint16_t month, uint16_t day);
    // The time of day on 1970-01-01; invalid before 08:00:00.
    static MDateTime FromTime(uint16_t hour, uint16_t minute, uint16_t second);
    // From YYYYMMDD and HHMMSS.
    MDateTime(uint32_t date, uint32_t time);

    static MDateTime Now();
    int32_t SetNow();
    int32_t GetSeconds() const { return seconds_; }
    int32_t SecondsSince() const;

    int32_t ParseDateTime(const char* text);
    MString FormatDate() const;
    MString FormatTime() const;
    MString FormatDateTime() const;
    MString FormatElapsed() const;

    int32_t GetDate8() const;
    int32_t GetTime6() const;
    int32_t GetMinuteOfDay() const;
    Result GetWeekDay() const;
    Result GetYearDay() const;
    void DecodeDate(uint16_t& year, uint16_t& month, uint16_t& day) const;
    void DecodeTime(uint16_t& hour, uint16_t& minute, uint16_t& second) const;

    // Beyond the 32 bits the result wraps.
    MDateTime operator+(int32_t seconds) const {
        return MDateTime(static_cast<int32_t>(int64_t{seconds_} + seconds));
    }
    MDateTime& operator+=(int32_t seconds);
    MDateTime operator-(const MDateTime& other) const {
        return MDateTime(static_cast<int32_t>(int64_t{seconds_} - other.seconds_));
    }
    bool operator==(const MDateTime& other) const { return seconds_ == other.seconds_; }

private:
    int32_t seconds_ = 0;
};

// Counts real milliseconds; one that was never started counts from the start of the machine.
class MCounter : public MObject {
public:
    static constexpr const char* kClassName = "MCounter";
    using BaseClass = MObject;
    const MRuntimeClass* GetRuntimeClass() const override { return &kRuntimeClass<MCounter>; }

    uint32_t Start();
    // Right across one wrap of the 32-bit count.
    uint32_t GetElapsed() const { return GetTickCount() - start_; }
    bool IsClear() const { return start_ == 0; }
    MString FormatElapsed() const;
    static uint32_t GetTickCount();

private:
    uint32_t start_ = 0;
};

}  // namespace transcoder
