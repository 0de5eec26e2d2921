#include "Korvel/Base/RealTime/driver_kind.h"

#include <cstring>

namespace relay {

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
