// For tests: a relay server for one driver at a time, with a small market, that can be made to misbehave.
#pragma once

#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/Crypto/crypto.h"
#include "PublicLibrary/EngineLib/UnitCode/packet_codec.h"
#include "common/text.h"
#include "common/wire/driver_level2.h"
#include "common/wire/relay_protocol.h"
#include "platform/threads.h"

namespace relay {

constexpr uint32_t kTestDate = 20240305;

struct TestTable {
    size_t recordSize = 1;
    std::string records;
};

struct TestMarket {
    common::DriverMarketInfo info{};
    std::vector<common::DriverMarketType> types;
    std::map<uint8_t, TestTable> tables;
};

// Indexes, repos, then stocks. All figures of a table are the same byte.
inline TestMarket MakeTestMarket(uint8_t stockKind, uint32_t date = kTestDate, char figure = '\x11') {
    const std::vector<std::string> indexes = {"399001", "399005", "399006", "399007"};
    const std::vector<std::string> repos = {"131810", "131800"};
    const std::vector<std::string> stocks = {"000001", "000002", "000004", "030001", "159001", "300001"};
    std::vector<std::string> others = repos;
    others.insert(others.end(), stocks.begin(), stocks.end());

    TestMarket market;
    market.types.resize(2);
    common::SetText(market.types[0].name, "深证指数");
    common::SetText(market.types[1].name, "深证ETF");
    const auto add = [&](uint8_t kind, size_t size, const std::vector<std::string>& codes) {
        TestTable& table = market.tables[kind];
        table.recordSize = size;
        for (const std::string& code : codes) table.records += code + std::string(size - code.size(), figure);
    };
    add(common::kBondInterestData, sizeof(common::BondInterestRecord), {"101801"});
    add(common::kWarrantData, sizeof(common::WarrantRecord), {"030001"});
    add(common::kFundNavData, sizeof(common::FundNavRecord), {});
    add(common::kExtCodeData, sizeof(common::ExtCodeRecord), stocks);
    add(common::kCdrData, sizeof(common::CdrRecord), {"300001"});
    add(common::kIndexData, sizeof(common::IndexRecord), indexes);
    add(common::kRepoWeightData, sizeof(common::RepoWeightRecord), repos);
    add(stockKind,
        stockKind == common::kStockL2Data ? sizeof(common::StockSnapshotL2Record)
                                          : sizeof(common::StockSnapshotL1Record),
        others);
    market.tables[common::kTradingPeriodData] = {sizeof(common::TradingPeriodRecord),
                                                 std::string(sizeof(common::TradingPeriodRecord), '\0')};

    TestTable& names = market.tables[common::kNameCodeData];
    names.recordSize = sizeof(common::NameCodeRecord);
    std::vector<std::string> codes = indexes;
    codes.insert(codes.end(), others.begin(), others.end());
    for (const std::string& code : codes) {
        common::NameCodeRecord name{};
        name.type = market.info.codeCount >= indexes.size();
        name.position = market.info.codeCount++;
        common::SetText(name.code, code);
        common::SetText(name.name, "N" + code);
        names.records += common::RecordText(name);
    }
    market.info.state = 1;
    market.info.date = date;
    market.info.time = 93000;
    market.info.typeCount = 2;
    market.info.periods[0] = {570, 690};
    market.info.periods[1] = {780, 900};
    market.info.periodCount = 2;
    market.info.timeZone = 8;
    market.info.checkCode[0] = figure;
    return market;
}

enum class Fault {
    kNone,
    kRefusesLogin,
    kRefusesAllLogins,
    kRefusesCodes,
    kCountsWrong,
    kSkipsBlock,
    kRefusesSideTable,
    kCloses,
    kBadFrame,
    kSilent
};

class TestServer {
public:
    explicit TestServer(const TestMarket& market) : market_(market) {
        engine::MSocket::Create(listener_, engine::SocketKind::kStream);
        platform::Bind(listener_, {platform::ParseAddress("127.0.0.1"), 0}, true);
        platform::Listen(listener_, 1);
        platform::GetLocalAddress(listener_, address_);
        thread_.Start("relay", [this] { Run(); });
    }
    ~TestServer() {
        thread_.RequestStop();
        thread_.WaitForEnd(platform::kForever);
        engine::MSocket::Close(listener_);
    }

    uint16_t GetPort() const { return address_.port; }
    void Play(const TestMarket& market) {
        const std::scoped_lock hold(mutex_);
        market_ = market;
    }
    // Once, at the next chance, on a new link. Silence and the refusal of all logins go on, and silence may
    // begin on this one.
    void Fail(Fault fault, bool dropsLink = true) {
        const std::scoped_lock hold(mutex_);
        fault_ = fault;
        dropsLink_ = dropsLink;
    }
    // Stands for the target of every connection too.
    void BecomeProxy() {
        const std::scoped_lock hold(mutex_);
        isProxy_ = true;
    }
    void Push(uint8_t request, std::string_view body, bool compresses = false) {
        const std::scoped_lock hold(mutex_);
        Send(common::kMarketDataClass, request, common::kFirstPushSequence, 0, body, compresses);
    }
    // The sub-requests since the last question; a heartbeat is "-".
    std::string TakeRequests() {
        const std::scoped_lock hold(mutex_);
        return std::exchange(requests_, {});
    }
    common::RelayLogin GetLogin() {
        const std::scoped_lock hold(mutex_);
        return login_;
    }

private:
    void Run() {
        while (!platform::StopRequested()) {
            platform::SocketAddress peer;
            const engine::Result client = platform::Accept(listener_, peer);
            if (engine::Failed(client)) continue;
            SetClient(client);
            if (isProxy_) Agree(client);
            while (Serve(client)) {
            }
            SetClient(engine::kNoSocket);
            engine::MSocket::Close(client);
        }
    }
    void SetClient(engine::SocketHandle client) {
        const std::scoped_lock hold(mutex_);
        client_ = client;
        dropsLink_ = false;
    }
    static void Agree(engine::SocketHandle client) {
        std::string head;
        for (char byte; !head.ends_with("\r\n\r\n"); head += byte)
            if (platform::Receive(client, common::MutableRecordBytes(byte)) != 1) return;
        platform::Send(client, common::BytesOf("HTTP/1.0 200 OK\r\n\r\n"));
    }
    bool Serve(engine::SocketHandle client) {
        constexpr int kLookMillis = 5;
        platform::SocketWait wait{.socket = client, .read = true};
        const engine::Result ready = platform::WaitForSockets({&wait, 1}, kLookMillis);
        std::array<uint8_t, common::kFrameBufferSize> frame;
        const engine::Result size = ready > 0 ? engine::ReceivePacket(client, frame, '#') : ready;
        const std::scoped_lock hold(mutex_);
        if (engine::Failed(size) || dropsLink_ || (ready > 0 && size == 0)) return false;
        return size == 0 || Answer(common::Bytes(frame).first(size));
    }

    bool Takes(Fault fault) {
        if (fault_ != fault) return false;
        fault_ = Fault::kNone;
        return true;
    }

    bool Answer(common::Bytes frame) {
        const auto head = common::ByteReader(frame).Read<common::PackedFrame>();
        const common::Bytes body = frame.subspan(sizeof(head));
        requests_ += head.mainRequest == 0 ? "- " : common::Format("%d ", head.subRequest);
        const auto reply = [&](uint16_t tag, std::string_view data) {
            Send(head.mainRequest, head.subRequest, head.sequence, tag, data, true);
        };
        if (fault_ == Fault::kSilent) return true;
        if (head.mainRequest == 0) return reply(0, {}), true;
        switch (head.subRequest) {
            case common::kRelayLogin:
                login_ = {};
                engine::MDes::DecryptEcb(body, common::MutableRecordBytes(login_),
                                         common::BytesOf("\x01\x23\x45\x67\x89\xAB\xCD\xEF"));
                return reply(fault_ == Fault::kRefusesAllLogins || Takes(Fault::kRefusesLogin) ? 0xFFFF : 0,
                             {}),
                       true;
            case common::kRelayMarketInfo: {
                common::DriverMarketInfo info = market_.info;
                if (Takes(Fault::kCountsWrong)) ++info.codeCount;
                return reply(0,
                             std::string(common::RecordText(info).substr(0, common::kRelayMarketInfoSize)) +
                                 std::string(common::TextOf(common::ArrayBytes(market_.types)))),
                       true;
            }
            case common::kRelayRegisterPushes:
                return reply(0, {}), true;
        }
        if ((head.subRequest == common::kNameCodeData && Takes(Fault::kRefusesCodes)) ||
            (head.subRequest == common::kCdrData && Takes(Fault::kRefusesSideTable)))
            return reply(0xFFFF, "没有数据"), true;
        if (head.subRequest == common::kIndexData) {
            if (Takes(Fault::kCloses)) return false;
            if (Takes(Fault::kBadFrame)) return platform::Send(client_, common::BytesOf("damage")), true;
        }
        AnswerTable(market_.tables[head.subRequest],
                    common::ByteReader(body).Read<common::RelayTableRequest>().position, reply);
        return true;
    }

    // Small blocks, and not all at once.
    template <class Reply>
    void AnswerTable(const TestTable& table, size_t start, Reply reply) {
        constexpr size_t kBlockRecords = 3, kMostBlocks = 2;
        const size_t left = table.records.size() / table.recordSize - start;
        const size_t blocks = std::clamp<size_t>((left + kBlockRecords - 1) / kBlockRecords, 1, kMostBlocks);
        for (size_t i = 0; i < blocks; ++i) {
            const size_t first = start + i * kBlockRecords;
            const size_t count = std::min(kBlockRecords, left - i * kBlockRecords);
            const common::DriverFrame end{static_cast<uint16_t>(first + count)};
            const bool asksOn = i + 1 == blocks && left > blocks * kBlockRecords;
            if (i == 0 && blocks > 1 && Takes(Fault::kSkipsBlock)) continue;
            reply(common::RelayBlockTag(static_cast<int>(blocks), static_cast<int>(asksOn ? i + 1 : i)),
                  std::string(common::RecordText(end)) +
                      table.records.substr(first * table.recordSize, count * table.recordSize));
        }
    }

    void Send(uint8_t mainRequest, uint8_t subRequest, uint16_t sequence, uint16_t tag, std::string_view body,
              bool compresses) {
        std::array<uint8_t, common::kFrameBufferSize> frame;
        const engine::PacketFields fields{.type1 = mainRequest,
                                          .type2 = subRequest,
                                          .code = sequence,
                                          .major = static_cast<uint8_t>(tag / 100),
                                          .minor = static_cast<uint8_t>(tag % 100),
                                          .result = tag,
                                          .compress = compresses};
        const engine::Result size = engine::EncodePacket(fields, common::BytesOf(body), frame);
        platform::Send(client_, common::Bytes(frame).first(size));
    }

    engine::SocketHandle listener_;
    platform::SocketAddress address_;
    // Guards all below it.
    std::mutex mutex_;
    TestMarket market_;
    engine::SocketHandle client_ = engine::kNoSocket;
    bool dropsLink_ = false;
    bool isProxy_ = false;
    Fault fault_ = Fault::kNone;
    std::string requests_;
    common::RelayLogin login_{};
    platform::Thread thread_;
};

}  // namespace relay
