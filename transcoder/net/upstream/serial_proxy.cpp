#include "transcoder/net/upstream/serial_proxy.h"

#include "common/wire/serial_proxy.h"
#include "platform/threads.h"

namespace transcoder {
namespace {

using platform::SocketHandle;

constexpr int kReplyMillis = 10000;
constexpr int kReadsOfAReply = 3;
constexpr int kPauseMillis = 1000;

template <class Body>
bool SendRequest(SocketHandle socket, const Body& body) {
    const common::SerialProxyRequest request(body);
    return platform::Send(socket, common::RecordBytes(request)) == sizeof(request);
}

bool AskForServer(SocketHandle socket, std::string_view host, uint16_t port) {
    const uint16_t networkPort = __builtin_bswap16(port);
    const uint32_t address = platform::ParseAddress(host);
    if (address != platform::kNoAddress)
        return SendRequest(socket, common::SerialProxyAddress{.address = address, .port = networkPort});
    common::SerialProxyHost server{.port = networkPort};
    host.copy(server.name, common::SerialProxyHost::kLongestName);
    return SendRequest(socket, server);
}

// Takes no byte beyond the reply: the next one is the server's.
SerialProxyResult ReceiveReply(SocketHandle socket, SerialProxyResult ifCut, SerialProxyResult ifRefused) {
    common::SerialProxyReply reply;
    common::MutableBytes missing = common::MutableRecordBytes(reply);
    for (int reads = 1;; ++reads) {
        const platform::Result received = platform::Receive(socket, missing);
        if (received <= 0) return SerialProxyResult::kNoProxy;
        missing = missing.subspan(received);
        if (missing.empty()) return reply.status == 0 ? SerialProxyResult::kConnected : ifRefused;
        if (reads == kReadsOfAReply) return ifCut;
        platform::SleepReal(kPauseMillis);
    }
}

}  // namespace

SerialProxyResult ConnectViaSerialProxy(SocketHandle socket, const platform::SocketAddress& proxy,
                                        std::string_view host, uint16_t port) {
    using enum SerialProxyResult;
    if (platform::Failed(platform::Connect(socket, proxy)) ||
        !SendRequest(socket, common::SerialProxyGreeting{}) ||
        platform::Failed(platform::SetReceiveTimeout(socket, kReplyMillis)))
        return kNoProxy;
    const SerialProxyResult greeted = ReceiveReply(socket, kNotGreeted, kNotGreeted);
    if (greeted != kConnected) return greeted;
    if (!AskForServer(socket, host, port)) return kNoProxy;
    return ReceiveReply(socket, kNoAnswer, kServerRefused);
}

}  // namespace transcoder
