#include "transcoder/market/hong_kong_additions.h"

#include <gtest/gtest.h>

#include "common/volume.h"
#include "transcoder/market/test_road.h"

namespace transcoder {
namespace {

using common::HkTickPacket;
using common::HkTrade;

// An index and two stocks at 10:00; the second has traded, with a book from 9990 to 10010.
struct HongKongRoad : TestRoad {
    HongKongRoad()
        : TestRoad(kHongKong,
                   {MakeQuote(kHongKong, 0, "800000", "恒生指数"), MakeQuote(kHongKong, 1, "00001", "长和"),
                    MakeQuote(kHongKong, 1, "00002", "中电")}) {
        writer.nowFiles.InitBokFile();
        Update(MakeTrade(kHongKong, 1, "00002", 10000, 500));
        host.broadcast.clear();
    }

    std::string File(RealtimeFile file) const { return ReadWhole(context.files.PathOf(file)); }
    HkTickPacket Trade(std::initializer_list<HkTrade> trades, int count = 1) {
        HkTickPacket packet{};
        packet.count = static_cast<uint16_t>(count);
        std::ranges::copy(trades, packet.trades);
        WriteHkTicks(context, writer, packet);
        return packet;
    }
    // The ticks of the second stock behind that of its quote.
    std::string Ticks() const {
        const std::string file = File(RealtimeFile::kTick);
        const int64_t first = context.day->layout.FirstTickBlock(1) + common::RealtimeLayout::TickOffset(1);
        return file.substr(first, (Stock(2).blockTicks - 1) * sizeof(common::TickRecord));
    }
    // Bytes 7 to 126 of the only record that was broadcast.
    std::string Sent(uint8_t type) const {
        if (host.broadcast.size() != 1 || host.broadcast[0].type != type) return "none";
        return std::string(common::TextOf(host.broadcast[0].body));
    }
};

TEST(HongKongAdditions, ABrokerQueueReplacesItsSide) {
    HongKongRoad market;
    common::HkBrokerQueue record{"00002", 0, 'a', {}};
    std::ranges::fill(record.queue, 'B');
    UpdateHkAddition(market.context, record);
    market.host.broadcast.clear();
    record.side = 7;
    record.flag = 'b';
    std::ranges::fill(record.queue, 'S');
    UpdateHkAddition(market.context, record);

    EXPECT_EQ(market.File(RealtimeFile::kBrokers),
              std::string(256, 0) + "b" + std::string(81, 'B') + std::string(81, 'S') + std::string(93, 0));
    EXPECT_EQ(market.Sent(245), "00002 \7b" + std::string(81, 'S') + std::string(31, 0));
    EXPECT_EQ(int{market.host.broadcast[0].time}, 30);
}

TEST(HongKongAdditions, StaticDataReplaceTheStartOfTheirPlace) {
    HongKongRoad market;
    platform::ReplaceFile(market.context.files.PathOf(RealtimeFile::kHkStatic), std::string(3 * 128, '.'));
    market.context.files.Open(RealtimeFile::kHkStatic, RealtimeFiles::Missing::kIsFailure);
    common::HkStaticAddition record{{1, 2}, "00001", {}};
    std::ranges::fill(record.data, 'N');
    UpdateHkStatic(market.context, record);

    EXPECT_EQ(market.File(RealtimeFile::kHkStatic),
              std::string(128, '.') + std::string(100, 'N') + std::string(28 + 128, '.'));
    EXPECT_EQ(market.Sent(247), std::string(common::RecordText(record)) + std::string(12, 0));
}

TEST(HongKongAdditions, IndexesAndStrangersChangeNothing) {
    for (const std::string_view code : {"800000", "77777"}) {
        HongKongRoad market;
        const std::string ticks = market.File(RealtimeFile::kTick);
        common::HkBrokerQueue queue{};
        common::HkStaticAddition data{};
        HkTrade trade{"", 1000, 100, 10000, 'Y'};
        SetText(queue.code, code);
        SetText(data.code, code);
        SetText(trade.code, code);
        UpdateHkAddition(market.context, queue);
        UpdateHkStatic(market.context, data);
        const HkTickPacket packet = market.Trade({trade});

        EXPECT_TRUE(market.File(RealtimeFile::kTick) == ticks) << code;
        EXPECT_EQ(double{market.Stock(0).buyVolume}, 0);
        EXPECT_EQ(market.Sent(251), common::RecordText(packet));
    }
}

TEST(HongKongAdditions, ATradeBecomesATickOfItsOwnMinute) {
    HongKongRoad market;
    market.Trade({{"00002", 945, 300, 0x01020304, 'P'}});
    // Position 15, three bytes of the price, the volume, no amount, 10 over the bid and under the ask, the
    // type, 13500 seconds.
    EXPECT_EQ(common::ToHex(common::BytesOf(market.Ticks())), "0F000403022C010000000000000A00F6FF50BC34");

    market.context.clock.SetMinute(565);
    market.Trade({{"00002", 920, 300, 10000, 'U'}});
    EXPECT_EQ(common::ToHex(common::BytesOf(market.Ticks().substr(20, 2))), "FBFF");
}

TEST(HongKongAdditions, MatchedTradesCountForASide) {
    const struct {
        char type;
        int32_t price;
        double bought;
    } cases[] = {{'Y', 10010, 101}, {' ', 9999, 0}, {'Y', 10000, 50.5}, {'P', 10010, 50.5}};
    for (const auto& [type, price, bought] : cases) {
        HongKongRoad market;
        market.Trade({{"00002", 1000, 101, price, type}});
        EXPECT_EQ(double{market.Stock(2).buyVolume}, bought) << type << price;
        EXPECT_EQ(double{market.Stock(2).sellVolume}, 101 - bought);
        // Terminals get it without another quote.
        const std::string quotes = market.File(RealtimeFile::kNow);
        common::ByteReader reader(common::BytesOf(quotes));
        reader.Seek(2 * sizeof(common::NowRecord));
        EXPECT_EQ(uint32_t{reader.Read<common::NowRecord>().stock.buyVolume}, common::PackVolume(bought));
        EXPECT_EQ(int{market.host.broadcast.at(0).type}, common::KindByte(kHongKong, 1));
    }
}

TEST(HongKongAdditions, APacketHoldsSixTradesWhateverItSays) {
    HongKongRoad market;
    const HkTrade trade{"00002", 1000, 100, 10000, 'Y'};
    market.Trade({trade, trade, trade, trade, trade, trade}, 60000);
    EXPECT_EQ(market.Ticks().size(), 6 * sizeof(common::TickRecord));
}

}  // namespace
}  // namespace transcoder
