// The Shanghai exchange's quote file: a HEADER line, a line for each security, a TRAILER line. The reader
// opens it by name for each load; a load that fails leaves header and records as they were. Those are handed
// out in place, for the thread that loads.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "transcoder/base/error_code.h"

namespace transcoder {

// Texts have no terminating zero.
struct MktdtHeader {
    char tag[6];
    char version[8];
    int32_t bodyLength;
    int32_t recordCount;
    int32_t reportNumber;
    char sender[6];
    // YYYYMMDD and HHMMSS.
    int32_t date;
    int32_t time;
    int32_t updateType;
    char marketStatus[8];
};

enum MktdtStream { kMktdtIndex = 1, kMktdtShare = 2, kMktdtBond = 3, kMktdtFund = 4 };

struct MktdtLevel {
    double price;
    double volume;
};

// A number with decimals is held a tenth of its last digit too high, so that cutting it to whole units loses
// none. What a stream doesn't carry is 0.
struct MktdtRecord {
    char streamId[5];
    int32_t stream;
    char code[6];
    char symbol[8];
    double volume;
    double amount;
    double prevClose;
    double open;
    double high;
    double low;
    double last;
    double close;
    MktdtLevel bids[5];
    MktdtLevel asks[5];
    double prevIopv;
    double iopv;
    char tradingPhase[8];
    // HHMMSS.
    int32_t time;
};

class CMktdtReader {
public:
    // 1, or a failure, which is 0 for the first 20 in a row: the file is often found half written.
    Result Open(std::string_view path);
    Result Reload();
    void Close();

    const MktdtHeader& GetHeader() const;
    std::span<const MktdtRecord> GetRecords() const;
};

}  // namespace transcoder
