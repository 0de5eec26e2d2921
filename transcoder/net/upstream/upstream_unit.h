// One of the two links of an upstream client: the socket to its server, the frames that come over it and the
// requests that wait for their answers. For the client's thread.
#pragma once

#include <string>
#include <vector>

#include "common/lzw.h"
#include "common/wire/upstream_messages.h"
#include "transcoder/net/upstream/server_route.h"

namespace transcoder {

// The key in "l2mdx.ini" that has a port, and the port without it.
struct PortSetting {
    const char* key;
    int usual;
};

class CUpstreamUnit {
public:
    // The name is for the log, the section that of the server.
    CUpstreamUnit(const char* name, const char* section, const PortSetting& port, int receiveBytes,
                  common::HttpInit httpInit);
    ~CUpstreamUnit() { Close(); }
    CUpstreamUnit(const CUpstreamUnit&) = delete;
    CUpstreamUnit& operator=(const CUpstreamUnit&) = delete;

    // Half a minute of the market's day after the last attempt.
    bool IsConnectDue() const;
    // By the settings as they are now.
    bool Connect();
    // Forgets what has come and what is awaited.
    void Close();
    bool IsConnected() const { return socket_ != platform::kNoSocket; }
    platform::SocketHandle Socket() const { return socket_; }
    // The login in the settings when the link was last connected.
    const std::string& User() const { return user_; }
    const std::string& Password() const { return password_; }

    // Both do nothing without a connection, and close one that takes no more. Ask awaits an answer.
    void Ask(common::UpstreamFunction function, common::Bytes parameters = {});
    void SendHeartbeat();

    bool Awaits(common::UpstreamFunction function) const;
    // A frame of an answer has come. False when it wasn't awaited.
    bool TakeAnswer(common::UpstreamFunction function, bool isLast);
    // For half a minute of real time nothing has come of an answer.
    bool IsOverdue() const;

    // Takes in what the socket has. Closes the link when the server has, and after an error.
    void Receive();
    // The body of the next whole frame, which is good until the next call of either. A frame with a wrong
    // checksum closes the link.
    bool NextFrame(common::Bytes& body);

private:
    struct Awaited {
        common::UpstreamFunction function;
        uint64_t since;
    };

    ServerRoute ReadSettings();
    void Send(uint8_t family, common::UpstreamFunction function, common::Bytes parameters);

    const char* const name_;
    const char* const section_;
    const PortSetting port_;
    const int receiveBytes_;
    const common::HttpInit httpInit_;

    platform::SocketHandle socket_ = platform::kNoSocket;
    // Paced ticks.
    uint64_t connectDueAt_ = 0;
    std::string user_;
    std::string password_;
    std::vector<Awaited> awaited_;

    std::vector<uint8_t> buffer_;
    // What of the buffer isn't taken yet.
    size_t begin_ = 0;
    size_t end_ = 0;
    common::MLZW8K codec_;
    std::vector<uint8_t> expanded_;
};

}  // namespace transcoder
