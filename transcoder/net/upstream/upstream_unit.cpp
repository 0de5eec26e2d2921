#include "transcoder/net/upstream/upstream_unit.h"

#include <algorithm>
#include <atomic>

#include "common/checksum.h"
#include "common/wire/frames.h"
#include "platform/clock.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"

namespace transcoder {
namespace {

using common::UpstreamFunction;

constexpr int kConnectMillis = 30000;
constexpr int kAnswerMillis = 30000;

constexpr size_t kBufferBytes = 64 << 10;
constexpr size_t kExpandedBytes = common::kFrameBufferSize - sizeof(common::ShortFrame);

constexpr uint8_t kHeartbeatFamily = 0;

// One count for the requests of all clients.
uint16_t NextRequestSequence() {
    static std::atomic<uint32_t> last = 0;
    return static_cast<uint16_t>(++last % common::kFirstUpstreamPush);
}

}  // namespace

CUpstreamUnit::CUpstreamUnit(const char* name, const char* section, const PortSetting& port, int receiveBytes,
                             common::HttpInit httpInit)
    : name_(name),
      section_(section),
      port_(port),
      receiveBytes_(receiveBytes),
      httpInit_(httpInit),
      buffer_(kBufferBytes),
      expanded_(kExpandedBytes) {}

ServerRoute CUpstreamUnit::ReadSettings() {
    MIniFile ini;
    ini.Open(kSettingsFile);
    const auto readText = [&](const char* section, const char* key, const char* usual = "") {
        return std::string(ini.ReadString(section, key, usual));
    };
    const auto readPort = [&](const char* section, const char* key, int usual) {
        return static_cast<uint16_t>(ini.ReadInteger(section, key, usual));
    };
    user_ = readText(section_, "User");
    password_ = readText(section_, "Psw");
    return {.host = readText(section_, "ServerIP", "127.0.0.1"),
            .port = readPort(section_, port_.key, port_.usual),
            .proxy = {.kind = ProxyKind{ini.ReadInteger("Proxy", "Enable", 0)},
                      .host = readText("Proxy", "IP"),
                      .port = readPort("Proxy", "Port", 0),
                      .user = readText("Proxy", "User"),
                      .password = readText("Proxy", "Psw")},
            .receiveBytes = receiveBytes_};
}

bool CUpstreamUnit::IsConnectDue() const { return platform::PacedMillis() >= connectDueAt_; }

bool CUpstreamUnit::Connect() {
    Close();
    connectDueAt_ = platform::PacedMillis() + kConnectMillis;
    const ServerRoute route = ReadSettings();
    const platform::Result socket = ConnectToServer(route, httpInit_);
    const bool hasFailed = platform::Failed(socket);
    if (!hasFailed) socket_ = socket;
    WriteLogFormat(kLogSystem, "[%s]连接服务器%s:%d%s[%s]", name_, route.host.c_str(), route.port,
                   hasFailed ? "失败" : "成功",
                   hasFailed ? NumberAndWords(socket).c_str() : std::to_string(socket).c_str());
    return IsConnected();
}

void CUpstreamUnit::Close() {
    if (IsConnected()) platform::CloseSocket(socket_);
    socket_ = platform::kNoSocket;
    awaited_.clear();
    begin_ = end_ = 0;
}

void CUpstreamUnit::Ask(UpstreamFunction function, common::Bytes parameters) {
    if (IsConnected()) awaited_.push_back({function, platform::TickMillis()});
    Send(common::kUpstreamFamily, function, parameters);
}

void CUpstreamUnit::SendHeartbeat() { Send(kHeartbeatFamily, UpstreamFunction{0}, {}); }

void CUpstreamUnit::Send(uint8_t family, UpstreamFunction function, common::Bytes parameters) {
    if (!IsConnected()) return;
    const common::UpstreamRequestHead head{family, function, NextRequestSequence()};
    std::string body(common::RecordText(head));
    body += common::TextOf(parameters);
    std::string frame(common::RecordText(common::HeadForBody(common::BytesOf(body))));
    frame += body;

    const platform::Result sent = platform::Send(socket_, common::BytesOf(frame));
    if (sent == std::ssize(frame)) return;
    WriteLog(kLogWarning, platform::Failed(sent) ? "发送堵塞，断开连接" : "发送异常，断开连接");
    Close();
}

bool CUpstreamUnit::Awaits(UpstreamFunction function) const {
    return std::ranges::find(awaited_, function, &Awaited::function) != awaited_.end();
}

bool CUpstreamUnit::TakeAnswer(UpstreamFunction function, bool isLast) {
    const auto awaited = std::ranges::find(awaited_, function, &Awaited::function);
    if (awaited == awaited_.end()) return false;
    awaited->since = platform::TickMillis();
    if (isLast) awaited_.erase(awaited);
    return true;
}

bool CUpstreamUnit::IsOverdue() const {
    const uint64_t now = platform::TickMillis();
    return std::ranges::any_of(awaited_,
                               [&](const Awaited& one) { return now - one.since >= kAnswerMillis; });
}

void CUpstreamUnit::Receive() {
    if (!IsConnected()) return;
    end_ = std::copy(buffer_.begin() + begin_, buffer_.begin() + end_, buffer_.begin()) - buffer_.begin();
    begin_ = 0;
    const platform::Result received = platform::Receive(socket_, common::MutableBytes(buffer_).subspan(end_));
    if (received > 0)
        end_ += received;
    else if (received != platform::kWouldBlock)
        Close();
}

bool CUpstreamUnit::NextFrame(common::Bytes& body) {
    for (;;) {
        // Whatever stands before a frame is passed over.
        const auto end = buffer_.begin() + end_;
        begin_ = std::find(buffer_.begin() + begin_, end, common::kShortFrameFlag) - buffer_.begin();
        common::ShortFrame head;
        const common::Result size =
            common::CutShortFrame(common::Bytes(buffer_).subspan(begin_, end_ - begin_), head, body);
        if (size <= 0) return false;
        begin_ += size;

        if (common::Crc16(body) != head.crc) {
            WriteLog(kLogWarning, "crc校验失败,断开重连！");
            Close();
            return false;
        }
        if ((head.lengthWord & ~common::kFrameLengthMask) == 0) return true;
        const common::Result length = codec_.Decompress(body, expanded_);
        if (length > 0) {
            body = common::Bytes(expanded_).first(length);
            return true;
        }
        WriteLog(kLogWarning, "数据解压缩失败");
    }
}

}  // namespace transcoder
