// Log lines with a number by which operators look up an error. It tells the market too.
#pragma once

#include <string>

#include "PublicLibrary/DriverData/driver_host.h"

namespace relay {

enum class ErrorCode : uint32_t {
    kNone = 0,
    kPushTimeout = 0x38020009,
    kConfig = 0x38021001,
    kProcess = 0x38021004,
    kCodeTable = 0x38021007,
    kIndexTable = 0x38021008,
    kStockTable = 0x38021009,
    kReferenceQuote = 0x3802100B,
};

constexpr uint32_t MakeErrorCode(ErrorCode code, uint8_t market) {
    constexpr uint32_t kWithoutMarket = 0xF80FFFFF, kMarketMark = 0x80, kMarketShift = 20;
    return (static_cast<uint32_t>(code) & kWithoutMarket) | (market | kMarketMark) << kMarketShift;
}

inline void LogWithCode(const driverdata::DriverHost& host, common::DriverLogLevel level, const char* source,
                        ErrorCode code, const std::string& text) {
    host.Log(level, source, "%s[错误码:0x%08X]", text.c_str(), MakeErrorCode(code, host.GetMarket()));
}

}  // namespace relay
