// The other end of the relay drivers: checks their logins, answers with the tables of its markets and passes
// on the markets' pushes. What is pushed while a driver fetches its tables, it gets when it registers.
//
// Markets push through the host's block, which is a driver's too: its functions find the server, so there is
// one at a time. Their reset drops the market's clients, which then log in anew.
#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "common/wire/relay_protocol.h"
#include "sample/relay/frame_server.h"
#include "sample/relay/relay_access.h"
#include "sample/relay/relay_market.h"

namespace sample {

class RelayServer final : public FrameServer {
public:
    explicit RelayServer(RelayAccess access) : access_(std::move(access)) { current_ = this; }
    ~RelayServer();

    // Before the start. The market must outlive the server's end.
    void Add(uint8_t number, uint16_t driverKind, const RelayMarket& market) {
        markets_[number] = {driverKind, &market};
    }
    // The port, which the system chooses. Failures are thrown.
    uint16_t Start() { return ListenOn(1).front(); }

    static common::DriverHostBlock HostBlock();

private:
    struct Market {
        uint16_t driverKind = 0;
        const RelayMarket* source = nullptr;
    };
    struct Push {
        uint8_t dataKind;
        std::vector<uint8_t> body;
    };
    struct Client {
        // 0 before the login.
        uint8_t market = 0;
        bool isLoading = false;
        bool isRegistered = false;
        bool isSilent = false;
        // While it loads.
        std::vector<Push> missed{};
    };

    void Take(const Message& message, common::Bytes body) override;
    void Answer(const Message& message, common::Bytes body);
    void LogIn(const Message& message, common::Bytes body, Client& client);
    void AnswerMarketInfo(const Message& message, Client& client);
    void AnswerTable(const Message& message, common::Bytes body, const RelayMarket& market);
    void Register(const Message& message, Client& client);

    void Send(const Message& message, common::Bytes body, int blocks = 1, int block = 0);
    void Refuse(const Message& message, std::string_view reason);

    void PassOn(uint8_t market, uint8_t dataKind, common::Bytes body);
    void SendPush(uint32_t link, uint8_t dataKind, common::Bytes body);
    void PushOtherDate(uint32_t link, uint8_t market, uint8_t dataKind);
    void DropClients(uint8_t market);

    static inline RelayServer* current_ = nullptr;

    const RelayAccess access_;
    std::map<uint8_t, Market> markets_;

    std::map<uint32_t, Client> clients_;
    uint16_t pushSequence_ = common::kFirstPushSequence;
};

}  // namespace sample
