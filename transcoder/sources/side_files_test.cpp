#include "transcoder/sources/side_files.h"

#include <gmock/gmock.h>

#include "platform/test_wait.h"
#include "transcoder/market/reference/test_reference.h"

namespace transcoder {
namespace {

class Beside : public testing::Test {
protected:
    Beside() {
        files.Start("Side");
        files.Begin(20240305);
    }
    ~Beside() override {
        isHung = false;
        files.End();
    }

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
    bool ComesTo(const std::string& text) {
        return platform::Eventually([&] {
            files.Look();
            files.StoreNew(quotes);
            return stored == text;
        });
    }

    const platform::TestFolder folder;
    TestLogs logs;
    std::atomic<bool> isHung = false;
    QuoteTable quotes;
    std::string stored;
    SideFiles files{"上海"};
};

TEST_F(Beside, AnOpeningWaitsAMinuteForAFileThatHangs) {
    files.Add("csi.txt", Holding("csi "));
    files.Add("bonds.txt", Hanging("bonds "));
    files.Add("", Holding("none "));
    EXPECT_TRUE(ComesTo("csi "));
    EXPECT_TRUE(files.IsAwaited());
    EXPECT_EQ(logs.Errors(), "");

    logs.clock.Advance(common::kMinuteMillis);
    EXPECT_FALSE(files.IsAwaited());
    EXPECT_TRUE(ComesTo("csi "));
    EXPECT_EQ(logs.Errors(), "[ERROR]09:21:00.000 [上海库]文件[bonds.txt]没有响应,不再等待\r\n");

    // Nor does another opening on this day wait for it, but the next day's does.
    files.Begin(20240305);
    files.Add("csi.txt", Holding("again "));
    EXPECT_TRUE(files.Look());
    EXPECT_FALSE(files.IsAwaited());
    files.Begin(20240306);
    files.Add("csi.txt", Holding("next day"));
    EXPECT_TRUE(files.Look());
    EXPECT_TRUE(files.IsAwaited());

    // Of the tables before nothing comes any more.
    isHung = false;
    EXPECT_TRUE(ComesTo("csi next day"));
    EXPECT_TRUE(platform::Eventually([&] { return !files.IsAwaited(); }));
}

TEST_F(Beside, WhatWasReadIsStoredAgainForNewSecurities) {
    files.Add("info.dbf", Holding("info "));
    EXPECT_TRUE(ComesTo("info "));
    EXPECT_FALSE(files.StoreNew(quotes));
    quotes.Append({});
    EXPECT_FALSE(files.StoreNew(quotes));
    EXPECT_EQ(stored, "info info ");
}

}  // namespace
}  // namespace transcoder
