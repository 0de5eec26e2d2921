#include "v5source/settings/holidays.h"

#include <gtest/gtest.h>

#include "PublicLibrary/DriverData/test_host.h"
#include "platform/clock.h"
#include "platform/test_files.h"
#include "platform/test_folder.h"

namespace v5 {
namespace {

struct Holidays : testing::Test {
    Holidays() {
        platform::PutFile(options.holidayFile, "[2023]\r\n12=29\r\n[2024]\r\n5=1\r\n10=1,2, 3,\r\n");
    }

    std::string FramesOffered() {
        common::DriverFrameRequest request{};
        common::DriverFrameResult result{};
        const int32_t count = driverdata::CountFrames(holidays, host.Block(), request, result);
        return common::Format("%d/%d", count, result.hasAll);
    }

    const platform::TestFolder folder;
    driverdata::TestHost host;
    const driverdata::DriverHost driver{common::kShenzhenL1Market, host.Block()};
    MOptionIO options;
    MHolidayList holidays{options, driver};
};

constexpr char kLoaded[] = "1 sendarix: 使用2024节假日\n1 sendarix: 加载节假日文件成功!\n";

TEST_F(Holidays, AreReadOnceOnEachTradingDay) {
    platform::ManualClock clock({2024, 9, 29, 6, 0, 0});
    const auto logAt = [&](const common::CalendarTime& time) {
        clock.SetTime(time);
        holidays.Reload();
        return host.TakeLog();
    };
    // A Sunday, before the session.
    EXPECT_EQ(logAt({2024, 9, 29, 6}),
              std::string(kLoaded) + "1 sendarix: 本机日期为：20240929，为节假日!\n");
    EXPECT_EQ(logAt({2024, 9, 30, 8, 44}), "");
    EXPECT_EQ(logAt({2024, 9, 30, 8, 45}), kLoaded);
    EXPECT_EQ(logAt({2024, 9, 30, 9}), "");
    EXPECT_EQ(logAt({2024, 10, 1, 9}),
              "1 sendarix: 使用2024节假日\n1 sendarix: 本机日期为：20241001，为节假日!\n");
    EXPECT_EQ(logAt({2024, 10, 5, 9}), "");

    // Holidays stay known without their file.
    platform::DeleteFile(options.holidayFile);
    EXPECT_EQ(logAt({2024, 10, 8, 9}), "2 sendarix: 加载节假日文件出错，请检查配置和文件是否存在\n");
    EXPECT_TRUE(holidays.IsHoliday(20241003));
}

TEST_F(Holidays, AreWeekendsAndListedDays) {
    const platform::ManualClock clock({2023, 12, 28, 9});
    holidays.Reload();
    for (const auto& [date, isHoliday] : {std::pair(20231229u, true),
                                          {20240105u, false},
                                          {20240106u, true},
                                          {20240107u, true},
                                          {20240501u, true},
                                          {20240930u, false},
                                          {20241001u, true},
                                          {20241003u, true},
                                          {20241004u, false}})
        EXPECT_EQ(holidays.IsHoliday(date), isHoliday) << date;
}

TEST_F(Holidays, ReachTheHostAsTenDays) {
    const platform::ManualClock clock({2024, 9, 27, 23, 59, 59});
    holidays.Reload();
    std::vector<uint8_t> output(7800);
    common::DriverFrameRequest request{};
    request.outputSize = static_cast<uint16_t>(output.size());
    common::DriverFrameResult result{};
    result.output = output.data();
    ASSERT_EQ(driverdata::CopyFrame(holidays, host.Block(), request, result), 52);
    EXPECT_EQ(FramesOffered(), "1/1");

    common::ByteReader frame(output);
    EXPECT_EQ(frame.Read<uint16_t>(), 10);
    std::string days;
    for (int i = 0; i < 10; ++i) {
        const auto record = frame.Read<common::HolidayRecord>();
        days += common::Format("%u%s ", record.date % 10000, record.isHoliday ? "*" : "");
    }
    EXPECT_EQ(days, "927 928* 929* 930 1001* 1002* 1003* 1004 1005* 1006* ");

    options.testFlag = true;
    EXPECT_FALSE(holidays.IsHoliday(20240928));
    EXPECT_EQ(FramesOffered(), "0/0");
    std::ranges::fill(output, 0);
    EXPECT_EQ(driverdata::CopyFrame(holidays, host.Block(), request, result), 52);
    EXPECT_EQ(output[7], 1);
}

}  // namespace
}  // namespace v5
