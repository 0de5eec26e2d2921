#include "transcoder/market/day/side_files.h"

#include <gmock/gmock.h>

#include "platform/test_wait.h"
#include "transcoder/market/reference/test_reference.h"

namespace transcoder {
namespace {

class Beside : public testing::Test {
protected:
    Beside() { files.Begin(20240305); }
    ~Beside() override { isHung = false; }

    // Has the text once.
    SideFiles::Read Holding(const std::string& text) {
        return [this, text, isRead = false]() mutable -> SideFiles::Store {
            if (std::exchange(isRead, true)) return {};
            return [this, text] { stored += text; };
        };
    }
    SideFiles::Read Hanging(const std::string& text) {
        isHung = true;
        return [this, read = Holding(text)] {
            while (isHung) platform::Yield();
            return read();
        };
    }
    // Whether an opening would.
    bool Awaits() {
        bool waits = false;
        files.Await(SideFiles::OpeningMillis(), [&] {
            waits = true;
            return false;
        });
        return waits;
    }
    bool ComesTo(const std::string& text) {
        return platform::Eventually([&] {
            files.Look();
            files.StoreNew();
            return stored == text;
        });
    }

    const platform::TestFolder folder;
    TestLogs logs;
    std::atomic<bool> isHung = false;
    std::string stored;
    SideFiles files{kShanghai};
};

TEST_F(Beside, AFileThatHangsCostsOnlyWhatItBrings) {
    const auto add = [&](const std::string& day) {
        files.Add("bonds", "bonds.txt", Hanging("bonds" + day));
        files.Add("csi", "csi.txt", Holding("csi" + day));
        files.Add("none", "", Holding("none"));
    };
    add("5 ");
    EXPECT_TRUE(ComesTo("csi5 "));
    EXPECT_TRUE(Awaits());
    EXPECT_EQ(logs.Errors(), "");
    logs.clock.Advance(common::kMinuteMillis);
    EXPECT_FALSE(Awaits());
    EXPECT_TRUE(ComesTo("csi5 "));
    EXPECT_THAT(logs.Errors(), testing::HasSubstr("[上海库]文件[bonds.txt]没有响应,不再等待\r\n"));

    // Nor does another opening on this day wait for it, and what was read stays. The next day's waits.
    stored.clear();
    files.Begin(20240305);
    files.Add("csi", "csi.txt", [] { return SideFiles::Store(); });
    files.Add("bonds", "bonds.txt", Holding("again"));
    EXPECT_TRUE(ComesTo("csi5 "));
    EXPECT_TRUE(platform::Eventually([&] { return !Awaits(); }));
    files.Begin(20240306);
    add("6 ");
    EXPECT_TRUE(ComesTo("csi5 csi6 "));
    EXPECT_TRUE(Awaits());

    // Of the days before nothing comes any more.
    isHung = false;
    EXPECT_TRUE(ComesTo("csi5 csi6 bonds6 "));
}

TEST_F(Beside, WhatWasReadIsStoredAgainForNewSecurities) {
    files.Add("info", "info.dbf", Holding("info "));
    EXPECT_TRUE(ComesTo("info "));
    EXPECT_EQ(files.StoreNew(), SideFiles::News::kNone);
    EXPECT_EQ(files.StoreNew(1), SideFiles::News::kMore);
    EXPECT_EQ(files.StoreNew(1), SideFiles::News::kNone);
    EXPECT_EQ(stored, "info info ");
}

}  // namespace
}  // namespace transcoder
