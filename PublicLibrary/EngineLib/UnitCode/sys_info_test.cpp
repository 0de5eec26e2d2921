/*
 * Compares the machine's figures with what Linux itself reports, and checks the pure calculations
 * on fixed numbers. Figures that change while the test runs are compared within a tolerance or as
 * lower bounds, since two readings are not taken at the same moment.
 */
#include "PublicLibrary/EngineLib/UnitCode/sys_info.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/sysinfo.h>
#include <sys/utsname.h>

#include "platform/files.h"

namespace engine {
namespace {

using testing::ElementsAre;

TEST(SysInfo, NamesTheProgram) {
    // The address of a static object lies in the program's image and so names it; an address on
    // the stack belongs to no module and gives an empty path.
    static const int inTheProgram = 0;
    const int onTheStack = 0;
    EXPECT_EQ(MSysInfo::GetModuleName(nullptr), "engine_test");
    EXPECT_EQ(MSysInfo::GetModuleName(&inTheProgram), "engine_test");
    EXPECT_TRUE(platform::Exists(MSysInfo::GetModulePath(nullptr) + "engine_test"));
    EXPECT_EQ(MSysInfo::GetModulePath(&onTheStack), "");
}

TEST(SysInfo, AgreesWithTheSystemOnThisMachine) {
    utsname system;
    ASSERT_EQ(uname(&system), 0);
    const MString major = MString(system.release).Before(".");
    EXPECT_EQ(MSysInfo::GetOsText().Find("Linux " + major + "."), 0);
    EXPECT_EQ(MSysInfo::GetCpuCount(), get_nprocs());
    const double total = MSysInfo::GetTotalMemory();
    // The product is formed before the shift, which turns bytes into megabytes.
    EXPECT_NEAR(total, get_phys_pages() * getpagesize() >> 20, 1);
    EXPECT_NEAR(MSysInfo::GetMemoryLoad(), 100 - MSysInfo::GetFreeMemory() * 100 / total, 10);
    EXPECT_GT(MSysInfo::GetOwnMemory(), 100'000u);

    int32_t count = 0;
    uint64_t sent, received;
    EXPECT_EQ(MSysInfo::QueryNetStatistics(count, sent, received), 1);
    const auto adapters = platform::SystemInfo().AdapterAddresses();
    // Without adapters both sides are zeros, so the test also holds on a machine that has none.
    EXPECT_EQ(MSysInfo::GetAdapterAddress(1), adapters.empty() ? platform::AdapterAddress{} : adapters[0]);
    EXPECT_EQ(MSysInfo::GetAdapterAddress(0), platform::AdapterAddress{});
    EXPECT_EQ(MSysInfo::GetAdapterAddress(99), MSysInfo::GetAdapterAddress(6));
}

TEST(SysInfo, CountsWhatTheProcessWritesInKilobytes) {
    uint64_t read, writtenBefore, written;
    MSysInfo::GetOwnIo(read, writtenBefore);
    // The device discards the data, but the system still counts the bytes as written by this
    // process.
    ASSERT_EQ(platform::AppendToFile("/dev/null", std::string(300 * 1024, 'x')), kSuccess);
    const uint64_t sum = MSysInfo::GetOwnIo(read, written);
    EXPECT_EQ(sum, read + written);
    // Both readings are rounded down to whole kilobytes, which alone can shift the difference by
    // one.
    EXPECT_NEAR(written - writtenBefore, 300, 2);

    int32_t processes = 0;
    uint64_t writtenByAll = 0;
    EXPECT_EQ(MSysInfo::GetProcessStats(processes, read, writtenByAll), 1);
    EXPECT_GE(processes, 1);
    // The total includes this process and is read later, so it can't be smaller.
    EXPECT_GE(writtenByAll, written);
}

TEST(SysInfo, SharesOutTheGrowthOfLargeAndWrappedCounters) {
    // The second counter wraps: one step leads from INT32_MAX to INT32_MIN and 9,999,999 more make
    // 10,000,000. The first growth times 1000 is 20,000,000,000, too much for 32 bits.
    const int32_t current[] = {20'000'005, INT32_MIN + 9'999'999, 7};
    int32_t previous[] = {5, INT32_MAX, 7};
    int32_t permille[3], deltas[3];
    EXPECT_EQ(MSysInfo::ComputeShares(3, permille, current, previous, deltas), 30'000'000);
    EXPECT_THAT(deltas, ElementsAre(20'000'000, 10'000'000, 0));
    EXPECT_THAT(permille, ElementsAre(667, 333, 0));
    // The call before made the current values the previous ones, so nothing has grown and the
    // total is given as 1.
    EXPECT_EQ(MSysInfo::ComputeShares(3, permille, current, previous, deltas), 1);
    EXPECT_THAT(permille, ElementsAre(0, 0, 0));
}

TEST(SysInfo, SkipsAWord) {
    EXPECT_STREQ(MSysInfo::SkipWord(" \tcpu 12"), " 12");
    EXPECT_STREQ(MSysInfo::SkipWord("  "), "");
}

}  // namespace
}  // namespace engine
