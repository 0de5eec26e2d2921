#include "terminal/info/viewer/index_file.h"

#include <gmock/gmock.h>

#include "terminal/info/viewer/test_news.h"

namespace terminal {
namespace {

using Header = common::MessageIndexHeader;

TEST(IndexFile, CountsWhatTheFileHoldsAndItsHeaderAllows) {
    const TestRoot root;
    Header foreign = Header::Of(9);
    foreign.magic[7] = 'X';
    Header newer = Header::Of(9);
    newer.version = 2;
    constexpr int kRefused = -1;
    const std::pair<Header, int> cases[] = {{Header::Of(5), 5},  {Header::Of(65535), 9},
                                            {Header::Of(0), 0},  {UncountedHeader(), 9},
                                            {foreign, kRefused}, {newer, kRefused}};
    for (const auto& [header, count] : cases) {
        PutIndex("A.IDX", NumberedNews(9), header);
        platform::AppendToFile("A.IDX", "half an item");
        const auto index = IndexFile::Open("A.IDX");
        EXPECT_EQ(index ? index->Count() : kRefused, count);
    }
    PutFile("A.IDX", "ZELVORIN\1");
    EXPECT_FALSE(IndexFile::Open("A.IDX"));
    EXPECT_FALSE(IndexFile::Open("MISSING.IDX"));
}

TEST(IndexFile, PassesOverItemsThatAreGoneSinceItWasOpened) {
    const TestRoot root;
    PutIndex("A.IDX", NumberedNews(9));
    const auto index = IndexFile::Open("A.IDX");
    std::filesystem::resize_file("A.IDX", common::MessageItemOffset(2) + 100);
    const auto items = index->ReadNewest(5, [](const auto&) { return true; });
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(items[0].Title(), "N1");
}

}  // namespace
}  // namespace terminal
