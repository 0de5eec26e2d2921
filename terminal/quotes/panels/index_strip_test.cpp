#include "terminal/quotes/panels/index_strip.h"

#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

constexpr StockRef kAbsent(kShenzhen, 0, 7);

class IndexStripTest : public TerminalTest {
protected:
    IndexStripTest() {
        MakeMarket(tables, kHongKong, {{"指数", {"HSI 恒生指数"}}});
        for (const StockRef index : {kShanghaiIndex, StockRef(kHongKong, 0, 0)}) {
            tables.ChangeQuote(index)->last = 10200;
            tables.ChangeQuote(index)->amount = 12'340'000;
        }
    }

    // One below the other.
    void Open(std::vector<StockRef> shown) {
        indexes = std::move(shown);
        for (int top = 24; pictures.size() < indexes.size(); top += 80)
            pictures.emplace_back(terminal, TrendLayout{TrendKind::kPlain,
                                                        {60, top, 316, top + 40},
                                                        top + 20,
                                                        {20, 2},
                                                        top + 40,
                                                        {},
                                                        0,
                                                        {},
                                                        false,
                                                        false});
        Draw(DrawLevel::kFull);
    }
    void Draw(DrawLevel level) {
        DrawIndexStrip(terminal, {.level = level}, pictures, indexes);
        tables.EndPass();
    }
    std::string Line(int i) { return screen.Text({1, 1 + 80 * i, 319, 16 + 80 * i}); }

    std::vector<StockRef> indexes;
    std::vector<TrendPicture> pictures;
};

TEST_F(IndexStripTest, FewIndexesTellTheirAmountsInOneUnit) {
    Open({kShanghaiIndex, kAbsent, {kHongKong, 0, 0}, kAbsent});
    EXPECT_EQ(Line(0), "上证指数 10.20 ▲0.20 12.3亿元");
    EXPECT_THAT(screen.Text({1, 17, 319, 80}), testing::HasSubstr("10.00"));
    EXPECT_EQ(screen.Text({1, 81, 319, 160}), "");
    EXPECT_THAT(Line(2), testing::EndsWith("123400万元"));
}

TEST_F(IndexStripTest, AChangeReachesEveryPictureOfItsIndexOnce) {
    Open({kShanghaiIndex, kAbsent, kShanghaiIndex, kAbsent, kAbsent});
    tables.ChangeQuote(kShanghaiIndex)->last = 9900;
    tables.ChangeQuote(kShanghaiIndex)->changed |= kWindowChange;
    Draw(DrawLevel::kChanges);
    for (const int i : {0, 2}) EXPECT_EQ(Line(i), "上证指数 9.90 ▼0.10");

    screen.Shown().TakeChanged();
    Draw(DrawLevel::kChanges);
    EXPECT_FALSE(screen.Shown().TakeChanged());
}

}  // namespace
}  // namespace terminal
