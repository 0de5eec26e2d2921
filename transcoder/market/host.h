// The engine as a market and its quote sources see it: the settings, the words that all threads share, and
// the services. The engine derives from it; tests have one of their own.
#pragma once

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "common/datatree/markets.h"
#include "common/wire/lan_record.h"
#include "transcoder/market/snapshot_record.h"

namespace transcoder {

using common::kHongKong;
using common::kMarketCount;
using common::kShanghai;
using common::kShenzhen;

class CMarketData;
class CQuoteDriver;

// Of the ticks that a Level-2 source holds for each security; see MaxTickBlocks.
struct TickLimit {
    bool Enable = false;
    int MaxCount = 10240;
};

// "l2mdx.ini" as read at the start, by its keys. Nothing changes afterwards.
struct EngineSettings {
    // [PATH] The root of the data tree, without a separator at its end.
    std::string DATA = "..";

    // [SETTING] Minutes that a market runs behind the clock.
    int HkDelay = 0;
    int SSDelay = 0;
    bool EnableHk = true;
    bool Enable_ShFix = false;
    // 0: library adapters, 1: built-in clients and exchange files.
    int ShDrvMode = 1;
    int SzDrvMode = 0;
    // 1 or 2: a file driver stands in for Shanghai or for Shenzhen.
    int FileDrvMode = 0;
    bool EnableMKTDT = true;
    bool EnableShort = false;
    bool FundOnly = false;
    bool UPSZJQPJ = false;
    // Seconds.
    int MaxWriteTimeOut = 15;
    // The key "5MinData": days that a 5-minute line keeps, 0 for all.
    int FiveMinData = 0;
    // Days that a 1-minute line keeps; with 0 none is written.
    int Keep1MinDays = 0;
    bool EnableWriteHisWave = false;
    // The exchange-file sources pause after so many changed records; at least 1.
    int RecordsOnce = 40;
    // They log that a file is ready, not only what is wrong.
    bool EnableLog = true;
    // Not 0: Shenzhen has the open funds.
    int KFJJMarketID = 0;
    // The broadcast goes to the networks of "network.ini", not to the addresses of "subnets.ini".
    bool USE_IPX = true;
    // Of Shenzhen's Level-2 adapter.
    bool SzTickMode = false;
    // While nothing is traded, so many securities are broadcast again every so many milliseconds.
    int Push_Count_Once = 40;
    int Push_Interval = 100;
    // Off: the close asks Shenzhen's adapters for their tables once more, and merges them.
    bool DayWorkCheck = true;
    bool SingleCPU = false;

    // [TEST]
    bool CacheTick = false;
    bool CacheRuknow = false;
    // Not 0: every record is applied and written, changed or not, and broadcast so many times.
    int WriteAll = 0;
    // 1 to 60.
    int TickCacheCount = 1;
    // Seconds.
    int MaxTickInterval = 15;

    TickLimit TICKLIMIT{};
    // [CONTRACTTICK] Ticks of each security that "contract.dat" keeps; with 0 or less it is not written.
    int ContractNum = 0;

    int MarketCount() const { return EnableHk ? kMarketCount : kHongKong; }
    int DrvMode(int market) const { return market == kShanghai ? ShDrvMode : SzDrvMode; }
    int DelayOf(int market) const { return std::max(market == kHongKong ? HkDelay : SSDelay, 0); }
};

// Sizes of a market's tables, published by its sources when they have built theirs.
struct MarketSpaceNeeds {
    std::atomic<int> stocks = 0;
    std::atomic<int> bondInterests = 0;
    std::atomic<int> warrants = 0;
    std::atomic<int> bondValuations = 0;
    std::atomic<int> cdrItems = 0;
    std::atomic<int> hltProducts = 0;
    std::atomic<int> hltClosings = 0;
};

// Counts of the day, set to 0 at midnight.
struct TrafficStats {
    std::atomic<int> minutes = 0;
    std::atomic<int> infoRecords = 0;
    std::atomic<int> notices = 0;
    std::atomic<int> packetsSent = 0;
    std::atomic<int> packetErrors = 0;
    std::atomic<int> fileWrites = 0;
    std::atomic<int> fileWriteErrors = 0;
    std::atomic<int64_t> bytesWritten = 0;
};

// How far a market's quotes come from: its selected source.
enum SourceLevel { kNoSource = 0, kExchangeFiles = 1, kLevel1 = 2, kLevel2 = 3 };

// g_nStandbyState. The listener moves it from 0 to 2 and from 1 to 0; only the markets move it on from 2.
constexpr int kStandbyListening = 0;
constexpr int kStandbyRunning = 1;
constexpr int kStandbyTakeOver = 2;

// g_nPartnerState while the partner has a market in session; else it is 0.
constexpr int kPartnerInSession = 2;

// Single words that any thread may read; who writes them stands beside them.
struct EngineState {
    template <class Word>
    using PerMarket = std::array<std::atomic<Word>, kMarketCount>;

    // The command line; taken by the market's first test of what it needs.
    PerMarket<bool> g_bForceFullInit{};
    // The market's thread, once a day.
    PerMarket<bool> g_bHoliday{};
    // Set by the market's initialisation, cleared at its close. The second once it has had its turn at the
    // bond-interest text.
    PerMarket<bool> g_bMarketReady{};
    PerMarket<bool> g_bHltLoaded{};
    // The selection of the market's source.
    PerMarket<int> g_nSourceLevel{};
    // Local time of the latest initialisation, in seconds since 1970; its date is the trading date.
    std::atomic<int64_t> tradingClock = 0;
    // The Shanghai source has a board "附加指数".
    std::atomic<bool> additionalIndexSwitch = false;
    // The Shanghai exchange files have a treasury pre-issue source.
    std::atomic<bool> treasuryPreIssueFlag = false;

    // The settings, and the operator later: dated backups that are kept; below 0 all.
    std::atomic<int> BACKUPDAYS = 100;
    std::atomic<int> BACKUPHKDAYS = 100;
    // The same; sources take them when they start. 1: the market's time is that of the exchange's file.
    std::atomic<int> UseDbfTime = 0;
    // Shenzhen has the securities of special transfer.
    std::atomic<bool> ENABLE_TBZR = true;

    // Hot standby: the listener and the markets' threads.
    std::atomic<int> g_nStandbyState = kStandbyRunning;
    std::atomic<bool> g_bBroadcastOn = true;
    // Duvra mode: the listener.
    std::atomic<int> g_nPartnerState = 0;

    std::array<MarketSpaceNeeds, kMarketCount> spaceNeeds;
    TrafficStats g_TrafficStats;
};

// A fund and the index that gives it a value, by their positions.
struct LinkedStock {
    int fund;
    int index;
};

// All operations may be called from any thread and wait for nobody.
class MarketHost {
public:
    explicit MarketHost(const EngineSettings& engineSettings = {}) : settings(engineSettings) {}
    virtual ~MarketHost() = default;

    const EngineSettings settings;
    EngineState state;

    // The source whose quotes feed the market now, and the one that holds its code table; null when none
    // does.
    virtual CQuoteDriver* SelectQuoteDriver(int market) = 0;
    virtual CQuoteDriver* GetBaseDriver(int market) = 0;
    virtual std::vector<LinkedStock> LoadLinkedStocks(int market) = 0;
    // Null while the market isn't set up. It lives until the threads of its sources have ended.
    virtual const CMarketData* GetMarket(int market) = 0;

    // What the operator sees of a market: item market + 1.
    virtual void SetMarketStatus(int item, std::string_view text) = 0;
    // The same for the latest quote. Becomes a text only when somebody looks at it.
    virtual void SetMarketQuote(int item, const L2SnapshotRecord& stock) = 0;

    // The LAN broadcast; nothing is sent while it is off.
    virtual void BroadcastStamp(common::LanBroadcastRecord& record, uint8_t type) = 0;
    virtual void BroadcastRecord(const common::LanBroadcastRecord& record) = 0;
    virtual void BroadcastCodeNotice(const common::LanCodeNotice& notice) = 0;

    // To the terminals that subscribed to the security.
    virtual void PushSnapshot(const L2SnapshotRecord& stock) = 0;
};

}  // namespace transcoder
