/*
 * Tests lookups by code, with shared buckets, misses and a new Init, and then a chain that was
 * turned into a loop.
 */
#include "transcoder/base/code_search.h"

#include <gtest/gtest.h>

namespace transcoder {
namespace {

TEST(CodeQuickSearchTest, FindsThePositionOfACode) {
    CCodeQuickSearch search;
    EXPECT_EQ(search.Find("600000"), CCodeQuickSearch::kNotFound);

    // The first two share a bucket.
    const char* const codes[] = {"600000", "510000", "000001", "00700"};
    search.Init(4);
    for (uint16_t i = 0; i < 4; ++i) search.SetCode(i, codes[i]);
    // One past the last position: this is logged and stores nothing, so "600001" is among the
    // misses below.
    search.SetCode(4, "600001");
    for (int i = 0; i < 4; ++i) EXPECT_EQ(search.Find(codes[i]), i);
    EXPECT_EQ(search.Find("600000.SH"), 0);
    // "420000" falls into the bucket of "600000" and "510000", so its whole chain is walked before
    // the miss.
    for (const char* code : {"600001", "60000", "", "420000"})
        EXPECT_EQ(search.Find(code), CCodeQuickSearch::kNotFound) << code;

    search.Init(1);
    EXPECT_EQ(search.Find("600000"), CCodeQuickSearch::kNotFound);
}

TEST(CodeQuickSearchTest, EndsItsSearchInADamagedChain) {
    CCodeQuickSearch search;
    search.Init(2);
    search.SetCode(0, "600000");
    // The second call makes entry 0 its own successor. "510000" shares that bucket without
    // matching, so Find circles until its third step exceeds the count of 2.
    search.SetCode(0, "600000");
    EXPECT_EQ(search.Find("510000"), CCodeQuickSearch::kDamaged);
}

}  // namespace
}  // namespace transcoder
