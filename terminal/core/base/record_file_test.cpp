#include "terminal/core/base/record_file.h"

#include <gtest/gtest.h>

#include "platform/test_files.h"

namespace terminal {
namespace {

TEST(IfAllWasRead, TriesAgainAtOnceUnlessTheFailureTookLong) {
    const platform::TestFolder folder;
    platform::ManualClock clock({2024, 3, 5, 10});
    platform::CreateFolder("FILE");
    int tries = 0;
    const auto read = [&](int64_t millis) {
        return IfAllWasRead([&] {
            clock.Advance(millis);
            RecordFile::Open("FILE");
            return ++tries;
        });
    };
    EXPECT_FALSE(read(0));
    EXPECT_FALSE(read(1000));
    platform::RemoveFolder("FILE");
    platform::PutFile("FILE", "");
    const int failed = RecordFile::FailedReads();
    EXPECT_FALSE(read(0));
    EXPECT_EQ(tries, 2);
    EXPECT_GT(RecordFile::FailedReads(), failed) << "the page counts as incomplete";
    clock.Advance(30'000);
    EXPECT_EQ(read(0), 3);
}

}  // namespace
}  // namespace terminal
