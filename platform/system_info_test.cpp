#include "platform/system_info.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/files.h"
#include "platform/test_folder.h"

namespace platform {
namespace {

class SystemInfoTest : public testing::Test {
protected:
    static void Put(const std::string& file, const std::string& content) {
        ASSERT_EQ(CreateFolders(FolderPart(file)), kSuccess);
        ASSERT_EQ(ReplaceFile(file, content), kSuccess);
    }

    static void PutAdapter(const std::string& name, const char* type, const char* address) {
        const std::string folder = "sys/class/net/" + name;
        Put(folder + "/type", type);
        Put(folder + "/address", address + std::string("\n"));
        Put(folder + "/statistics/rx_bytes", "5000000000\n");
        Put(folder + "/statistics/tx_bytes", "7\n");
    }

    const TestFolder folder_;
    const SystemInfo system_{"./"};
};

TEST_F(SystemInfoTest, ReadsTheVersion) {
    SystemVersion version;
    EXPECT_EQ(system_.GetVersion(version), kNotFound);
    Put("proc/sys/kernel/ostype", "Linux\n");
    Put("proc/sys/kernel/osrelease", "6.1.2-18-amd64\n");
    ASSERT_EQ(system_.GetVersion(version), kSuccess);
    EXPECT_EQ(version.Text(), "Linux 6.1 B2 18-amd64");
}

TEST_F(SystemInfoTest, ReadsProcessorsAndMemory) {
    const std::string flags = "flags\t\t: " + std::string(5000, 'x') + "\n\n";
    Put("proc/cpuinfo",
        "processor\t: 0\ncpu family\t: 6\ncpu MHz\t\t: 2596.120\n" + flags + "processor\t: 1\n");
    Put("proc/meminfo", "MemTotal:    8388608 kB\nMemFree:   1 kB\nMemAvailable:   2 kB\n");
    Put("proc/self/status", "VmRSS:\t 90 kB\nRssAnon:\t 3 kB\nVmSwap:\t 1 kB\n");
    EXPECT_EQ(system_.ProcessorCount(), 2);
    EXPECT_EQ(system_.ProcessorMegahertz(), 2596);
    EXPECT_EQ(system_.TotalMemoryBytes(), uint64_t{8} << 30);
    EXPECT_EQ(system_.AvailableMemoryBytes(), 2048u);
    EXPECT_EQ(system_.OwnMemoryBytes(), 4096u);
}

TEST_F(SystemInfoTest, MeasuresTheLoadBetweenTwoReadings) {
    Put("proc/stat", "cpu  100 0 0 900 0 0 0 0 0 0\ncpu0 1 2 3\n");
    const ProcessorTimes before = system_.GetProcessorTimes();
    Put("proc/stat", "cpu  250 10 20 970 30 5 5 10 99 0\ncpu0 1 2 3\n");
    EXPECT_EQ(system_.GetProcessorTimes().BusyPercentSince(before), 67);
    EXPECT_EQ(before.BusyPercentSince(before), 0);
    EXPECT_EQ((ProcessorTimes{899, 1001}.BusyPercentSince(before)), 100);
}

TEST_F(SystemInfoTest, SumsTheProcesses) {
    EXPECT_FALSE(system_.GetProcessTotals());
    for (const std::string process : {"1", "20", "self"})
        Put("proc/" + process + "/io", "rchar: 3000000000\nwchar: 4\nread_bytes: 1\n");
    CreateFolder("proc/300");
    const ProcessTotals totals = system_.GetProcessTotals().value();
    EXPECT_EQ(totals.count, 3);
    EXPECT_EQ(totals.bytes.read, 6'000'000'000u);
    EXPECT_EQ(totals.bytes.written, 8u);
}

TEST_F(SystemInfoTest, SumsTheAdaptersWithoutTheLoopback) {
    PutAdapter("lo", "772", "");
    PutAdapter("eth0", "1", "");
    PutAdapter("eth1", "1", "");
    EXPECT_FALSE(system_.GetNetworkTotals());
    Put("proc/net/snmp", "Ip: A\nIp: 1\nTcp: MaxConn CurrEstab InSegs\nTcp: -1 12 999\n");
    const NetworkTotals totals = system_.GetNetworkTotals().value();
    EXPECT_EQ(totals.tcpConnections, 12);
    EXPECT_EQ(totals.bytes.read, 10'000'000'000u);
    EXPECT_EQ(totals.bytes.written, 14u);
}

TEST_F(SystemInfoTest, ListsAddressesOfRealDevicesFirst) {
    PutAdapter("bridge", "1", "02:00:00:00:00:01");
    PutAdapter("eth0", "1", "00:1b:ff:0a:b0:09");
    CreateFolder("sys/class/net/eth0/device");
    PutAdapter("lo", "772", "00:00:00:00:00:00");
    PutAdapter("ones", "1", "ff:ff:ff:ff:ff:ff");
    PutAdapter("short", "776", "01:02:03:04");
    PutAdapter("wide", "32", "01:02:03:04:05:06:07:08");
    EXPECT_THAT(system_.AdapterAddresses(), testing::ElementsAre(AdapterAddress{0, 0x1B, 0xFF, 0x0A, 0xB0, 9},
                                                                 AdapterAddress{2, 0, 0, 0, 0, 1}));
}

}  // namespace
}  // namespace platform
