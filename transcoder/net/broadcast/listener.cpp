#include "transcoder/net/broadcast/listener.h"

#include <utility>

#include "common/text.h"
#include "platform/clock.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

// The longest time between two idle checks.
constexpr int kPassMillis = 50;

}  // namespace

CListener::CListener(const BroadcastSettings& settings, EngineState& state, uint16_t port,
                     PartnerWatch::IsOnOurTree isOnOurTree)
    : port_(port), watch_(settings, state, std::move(isOnOurTree)) {}

bool CListener::Open() {
    constexpr std::string_view kNotOpened = "开启监听接收端口失败";
    if (socket_ != platform::kNoSocket) return true;
    const Result opened =
        platform::OpenDatagramReceiver(port_, static_cast<int>(platform::RealMillis(kPassMillis)));
    if (Failed(opened))
        return Fail(common::Format("%s,端口[%d]: %s", std::string(kNotOpened).c_str(), port_,
                                   NumberAndWords(opened).c_str()));
    socket_ = opened;

    if (Failed(platform::EnableBroadcast(socket_))) return Fail("开启监听接收端口失败（2）");
    if (Failed(thread_.Start("listen", [this] { Listen(); }))) return Fail(kNotOpened);
    return true;
}

bool CListener::Fail(std::string_view warning) {
    WriteWarningLog(warning);
    Close();
    return false;
}

void CListener::Close() {
    if (socket_ == platform::kNoSocket) return;
    // However long it takes: the socket's number must not be given to another while the thread uses it.
    if (thread_.Stop() != 0) thread_.Stop(platform::kForever);
    platform::CloseSocket(socket_);
    socket_ = platform::kNoSocket;
}

void CListener::Listen() {
    uint8_t datagram[sizeof(common::BroadcastBlock)];
    while (!platform::StopRequested()) {
        thread_.CheckPoint();
        platform::SocketAddress sender;
        const Result size = platform::ReceiveFrom(socket_, datagram, sender);
        if (Failed(size) && size != platform::kTimedOut && size != platform::kInterrupted)
            MThread::Sleep(kPassMillis);

        const common::CalendarTime now = platform::WallTime();
        if (size > 0) watch_.Hear(common::BytesOf(datagram, size), now);
        watch_.CheckIdle(now);
    }
}

}  // namespace transcoder
