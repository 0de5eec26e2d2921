// The transcoder's engine: it owns the markets with their threads, the quote sources, the broadcast and the
// data service, for one run of the program. The window's thread makes, starts and stops it; between Create
// and Shutdown any thread may use the rest.
#pragma once

#include <array>
#include <atomic>
#include <memory>
#include <optional>

#include "transcoder/app/engine/engine_settings.h"
#include "transcoder/app/engine/level2_relay.h"
#include "transcoder/app/engine/market_drivers.h"
#include "transcoder/app/engine/mdx_info.h"
#include "transcoder/app/engine/msg_timer.h"
#include "transcoder/app/engine/start_options.h"
#include "transcoder/market/market_data.h"
#include "transcoder/net/broadcast/listener.h"
#include "transcoder/net/broadcast/sender.h"
#include "transcoder/sources/block_trades.h"

namespace transcoder {

class CDataProc;
class EngineTimer;

// What the threads of all markets share.
struct SharedByMarkets {
    // Paced ticks.
    std::atomic<uint64_t> statusDueAt = 0;
    // Every so many snapshots are searched for short-term alerts.
    std::atomic<int> alertInterval = 1;
    // Hot standby: held to answer the listener's request, and the number of those answered.
    std::mutex takeOverLock;
    std::atomic<int> takeOvers = 0;
    // Terminals that run have Hong Kong's files of the day before.
    std::atomic<bool> owesHkNotice = false;
};

class CDataEngine final : public MarketHost, private StatusSource {
public:
    // Reads the settings. The window must outlive it.
    CDataEngine(EngineWindow& engineWindow, const StartOptions& startOptions,
                Factories factories = BuiltInFactories());
    ~CDataEngine() override;

    // Create, and starts the threads, which start those of the markets. MCloseFile should run by then.
    void Init();
    // Makes the folders and all objects; nothing runs yet.
    void Create();
    // Both tell the status line, and do nothing without a service.
    void StartDataService();
    void StopDataService();
    // Stops what still runs and deletes it. Does nothing the second time.
    void Shutdown();

    // Null for a market that is not in use.
    CMarketData* GetMarket(int market) override;
    CDataProc* GetDataProc(int market) const;
    // 0 without a service.
    int GetServicePort() const;
    int GetOnlineUserCount() const;
    // At most every five seconds, whichever market asks.
    void BroadcastStatusWhenDue();
    // The transcoder that sent the status works on our data tree.
    bool SharesDataTree(const common::LanStatus& status) const;
    // By today's date; never in test mode. Nothing while the file server can't tell.
    std::optional<bool> IsHoliday(int market) const;

    CQuoteDriver* SelectQuoteDriver(int market) override { return drivers.SelectQuoteDriver(market); }
    CQuoteDriver* GetBaseDriver(int market) override { return drivers.GetBaseDriver(market); }
    std::vector<LinkedStock> LoadLinkedStocks(int market) override;
    void SetMarketStatus(int item, std::string_view text) override;
    void SetMarketQuote(int item, std::string_view code, std::string_view name, const char* news) override;
    void BroadcastStamp(common::LanBroadcastRecord& record, uint8_t type) override;
    void BroadcastRecord(const common::LanBroadcastRecord& record) override;
    void BroadcastCodeNotice(const common::LanCodeNotice& notice) override;
    void PushSnapshot(const L2SnapshotRecord& stock) override;
    void ShowStatusText(std::string_view text) override { window.ShowStatusText(text); }

    const StartOptions options;
    const BroadcastSettings broadcast;
    const uint16_t broadcastPort = GetBroadcastPort();
    const bool EnableBeepWarn;

    EngineWindow& window;
    StateTexts stateTexts;
    SharedByMarkets shared;
    LanSender sender{broadcast, state, *this};
    CListener listener{broadcast, state, broadcastPort,
                       [this](const common::LanStatus& status) { return SharesDataTree(status); }};
    MdxInfoFile mdxInfo{*this, broadcastPort};
    // For the containers of the Level-2 sources.
    Level2Relay level2Pushes;
    MarketDrivers drivers{*this, window};
    MsgTimer msgTimer{settings.DATA};

private:
    CDataEngine(const StartSettings& start, EngineWindow& engineWindow, const StartOptions& startOptions,
                Factories factories);

    MarketProgress GetMarketProgress(int market) const override;
    void OpenBroadcast();
    void StopSources();

    const Factories factories_;
    std::array<std::unique_ptr<CDataProc>, kMarketCount> markets_;
    std::unique_ptr<DataService> service_;
    bool isServing_ = false;
    CBlockTradeService blockTrades_;
    // From Create to Shutdown.
    std::unique_ptr<EngineTimer> timer_;
};

}  // namespace transcoder
