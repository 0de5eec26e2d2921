// The market as the driver serves it: the day's tables, what changes them while the gateway's stream runs,
// and the pushes that tell the host of every change. Any thread may call anything; the quotes of a security
// come from one thread at a time.
#pragma once

#include <memory>

#include "PublicLibrary/DriverData/age.h"
#include "PublicLibrary/DriverData/push_pool.h"
#include "PublicLibrary/EngineLib/UnitCode/date_time.h"
#include "v5source/store/day_tables.h"

namespace v5 {

// What the status calls tell the host.
enum class Serving : int8_t { kNotReady = -1, kStopped = 0, kReady = 1 };

class MProcessIO {
public:
    MProcessIO(const MOptionIO& options, const driverdata::DriverHost& host);

    // The host gets answers only while it is ready. Whoever changes that tells it to log in anew.
    void SetServing(Serving serving) { serving_ = serving; }
    Serving GetServing() const { return serving_; }
    bool IsReady() const { return GetServing() == Serving::kReady; }

    // Without securities before the first load.
    std::shared_ptr<DayTables> GetDay() const;
    // The new day is whole, its names and categories in their final order and counted; it gets its check code
    // here. Pushes that are still held are of the old one, and fall away.
    void PutDay(std::shared_ptr<DayTables> day);

    // The updates, each by its security's code. One that isn't in the day's tables is passed over, and so is
    // a record with nothing but a code. A previous close of 0 leaves the one that is known.
    void OnStockRecord(common::StockSnapshotL1Record record);
    // With a value when the message had the index's present one.
    void OnIndexRecord(common::IndexRecord record, bool hasValue);
    void OnRepoRecord(const common::RepoWeightRecord& record);
    // YYYYMMDDHHMMSSsss. False for the time of another day, whose figures aren't meant either.
    bool OnMarketTime(int64_t time);
    // The first of the characters that tell how a security trades, and the mark of its extended code.
    void OnStatus(std::string_view code, std::string_view status, char mark);
    void OnStatus(std::string_view code, char status) { OnStatus(code, {&status, 1}, status); }
    // After each chunk of the stream.
    void FlushPushPools();
    // The host gets an index or a stock again, or without a code all of them, with pauses in which it can
    // take them in; FlushPushPools brings the last ones. False when there is none with the code, and when the
    // host isn't served any more or has another day before the end.
    bool PushAgain(common::QuoteItem kind, std::string_view code = {});
    // Once a second. Some minutes after the close the host gets all indexes and stocks again, three times. A
    // stop request to the calling thread ends that.
    void RepushAtClose();

    // Of the last index quote, or of the day while there is none.
    const driverdata::Age& GetIndexAge() const { return indexAge_; }
    const driverdata::Age& GetTimeAge() const { return timeAge_; }
    // When the present day came into its place; empty before.
    engine::MDateTime GetLoadTime() const { return loadTime_; }

private:
    // Tells the host of an index that shows what its statistics say.
    void TakeStatistics(DayTables& day, const common::IndexRecord& statistics);
    void PushStatus(const DayTables& day);
    template <class Table>
    bool PushTable(common::QuoteItem kind, const Table& table, const std::shared_ptr<DayTables>& day);
    template <class Table>
    void PushRecord(common::QuoteItem kind, const Table& table, size_t position);
    uint32_t GetMarketTime() const;

    const MOptionIO& options_;
    std::atomic<Serving> serving_ = Serving::kStopped;
    mutable engine::MCriticalSection daySection_;
    std::shared_ptr<DayTables> day_ = std::make_shared<DayTables>();

    driverdata::MPushPool quotes_;
    driverdata::MPushPool marks_;
    driverdata::MPushPool repos_;

    driverdata::Age indexAge_;
    driverdata::Age timeAge_;
    std::atomic<engine::MDateTime> loadTime_;
    // For the thread that tells the market's time.
    uint32_t printedTime_ = 0;
    uint64_t statusPushAt_ = 0;
};

}  // namespace v5
