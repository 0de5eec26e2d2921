#include <gtest/gtest.h>

#include "PublicLibrary/EngineLib/UnitCode/thread.h"
#include "platform/libraries.h"

namespace engine {
namespace {

class Driver {
public:
    explicit Driver(const std::string& name) {
        if (Failed(library_.Load(platform::ProgramFolder() + "test_driver/" + name)))
            throw std::runtime_error("can't load " + name);
    }
    int Call(const char* function) const { return reinterpret_cast<int (*)()>(library_.Find(function))(); }

private:
    platform::Library library_;
};

TEST(Driver, SharesNoStateWithAnotherOneOrWithItsHost) {
    MThreadRunner hostThread;
    ASSERT_EQ(hostThread.Start("host", MThread::Nop, false), kSuccess);
    const Driver first("first_driver.so");
    const Driver second("second_driver.so");
    for (const Driver* driver : {&first, &second}) {
        ASSERT_EQ(driver->Call("StartWork"), kSuccess);
        EXPECT_EQ(driver->Call("CountThreads"), 1);
        EXPECT_EQ(driver->Call("CountCall"), 1);
    }

    first.Call("StopAll");
    EXPECT_TRUE(first.Call("IsStopping"));
    EXPECT_FALSE(second.Call("IsStopping"));
    EXPECT_FALSE(hostThread.IsStopping());
    for (const Driver* driver : {&first, &second}) EXPECT_EQ(driver->Call("StopWork"), kSuccess);
}

TEST(Driver, IsReallyUnloadedAndBeginsAnew) {
    for (int load = 0; load < 2; ++load) {
        const Driver driver("first_driver.so");
        EXPECT_EQ(driver.Call("CountCall"), 1);
        EXPECT_EQ(driver.Call("StartWork"), kSuccess);
        EXPECT_EQ(driver.Call("StopWork"), kSuccess);
    }
}

}  // namespace
}  // namespace engine
