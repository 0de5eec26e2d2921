#include "terminal/quotes/pages/name_column.h"

#include "terminal/core/draw/test_pixels.h"
#include "terminal/quotes/pages/test_pages.h"

namespace terminal {
namespace {

constexpr PageRows kRows{.count = 3, .top = 24, .gap = 2, .font = Font::k16};

class NameColumnTest : public PagesTest {
protected:
    NameColumnTest() { terminal.paint.ClearWorkArea(); }

    void Draw(std::vector<StockRef> page, int list = kMainlandList) {
        DrawNameColumn(terminal, page, kRows, 6, list);
    }

    // The pixels through the middle of the plus sign, the square, and the bars or the diamond.
    std::string MarksOf(StockRef stock) {
        Draw({stock});
        std::string marks;
        for (const int y : {27, 32, 36})
            marks += (marks.empty() ? "" : " ") + PixelsAt(screen.GetPicture(), {67, y}, 5);
        return marks;
    }
};

TEST_F(NameColumnTest, NamesTellTheMainListAndAnAuctionAndRowsWithoutOneAreCleared) {
    constexpr StockRef kAuctioned(kShanghai, 1, 1);
    terminal.customLists.AddToCustomList(kBank, 0);
    tables.ChangeSlot(kAuctioned)->bids[0].price = tables.ChangeSlot(kAuctioned)->asks[0].price = 10000;
    tables.ChangeSlot(kAuctioned)->name = "AB";
    config.colours[static_cast<int>(Colour::kPrompt)] = platform::kBrown;
    const auto firstColour = [&] { return screen.GetPicture().ReadTexts().at(0).colour; };

    Draw({kBank, kAuctioned, {kShanghai, 0, 0}});
    EXPECT_EQ(Names(), "样本银行\nAB\n上证指数");
    EXPECT_EQ(firstColour(), platform::kBrown);
    EXPECT_EQ(PixelsAt(screen.GetPicture(), {65, 42}, 3), "880");

    Draw({kBank}, kOwnList);
    EXPECT_EQ(Names(), "样本银行");
    EXPECT_EQ(firstColour(), ColourOf(Colour::kText));
    EXPECT_EQ(Pixel({65, 42}), 0);
}

TEST_F(NameColumnTest, ANameAloneBringsAHaltsMark) {
    Draw({kBank});
    for (const auto& [status, bars] : {std::pair{"M", "04040"}, {" ", "00000"}}) {
        SetText(tables.ChangeSlot(kBank)->record.name, status);
        DrawNameCell(terminal, kBank, {6, kRows.top}, kRows.font, kMainlandList);
        EXPECT_EQ(PixelsAt(screen.GetPicture(), {67, 36}, 5), bars);
    }
}

TEST_F(NameColumnTest, MarksMirrorTheQuoteAndGoWithIt) {
    MakeCategories(tables, kShenzhen, 10);
    MakeCategories(tables, kFutures, 3);
    MakeCategories(tables, kHongKong, 3);
    PutFile(BuildInfoMarkPath(kHongKong, "200001", InfoMarks::kOwn, ""), "x");
    for (const char* code : {"100001", "100007"})
        PutFile(BuildInfoMarkPath(kShenzhen, code, InfoMarks::kRecent, session.infoRoot), "x");
    constexpr char kNone[] = "00000 00000 00000";
    constexpr char kBars[] = "00000 00000 04040";
    constexpr char kDiamond[] = "00000 00000 B000B";
    const struct {
        StockRef stock;
        std::string status;
        const char* marks;
        bool hasNews = false;
    } cases[] = {
        {kBank, "N", "0CCC0 04040 04040", true},
        {kBank, "m", kNone},
        {kBank, "M", kBars},
        {{kShenzhen, 1, 0}, "..X", kBars},
        {{kShenzhen, 1, 0}, "N  ", kBars},
        {{kShenzhen, 1, 0}, " X.", kNone},
        {{kShenzhen, 1, 0}, "", kNone},
        {{kShenzhen, 7, 6}, "N", kDiamond},
        {{kShenzhen, 9, 8}, "N", kNone},
        {{kHongKong, 1, 0}, "", kDiamond},
        {{kHongKong, 2, 1}, "", kNone},
        {{kFutures, 1, 1}, "", "00000 04040 00000", true},
    };
    for (const auto& [stock, status, marks, hasNews] : cases) {
        QuoteSlot& slot = *tables.ChangeSlot(stock);
        SetText(slot.record.name, status);
        slot.record.newsFlag = slot.hasNews = hasNews;
        EXPECT_EQ(MarksOf(stock), marks) << slot.code << " " << status;
    }
}

}  // namespace
}  // namespace terminal
