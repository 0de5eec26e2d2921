#include "PublicLibrary/EngineLib/UnitCode/CommUnit/srv_comm_iocp.h"

#include <gmock/gmock.h>

#include <random>

#include "PublicLibrary/EngineLib/UnitCode/test_threads.h"
#include "common/text.h"
#include "platform/clock.h"
#include "platform/test_files.h"
#include "platform/test_folder.h"
#include "platform/test_strangers.h"

namespace engine {
namespace {

using common::Bytes;
using common::BytesOf;
using common::TextOf;
using namespace std::string_literals;
using testing::HasSubstr;
using testing::MatchesRegex;

constexpr auto kConnected = IocpMessageKind::kConnected;
constexpr auto kClosedByPeer = IocpMessageKind::kClosedByPeer;
constexpr auto kClosedOtherwise = IocpMessageKind::kClosedOtherwise;
constexpr auto kRequest = IocpMessageKind::kRequest;

// Seeded with the size, so two calls with the same size give the same bytes and a failure can be
// repeated. The bytes don't compress, which makes them a counterpart to runs of one letter.
std::string RandomBytes(size_t size) {
    std::mt19937 random(static_cast<uint32_t>(size));
    std::string bytes(size, '\0');
    for (char& byte : bytes) byte = static_cast<char>(random());
    return bytes;
}

// Encodes into a full-sized buffer and cuts it to the length that EncodePacket returns. A negative
// result becomes an empty string, so a frame that couldn't be encoded sends nothing.
std::string FrameOf(const PacketFields& fields, std::string_view payload) {
    std::string frame(common::kFrameBufferSize, '\0');
    const Result size =
        EncodePacket(fields, BytesOf(payload), common::MutableBytesOf(frame.data(), frame.size()));
    frame.resize(std::max(size, 0));
    return frame;
}

class Client {
public:
    explicit Client(uint16_t port) {
        MSocket::Create(socket_, SocketKind::kStream);
        // Fails when a full server refuses the link fast enough.
        MSocket::Connect(socket_, "127.0.0.1", port);
        MSocket::SetRecvTimeout(socket_, 60'000);
    }
    // Takes over the socket alone: received_ and reader_ start afresh, so a client has to be moved
    // before its first Receive. The source is left with kNoSocket, and its destructor then doesn't
    // close the socket that has moved. A growing vector of clients relies on this.
    Client(Client&& other) : socket_(std::exchange(other.socket_, kNoSocket)) {}
    ~Client() { Close(); }

    // The handle is swapped out before it is closed, so the destructor doesn't close the same
    // handle again after an explicit Close or Abort.
    void Close() { MSocket::Close(std::exchange(socket_, kNoSocket)); }
    void Abort() { MSocket::CloseAbort(std::exchange(socket_, kNoSocket)); }
    Result Send(std::string_view bytes) { return MSocket::SendAll(socket_, BytesOf(bytes), 1); }
    // "type1 type2 code payload" of the next frame; "" when the server has closed.
    std::string Receive() {
        Result size;
        // Read gives 0 while the frame is incomplete, so more bytes are fetched and the whole of
        // received_ is read again. A negative size leaves the loop and fails the check below it.
        while ((size = reader_.Read(BytesOf(received_))) == 0) {
            const std::string more = ReceivePart();
            if (more.empty()) return "";
            received_ += more;
        }
        EXPECT_GT(size, 0);
        const std::string answer = common::Format("%d %d %d ", reader_.type1, reader_.type2, reader_.code) +
                                   std::string(TextOf(reader_.payload));
        // Bytes behind this frame stay for the next Receive, since one part can hold several
        // frames. The answer already has its own copy of the payload.
        received_.erase(0, size);
        return answer;
    }
    // Collects raw bytes straight from the socket until it is closed. What an earlier Receive left
    // in received_ is not included, so the two aren't mixed on one client.
    std::string ReceiveAll() {
        std::string all, part;
        while (!(part = ReceivePart()).empty()) all += part;
        return all;
    }
    bool IsClosed() { return ReceivePart().empty(); }

private:
    std::string ReceivePart() {
        std::string part(1 << 16, '\0');
        // A failed Recv, a timeout among them, is clamped to 0 and looks like a closed connection
        // to the callers.
        part.resize(std::max(0, MSocket::Recv(socket_, common::MutableBytesOf(part.data(), part.size()))));
        return part;
    }

    std::string received_;
    SocketHandle socket_ = kNoSocket;
    RequestReader reader_;
};

struct Server : MSrvCommIocp {
    // Port 0 lets the system choose a free port, and CreateListener returns the one it got. Tests
    // therefore don't compete for a fixed number.
    explicit Server(IocpServerConfig config = {.maxLinks = 10, .linkTimeoutSeconds = 60}) {
        EXPECT_EQ(Init(config), kSuccess);
        port = static_cast<uint16_t>(CreateListener(0));
    }
    ~Server() { Stop(); }

    // The next thing that is for the host; its payload stands in `payload`.
    IocpRequestHeader Next() {
        // Polls until GetMessage returns something other than kLoopbufEmpty. Messages of all kinds
        // come through here, so a test has to take them in the order in which the server queued
        // them. If none comes in time, length is still kLoopbufEmpty when it is checked.
        IocpRequestHeader message;
        std::array<uint8_t, common::kFrameBufferSize> buffer;
        Result length = kLoopbufEmpty;
        Eventually([&] { return (length = GetMessage(message, buffer)) != kLoopbufEmpty; });
        EXPECT_GE(length, 0);
        payload = TextOf(Bytes(buffer).first(std::max(length, 0)));
        return message;
    }
    // The number of a link that has just come.
    uint32_t NextLink() {
        const IocpRequestHeader message = Next();
        EXPECT_EQ(message.kind, kConnected);
        return message.link;
    }

    uint16_t port;
    std::string payload;
};

TEST(ServerEngine, AnswersRequestsInAllFrameForms) {
    Server server;
    Client client(server.port);
    const uint32_t link = server.NextLink();
    server.SetLinkData(link, 77);
    // A short reply's result is the first of what a request carries behind the code.
    const std::string result("\x64\0", 2);
    for (const uint8_t flag : {'\0', '#', '$'}) {
        // The payloads cover nothing at all, a few bytes, 3000 equal bytes that compress well, and
        // 7990 random ones that don't.
        for (const std::string& payload : {""s, "short"s, std::string(3000, 'x'), RandomBytes(7990)}) {
            // With flag 0 the host sees the two result bytes before the payload, so "short"
            // arrives with length 7, and with length 5 in the other two forms. The reply is read
            // back in the same way.
            const std::string sent = (flag == 0 ? result : "") + payload;
            client.Send(FrameOf({flag, 1, 2, 515}, payload));
            const IocpRequestHeader request = server.Next();
            EXPECT_EQ(request.kind, kRequest);
            EXPECT_EQ(request.link, link);
            EXPECT_EQ(request.listeningPort, server.port);
            EXPECT_EQ(request.hostData, 77);
            EXPECT_EQ(request.flag, flag);
            EXPECT_EQ(request.type1 * 100 + request.type2, 102);
            EXPECT_EQ(request.code, 515);
            EXPECT_EQ(request.length, sent.size());
            EXPECT_EQ(server.payload, sent);

            ASSERT_EQ(server.SendResponse(link, {flag, 3, 4, request.code}, BytesOf(payload)), kSuccess);
            EXPECT_EQ(client.Receive(), "3 4 515 " + sent);
        }
    }
}

TEST(ServerEngine, PutsRequestsTogetherHoweverTheyArrive) {
    Server server;
    Client client(server.port);
    server.NextLink();
    const std::string frames = FrameOf({'#', 1, 1, 1}, "first") + FrameOf({'$', 1, 1, 2}, "second") +
                               FrameOf({'#', 1, 1, 3}, "third");
    // The first step sends two whole frames and all but the last 5 bytes of the third, then the
    // rest. The second cuts the stream every 7 bytes, so each frame is spread over several sends.
    for (const size_t step : {frames.size() - 5, size_t{7}}) {
        for (size_t at = 0; at < frames.size(); at += step) client.Send(frames.substr(at, step));
        for (const char* payload : {"first", "second", "third"}) {
            server.Next();
            EXPECT_EQ(server.payload, payload);
        }
    }
}

TEST(ServerEngine, ClosesALinkThatSendsRubbish) {
    Server server;
    Client good(server.port);
    const uint32_t goodLink = server.NextLink();
    std::string wrongCrc = FrameOf({'#', 1, 1, 1}, "payload");
    // One flipped bit in the last byte is enough for the CRC to disagree with the frame.
    wrongCrc.back() ^= 1;
    // A compressed body that is no stream; its CRC is right.
    std::string noStream = FrameOf({.flag = '$', .type1 = 1, .compress = false}, std::string(200, '\xFF'));
    // The body was packed as it is, with compress off, and the mark is set afterwards. The server
    // takes 200 bytes of 0xFF for compressed data and fails when it unpacks them.
    noStream[9] = static_cast<char>(common::kLongFrameCompressed);
    std::string noShortStream = FrameOf({.flag = 0, .type1 = 1, .compress = false}, std::string(200, '\xFF'));
    noShortStream[2] |= 0x20;
    const std::string cases[] = {
        "GET / HTTP/1.1\r\n\r\n",
        wrongCrc,
        noStream,
        noShortStream,
        "#\xFF\x1F" + std::string(8200, 'x'),
        // A short frame without room for its types and code.
        "\0\0\0\0\0"s + FrameOf({'#', 1, 1, 1}, "payload"),
    };
    // Each piece of rubbish gets a link of its own, and the server must both close the socket and
    // report the end under that link's number. Next is called after IsClosed, and the following
    // round starts with no message left over.
    for (const std::string& rubbish : cases) {
        Client bad(server.port);
        const uint32_t link = server.NextLink();
        bad.Send(rubbish);
        EXPECT_TRUE(bad.IsClosed());
        const IocpRequestHeader end = server.Next();
        // The first 20 bytes are shown in hex to tell which case failed, as the data isn't
        // readable text.
        EXPECT_EQ(end.kind, kClosedOtherwise) << common::ToHex(BytesOf(rubbish.substr(0, 20)));
        EXPECT_EQ(end.link, link);
    }
    // The link opened before the rubbish must have outlived all of it, and its request is the next
    // message.
    good.Send(FrameOf({'#', 1, 1, 1}, "still here"));
    EXPECT_EQ(server.Next().link, goodLink);
}

TEST(ServerEngine, TellsHowALinkEndsAndForgetsItsNumber) {
    Server server({.maxLinks = 1, .linkTimeoutSeconds = 60});
    std::vector<uint32_t> numbers;
    // An orderly close by the client is reported as kClosedByPeer, an aborted connection as
    // kClosedOtherwise.
    const std::pair<void (*)(Client&), IocpMessageKind> ends[] = {
        {[](Client& client) { client.Close(); }, kClosedByPeer},
        {[](Client& client) { client.Abort(); }, kClosedOtherwise},
    };
    for (const auto& [end, kind] : ends) {
        Client client(server.port);
        numbers.push_back(server.NextLink());
        server.SetLinkData(numbers.back(), 5);
        // The one place is taken, so a second connection is closed without a message to the host.
        // Otherwise the Next below would return a kConnected.
        Client refused(server.port);
        EXPECT_TRUE(refused.IsClosed());

        end(client);
        const IocpRequestHeader message = server.Next();
        EXPECT_EQ(message.kind, kind);
        EXPECT_EQ(message.hostData, 5);
        // The host can hear of the end before the link is given up. Without this wait, the client
        // of the next round could be refused because the place still counts as taken.
        Eventually([&] { return server.GetCommStat().links == 0; });
    }
    Client next(server.port);
    const uint32_t link = server.NextLink();
    IocpLinkInfo info;
    // Starts at 9 so that the 0 expected below must have been written by the server. It also shows
    // that a new link doesn't inherit the 5 that its predecessors in the same place had stored.
    uint32_t data = 9;
    // The new link sits in slot 0 like the earlier ones, but under another number. A host that
    // still holds an old number gets kNoSuchLink and doesn't reach the wrong peer.
    for (const uint32_t old : numbers) {
        EXPECT_EQ(server.SendResponse(old, {}, BytesOf("late")), kNoSuchLink);
        EXPECT_EQ(server.CloseLink(old, false), kNoSuchLink);
        EXPECT_EQ(server.GetLinkData(old, data), kNoSuchLink);
    }
    EXPECT_EQ(server.GetLinkData(link, data), kSuccess);
    EXPECT_EQ(data, 0);
    ASSERT_EQ(server.GetLinkInfoBySlot(0, info), kSuccess);
    EXPECT_EQ(info.link, link);
    EXPECT_EQ(server.GetLinkInfoBySlot(1, info), kNoSuchLink);
}

TEST(ServerEngine, ServesManyLinksAtOnce) {
    constexpr int kLinks = 300;
    // All 300 requests of a round are sent before the first is taken out, so the queue is made
    // large enough to hold them together.
    Server server({.maxLinks = kLinks, .linkTimeoutSeconds = 60, .requestQueueBytes = 1 << 20});
    std::vector<Client> clients;
    for (int i = 0; i < kLinks; ++i) {
        clients.emplace_back(server.port);
        server.NextLink();
    }
    for (int round = 0; round < 3; ++round) {
        for (int i = 0; i < kLinks; ++i)
            clients[i].Send(FrameOf({'#', 1, 1, static_cast<uint16_t>(i)}, std::to_string(i * round)));
        for (int i = 0; i < kLinks; ++i) {
            const IocpRequestHeader request = server.Next();
            // The reply is sent before the next call of Next replaces server.payload. The code
            // ties each answer to its client: in round 2, client 7 sends "14" and must receive "1
            // 1 7 14".
            server.SendResponse(request.link, {'#', 1, 1, request.code}, BytesOf(server.payload));
        }
        for (int i = 0; i < kLinks; ++i)
            EXPECT_EQ(clients[i].Receive(), common::Format("1 1 %d %d", i, i * round));
    }
    EXPECT_EQ(server.GetCommStat().peakLinks, kLinks);
}

// Each push that was taken arrives whole and in its place, and no other.
TEST(ServerEngine, QueuesForASlowReaderAllOrNothing) {
    // The slow client reads nothing until its link is closed, so its send buffer fills up and
    // pushes are refused. The test records the frames of the accepted pushes and compares them
    // with the stream at the end.
    Server server({.maxLinks = 2,
                   .linkTimeoutSeconds = 60,
                   .sendRetries = 2,
                   .highFailureThreshold = 4,
                   .lowFailureThreshold = 1,
                   .countsSendsOfEachLink = true});
    Client slow(server.port);
    const uint32_t slowLink = server.NextLink();
    Client quick(server.port);
    const uint32_t quickLink = server.NextLink();

    std::string taken;
    int refused = 0;
    for (uint16_t i = 0; refused < 5; ++i) {
        // Sizes run from 1 to 7000 and vary, so that pushes meet the limit at uneven places: i = 0
        // gives 1 byte, i = 1 gives 998, and i = 8 gives 1 + 7976 % 7000 = 977.
        const std::string payload = RandomBytes(1 + i * 997 % 7000);
        const PacketFields fields{'#', 9, 9, i};
        const Result sent = server.SendPush(slowLink, fields, BytesOf(payload), refused == 0);
        if (sent == kSuccess)
            taken += FrameOf(fields, payload);
        else {
            EXPECT_EQ(sent, kSendTimeout);
            ++refused;
        }
        // The quick link gets and reads a push in every round, including those in which the slow
        // one is refused. One full buffer must not hold up another link.
        ASSERT_EQ(server.SendPush(quickLink, {'#', 1, 1, i}, BytesOf("tick"), false), kSuccess);
        EXPECT_EQ(quick.Receive(), common::Format("1 1 %d tick", i));
    }
    IocpLinkInfo info;
    server.GetLinkInfo(slowLink, info);
    EXPECT_EQ(info.failedSends, 5);
    EXPECT_EQ(info.retries, 6);
    EXPECT_LE(info.waitingBytes, info.sendLimit);
    EXPECT_EQ(server.GetLinkSendCounters(slowLink)->failures.GetDayTotal(), 5);
    EXPECT_EQ(server.GetLinkSendCounters(quickLink)->failures.GetDayTotal(), 0);
    // The figures are shares of the links in percent, so 50 is one of the two. The slow link, with
    // 5 failures against a high threshold of 4, stands in the last class. Asking again at once
    // puts both in the first, because the first call has used up the failures counted so far.
    EXPECT_THAT(server.ClassifyActivity(), testing::ElementsAre(50, 0, 0, 50));
    EXPECT_THAT(server.ClassifyActivity(), testing::ElementsAre(100, 0, 0, 0));

    // From here on the number is unknown to senders, but what was accepted earlier is still
    // delivered before the connection ends.
    server.CloseLink(slowLink, true);
    EXPECT_EQ(server.SendRaw(slowLink, BytesOf("too late")), kNoSuchLink);
    // Compared inside EXPECT_TRUE so that a failure doesn't print the whole stream.
    EXPECT_TRUE(slow.ReceiveAll() == taken);
    EXPECT_EQ(server.Next().kind, kClosedOtherwise);
}

TEST(ServerEngine, SendsRawBytesOfAnyLength) {
    Server server;
    Client client(server.port);
    const uint32_t link = server.NextLink();
    uint32_t limit, free;
    // The granted size is rounded up to a multiple of 8192: 10000 becomes 2 * 8192 = 16384, and
    // 20000 becomes 3 * 8192 = 24576.
    for (const auto& [asked, granted] : {std::pair(10000, 16384), {20000, 24576}}) {
        EXPECT_EQ(server.SetSendBufferSize(link, asked), 0);
        EXPECT_EQ(server.GetSendBufferState(link, limit, free), kSuccess);
        EXPECT_EQ(limit, granted);
        EXPECT_EQ(free, granted);
    }
    // 20 MiB is far above the granted limit, yet a single SendRaw is accepted. The client isn't
    // reading, so the buffer has no free byte afterwards and even one more byte is refused.
    const std::string text = RandomBytes(20 << 20);
    EXPECT_EQ(server.SendRaw(link, BytesOf(text)), kSuccess);
    server.GetSendBufferState(link, limit, free);
    EXPECT_EQ(free, 0);
    EXPECT_EQ(server.SendRawNoWait(link, BytesOf("x")), kSendTimeout);
    server.CloseLink(link, true);
    EXPECT_TRUE(client.ReceiveAll() == text);
}

TEST(ServerEngine, ClosesLinksThatAreSilentOrNeverRead) {
    // Declared before the server, so it outlives the server's use of the time.
    platform::ManualClock clock({2026, 3, 5, 9, 0, 0});
    Server server({.maxLinks = 3, .linkTimeoutSeconds = 30});
    Client silent(server.port);
    const uint32_t silentLink = server.NextLink();
    Client talking(server.port);
    const uint32_t talkingLink = server.NextLink();
    Client deaf(server.port);
    const uint32_t deafLink = server.NextLink();
    // The deaf link is closed by the host with 20 MiB still to deliver to a client that doesn't
    // read, so it can't end by itself.
    server.SendRaw(deafLink, BytesOf(std::string(20 << 20, 'x')));
    server.CloseLink(deafLink, true);

    // After 20 of the 30 seconds, two clients send something. At 40 seconds the silent link has
    // been quiet for 40 and is ended, while the talking one has been quiet for 20 and stays. The
    // deaf link ends too, although it spoke at the same moment: once its close has been asked for,
    // requests no longer prolong its life.
    clock.Advance(20'000);
    for (Client* client : {&talking, &deaf}) {
        client->Send(FrameOf({'#', 1, 1, 1}, "hello"));
        EXPECT_EQ(server.Next().kind, kRequest);
    }
    clock.Advance(20'000);
    std::vector<uint32_t> ended{server.Next().link, server.Next().link};
    // The order in which the two links end isn't fixed, so the numbers are compared as a set.
    EXPECT_THAT(ended, testing::UnorderedElementsAre(silentLink, deafLink));
    EXPECT_EQ(server.IsLinkAvailable(talkingLink), 0);
}

TEST(ServerEngine, AnswersKeepAlivesAndQuestionsAboutItself) {
    // The time question is answered with this date and time as the numbers 20260305 and 93015, the
    // latter being 09:30:15 without its leading zero.
    const platform::ManualClock clock({2026, 3, 5, 9, 30, 15});
    Server server;
    Client client(server.port);
    const uint32_t link = server.NextLink();
    server.SetServerInfo(0x4141, 0x4242, 0x4343);
    // The two times, 10 and 20, come back as their average of 15 in the answer to type2 3.
    server.AddRequestTime(10);
    server.AddRequestTime(20);
    const auto number = [](uint32_t value) { return std::string(common::RecordText(value)); };
    // Frames of type1 0 are answered by the server itself. Type2 0 returns the payload, and type2
    // 1 adds the date and time to a payload of 8 bytes but answers 7 bytes with nothing. Type2 3
    // puts figures about the server before the payload, and answers 8000 bytes with nothing. In
    // its expected text, "CC" is a literal of its own because C is a hex digit and would otherwise
    // be read as part of \x0A.
    const struct {
        uint8_t flag, type2;
        std::string payload, answer;
    } cases[] = {
        {'#', 0, "", "0 0 7 "},
        {'#', 0, std::string(500, 'k'), "0 0 7 " + std::string(500, 'k')},
        {'$', 0, "alive", "0 0 7 alive"},
        {'#', 1, "12345678", "0 0 7 12345678" + number(20260305) + number(93015)},
        {'#', 1, "1234567", "0 1 7 "},
        {'#', 3, "me", "0 3 7 " + number(15) + "FAABB\x0A" + "CC" + std::string(8, '\0') + "me"},
        {'#', 3, RandomBytes(8000), "0 3 7 "},
    };
    // The head of a frame is not the payload of an answer.
    for (const bool whole : {false, true}) {
        server.SetWholeFrames(whole);
        for (const auto& [flag, type2, payload, answer] : cases) {
            client.Send(FrameOf({flag, 0, type2, 7}, payload));
            // This frame follows each question, and the host must find it as its next message.
            // That shows the question was not handed to the host.
            client.Send(FrameOf({'#', 2, 2, 8}, "for the host"));
            server.Next();
            EXPECT_THAT(server.payload, testing::EndsWith("for the host"));
            // With whole frames the host also gets the 11 bytes of the head: 11 + 12 = 23.
            EXPECT_EQ(server.payload.size(), whole ? 23 : 12);
            EXPECT_EQ(client.Receive(), answer);
        }
    }
    // With answers switched off, the reply to the second request is the first thing the client
    // reads, so the keep-alive had none.
    server.SetKeepAliveAnswer(false);
    client.Send(FrameOf({'#', 0, 0, 7}, ""));
    client.Send(FrameOf({'#', 2, 2, 8}, "x"));
    server.Next();
    server.SendError(link, {.type1 = 2, .type2 = 2, .code = 8, .result = 0x8001}, BytesOf("no"));
    EXPECT_EQ(client.Receive(), "2 2 8 no");
}

TEST(ServerEngine, GivesTheHostWhatItsBufferHolds) {
    Server server;
    Client client(server.port);
    server.NextLink();
    client.Send(FrameOf({'#', 1, 1, 1}, "0123456789"));
    client.Send(FrameOf({'#', 1, 1, 2}, "next"));
    IocpRequestHeader request;
    std::array<uint8_t, 4> buffer;
    // The buffer holds 4 bytes, so the host gets "0123" and a length of 4, not 10. The rest of
    // that request is dropped, and the following call gives the next request from its start.
    for (const char* payload : {"0123", "next"}) {
        Eventually([&] { return server.GetMessage(request, buffer) == 4; });
        EXPECT_EQ(request.length, 4);
        EXPECT_EQ(TextOf(buffer), payload);
    }
}

TEST(ServerEngine, LosesRequestsButNoLinkWhenTheHostIsBusy) {
    Server server({.maxLinks = 2, .linkTimeoutSeconds = 60});
    Client client(server.port);
    server.NextLink();
    constexpr int kSent = 1000;
    for (int i = 0; i < kSent; ++i) client.Send(FrameOf({'#', 1, 1, 1}, "0123456789"));
    IocpLinkInfo info;
    // Waits until the server has read all 1000 frames of 11 + 10 = 21 bytes. Only then is the
    // number of kept requests final, and the requests beyond it were lost for want of room in the
    // queue.
    Eventually([&] {
        server.GetLinkInfoBySlot(0, info);
        return info.bytesReceived == kSent * 21;
    });
    const uint32_t kept = server.GetRequestCount();
    EXPECT_LT(kept, kSent);
    for (uint32_t i = 0; i < kept; ++i) EXPECT_EQ(server.Next().kind, kRequest);
    // With the queue emptied, a new request gets through on the same link, so the losses did it no
    // harm.
    client.Send(FrameOf({'#', 1, 1, 2}, ""));
    EXPECT_EQ(server.Next().code, 2);
}

TEST(ServerEngine, HearsAPeerWhomManyThreadsOfTheHostServeWithoutAPause) {
    Server server;
    Client client(server.port);
    const uint32_t link = server.NextLink();
    // Declared before the threads, which are joined first when the test ends and read it until
    // then.
    std::atomic<bool> isHeard = false;
    std::vector<std::jthread> threads;
    for (int i = 0; i < 16; ++i)
        threads.emplace_back([&] {
            while (!isHeard) server.IsLinkAvailable(link);
        });
    client.Send(FrameOf({'#', 1, 1, 1}, ""));
    EXPECT_TRUE(Eventually([&] { return server.GetRequestCount() > 0; }));
    // Set whether or not the request was heard, since the threads loop on it and their joining
    // would otherwise never finish.
    isHeard = true;
}

TEST(ServerEngine, StrangersWhoConnectWithoutEndCostNobodyARequest) {
    Server server({.maxLinks = 100, .linkTimeoutSeconds = 60});
    Client client(server.port);
    server.NextLink();
    // Started after the client has its link, so the strangers can't take its place among the 100.
    const platform::TestStrangers strangers(server.port);
    for (uint16_t code = 1; code <= 20; ++code) {
        client.Send(FrameOf({'#', 1, 1, code}, ""));
        IocpRequestHeader message;
        // The host takes its time with each.
        for (int i = 0; i < 500 && message.kind != kRequest; ++i, platform::SleepReal(1))
            message = server.Next();
        ASSERT_EQ(message.code, code);
    }
}

TEST(ServerEngine, StopsInOrderUnderLoad) {
    for (int round = 0; round < 3; ++round) {
        Server server({.maxLinks = 20, .linkTimeoutSeconds = 60, .sendRetries = 100});
        std::atomic<int> answers = 0;
        // Sends requests until the connection fails. The client that doesn't read lets its answers
        // pile up, so the server is also stopped with a blocked link.
        const auto talk = [&](bool reads) {
            Client client(server.port);
            const std::string request = FrameOf({'#', 1, 1, 1}, std::string(1000, 'x'));
            while (client.Send(request) > 0)
                if (reads && client.Receive().empty()) break;
        };
        const auto serve = [&] {
            IocpRequestHeader message;
            std::array<uint8_t, common::kFrameBufferSize> payload;
            // kNotInitialised is what ends this loop, and GetMessage returns it once the server
            // has been stopped. Empty polls and messages without a payload are passed over.
            for (Result length; (length = server.GetMessage(message, payload)) != kNotInitialised;) {
                if (length <= 0) continue;
                const Result sent = server.SendResponse(message.link, {}, Bytes(payload).first(length));
                if (sent == kSuccess) ++answers;
            }
        };
        std::vector<std::jthread> threads;
        for (int i = 0; i < 3; ++i) threads.emplace_back(serve);
        for (int i = 0; i < 8; ++i) threads.emplace_back(talk, i > 0);
        EXPECT_TRUE(Eventually([&] { return answers > 300; }));
        // One of the three rounds announces the stop beforehand, the others stop without notice.
        // Both ways must work.
        if (round == 1) server.PrepareStop();
        // Stop comes before the threads are joined, because it is what ends their loops. It
        // therefore runs while they are inside GetMessage and SendResponse.
        server.Stop();
        threads.clear();
        EXPECT_EQ(server.GetCommStat().links, 0);

        // The same object must be usable again after a stop, with a new configuration and
        // listener.
        ASSERT_EQ(server.Init({}), kSuccess);
        Client next(static_cast<uint16_t>(server.CreateListener(0)));
        server.NextLink();
    }
}

TEST(ServerEngine, ListensOn64Ports) {
    Server server;
    MSrvCommIocp idle;
    EXPECT_TRUE(Failed(idle.CreateListener(0)));
    EXPECT_TRUE(Failed(server.CreateListener(server.port)));
    uint16_t last = 0;
    // The constructor has opened the first port, and 63 more make 64. The next one is refused.
    for (int i = 1; i < 64; ++i) last = static_cast<uint16_t>(server.CreateListener(0));
    EXPECT_EQ(server.CreateListener(0), kTooManyListeners);
    Client client(last);
    EXPECT_EQ(server.Next().listeningPort, last);
}

struct Converting : Server {
    // Stops the server while the override still exists. In ~Server the object is no longer a
    // Converting, and a server thread would then miss this ConvertPayload. Stop runs a second time
    // there.
    ~Converting() { Stop(); }
    Result ConvertPayload(uint32_t, const PacketFields& fields, Bytes plain,
                          common::MutableBytes converted) override {
        // A negative result leaves the payload as it was, which is why type 6 arrives with all of
        // its 300 bytes.
        if (fields.type1 != 5) return -1;
        return static_cast<Result>(std::ranges::copy(plain.first(3), converted.begin()).out -
                                   converted.begin());
    }
};

TEST(ServerEngine, LetsTheHostConvertPayloads) {
    Converting server;
    Client client(server.port);
    const uint32_t link = server.NextLink();
    for (const uint8_t type : {5, 6})
        server.SendPush(link, {'#', type, 1, 1}, BytesOf(std::string(300, 'x')), true);
    EXPECT_EQ(client.Receive(), "5 1 1 xxx");
    EXPECT_EQ(client.Receive(), "6 1 1 " + std::string(300, 'x'));
    uint64_t plainBytes = 0;
    EXPECT_THAT(server.GetCompressRatio(&plainBytes), testing::AllOf(testing::Gt(0), testing::Lt(50)));
    // Counts what is left after the conversion, with the heads: 3 bytes for type 5, 300 for type 6
    // and 11 for each of the two frames, 325 in all.
    EXPECT_EQ(plainBytes, 3 + 300 + 2 * 11);
}

TEST(ServerEngine, LogsItsLinksItsTrafficAndDamagedMemory) {
    const platform::TestFolder folder;
    // Advancing by 40 seconds from here passes midnight, so the logs carry the date 20260306 and
    // the time 00:00:10, written as 10.
    platform::ManualClock clock({2026, 3, 5, 23, 59, 30});
    Server server({.maxLinks = 2, .linkTimeoutSeconds = 600, .logFolder = "data", .keepsChannelLog = true});
    // Turns the samples on, as WriteTrafficLog records nothing before it.
    server.ResetTraffic();
    Client client(server.port);
    const uint32_t link = server.NextLink();
    client.Send(FrameOf({'#', 1, 1, 1}, "request"));
    server.Next();
    server.SendPush(link, {}, BytesOf("push"), false);
    server.SetLinkData(link, 42);
    clock.Advance(40'000);
    // Sixty samples are needed before anything reaches the file. The first holds the 15 bytes sent
    // and the 18 received, the other 59 hold zeros.
    for (int i = 0; i < 60; ++i) server.WriteTrafficLog();
    client.Close();
    EXPECT_EQ(server.Next().kind, kClosedByPeer);
    server.Stop();

    std::string log = platform::ReadWhole("data/logs/ChnnlMsg/20260306.log");
    // The line gives the start and end of the link, the 40 seconds between them, the bytes
    // received (11 + 7 = 18) and sent (11 + 4 = 15), and the 42 that the host stored.
    EXPECT_THAT(log, MatchesRegex(
                         "0\\|[0-9]+\\|127.0.0.1\\|[0-9]+\\|20260305 235930\\|20260306 000010\\|40\\|0\\|0\\|"
                         "18\\|15\\|40\\|40\\|40\\|42\\|0\\|1\\|0\\|15\\|0\\|0\\|0\\|0\\|0\n"));
    log = platform::ReadWhole("data/logs/Statics/TCPSndRcv20260306.log");
    EXPECT_THAT(log, testing::StartsWith("10|15|18\n10|0|0\n"));
    EXPECT_EQ(std::ranges::count(log, '\n'), 60);

    const uint16_t guard = 0x4142;
    LogDamage(guard, guard, "IOCP_Recv_clrlk", 0x10002);
    log = platform::ReadWhole("MemIOCP.txt");
    EXPECT_EQ(log, "20260306 10 [IOCP_Recv_clrlk]LinkNo[0x10002]内存被破坏[0x4142 0x4142]\n");
}

TEST(ServerEngine, RaisesWhatIsConfiguredTooSmall) {
    const IocpServerConfig least = IocpServerConfig().Corrected();
    EXPECT_EQ(least.maxLinks, 1);
    EXPECT_EQ(least.linkTimeoutSeconds, 1);
    EXPECT_EQ(least.SendLimitOfLink(), 16384);
    EXPECT_EQ(least.listenBacklog, 10);
    EXPECT_EQ(least.sendRetries, 1);
    EXPECT_EQ(least.compressionThreshold, 100);
    // The low threshold has to lie below the high one: 5 against 5 falls to 0, while 5 against 6
    // is kept.
    EXPECT_EQ(IocpServerConfig({.highFailureThreshold = 5, .lowFailureThreshold = 5})
                  .Corrected()
                  .lowFailureThreshold,
              0);
    EXPECT_EQ(IocpServerConfig({.highFailureThreshold = 6, .lowFailureThreshold = 5})
                  .Corrected()
                  .lowFailureThreshold,
              5);
}

TEST(MinuteCounter, CountsMinutesAndDays) {
    platform::ManualClock clock({2026, 3, 5, 10, 1, 0});
    MMinuteCounter counter;
    counter.Add(5);
    // The last minute is the one before the current, so what was added at 10:01 doesn't show until
    // 10:02.
    EXPECT_EQ(counter.GetLastMinute(), 0);
    clock.SetTime({2026, 3, 5, 10, 2, 0});
    counter.Add();
    EXPECT_EQ(counter.GetLastMinute(), 5);
    EXPECT_EQ(counter.GetDayTotal(), 6);
    EXPECT_EQ(counter.GetLastTenMinutes(), 6);
    clock.SetTime({2026, 3, 5, 10, 11, 59});
    EXPECT_EQ(counter.GetLastMinute(), 0);
    // The ten minutes include the current one. At 10:11 they reach back to 10:02, so the 1 added
    // then counts and the 5 from 10:01 doesn't.
    EXPECT_EQ(counter.GetLastTenMinutes(), 1);
    clock.SetTime({2026, 3, 6, 0, 0, 0});
    // The total drops to 0 with the new day, even before anything is added.
    EXPECT_EQ(counter.GetDayTotal(), 0);
    counter.Add(2);
    EXPECT_EQ(counter.GetDayTotal(), 2);
}

}  // namespace
}  // namespace engine
