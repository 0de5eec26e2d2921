#include "transcoder/net/upstream/socks_proxy.h"

#include <string>

#include "platform/clock.h"

namespace transcoder {
namespace {

using enum SocksResult;

constexpr int kDialogueMillis = 10000;

constexpr uint8_t kVersion4 = 4;
constexpr uint8_t kVersion5 = 5;
constexpr uint8_t kConnectCommand = 1;
constexpr uint8_t kGranted4 = 'Z';

constexpr uint8_t kWithoutLogin = 0;
constexpr uint8_t kWithLogin = 2;
constexpr uint8_t kNoCommonMethod = 0xFF;
constexpr uint8_t kLoginVersion = 1;

enum AddressType : uint8_t { kAddress4 = 1, kHostName = 3, kAddress6 = 4 };

#pragma pack(push, 1)
// Addresses and ports are in network byte order.
struct Request4 {
    uint8_t version = kVersion4;
    uint8_t command = kConnectCommand;
    uint16_t port = 0;
    uint32_t address = 0;
    // An empty text.
    uint8_t user = 0;
};
struct Answer4 {
    uint8_t version;
    uint8_t status;
    uint8_t reserved[6];
};

struct Greeting5 {
    uint8_t version = kVersion5;
    uint8_t methodCount = 1;
    uint8_t method = kWithoutLogin;
};
// To the greeting, where the second byte is the method, and to the login.
struct ShortAnswer5 {
    uint8_t version;
    uint8_t status;
};
struct Request5 {
    uint8_t version = kVersion5;
    uint8_t command = kConnectCommand;
    uint8_t reserved = 0;
    uint8_t addressType = kAddress4;
    uint32_t address = 0;
    uint16_t port = 0;
};
// An address of the proxy follows, and its port.
struct Answer5 {
    uint8_t version;
    uint8_t status;
    uint8_t reserved;
    uint8_t addressType;
};
#pragma pack(pop)
static_assert(sizeof(Request4) == 9 && sizeof(Answer4) == 8 && sizeof(Request5) == 10);

class Dialogue {
public:
    explicit Dialogue(platform::SocketHandle socket) : socket_(socket) {}

    bool Connect(const platform::SocketAddress& proxy) const {
        return !platform::Failed(platform::Connect(socket_, proxy, MillisLeft()));
    }
    // A new socket has room for it all.
    bool Send(common::Bytes request) const { return platform::Send(socket_, request) == std::ssize(request); }
    bool Receive(common::MutableBytes missing) const {
        while (!missing.empty()) {
            const int millis = MillisLeft();
            if (millis <= 0 || platform::Failed(platform::SetReceiveTimeout(socket_, millis))) return false;
            const platform::Result received = platform::Receive(socket_, missing);
            if (received <= 0) return false;
            missing = missing.subspan(received);
        }
        return true;
    }
    template <class Answer>
    bool ReceiveRecord(Answer& answer) const {
        return Receive(common::MutableRecordBytes(answer));
    }
    bool FindServer(std::string_view host, uint32_t& address) const {
        address = platform::ResolveHost(host, MillisLeft());
        return address != platform::kNoAddress;
    }

private:
    int MillisLeft() const { return static_cast<int>(end_ - platform::TickMillis()); }

    const platform::SocketHandle socket_;
    const uint64_t end_ = platform::TickMillis() + kDialogueMillis;
};

SocksResult LogIn(const Dialogue& proxy, const SocksLogin& login) {
    std::string request(1, static_cast<char>(kLoginVersion));
    for (const std::string_view text : {login.user, login.password}) {
        request += static_cast<char>(text.size());
        request += text;
    }
    ShortAnswer5 answer;
    const bool isAccepted = proxy.Send(common::BytesOf(request)) && proxy.ReceiveRecord(answer) &&
                            answer.version == kLoginVersion && answer.status == 0;
    return isAccepted ? kConnected : kLoginRefused;
}

SocksResult Greet(const Dialogue& proxy, const SocksLogin& login) {
    if (!proxy.Send(
            common::RecordBytes(Greeting5{.method = login.user.empty() ? kWithoutLogin : kWithLogin})))
        return kNotAsked;
    ShortAnswer5 answer;
    if (!proxy.ReceiveRecord(answer)) return kNoAnswer;
    if (answer.version != kVersion5) return kBadAnswer;
    if (answer.status == kWithLogin) return LogIn(proxy, login);
    if (answer.status == kNoCommonMethod) return kNoMethod;
    return answer.status == kWithoutLogin ? kConnected : kOtherMethod;
}

bool ReceiveOwnAddress(const Dialogue& proxy, uint8_t type) {
    uint8_t length = type == kAddress6 ? 16 : 4;
    if (type == kHostName && !proxy.ReceiveRecord(length)) return false;
    uint8_t addressAndPort[UINT8_MAX + sizeof(uint16_t)];
    return proxy.Receive(common::MutableBytes(addressAndPort).first(length + sizeof(uint16_t)));
}

}  // namespace

SocksResult ConnectSocks4(platform::SocketHandle socket, const platform::SocketAddress& proxy,
                          std::string_view host, uint16_t port) {
    const Dialogue dialogue(socket);
    if (!dialogue.Connect(proxy)) return kNoProxy;
    uint32_t address;
    if (!dialogue.FindServer(host, address)) return kUnknownServer;
    if (!dialogue.Send(common::RecordBytes(Request4{.port = __builtin_bswap16(port), .address = address})))
        return kNotAsked;
    Answer4 answer;
    if (!dialogue.ReceiveRecord(answer)) return kNoAnswer;
    return answer.status == kGranted4 ? kConnected : kBadAnswer;
}

SocksResult ConnectSocks5(platform::SocketHandle socket, const platform::SocketAddress& proxy,
                          std::string_view host, uint16_t port, const SocksLogin& login) {
    const Dialogue dialogue(socket);
    if (!dialogue.Connect(proxy)) return kNoProxy;
    if (const SocksResult greeted = Greet(dialogue, login); greeted != kConnected) return greeted;
    uint32_t address;
    if (!dialogue.FindServer(host, address)) return kUnknownServer;
    if (!dialogue.Send(common::RecordBytes(Request5{.address = address, .port = __builtin_bswap16(port)})))
        return kServerNotAsked;
    Answer5 answer;
    if (!dialogue.ReceiveRecord(answer)) return kNoServerAnswer;
    if (answer.status != 0) return kServerRefused;
    return ReceiveOwnAddress(dialogue, answer.addressType) ? kConnected : kNoServerAnswer;
}

}  // namespace transcoder
