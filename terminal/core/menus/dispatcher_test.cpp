#include "terminal/core/menus/dispatcher.h"

#include "platform/test_size_limit.h"
#include "platform/test_wait.h"
#include "platform/threads.h"
#include "terminal/core/base/record_file.h"
#include "terminal/core/menus/test_keys.h"

namespace terminal {
namespace {

class DispatcherTest : public KeysTest {
protected:
    using enum ScreenId;

    // Notes how it is called.
    class NotingPage : public Page {
    public:
        explicit NotingPage(std::string& notes) : notes_(notes) {}
        void Enter(Entry entry) override { notes_ += entry == Entry::kMenus ? "menus " : "direct "; }
        bool TakeKey(Key key, std::string_view) override {
            if (key == platform::kTab) notes_ += "taken ";
            return key == platform::kTab;
        }
        void HandleKey(Key, std::string_view typed) override {
            notes_.append("key ").append(typed).append(typed.empty() ? "" : " ");
        }
        void ReadAgain() override { notes_ += "again "; }
        void Advance() override { notes_ += "advance "; }
        void Draw(Due due) override {
            notes_ += due == Due::kAll ? "all " : "changes ";
            if (due == Due::kAll) RecordFile::Open(DataPath("FILE"));
        }
        void Leave() override { notes_ += "leave "; }

    private:
        std::string& notes_;
    };

    DispatcherTest() {
        const auto make = [this](Terminal&) { return std::make_unique<NotingPage>(notes); };
        SetScreens(
            {{kQuotePages, make, {[](ScreenCode) { return std::optional(SelectorKind::kCategories); }}},
             {kRealtime, make, {[](ScreenCode) { return std::optional<SelectorKind>(); }, true}},
             {kCompanyText, make}});
    }

    std::string TakeNotes() { return std::exchange(notes, {}); }

    std::string notes;
};

TEST_F(DispatcherTest, FindsTheScreenOfACode) {
    const auto find = [&](ScreenCode code) { return FindScreen(terminal, code); };
    const std::pair<ScreenCode, std::optional<ScreenId>> cases[] = {{0x01070000, kQuotePages},
                                                                    {0x01070100, kMarketOverview},
                                                                    {0x02FF0000, kQuotePages},
                                                                    {0x03020000, {}},
                                                                    {0x03020100, kRealtime},
                                                                    {0x04020101, kIndexChart},
                                                                    {0x04030101, kStockChart},
                                                                    {0x07080000, kLargeTrades},
                                                                    {0x070A0000, kNewsList},
                                                                    {0x070B0000, kArticle},
                                                                    {0x07010100, {}},
                                                                    {0x070D0000, {}},
                                                                    {0x070F0000, kNewsList},
                                                                    {0x0B090000, {}},
                                                                    {0x0B0B0000, kTextFile},
                                                                    {0x0E030000, kNewsList},
                                                                    {0x0D010000, kTextFile},
                                                                    {0x10010000, kTextFile},
                                                                    {0x11010000, kTextFile},
                                                                    {0x13010000, {}},
                                                                    {0x51020000, kIndexMinutes},
                                                                    {0x50020000, {}},
                                                                    {0x7F0C0000, kLineDrawing}};
    for (const auto& [code, id] : cases) EXPECT_EQ(find(code), id) << std::hex << code;

    AddMarket(kHongKong, 2);
    AddMarket(kFutures, 3);
    BringReports();
    const std::pair<ScreenCode, std::optional<ScreenId>> installed[] = {
        {0x0D010000, kReportTable}, {0x10010000, kQuotePages}, {0x10030000, kTextFile},
        {0x10080000, kNewsList},    {0x10090000, {}},          {0x11050000, kQuotePages},
        {0x11060000, kNewsList}};
    for (const auto& [code, id] : installed) EXPECT_EQ(find(code), id) << std::hex << code;
}

TEST_F(DispatcherTest, AMoveIsCarriedOutInItsPass) {
    Start(kCompanyTextCode);
    EXPECT_EQ(TakeNotes(), "menus advance all ");
    Pass(kNoKey);
    EXPECT_EQ(TakeNotes(), "advance changes ");
    Pass(platform::kTab);
    EXPECT_EQ(TakeNotes(), "taken advance changes ");
    Press("9");
    TakeNotes();
    Pass(platform::kEnter);
    EXPECT_EQ(TakeNotes(), "key 9 advance changes ");
    EXPECT_EQ(context.typed, "");
    terminal.dispatcher.DrawAnew();
    Pass(platform::FunctionKey(1));
    EXPECT_EQ(TakeNotes(), "key 01 advance all ");

    RememberScreen(terminal);
    GoToScreen(terminal, kTodayFocusCode);
    Pass(platform::kTab);
    EXPECT_EQ(TakeNotes(), "leave ") << "the key belongs to the page that was left";
    Pass(platform::kEsc);
    EXPECT_EQ(TakeNotes(), "direct advance all ");
}

TEST_F(DispatcherTest, OnlyFromTheMenusTheUserChoosesFirst) {
    Start(0x02020000);
    EXPECT_TRUE(terminal.dispatcher.IsChoosing());
    Press("Right Enter");
    EXPECT_EQ(TakeNotes(), "menus advance all advance changes ");
    EXPECT_EQ(context.list, kFirstCategoryList + 1);

    Start(0x03040100);
    TakeNotes();
    EXPECT_EQ(context.list, kMainlandList);
    Press("Right Enter");
    EXPECT_EQ(TakeNotes(), "menus advance all advance changes ");
    EXPECT_EQ(context.stock, StockRef(kShanghai, 1, 1));

    JumpToStock(terminal, kBank);
    Pass(kNoKey);
    EXPECT_EQ(TakeNotes(), "leave direct advance all ");

    Press("000001");
    TakeNotes();
    Press("Enter");
    EXPECT_EQ(TakeNotes(), "leave ");
    Press("Enter");
    EXPECT_EQ(TakeNotes(), "direct advance all advance changes ");
    EXPECT_EQ(context.stock, StockRef(kShenzhen, 1, 0));
}

TEST_F(DispatcherTest, APopUpStopsOnlyWhatAPageDoesByItselfAndGoesWithIt) {
    Start(kCompanyTextCode);
    Press("Alt+J");
    TakeNotes();
    Press("Tab");
    EXPECT_EQ(TakeNotes(), "changes changes ");
    GoToScreen(terminal, kTodayFocusCode);
    Pass(kNoKey);
    EXPECT_TRUE(terminal.popups.IsEmpty());
}

TEST_F(DispatcherTest, APageThatCouldNotReadAllReadsAgainUntilItCan) {
    platform::CreateFolder(DataPath("FILE"));
    Start(kCompanyTextCode);
    Pass(kNoKey);
    TakeNotes();
    const auto passLater = [&] {
        clock.Advance(10'000);
        Pass(kNoKey);
        return TakeNotes();
    };
    EXPECT_EQ(passLater(), "advance again all changes ");
    Pass(kNoKey);
    EXPECT_EQ(TakeNotes(), "advance changes ");
    platform::RemoveFolder(DataPath("FILE"));
    terminal.dispatcher.DrawAnew();
    Pass(kNoKey);
    TakeNotes();
    EXPECT_EQ(passLater(), "advance again all changes ") << "a key's picture lacks what wasn't read again";
    EXPECT_EQ(passLater(), "advance changes ");
}

TEST_F(DispatcherTest, APageReadsAgainWhenSomethingWasSavedLate) {
    terminal.ownTables.Load();
    Start(kCompanyTextCode);
    {
        const platform::FileSizeLimit fullDisk(20);
        EXPECT_EQ(terminal.customLists.AddToCustomList(kBank, 0), ListChange::kNotSaved);
    }
    session.ownFiles->SaveNow();
    const auto readsAgain = [&] {
        Pass(kNoKey);
        return TakeNotes().find("again") != std::string::npos;
    };
    EXPECT_TRUE(platform::Eventually(readsAgain));
    EXPECT_THAT(ReadWhole(BuildBlockFilePath(0, session.user, "")), ::testing::HasSubstr("600000"));
    EXPECT_FALSE(readsAgain());
}

// On a slow server each call in vain ends soon, and another reading would be in vain too.
TEST_F(DispatcherTest, WhatIsWholeIsNotReadAgainWhenTheDiskIsBack) {
    terminal.ownTables.Load();
    Start(kCompanyTextCode);
    const auto back = std::make_shared<platform::Event>();
    const auto hasEnded = std::make_shared<std::atomic<bool>>(false);
    const auto hang = [back, hasEnded] {
        back->Wait(platform::kForever);
        *hasEnded = true;
        return platform::kSuccess;
    };
    EXPECT_EQ(CallDisk(DataPath("OTHER"), hang), platform::kTimedOut);
    back->Set();
    EXPECT_TRUE(platform::Eventually([&] { return hasEnded->load(); }));
    for (int i = 0; i < 50; ++i) {
        platform::SleepReal(1);
        clock.Advance(1000);
        Pass(kNoKey);
    }
    EXPECT_THAT(TakeNotes(), ::testing::Not(::testing::HasSubstr("again")));
}

TEST_F(DispatcherTest, WhatLeadsNowhereIsTheTopMenuAndCannotBeChosen) {
    Start(0x66010000);
    EXPECT_EQ(static_cast<Place&>(context), Place());

    Start(0x0B000000);
    terminal.configuration.captions.tools[8] = "（保留）";
    Press("9 Enter");
    EXPECT_EQ(context.code, 0x0B000000u);
    Press("8 Enter");
    EXPECT_EQ(context.code, 0x0B080000u);
}

}  // namespace
}  // namespace terminal
