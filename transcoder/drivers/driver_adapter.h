// A quote source that is a feed driver's library. Its thread logs in, which fetches all tables, follows the
// driver's pushes, and logs in again whenever the driver stops working, begins anew, tells another date than
// today's, or a push was lost. Between two trading days the thread stays and the driver rests.
//
// The adapter's thread alone writes the tables and calls the driver, up to its end. It may hang there, and
// the source then counts as away; what another thread wants of it has a limit of some seconds. The destructor
// of every derived class calls End first.
#pragma once

#include "transcoder/base/thread.h"
#include "transcoder/base/thread_requests.h"
#include "transcoder/drivers/adapter_kind.h"
#include "transcoder/drivers/driver_tables.h"
#include "transcoder/drivers/receive_queue.h"
#include "transcoder/market/day/side_files.h"
#include "transcoder/market/source/quote_driver.h"
#include "transcoder/sources/file_securities.h"

namespace transcoder {

class DriverAdapter : public CQuoteDriver, private DriverListener {
public:
    // Each does what is missing: starts the thread, loads the library, begins the driver, ends the rest.
    // False while the driver doesn't work yet. One that refuses to begin, or hangs, is asked again until
    // Suspend; a library that can't be loaded only by the next start.
    bool Start() override;
    bool Activate() override { return Start(); }
    bool Suspend() override;
    // The tables stay, and stay ready.
    bool Stop() override;
    bool IsWorking() const override { return isEnabled_ && IsLoggedIn() && IsResponding(); }

    int ReloadIndexAndStocks() override;
    int FetchIndexAndStocks() override;
    int FetchWeightedAverages() override;

    std::vector<BondInterest> GetBondInterest() const override;
    std::vector<WarrantRecord> GetWarrants() const override;
    std::vector<BondValuation> GetBondValuations() const override;
    int GetExtraCount() const override { return IsLoggedIn() ? repoCount_.load() : 0; }

    // The items of pushes that all drivers share.
    void ApplyMarketStatus(const common::MarketStatusRecord& record);
    void ApplyHltValues(const common::HltValueRecord& record);
    template <class Record>
    void ApplyRecord(const Record& record) {
        Apply(record);
    }
    void ApplyStock(const common::StockSnapshotL1Record& record);

protected:
    DriverAdapter(MarketHost& host, const AdapterKind& kind, const HostFunctions& functions);
    void End();

    bool IsLoggedIn() const { return connection_ == Connection::kLoggedIn; }
    // Between a start and the next rest, whether the driver works or not.
    bool IsWanted() const { return isWanted_; }

    // Before the first login of a day: adds the files beside the driver. What securities they have stands in
    // the table behind those of the driver.
    virtual void AddSideFiles();

    // What some adapters do besides, on the adapter's thread and with no lock held.
    // When the thread starts.
    virtual void BeginRun() {}
    // Before the first login after a start or a rest.
    virtual void BeginDay() {}
    // The table is about to get these. Marked are those that came with a quote.
    virtual void TakeNewQuotes(const QuoteList& /*quotes*/) {}
    // All is in its place. The pushes that have come since the login began follow.
    virtual void FollowLogin() {}

    // Puts the record into the quote of its security, which is copied when that is wanted. Its position,
    // negative when the driver has no such security.
    template <class Record>
    int Apply(const Record& record, QuoteRecord* copy = nullptr) {
        int position = -1;
        quotes_.Update(CodeOfRecord(record), [&](QuoteRecord& quote) {
            position = quote.position;
            const int mark = TakeRecord(record, rules_, quote);
            if (copy) *copy = quote;
            return mark;
        });
        return position;
    }

    // For the adapter's thread. Those of the exchange's files stand behind the driver's own.
    bool IsOfDriver(int position) const { return position < listed_; }

    // The operator sees it as the latest one. The text is a literal.
    void ShowQuote(const QuoteRecord& quote, const char* what);

    const AdapterKind& kind_;
    SideFiles sideFiles_{kind_.market};
    QuoteTable filedQuotes_;
    FileSecurities filedSecurities_{host_, kind_.market, filedQuotes_};

private:
    enum class Connection { kNone, kLoggingIn, kLoggedIn };

    void Receive(const PushHead& head, common::Bytes data) override;
    void LogLine(uint8_t level, std::string_view text) override;
    void Reset() override;

    void Run();
    void Pass();
    // Lets the driver begin, rest and go on as its market wants it. False while it doesn't work.
    bool FollowMarket();
    bool BeginDriver();
    // Until something is asked of the thread, at most so long.
    void Rest(int millis);
    void Pause(int millis);
    void CountIdle();
    bool LogIn();
    void WarnOfBacklog();
    void HandlePushes();
    void DispatchFrame(const PushHead& head, common::Bytes data);
    void SetMarketTime(int time, int caller);

    bool FetchAll();
    void AddFromFiles(QuoteList& quotes);
    // Between two logins.
    void FollowFiles();
    // Of a security that the driver has itself, its own quote stays.
    void PutFromFile(QuoteRecord quote);
    bool GetMarketInformation(MarketInformation& information);
    bool IsReadyForToday(const common::DriverMarketInfo& market);
    // False ends the login.
    bool IsToday(uint32_t marketDate);
    // To ask behind each fetch, before its tables are used: those of the day before have higher volumes.
    bool IsStillToday();
    // A push may lead to the day before, whose date comes only with a later one. A driver that doesn't say
    // ends the login: the tables of the next one have what the push had.
    bool IsPushOfToday();
    void PutInPlace(DriverTables tables);
    bool IsServed();

    int AskThread(std::function<int()> work);
    int AskForTable(std::function<int()> work);
    int Reload(int (DriverAdapter::*takeStocks)());
    int ApplyTable(uint8_t dataKind, const ItemKind& item);
    int ApplyStocks();
    // Without marks, and nothing else follows from them.
    int RefreshStocks();
    template <class Take>
    int ForEachRecord(uint8_t dataKind, size_t size, Take take);

    ReceiveQueue queue_;
    const std::string path_;
    DriverLibrary driver_;
    const TableReader reader_;
    QuoteRules rules_{};
    // Shanghai: a setting.
    bool countsShares_ = false;
    std::atomic<Connection> connection_ = Connection::kNone;
    std::atomic<bool> beginsDay_ = false;
    std::atomic<bool> isWanted_ = false;
    std::atomic<int> repoCount_ = 0;

    // Guarded by sideTables_.
    std::vector<BondInterest> bondInterest_;
    std::vector<WarrantRecord> warrants_;
    std::vector<BondValuation> bondValuations_;

    // For the adapter's thread alone. Times are paced ticks.
    int lastMarketState_ = 0;
    // The day's latest login. Further failures aren't logged.
    bool hasFailed_ = false;
    int refusals_ = 0;
    int idleChecks_ = 0;
    uint64_t beginDueAt_ = 0;
    uint64_t loginDueAt_ = 0;
    uint64_t backlogDueAt_ = 0;
    uint64_t lossDueAt_ = 0;
    uint64_t filesDueAt_ = 0;
    // YYYYMMDD.
    int filesDate_ = 0;
    // The driver's own securities in the table, which come first.
    int listed_ = 0;

    ThreadRequests requests_;
    MThread thread_;
};

}  // namespace transcoder
