#include "transcoder/sources/daily_path.h"

#include <gtest/gtest.h>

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

}  // namespace
}  // namespace transcoder
