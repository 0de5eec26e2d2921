#include "PublicLibrary/EngineLib/UnitCode/dll.h"

#include <gtest/gtest.h>

#include "PublicLibrary/EngineLib/UnitCode/file.h"
#include "PublicLibrary/EngineLib/UnitCode/sys_info.h"
#include "platform/test_folder.h"

namespace engine {
namespace {

class DllTest : public testing::Test {
protected:
    void SetUp() override { ASSERT_EQ(MFile::Copy(TEST_MODULE, "counter.so", true), kSuccess); }
    auto Next() const { return reinterpret_cast<int (*)()>(dll_.GetProc("Next")); }

    const platform::TestFolder folder_;
    MDll dll_;
};

TEST_F(DllTest, BindsFunctionsWhileItHoldsAModule) {
    EXPECT_EQ(Next(), nullptr);
    ASSERT_EQ(dll_.Load("Counter.dll"), kSuccess);
    EXPECT_EQ(Next()(), 101);
    dll_.Free();
    dll_.Free();
    EXPECT_EQ(dll_.GetHandle(), nullptr);
    ASSERT_EQ(dll_.Load("Counter.dll"), kSuccess);
    EXPECT_EQ(Next()(), 101);
}

TEST_F(DllTest, LeavesFunctionsOfAModuleThatWasNotFreedCallable) {
    ASSERT_EQ(dll_.Load("counter.dll"), kSuccess);
    const auto next = Next();
    EXPECT_EQ(dll_.Load("missing.dll"), platform::kNotFound);
    EXPECT_EQ(dll_.GetHandle(), nullptr);
    EXPECT_EQ(next(), 101);
}

TEST_F(DllTest, IsNamedByItsHandleAlsoFromAnotherWorkingFolder) {
    const MString folder = MFile::GetWorkingDirectory();
    ASSERT_EQ(dll_.Load("counter.dll"), kSuccess);
    const platform::TestFolder elsewhere;
    for (const ModuleHandle module : {dll_.GetHandle(), ModuleHandle{dll_.GetProc("Next")}}) {
        EXPECT_STREQ(MSysInfo::GetModulePath(module).GetBuffer(), folder.GetBuffer());
        EXPECT_EQ(MSysInfo::GetModuleName(module), "counter.so");
    }
}

}  // namespace
}  // namespace engine
