// The quote sources that the system may have, a row for each: whose quotes it brings and how, and what the
// operator reads of it. A new source is a row here and a place in the factories.
#pragma once

#include <cstddef>

#include "transcoder/market/source/engine_state.h"
#include "transcoder/market/source/markets.h"

namespace transcoder {

// In the order in which they are made; they are stopped and deleted in the reverse one.
enum class Source {
    kHkClient,
    kSzL2Adapter,
    kSzL1Adapter,
    kSzStream,
    kShL1Adapter,
    kShL2Adapter,
    kShStream,
    kShL2Client,
    kSjs,
    kMktdt,
    kShow2003,
    kFileDrv,
};
constexpr size_t kSourceCount = 12;

// A market's driver mode. Hong Kong has none.
enum class DriverMode { kLibraries = 0, kBuiltIn = 1, kBoth };

// The file driver's: the settings name its market.
constexpr int kMarketOfSettings = -1;

// Texts are null for what is never said.
struct SourceRow {
    Source source;
    int market;
    // In which it feeds its market.
    DriverMode mode;
    SourceLevel level;
    // A driver's library: it rests between two trading days, where others are stopped.
    bool isAdapter = false;
    // It exists in every mode and no setting switches it off: an error when it doesn't start.
    bool isEssential = false;
    // It feeds its market as soon as it has the codes.
    bool needsOnlyCodes = false;

    // The error log, when it can't be made.
    const char* missing;
    // Its name in the log, when it becomes the market's base driver.
    const char* base = nullptr;
    // The status line.
    const char* starting;
    const char* stopping;
    const char* deleting = nullptr;
    // The logs, at its start.
    const char* begun;
    const char* failed = nullptr;
    const char* started;
    // The alarm.
    const char* notReady = nullptr;
    // The status page, while it feeds its market.
    const char* feeding = nullptr;
};

const SourceRow& RowOf(Source source);

}  // namespace transcoder
