// For tests: a relay driver's library in a folder of its own, with settings for a test's servers.
#pragma once

#include <vector>

#include "PublicLibrary/DriverData/test_library.h"
#include "common/text.h"

namespace relay {

inline std::string TestSettings(const std::vector<uint16_t>& ports, const std::string& more = {}) {
    std::string text = common::Format("[Server]\r\nCount=%d\r\n", static_cast<int>(ports.size()));
    for (size_t i = 0; i < ports.size(); ++i)
        text += common::Format("IP%zu=127.0.0.1\r\nPort%zu=%d\r\n", i, i, ports[i]);
    return text + "[Login]\r\nUser=office\r\nPassword=s3cret\r\nKey=0123456789ABCDEF\r\n[Set]\r\n" + more;
}

class TestDriver : public driverdata::TestLibrary {
public:
    // In the working folder.
    TestDriver(const std::string& name, const std::string& settings)
        : TestLibrary(RELAY_DRIVERS "/" + name + ".so", settings) {
        Bind("SuspendDrvWork", SuspendDrvWork);
        Bind("ActivateDrvWork", ActivateDrvWork);
        Bind("GetActivateDrvWorkState", GetActivateDrvWorkState);
        Bind(common::kSendFilterName, MaySend);
    }

    common::SendFilterFunction MaySend;
};

}  // namespace relay
