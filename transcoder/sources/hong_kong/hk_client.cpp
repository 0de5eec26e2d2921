#include "transcoder/sources/hong_kong/hk_client.h"

#include <vector>

#include "platform/clock.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"

namespace transcoder {

namespace {

// About so long new codes are gathered before they go into the table.
constexpr int kPassMillis = 50;
constexpr size_t kLargestDatagram = 65536;

}  // namespace

bool CHkClient::Start() {
    if (isStarted_) return true;
    if (OpenSocket() && HkFeed::Start()) {
        if (!Failed(thread_.Start("HkRecvData", [this] { Receive(); }))) return true;
        WriteLog(kLogError, "[香港]启动行情接收线程失败");
    }
    Stop();
    return false;
}

bool CHkClient::OpenSocket() {
    const int port = ReadIntegerSetting(kSettingsFile, "HK", "Port", kDefaultHkPort);
    if (port <= 0 || port > UINT16_MAX) {
        WriteLogFormat(kLogError, "[香港]行情接收端口[%d]配置有误", port);
        return false;
    }
    const Result opened = platform::OpenDatagramReceiver(static_cast<uint16_t>(port), kPassMillis);
    if (Failed(opened)) {
        WriteLogFormat(kLogError, "[香港]开启行情接收端口[%d]失败,代码[%s]", port,
                       NumberAndWords(opened).c_str());
        return false;
    }
    socket_ = opened;
    return true;
}

bool CHkClient::Stop() {
    if (socket_ == platform::kNoSocket) return true;
    // However long it takes: socket and table are the thread's until it has ended.
    if (thread_.Stop() != 0) thread_.Stop(platform::kForever);
    platform::CloseSocket(socket_);
    socket_ = platform::kNoSocket;
    return HkFeed::Stop();
}

void CHkClient::Receive() {
    std::vector<uint8_t> buffer(kLargestDatagram);
    while (!platform::StopRequested()) {
        thread_.CheckPoint();
        ReceivePass(buffer);
        EndPass();
    }
}

void CHkClient::ReceivePass(common::MutableBytes buffer) {
    const uint64_t start = platform::TickMillis();
    while (platform::TickMillis() - start < kPassMillis && !platform::StopRequested()) {
        platform::SocketAddress sender;
        const Result size = platform::ReceiveFrom(socket_, buffer, sender);
        if (size == platform::kTimedOut || size == platform::kInterrupted) return;
        if (Failed(size)) return MThread::Sleep(kPassMillis);
        Hear(buffer.first(size));
    }
}

}  // namespace transcoder
