#include "Dornavel/tunnel.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/socket.h>

#include <filesystem>

#include "common/wire/http_proxy.h"
#include "platform/clock.h"
#include "platform/libraries.h"
#include "platform/threads.h"

namespace dornavel {
namespace {

using namespace platform;

constexpr const char* kLoopback = "127.0.0.1";
constexpr const char* kAgreement = "HTTP/1.1 200 OK\r\n\r\n";

// Up to the mark, or all until the peer closes.
std::string ReceiveUntil(SocketHandle socket, std::string_view mark) {
    std::string text;
    for (char byte; !text.ends_with(mark) && Receive(socket, common::MutableRecordBytes(byte)) == 1;)
        text += byte;
    return text;
}

// Answers one request with the pieces, a pause behind each, and closes.
class Proxy {
public:
    explicit Proxy(std::vector<std::string> pieces, int pauseMillis = 0) {
        Bind(listener_, address, false);
        Listen(listener_, 1);
        GetLocalAddress(listener_, address);
        thread_.Start("proxy", [=, this] { Serve(pieces, pauseMillis); });
    }
    ~Proxy() {
        Finish();
        CloseSocket(listener_);
    }

    // The request that came.
    std::string Finish() {
        thread_.RequestStop();
        thread_.WaitForEnd(kForever);
        return request_;
    }

    SocketAddress address{ParseAddress(kLoopback), 0};

private:
    void Serve(const std::vector<std::string>& pieces, int pauseMillis) {
        SocketAddress peer;
        const Result client = Accept(listener_, peer);
        if (Failed(client)) return;
        request_ = ReceiveUntil(client, "\r\n\r\n");
        for (const std::string& piece : pieces) {
            Send(client, common::BytesOf(piece));
            SleepReal(pauseMillis);
        }
        CloseSocket(client);
    }

    const SocketHandle listener_ = CreateSocket(SocketKind::kStream);
    std::string request_;
    Thread thread_;
};

class Dornavel : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_EQ(library.Load(LIBRARY_FOLDER "/Dornavel.dll"), kSuccess);
        library.Bind(common::kHttpInitName, http_Init);
        ASSERT_NE(http_Init, nullptr);
    }
    void TearDown() override { EXPECT_EQ(CountDescriptors(), descriptors); }

    static ptrdiff_t CountDescriptors() {
        return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
    }

    const ptrdiff_t descriptors = CountDescriptors();
    Library library;
    common::HttpInit http_Init = nullptr;
};

TEST_F(Dornavel, HandsOverAPlainSocketWithAllThatTheTargetHasSent) {
    const std::vector<std::string> kReplies[] = {
        {"HTTP/1.1 200 Connection established\r\nVia: proxy\r\n\r\n\r\nquotes"},
        {"HTTP/1.0 2", "04\r\n\r", "\n\r\nquotes"},
        {"HTTP/1.0 200 OK\n\n\r\nquotes"},
    };
    for (const auto& reply : kReplies) {
        SCOPED_TRACE(reply[0]);
        Proxy proxy(reply, 10);
        const SocketHandle socket = http_Init("Feed-1.example", 65535, kLoopback, proxy.address.port, 1);
        ASSERT_NE(socket, kNoSocket);
        EXPECT_EQ(ReceiveUntil(socket, "quotes"), "\r\nquotes");
        EXPECT_EQ(proxy.Finish(),
                  "CONNECT Feed-1.example:65535 HTTP/1.0\r\nHost: Feed-1.example:65535\r\n\r\n");

        timeval timeout{1, 1};
        socklen_t size = sizeof(timeout);
        getsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &timeout, &size);
        EXPECT_EQ(timeout.tv_sec + timeout.tv_usec, 0);
        EXPECT_EQ(fcntl(socket, F_GETFL) & O_NONBLOCK, 0);
        CloseSocket(socket);
    }
}

TEST_F(Dornavel, FailsUnlessTheProxyAgrees) {
    const std::string kReplies[] = {
        "HTTP/1.1 407 Login needed\r\nX: 200 OK\r\n\r\n",
        "HTTP/1.1 302 200\r\n\r\n",
        "HTTP/1.1 2000 OK\r\n\r\n",
        "HTTP/1.1 2xx OK\r\n\r\n",
        "HTTP/1.1\r\n\r\n",
        "SMTP 200 OK\r\n\r\n",
        "HTTP/1.1 200 OK\r\n",
        "HTTP/1.1 200 OK\r\nX: " + std::string(20000, 'x') + "\r\n\r\n",
    };
    for (const std::string& reply : kReplies) {
        const Proxy proxy({reply});
        EXPECT_EQ(http_Init("feed", 80, kLoopback, proxy.address.port, 1), kNoSocket) << reply.substr(0, 40);
    }
}

TEST_F(Dornavel, FailsWhenNobodyListens) {
    const SocketHandle deaf = CreateSocket(SocketKind::kStream);
    SocketAddress address{ParseAddress(kLoopback), 0};
    Bind(deaf, address, false);
    GetLocalAddress(deaf, address);
    EXPECT_EQ(http_Init("feed", 80, kLoopback, address.port, 1), kNoSocket);
    CloseSocket(deaf);
}

TEST_F(Dornavel, SendsNothingForBadArguments) {
    Proxy proxy({kAgreement});
    const int port = proxy.address.port;
    const std::string tooLong(256, 'a');
    for (const char* host : {"feed\r\nX: 1", "feed\nx", "feed x", "other:25", "a@b", "", tooLong.c_str()})
        EXPECT_EQ(http_Init(host, 80, kLoopback, port, 1), kNoSocket) << host;
    EXPECT_EQ(http_Init(nullptr, 80, kLoopback, port, 1), kNoSocket);
    EXPECT_EQ(http_Init("feed", 0, kLoopback, port, 1), kNoSocket);
    EXPECT_EQ(http_Init("feed", 65536 + 80, kLoopback, port, 1), kNoSocket);
    EXPECT_EQ(http_Init("feed", 80, kLoopback, 65536 + port, 1), kNoSocket);
    EXPECT_EQ(http_Init("feed", 80, nullptr, port, 1), kNoSocket);
    EXPECT_EQ(proxy.Finish(), "");
}

TEST_F(Dornavel, GivesUpInTimeOnAProxyThatIsSilentOrDrips) {
    std::vector<std::string> drips(200, "X: 1\r\n");
    drips.front() = "HTTP/1.1 200 OK\r\n";
    drips.back() = "\r\n";
    for (const int pauseMillis : {60000, 50}) {
        const Proxy proxy(drips, pauseMillis);
        const uint64_t start = TickMillis();
        EXPECT_EQ(OpenTunnel(proxy.address, "feed", 80, 300), kNoSocket);
        EXPECT_LT(TickMillis() - start, 5000u);
    }
}

}  // namespace
}  // namespace dornavel
