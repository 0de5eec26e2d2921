#include "PublicLibrary/EngineLib/UnitCode/memory_stat.h"

#include <gmock/gmock.h>

#include "PublicLibrary/EngineLib/UnitCode/test_threads.h"

namespace engine {
namespace {

using testing::Contains;
using testing::HasSubstr;

const std::string kDashes = "|" + std::string(75, '-');
const int kOwners[2] = {};

MMemoryStat::ReportCallback Telling(const std::vector<MemoryRecord>& told) {
    return [told](std::span<MemoryRecord> records) {
        std::ranges::copy(told, records.begin());
        return static_cast<int>(told.size());
    };
}

Lines Report(const char* prefix = nullptr) {
    Lines lines;
    MMemoryStat::GetInstance()->PrintReport(prefix, Into(lines));
    return lines;
}

TEST(MemoryStat, PrintsTheModulesWithThePrefixAndTheirTotals) {
    MMemoryStat stat;
    stat.Register(&kOwners[0], "data", "名称", Telling({{"index", 1'000'000, 250'000}, {"spare", 0, 0}}));
    stat.Register(&kOwners[1], "data", "idle", Telling({}));
    stat.Register(&kOwners[0], "net", "link", Telling({{"buffer", 1, 1}}));
    stat.Register(&kOwners[0], "days", "ticks",
                  Telling({{"a", 4'000'000'000, 0}, {"b", 4'000'000'000, 2'000'000'000}}));

    const auto title = [](const char* name) {
        return "|" + std::string(35, ' ') + name + std::string(35, ' ');
    };
    const std::string columns = "|      模块名称             使用名称       内存分配大小 内存使用大小 利用率";
    const Lines expected = {
        kDashes,
        title("days"),
        columns,
        "|       ticks                  a              4000.000M       0.000M   0.00",
        "|                              b              4000.000M    2000.000M  50.00",
        "|               合计                          8000.000M    2000.000M  25.00",
        kDashes,
        title("data"),
        columns,
        "|             idle        没有取得数据 ",
        "|        名称                index             1000000       250000   25.00",
        "|                            spare                   0            0    0.00",
        "|               合计                           1000000       250000   25.00",
        kDashes,
        "|               总计                          8001.000M    2000.250M  25.00",
    };
    EXPECT_EQ(Report("da"), expected);
}

TEST(MemoryStat, KeepsOneEntryForAnOwnerInAModule) {
    {
        MMemoryStat stat;
        const char* const longName = "a module whose name is too long";
        EXPECT_EQ(stat.Register(nullptr, longName, "use", Telling({})), -10);
        EXPECT_EQ(stat.Register(kOwners, longName, "first", Telling({})), 0);
        EXPECT_EQ(stat.Register(kOwners, longName, "second", [](auto) { return 1000; }), 0);
        const Lines lines = Report();
        EXPECT_THAT(lines, Contains(HasSubstr("second")));
        EXPECT_EQ(lines.size(), 6u + 10);

        EXPECT_EQ(stat.Unregister(kOwners, longName, ""), -10);
        EXPECT_EQ(stat.Unregister(&kOwners[1], longName, "second"), 0);
        EXPECT_EQ(stat.Unregister(kOwners, longName, "any"), 1);
        EXPECT_EQ(Report(), (Lines{kDashes, "没有内存打印注册单元"}));
    }
    EXPECT_EQ(MMemoryStat::GetInstance(), nullptr);
}

}  // namespace
}  // namespace engine
