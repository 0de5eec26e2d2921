// For tests: a driver's library, and for the relay drivers a folder of its own with settings for a test's
// servers.
#pragma once

#include <filesystem>
#include <stdexcept>

#include "common/bytes.h"
#include "common/text.h"
#include "common/wire/driver_interface.h"
#include "platform/files.h"
#include "platform/libraries.h"

namespace relay {

inline std::string TestSettings(const std::vector<uint16_t>& ports, const std::string& more = {}) {
    std::string text = common::Format("[Server]\r\nCount=%d\r\n", static_cast<int>(ports.size()));
    for (size_t i = 0; i < ports.size(); ++i)
        text += common::Format("IP%zu=127.0.0.1\r\nPort%zu=%d\r\n", i, i, ports[i]);
    return text + "[Login]\r\nUser=office\r\nPassword=s3cret\r\nKey=0123456789ABCDEF\r\n[Set]\r\n" + more;
}

class TestDriver : public common::DriverFunctions {
public:
    // In the working folder, as all that follows.
    TestDriver(const std::string& name, const std::string& settings) : TestDriver(Link(name, settings)) {}
    // With what is there beside the library.
    explicit TestDriver(const std::string& name) {
        if (common::Failed(library_.Load("./" + name + ".dll"))) throw std::runtime_error("no " + name);
        Bind("GetDllVersion", GetDllVersion);
        Bind("GetDriverBaseInfo", GetDriverBaseInfo);
        Bind("BeginDriverWork", BeginDriverWork);
        Bind("EndDriverWork", EndDriverWork);
        Bind("GetMarketInfo", GetMarketInfo);
        Bind("GetDataFrameCount", GetDataFrameCount);
        Bind("GetOneDataFrame", GetOneDataFrame);
        Bind("IsDriverWorking", IsDriverWorking);
        Bind("GetDriverStatusInfo", GetDriverStatusInfo);
        Bind(common::kGetNewDriverStatusInfoName, GetNewDriverStatusInfo);
        // A source driver has none of these.
        if (!library_.Find(common::kSendFilterName)) return;
        Bind("SuspendDrvWork", SuspendDrvWork);
        Bind("ActivateDrvWork", ActivateDrvWork);
        Bind("GetActivateDrvWorkState", GetActivateDrvWorkState);
        Bind(common::kSendFilterName, MaySend);
    }
    ~TestDriver() { EndDriverWork(); }

    // All records of a table, or the refusal as a number.
    std::string FetchTable(uint8_t kind) const {
        std::string records;
        const common::DriverFrameStart start{};
        common::DriverFrameRequest request{};
        request.frameClass = common::kMarketDataClass;
        request.dataKind = kind;
        request.start = &start;
        request.startSize = sizeof(start);
        request.outputSize = 8192;
        common::DriverFrameResult result{};
        const int32_t count = GetDataFrameCount(&request, &result);
        if (count < 0) return std::to_string(count);
        std::string frame(request.outputSize, '\0');
        for (int32_t i = 0; i < count; ++i) {
            request.frameIndex = static_cast<uint16_t>(i);
            result.output = reinterpret_cast<uint8_t*>(frame.data());
            records +=
                frame.substr(0, GetOneDataFrame(&request, &result)).substr(sizeof(common::DriverFrame));
        }
        return records;
    }

    common::GetNewDriverStatusInfoFunction GetNewDriverStatusInfo;
    common::SendFilterFunction MaySend;

private:
    static const std::string& Link(const std::string& name, const std::string& settings) {
        std::filesystem::create_symlink(RELAY_DRIVERS "/" + name + ".so", name + ".so");
        platform::ReplaceFile(name + ".ini", settings);
        return name;
    }
    template <class Function>
    void Bind(const char* name, Function& function) {
        function = reinterpret_cast<Function>(library_.Find(name));
        if (!function) throw std::runtime_error(name);
    }

    platform::Library library_;
};

}  // namespace relay
