#include "transcoder/sources/daily_path.h"

#include <gtest/gtest.h>

#include "platform/test_files.h"
#include "platform/test_folder.h"

namespace transcoder {
namespace {

TEST(DailyPath, TellsTheDayAsTheExchangeDoes) {
    struct Case {
        const char* path;
        int date;
        const char* named;
    };
    for (const Case& test : {Case{"..\\sh\\csiYYYYMMDD.txt", 20261103, "..\\sh\\csi20261103.txt"},
                             {"YYYYMMDD\\fjyYYYYMMDD.txt", 20260107, "20260107\\fjy20260107.txt"},
                             {"gzlx.MDD", 20260907, "gzlx.907"},
                             {"sh/gzlx.MDD", 20261031, "sh/gzlx.a31"},
                             {"gzlx.MDD", 20261201, "gzlx.c01"},
                             {"MDD\\mktdt00.txt", 20261201, "MDD\\mktdt00.txt"},
                             {"", 20261201, ""}})
        EXPECT_EQ(PathOfDay(test.path, test.date), test.named) << test.path;
}

TEST(DailyPath, TheLatestFileBeforeIsReadOnceUntilTodaysIsThere) {
    const platform::TestFolder folder;
    for (const char* file : {"fjy20240229.txt", "fjy20240301.txt"}) platform::PutFile(file, "");
    std::string asked;
    const auto readerOf = [&](const std::string& path) {
        return [&asked, path]() -> SideFiles::Store {
            // The first try fails.
            const bool isFirst = asked.empty();
            asked += path + ' ';
            return isFirst ? SideFiles::Store() : [] {};
        };
    };
    const SideFiles::Read read = ReadFileOfDay("fjyYYYYMMDD.txt", 20240305, readerOf);
    EXPECT_FALSE(read());
    EXPECT_TRUE(read());
    EXPECT_FALSE(read());
    platform::PutFile("fjy20240305.txt", "");
    EXPECT_TRUE(read());
    EXPECT_EQ(asked, "fjy20240301.txt fjy20240301.txt fjy20240305.txt ");
}

}  // namespace
}  // namespace transcoder
