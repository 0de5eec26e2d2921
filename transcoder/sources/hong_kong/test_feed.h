// For tests: a Hong Kong market that has loaded its categories, and what its feed sends.
#pragma once

#include <string>
#include <vector>

#include "common/wire/lan_scrambler.h"
#include "common/wire/lan_status.h"
#include "transcoder/base/log.h"
#include "transcoder/market/test_day.h"

namespace transcoder {

template <class Body>
common::LanBroadcastRecord FeedRecord(uint8_t type, const Body& body) {
    common::LanBroadcastRecord record{};
    record.type = type;
    record.SetBody(body);
    return record;
}

// Of a share with nothing but a previous close.
inline common::LanBroadcastRecord FeedQuote(std::string_view code, uint32_t prevClose = 10000) {
    common::LanQuote quote{};
    SetText(quote.code, code);
    std::memcpy(quote.figures, &prevClose, sizeof(prevClose));
    return FeedRecord(common::KindByte(kHongKong, 1), quote);
}

inline common::LanBroadcastRecord FeedName(std::string_view code, std::string_view name, int category = 1) {
    common::LanControl control{};
    control.notice = common::kLanNewName;
    control.newName.kind = common::KindByte(kHongKong, category);
    SetText(control.newName.code, code);
    SetText(control.newName.name, name);
    return FeedRecord(common::kLanControl, control);
}

// As it is sent.
inline std::string FeedDatagram(std::vector<common::LanBroadcastRecord> records) {
    for (common::LanBroadcastRecord& record : records) common::ScrambleHkFeedRecord(record);
    return std::string(common::TextOf(common::ArrayBytes(records)));
}

// The sample's settings, with shares in lots of 500.
inline void UseLotsOf500() {
    const std::string content = ReadWhole("cfg\\rukkind.cfg");
    auto kinds = common::ByteReader(common::BytesOf(content)).Read<common::KindFile>();
    kinds.kinds[kHongKong][1].tradingUnit = 500;
    platform::ReplaceFile("cfg\\rukkind.cfg", common::RecordText(kinds));
}

// On 2024-03-05, before its opening.
struct WaitingHkMarket {
    WaitingHkMarket() {
        CreateLogDirectory();
        CopySampleSettings();
        UseLotsOf500();
        platform::CreateFolders("sysdata\\history\\Hkse");
        data.GetPacing().SkipPauses();
        EXPECT_TRUE(data.LoadCategories());
        host.marketData = &data;
    }
    static std::string Errors() { return ReadWhole("log\\e240305.log"); }

    const platform::TestFolder folder;
    platform::ManualClock clock{{2024, 3, 5, 9, 20, 0}};
    TestHost host;
    CMarketData data{host, kHongKong};
};

}  // namespace transcoder
