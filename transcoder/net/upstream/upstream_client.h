// A quote source that is an upstream server's client: the session that all of them have in common. Its thread
// owns two links. On the request link it logs in and fetches the market's tables; on the push link it then
// registers for the pushes, and the request link is closed. When the pushes are lost, all of that begins
// anew.
//
// A link that fails is connected again half a minute after its last attempt. So long, in real time, a server
// may take for an answer, and be silent while pushes are due.
#pragma once

#include <atomic>
#include <memory>

#include "transcoder/base/thread.h"
#include "transcoder/market/source/quote_driver.h"
#include "transcoder/net/upstream/upstream_quotes.h"
#include "transcoder/net/upstream/upstream_unit.h"

namespace transcoder {

// In what the clients differ.
struct UpstreamKind {
    int market;
    uint8_t sourceCode;
    // The client's name in messages.
    const char* name;
    // In "l2mdx.ini": the section of the server, and the key of [SETTING] with the kilobytes that each link
    // receives ahead.
    const char* section;
    const char* receiveKey;
    const char* threadName;

    // The server's number of the market, and the functions by which it is asked for it.
    uint8_t upstreamMarket;
    common::UpstreamFunction codes;
    common::UpstreamFunction indexes;
    common::UpstreamFunction stocks;
    common::UpstreamFunction snapshots;

    // HHMMSS: from when on pushes are due in the morning.
    int firstPush;
    // What is logged of a market with another date, as a format, and of one without codes.
    const char* otherDate;
    const char* noCodes;
};

class UpstreamClient : public CQuoteDriver {
public:
    ~UpstreamClient() override { UpstreamClient::Stop(); }

    bool Start() override;
    // The tables stay, and stay ready.
    bool Stop() override;
    bool IsWorking() const override { return isRegistered_; }
    // Leaves it to the thread, which can ask only as long as it isn't registered.
    int ReloadIndexAndStocks() override;

protected:
    // Only Level-2 clients have pushes.
    UpstreamClient(MarketHost& host, const UpstreamKind& kind, Level2Pushes* pushes,
                   common::HttpInit httpInit);

    // Null without Level 2.
    const std::unique_ptr<Level2Store> level2_;

private:
    void Run();
    void Pass();

    // The way to the pushes: what is missing is connected or asked for when it is due.
    void HoldLinks();
    bool ConnectWhenDue(CUpstreamUnit& link, const char* port, const char* name);
    void AskForNext();
    void LogIn();
    void Register();
    void AskForTable(common::UpstreamFunction function);
    void AskForPage(common::UpstreamFunction function, int start);
    void AskForIndexes();
    void AskForStocks(int start);
    void AskForSnapshots();
    void ServeReload();

    void Receive();
    void TakeFrames(CUpstreamUnit& link);
    void TakeFrame(CUpstreamUnit& link, common::Bytes frame);
    void TakeError(common::UpstreamFunction function, int error, bool isAnswer);
    void TakeMessage(const UpstreamMessage& message);
    void TakeLogin(common::Bytes data);
    void TakeMarket(common::Bytes data);
    bool IsReadyForToday(const common::UpstreamMarket& market);
    void TakeRegistration(int status);
    void TakeMarketTime(common::Bytes data);

    void TakeQuotes(common::UpstreamFunction function, const TakenMessage& taken);
    void TakeBadData(common::UpstreamFunction function);
    void EndCodes();
    void EndPage(int nextStart);
    void EndStocks();
    void EndTables();
    bool HasTables() const { return readiness_.Dates().codeTable != 0; }

    void Watch();
    bool ArePushesDue() const;
    void CollectCodes();
    void DropLinks();

    // The operator's text of all driver libraries and Level-2 sources.
    void Show(const char* text);
    void Tell(const char* text) const;
    void TellOfLevel2(const char* text) const;

    const UpstreamKind& kind_;
    UpstreamQuotes decoder_;
    std::atomic<bool> isRegistered_ = false;
    std::atomic<bool> isReloadWanted_ = false;

    const int receiveKilobytes_;

    // All below is the thread's.
    CUpstreamUnit requests_;
    CUpstreamUnit pushes_;
    bool isLoggedIn_ = false;
    common::UpstreamRegistration registration_{};
    // Where the page that is awaited starts.
    int pageStart_ = 0;
    bool awaitsFirstTables_ = false;
    bool collectsCodes_ = false;
    // As the server last told them; a change from 0 says that it has begun anew.
    int centreState_ = 0;
    int quoteState_ = 1;
    // When quotes last came as an answer, HHMMSS.
    int quotedAt_ = 0;
    // Real ticks.
    uint64_t silentSince_ = 0;
    uint64_t heartbeatDueAt_ = 0;

    MThread thread_;
};

}  // namespace transcoder
