// For tests: a small market, and what its gateway tells of it.
#pragma once

#include <functional>
#include <optional>

#include "PublicLibrary/DriverData/test_host.h"
#include "common/text.h"
#include "common/wire/gateway_messages.h"
#include "platform/test_files.h"
#include "platform/test_folder.h"
#include "v5source/announcements/announcement_io.h"
#include "v5source/link/gateway_parser.h"

namespace v5 {

// An index, and a share, a repo, a fund and a statistic, which have no figures yet.
inline std::shared_ptr<DayTables> MakeTestDay(const MOptionIO& options, const driverdata::DriverHost& host) {
    if (!platform::Exists(options.kindFile))
        platform::PutFile(options.kindFile,
                          "[market_sz]\r\ncount=4\r\nname0=深证指数\r\nPriceRate0=100\r\n"
                          "name1=深证Ａ股\r\nPriceRate1=100\r\nname2=深证回购\r\nPriceRate2=1000\r\n"
                          "name3=深证基金\r\nPriceRate3=1000\r\n");
    auto day = std::make_shared<DayTables>();
    day->categories = Categories::Read(options, host);
    common::DriverMarketInfo info{};
    info.date = 20240305;
    day->market.Set(info, {});
    const auto add = [&](std::string_view code, uint8_t type, auto& table) {
        common::NameCodeRecord name{};
        name.type = type;
        common::SetText(name.code, code);
        std::ranges::fill(name.status, '.');
        day->names.Append(name);
        std::decay_t<decltype(*table.GetAt(0))> record{};
        std::ranges::copy(code, reinterpret_cast<char*>(&record));
        table.Append(record);
    };
    add("399300", 0, day->indexes);
    for (const auto& [code, type] : {std::pair("000001", 1), {"131810", 2}, {"159001", 3}, {"395099", 1}})
        add(code, static_cast<uint8_t>(type), day->stocks);
    common::RepoWeightRecord repo{};
    common::SetText(repo.code, "131810");
    day->repos.Append(repo);
    return day;
}

// At 09:30:00, with 10 yuan as the previous close, and 3 trades of 12.5 shares and 0.5 yuan in all.
inline common::GatewaySnapshot TestSnapshot(std::string_view stream, std::string_view code,
                                            std::string_view phase = "T0") {
    common::GatewaySnapshot snapshot{};
    snapshot.time = 20240305093000000;
    common::SetBlankFilled(snapshot.stream, stream);
    common::SetBlankFilled(snapshot.code, code);
    common::SetBlankFilled(snapshot.phase, phase);
    snapshot.prevClose = 100'000;
    snapshot.tradeCount = 3;
    snapshot.volume = 1250;
    snapshot.amount = 5000;
    return snapshot;
}

inline common::GatewayStockEntry TestEntry(common::GatewayEntryKind kind, int64_t price, int64_t volume = 0,
                                           uint16_t level = 0) {
    common::GatewayStockEntry entry{};
    entry.kind = kind;
    entry.price = price;
    entry.volume = volume;
    entry.level = level;
    return entry;
}

template <class... Parts>
std::vector<uint8_t> TestMessage(uint32_t type, const Parts&... parts) {
    common::BinaryMessageWriter writer(type);
    (writer.Put(parts), ...);
    return writer.Finish();
}

inline common::BigEndian<uint32_t> TestCount(uint32_t count) {
    common::BigEndian<uint32_t> number{};
    number = count;
    return number;
}

// The share's last price, in yuan.
inline std::vector<uint8_t> TestQuote(int price) {
    return TestMessage(common::kStockSnapshot, TestSnapshot("010", "000001"), TestCount(1),
                       TestEntry(common::GatewayEntryKind::kLast, price * 1'000'000));
}

inline std::string TextOfDay(const common::IndexRecord& day) {
    return common::Format("%u %u %u %u %u %g %ld", day.prevClose, day.open, day.high, day.low, day.last,
                          day.amount, day.volume);
}

// A store whose day is the small market, and the host that it tells.
struct TestMarket {
    void Renew() { store.PutDay(MakeTestDay(options, host)); }
    common::StockSnapshotL1Record Stock(std::string_view code) const {
        return *store.GetDay()->stocks.GetByCode(code);
    }
    std::string Figures() const {
        const std::shared_ptr<DayTables> day = store.GetDay();
        return common::ToHex(common::ArrayBytes(day->stocks.CopyRange(0, 99))) +
               common::ToHex(common::ArrayBytes(day->indexes.CopyRange(0, 99))) +
               common::ToHex(common::ArrayBytes(day->names.CopyRange(0, 99)));
    }
    // The first place at which a cut of the stream changes what it tells.
    std::optional<size_t> FindHarmfulCut(GatewayParser& parser, common::Bytes stream) {
        const std::string whole = FiguresOf(parser, stream);
        for (size_t cut = 1; cut < stream.size(); ++cut) {
            Renew();
            parser.Feed(stream.first(cut));
            parser.Feed(stream.subspan(cut));
            if (Figures() != whole) return cut;
        }
        return std::nullopt;
    }
    // The first byte of the message whose damage still shows in the stream of the next connection. What is
    // damaged may be repaired in part.
    std::optional<size_t> FindLastingDamage(GatewayParser& parser, common::Bytes message,
                                            common::Bytes stream,
                                            const std::function<void(std::vector<uint8_t>&)>& repair = {}) {
        const std::string whole = FiguresOf(parser, stream);
        for (size_t at = 0; at < message.size(); ++at) {
            for (const uint8_t value : {0x00, 0x7F, 0x80, 0xFF}) {
                std::vector<uint8_t> damaged(message.begin(), message.end());
                damaged[at] = value;
                if (repair) repair(damaged);
                parser.Feed(damaged);
                parser.Feed(stream);
            }
            parser.Reset();
            if (FiguresOf(parser, stream) != whole) return at;
        }
        return std::nullopt;
    }
    // The figures that the stream leaves on a new day.
    std::string FiguresOf(GatewayParser& parser, common::Bytes stream) {
        Renew();
        parser.Feed(stream);
        return Figures();
    }
    // In hundredths of a yuan.
    uint32_t LastPrice() const { return store.GetDay()->stocks.GetByCode("000001")->day.last; }

    const platform::TestFolder folder;
    driverdata::TestHost listener;
    const driverdata::DriverHost host{common::kShenzhenL1Market, listener.Block()};
    MOptionIO options;
    MProcessIO store{options, host};
    MAnnouncementIO announcements{options, host};
};

}  // namespace v5
