// A disk that is full for a moment costs none of a market's files anything: a minute later all is there.
#include <gtest/gtest.h>

#include <filesystem>
#include <map>
#include <mutex>
#include <set>

#include "platform/test_disk.h"
#include "transcoder/market/test_day.h"

namespace transcoder {
namespace {

using Files = std::map<std::string, std::string>;

// Each file of the data tree is refused its n-th write, and all others until there is room again. Those of
// one name, as an index and its texts, count as one.
class FullDisk : public platform::TestDisk {
public:
    explicit FullDisk(int firstRefused) : firstRefused_(firstRefused) {}

    void MakeRoom() {
        const std::scoped_lock hold(lock_);
        refused_.clear();
    }
    bool Refuses(const std::string& path) const {
        const std::scoped_lock hold(lock_);
        return refused_.contains(NameOf(path));
    }
    bool HasRefused() const { return hasRefused_; }

private:
    // That of a file that is to take another one's place begins with the other one's.
    static std::string NameOf(const std::string& path) { return path.substr(0, path.find('.')); }

    // There is always room for a hole.
    bool Fails(const platform::FileCall& call) override {
        if (call.use != platform::kWrites || call.name || call.size == 0) return false;
        const std::string path = call.Path();
        const size_t tree = path.find("sysdata/");
        if (tree == path.npos) return false;
        const std::string name = NameOf(path.substr(tree));
        const std::scoped_lock hold(lock_);
        if (++writes_[name] == firstRefused_) refused_.insert(name);
        if (!refused_.contains(name)) return false;
        hasRefused_ = true;
        errno = ENOSPC;
        return true;
    }

    const int firstRefused_;
    mutable std::mutex lock_;
    std::map<std::string, int> writes_;
    std::set<std::string> refused_;
    std::atomic<bool> hasRefused_ = false;
};

// Takes all that a market is told, and writes all its files.
class BusyMorning {
public:
    explicit BusyMorning(int market) : market_(market), day_(market, Stocks(market), {.UPSZJQPJ = true}) {
        TestDriver& source = day_.Driver();
        source.hltProducts_.resize(1);
        source.hltClosings_.resize(1);
        source.cdrItems_.resize(1);
        source.warrants.resize(1);
        source.bondInterest.resize(1);
        source.bondValuations.resize(1);
    }

    bool Open() {
        if (!day_.Open()) return false;
        day_.Data().SetWriteFlag(true);
        day_.Data().MarkSession(SessionKind::kTest);
        return true;
    }
    void Trade(int hhmm) {
        day_.SetTime(hhmm);
        day_.Quote(hhmm);
        const std::string share(Stocks(market_)[1 + hhmm % 10].Code());
        // It rises by a tenth, which is an alert.
        day_.Driver().Quote(share, [](QuoteRecord& quote) { quote.last = 11000; });
        if (market_ == kHongKong)
            TakeAdditions(share);
        else
            TakeNews(share);
        day_.Take(hhmm);
    }
    Files Read() const {
        Files files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator("sysdata"))
            if (entry.is_regular_file()) files[entry.path()] = ReadWhole(entry.path());
        return files;
    }
    bool HasWritten(RealtimeFile file) { return !ReadWhole(day_.Data().GetFiles().PathOf(file)).empty(); }

private:
    static std::vector<QuoteRecord> Stocks(int market) {
        std::vector<QuoteRecord> stocks = {MakeQuote(market, 0, "000001", "指数")};
        for (const char* code : {"600000", "600001", "600002", "600003", "600004", "600005"})
            stocks.push_back(MakeQuote(market, 1, code, code));
        stocks.push_back(MakeQuote(market, 6, "131810", "Ｒ-001"));
        return stocks;
    }
    void TakeAdditions(std::string_view share) {
        common::HkBrokerQueue queue{};
        common::HkStaticAddition statics{};
        SetText(queue.code, share);
        SetText(statics.code, share);
        queue.flag = statics.data[0] = 'x';
        day_.Data().UpdateHkAddition(queue);
        day_.Data().UpdateHkStatic(statics);
    }
    void TakeNews(const std::string& share) {
        day_.Data().TakeNewMessages();
        for (const int kind : {0, 1})
            day_.Data().DoMessage(kind, {.title = share, .text = share + " has news"});
    }

    const int market_;
    TradingDay day_;
};

TEST(RefusedWrites, AreMadeUpForInTheNextMinute) {
    constexpr int kMinutes[] = {930, 931, 932, 933, 934};
    std::set<int> written;
    for (const int market : {kShanghai, kShenzhen, kHongKong}) {
        std::map<int, Files> expected;
        {
            BusyMorning morning(market);
            ASSERT_TRUE(morning.Open());
            for (const int minute : kMinutes) {
                morning.Trade(minute);
                expected[minute] = morning.Read();
            }
            for (int file = 0; file < kRealtimeFileCount; ++file)
                if (morning.HasWritten(static_cast<RealtimeFile>(file))) written.insert(file);
        }
        for (const int firstRefused : {1, 2, 3, 5, 8, 13, 21, 34}) {
            BusyMorning morning(market);
            FullDisk disk(firstRefused);
            const bool isOpen = morning.Open();
            disk.MakeRoom();
            ASSERT_TRUE(isOpen || morning.Open());
            for (const int minute : kMinutes) {
                morning.Trade(minute);
                const Files files = morning.Read();
                for (const auto& [path, content] : expected[minute])
                    EXPECT_TRUE(disk.Refuses(path) || (files.contains(path) && files.at(path) == content))
                        << path << " at " << minute << " behind write " << firstRefused;
                disk.MakeRoom();
            }
            EXPECT_TRUE(disk.HasRefused());
        }
    }
    // None is left out here.
    EXPECT_EQ(written.size(), kRealtimeFileCount);
}

}  // namespace
}  // namespace transcoder
