#include "terminal/info/viewer/news_flags.h"

#include "terminal/core/test_terminal.h"
#include "terminal/info/viewer/test_news.h"

namespace terminal {
namespace {

common::MessageIndexItem NewsAbout(int marketFromOne, std::string_view code) {
    common::MessageIndexItem item{};
    item.extra[0] = static_cast<uint8_t>(marketFromOne);
    std::ranges::copy(code, item.extra + 1);
    return item;
}

class NewsFlagsTest : public TerminalTest {
protected:
    // Takes the flags away again.
    std::string Flagged() {
        flags.LoadInfoIndex(session, tables);
        std::string codes;
        for (int market = 0; market < kMarketCount; ++market)
            for (QuoteSlot& slot : tables.ChangeStocks(market))
                if (std::exchange(slot.hasNews, false)) codes += slot.code + ' ';
        return codes;
    }

    NewsFlags flags;
    const std::string path = session.infoRoot + "20240305.IDX";
};

TEST_F(NewsFlagsTest, FlagsTheSharesOfTheMainlandThatTheDaysIndexNames) {
    MakeMarket(tables, kHongKong, {{"指数"}, {"主板", {"00005"}}});
    PutIndex(path,
             {NewsAbout(1, "600519"), NewsAbout(2, "000002"), NewsAbout(1, "000001"), NewsAbout(0, "600000"),
              NewsAbout(3, "00005"), NewsAbout(255, "600000"), NewsAbout(1, "9999999999")});
    EXPECT_EQ(Flagged(), "600519 000002 ");
}

TEST_F(NewsFlagsTest, ReadsAgainOnlyWhenAnItemIsAdded) {
    EXPECT_EQ(Flagged(), "");
    std::vector items(800, NewsAbout(1, "600000"));
    items.push_back(NewsAbout(1, "600001"));
    // The newest one is written, but not counted yet.
    PutIndex(path, items, common::MessageIndexHeader::Of(800));
    EXPECT_EQ(Flagged(), "600000 ");
    EXPECT_EQ(Flagged(), "");
    PutIndex(path, items);
    EXPECT_EQ(Flagged(), "600000 600001 ");
}

}  // namespace
}  // namespace terminal
