#include "transcoder/sources/hong_kong/hk_news.h"

#include <gmock/gmock.h>

#include "common/datatree/message_index.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/test_folder.h"

namespace transcoder {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Titles of items that were added on a day of March.
void WriteHkIndex(const std::vector<std::pair<int, const char*>>& titles) {
    std::string content(common::RecordText(common::MessageIndexHeader::Of(0)));
    for (const auto& [day, title] : titles) {
        common::MessageIndexItem item{};
        item.date = 20240300 + day;
        common::SetText(item.title, title);
        content += common::RecordText(item);
    }
    // The service is at the next one.
    platform::ReplaceFile("hkmsg1.idx", content + "half an item");
}

TEST(HkNews, HandsOutEachItemOfTheDayOnce) {
    const platform::TestFolder folder;
    platform::ManualClock clock({2024, 3, 5, 9, 20, 0});
    HkNews news(".");
    const auto popped = [&] {
        std::vector<std::string> items;
        for (NewsItem item; news.Pop(item);) items.push_back(std::to_string(item.number) + item.title);
        return items;
    };
    EXPECT_THAT(popped(), IsEmpty());
    WriteHkIndex({{4, "old"}, {5, "one"}, {5, "two"}});
    clock.Advance(kHkNewsMillis - 1);
    EXPECT_THAT(popped(), IsEmpty());
    clock.Advance(1);
    EXPECT_THAT(popped(), ElementsAre("1one", "2two"));

    WriteHkIndex({{4, "old"}, {5, "one"}, {5, "two"}, {5, "three"}});
    clock.Advance(kHkNewsMillis);
    EXPECT_THAT(popped(), ElementsAre("3three"));
    WriteHkIndex({{5, "anew"}});
    clock.Advance(kHkNewsMillis);
    EXPECT_THAT(popped(), ElementsAre("0anew"));
    clock.SetTime({2024, 3, 6, 9, 20, 0});
    clock.Advance(kHkNewsMillis);
    WriteHkIndex({{6, "next day"}});
    EXPECT_THAT(popped(), ElementsAre("0next day"));
}

}  // namespace
}  // namespace transcoder
