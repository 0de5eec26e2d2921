#include "PublicLibrary/EngineLib/UnitCode/watch_object.h"

#include <gtest/gtest.h>

#include <cstring>

#include "PublicLibrary/EngineLib/UnitCode/test_threads.h"
#include "platform/clock.h"

namespace engine {
namespace {

TEST(WatchObject, IsReportedWhileItIsBusyForTooLong) {
    platform::ManualClock clock({2024, 3, 5, 9, 0, 0});
    MWatchObject plain("Plain");
    auto gone = std::make_unique<MWatchObject>("Gone");
    const MWatchObject idle("Idle");
    MWatchObject placed("Placed");
    placed.SetLabel(std::string(30, 'a') + "深圳");
    placed.SetExtraData(-7);
    placed.SetSourceLocation("src/unit\\feed.cpp", 42);
    placed.SetSourceLocation("ab", 1);
    for (MWatchObject* object : {&plain, gone.get(), &placed}) object->SetBusy();
    gone.reset();

    clock.Advance(2999);
    EXPECT_FALSE(MWatchObject::CheckAll(3000));
    clock.Advance(1);
    EXPECT_TRUE(MWatchObject::CheckAll(3000));
    Lines lines;
    MWatchObject::ReportAll(3000, Into(lines));
    EXPECT_EQ(lines,
              (Lines{"对象<Placed:线0>" + std::string(30, 'a') + "停止响应3秒[附加数据-7](feed.cpp-42)",
                     "对象<Plain:线0>停止响应3秒[附加数据0]"}));

    plain.Touch();
    placed.ClearBusy();
    EXPECT_FALSE(MWatchObject::CheckAll(3000));
}

TEST(WatchObject, ScanFindsDamageAndOutlivesItsCallback) {
    MWatchObject object("Hit");
    object.SetLabel("x");
    object.SetBusy();
    std::memset(static_cast<void*>(&object), 0x11, sizeof(uint16_t));

    Lines lines;
    EXPECT_TRUE(MWatchObject::CheckAll(0, [&](const char* line) {
        const MWatchObject lockOfALog("Log");
        lines.push_back(line);
        throw 1;
    }));
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0], "对象<Hit>x内存被破坏(0x1111 0x4445)]");
    EXPECT_FALSE(MWatchObject::CheckAll(UINT32_MAX));
}

}  // namespace
}  // namespace engine
