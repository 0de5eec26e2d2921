#include "Korvel/Base/RealTime/driver_kind.h"

#include <cstring>

#include "common/text.h"

namespace relay {

std::string VersionText(uint32_t version) {
    return common::Format("V%.2f B%03u", (version >> 16) / 100.0, version & UINT16_MAX);
}

common::IndexRecord DayOf(const common::StockSnapshotL2Record& stock) {
    common::IndexRecord day{};
    std::memcpy(day.code, stock.code, sizeof(day.code));
    day.high = stock.high;
    day.open = stock.open;
    day.low = stock.low;
    day.prevClose = stock.prevClose;
    day.last = stock.last;
    day.amount = stock.amount;
    day.volume = stock.volume;
    return day;
}

}  // namespace relay
