// The market as the driver serves it: the day's tables, what changes them while the gateway's stream runs,
// and the pushes that tell the host of every change. Any thread may call anything, but one alone updates.
#pragma once

#include <memory>

#include "PublicLibrary/DriverData/push_pool.h"
#include "v5source/store/day_tables.h"

namespace v5 {

// As the status calls tell it.
enum class Serving : int8_t { kNotReady = -1, kStopped = 0, kReady = 1 };

class MProcessIO {
public:
    MProcessIO(const MOptionIO& options, const driverdata::DriverHost& host);

    // The host gets answers only while it is ready. Whoever changes that tells it to log in anew.
    void SetServing(Serving serving);
    Serving GetServing() const;
    bool IsReady() const { return GetServing() == Serving::kReady; }

    // Null before the first load.
    std::shared_ptr<DayTables> GetDay() const;
    // The new day is whole. Pushes that are still held are of the old one, and fall away.
    void PutDay(std::shared_ptr<DayTables> day);

    // The updates, each by its security's code. One that isn't in the day's tables is passed over.
    void OnStockRecord(common::StockSnapshotL1Record record);
    void OnIndexRecord(common::IndexRecord record, bool hasValue);
    void OnRepoRecord(const common::RepoWeightRecord& record);
    // YYYYMMDDHHMMSSsss
    void OnMarketTime(int64_t time);
    // The first of the characters that tell how a security trades, and the mark of its extended code.
    void OnStatus(std::string_view code, char status);
    // After each chunk of the stream.
    void FlushPushPools();
    // Once a second.
    void RepushAtClose();
};

}  // namespace v5
