#include "terminal/core/unread_files.h"

#include <gtest/gtest.h>

#include "platform/clock.h"
#include "platform/test_wait.h"
#include "platform/threads.h"
#include "terminal/core/base/dbf_table.h"
#include "terminal/core/base/test_dbf.h"
#include "terminal/core/base/test_root.h"

namespace terminal {
namespace {

TEST(UnreadFiles, ATableThatStaysDamagedIsNoneToBeginAnewWith) {
    const TestRoot root;
    platform::ManualClock clock({2024, 3, 5, 10});
    const std::string path = DataPath("A.DBF");
    const std::string whole = MakeDbf({"CODE"}, {{"600000"}, {"600001"}});
    PutFile(path, whole.substr(0, 20));
    UnreadFiles files;
    {
        const ReadWatch watch;
        DbfTable::DbfOpen(path);
        files.Add(watch.UnreadFiles());
    }
    const auto isWhole = [&] {
        clock.Advance(1000);
        return files.IsAnyWhole();
    };
    for (const size_t length : {40, 60}) {
        PutFile(path, whole.substr(0, length));
        for (int i = 0; i < 100; ++i) {
            EXPECT_FALSE(isWhole()) << length;
            platform::SleepReal(1);
        }
    }
    PutFile(path, whole);
    EXPECT_TRUE(platform::Eventually(isWhole));
}

}  // namespace
}  // namespace terminal
