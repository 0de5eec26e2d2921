// The engine as a market and its quote sources see it: the settings, the words that all threads share, and
// the services. The engine derives from it; tests have one of their own.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "common/wire/lan_record.h"
#include "transcoder/market/source/engine_state.h"
#include "transcoder/market/source/settings.h"
#include "transcoder/market/source/snapshot_record.h"

namespace transcoder {

class CMarketData;
class CQuoteDriver;
struct LinkedStock;

// The item on the operator's board that all driver libraries and Shanghai's Level-2 client share.
constexpr int kDriverStateText = 0;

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
    virtual CMarketData* GetMarket(int market) = 0;

    // Shows the operator a text. The item is kDriverStateText, or market + 1 for a market.
    virtual void SetMarketStatus(int item, std::string_view text) = 0;
    // The latest quote, shown there with the news of it, which is a literal. Becomes a text only when
    // somebody looks at it.
    virtual void SetMarketQuote(int item, std::string_view code, std::string_view name, const char* news) = 0;

    // The LAN broadcast; nothing is sent while it is off.
    virtual void BroadcastStamp(common::LanBroadcastRecord& record, uint8_t type) = 0;
    virtual void BroadcastRecord(const common::LanBroadcastRecord& record) = 0;
    virtual void BroadcastCodeNotice(const common::LanCodeNotice& notice) = 0;

    // To the terminals that subscribed to the security.
    virtual void PushSnapshot(const L2SnapshotRecord& stock) = 0;
    // In the operator's window, until the next one.
    virtual void ShowStatusText(std::string_view text) = 0;
};

}  // namespace transcoder
