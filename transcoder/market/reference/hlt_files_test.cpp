/*
 * Checks the two HLT files byte by byte after openings, single updates, failed writes and updates
 * that come during an opening. Connect supplies a market whose base driver has a chosen number of
 * products and one closing record. The expected offsets follow from a head of 16 bytes and product
 * records of 303 bytes, whose values start at byte 295.
 */
#include "transcoder/market/reference/hlt_files.h"

#include <gmock/gmock.h>

#include <thread>

#include "transcoder/market/reference/test_reference.h"

namespace transcoder {
namespace {

constexpr const char* kProducts = "sysdata\\realtime\\Shase\\cpxx.sha";
constexpr const char* kClosings = "sysdata\\realtime\\Shase\\cpxxdaywork.sha";

HltValueUpdate UpdateOf(int product) {
    // In the file the two values read "AAAA" and "BBBB", whatever the byte order.
    HltValueUpdate update{{}, {0x41414141, 0x42424242}};
    SetText(update.code, std::to_string(600000 + product));
    return update;
}

struct Connect : TestMarket, TestLogs {
    explicit Connect(int count, int market = kShanghai) : TestMarket(market, {}) {
        host.baseDriver = &driver;
        driver.hltProducts_.resize(count);
        for (int i = 0; i < count; ++i) SetText(driver.hltProducts_[i].code, std::to_string(600000 + i));
        driver.hltClosings_ = {{"60000", "存托凭证", {7}}};
    }

    TestDriver driver{host, {}};
    HltFiles files{context};
};

TEST(HltFiles, FollowTheBaseDriverAndItsValues) {
    Connect connect(3);
    connect.files.InitHlt();
    std::string products = HeadOf(3).append(common::TextOf(common::ArrayBytes(connect.driver.hltProducts_)));
    EXPECT_EQ(ReadWhole(kProducts), products);
    EXPECT_EQ(ReadWhole(kClosings), HeadOf(1).append(common::RecordText(connect.driver.hltClosings_[0])));
    EXPECT_THAT(connect.SystemLog(), testing::HasSubstr("[上海市场]HLT收盘信息初始化成功, HLTCount = 1"));

    connect.files.SetHltValues(UpdateOf(1));
    // Product 1 is the second record, so its values start at 16 + 303 + 295 = 614; nothing else in
    // the file may change.
    EXPECT_EQ(ReadWhole(kProducts), products.replace(16 + 303 + 295, 8, "AAAABBBB"));
    // The marker would be overwritten if an unknown code caused a write; 600003 is not among the
    // three products.
    PutFile(kProducts, "not written again");
    connect.files.SetHltValues(UpdateOf(3));
    EXPECT_EQ(ReadWhole(kProducts), "not written again");

    // Without a driver both tables are empty, so the files go and the later update finds no
    // product.
    connect.host.baseDriver = nullptr;
    connect.files.InitHlt();
    connect.files.SetHltValues(UpdateOf(1));
    EXPECT_FALSE(platform::Exists(kProducts));
    EXPECT_FALSE(platform::Exists(kClosings));
}

TEST(HltFiles, AFullDiskLeavesNoOldTableAndIsMadeUpFor) {
    Connect connect(3);
    PutFile(kProducts, "yesterday");
    {
        // The product file needs 16 + 3 * 303 = 925 bytes and cannot be written within 500.
        const FileSizeLimit limit(500);
        connect.files.InitHlt();
    }
    EXPECT_FALSE(platform::Exists(kProducts));
    EXPECT_THAT(connect.Errors(), testing::HasSubstr("cpxx.sha]失败"));
    EXPECT_THAT(connect.SystemLog(), testing::Not(testing::HasSubstr("HLT初始化成功")));
    // The table in memory outlived the failed write, so one update is enough to bring back the
    // whole file.
    connect.files.SetHltValues(UpdateOf(0));
    EXPECT_EQ(ReadWhole(kProducts).size(), 16u + 3 * 303);
}

TEST(HltFiles, OtherMarketsHaveNone) {
    Connect connect(3, kShenzhen);
    connect.files.InitHlt();
    connect.files.SetHltValues(UpdateOf(0));
    EXPECT_FALSE(platform::Exists("sysdata"));
}

TEST(HltFiles, AValueThatTheDriversAnswerLacksIsSetAgain) {
    struct Host : TestHost {
        // The update arrives on InitHlt's own thread after the question has begun. The driver's
        // products never get it, so only the queue can bring it into the file.
        CQuoteDriver* GetBaseDriver(int) override {
            files->SetHltValues(UpdateOf(1));
            return baseDriver;
        }
        HltFiles* files = nullptr;
    } host;
    Connect connect(3);
    // The context may be a temporary, as HltFiles keeps a reference to the host and its own copies
    // of the market and the paths.
    HltFiles files{MarketContext(host, kShanghai)};
    host.files = &files;
    host.baseDriver = &connect.driver;
    files.InitHlt();
    EXPECT_EQ(ReadWhole(kProducts).substr(16 + 303 + 295, 8), "AAAABBBB");
}

TEST(HltFiles, NoValueIsLostWhileTheTableIsReplaced) {
    constexpr int kCount = 100;
    Connect connect(kCount);
    connect.files.InitHlt();
    std::atomic<int> updated = 0;
    const std::jthread source([&] {
        for (; updated < kCount; ++updated) {
            // The driver comes first. The other way round, InitHlt could ask between the two calls
            // and replace the updated table by an answer without the value.
            connect.driver.SetHltValues(UpdateOf(updated));
            connect.files.SetHltValues(UpdateOf(updated));
        }
    });
    for (int known = 0; known < kCount;) {
        connect.files.InitHlt();
        // Read after InitHlt and before the file: each update counted here is complete and has to
        // be in the file, whether it came before, during or after the opening.
        known = updated;
        const std::string products = ReadWhole(kProducts);
        for (int i = 0; i < known; ++i) ASSERT_EQ(products.substr(16 + i * 303 + 295, 8), "AAAABBBB") << i;
    }
}

}  // namespace
}  // namespace transcoder
