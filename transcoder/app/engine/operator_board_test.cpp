#include "transcoder/app/engine/operator_board.h"

#include <gtest/gtest.h>

namespace transcoder {
namespace {

TEST(StateTexts, TheLaterOfTextAndQuoteIsShown) {
    StateTexts texts;
    texts.SetMarketStateText(1, "开市了");
    texts.SetQuote(1, "600000", "样本银行", "数据到");
    EXPECT_EQ(texts.Get(1), "600000(样本银行) 数据到");
    texts.SetMarketStateText(1, "闭市了");
    texts.SetMarketStateText(4, "no such item");
    texts.SetQuote(-1, "600000", "样本银行", "数据到");
    EXPECT_EQ(texts.Get(1), "闭市了");
    EXPECT_EQ(texts.Get(0) + texts.Get(2) + texts.Get(3) + texts.Get(4), "");
}

}  // namespace
}  // namespace transcoder
