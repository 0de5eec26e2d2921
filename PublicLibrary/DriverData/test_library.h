// For tests: a built feed driver in a folder of its own, beside its settings.
#pragma once

#include <filesystem>
#include <stdexcept>

#include "common/bytes.h"
#include "common/wire/driver_interface.h"
#include "platform/files.h"
#include "platform/libraries.h"

namespace driverdata {

class TestLibrary : public common::DriverFunctions {
public:
    // Links the file into the working folder.
    TestLibrary(const platform::Path& file, const std::string& settings)
        : TestLibrary(Link(file, settings)) {}
    // Loads a driver that the working folder has.
    explicit TestLibrary(const std::string& name) : DriverFunctions{} {
        if (common::Failed(library_.Load("./" + name + ".dll"))) throw std::runtime_error("no " + name);
        common::BindSharedFunctions(
            *this, [&](const char* function, auto& pointer) { return Bind(function, pointer); });
        Bind(common::kGetNewDriverStatusInfoName, GetNewDriverStatusInfo);
    }
    ~TestLibrary() { EndDriverWork(); }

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

protected:
    // Throws without the function.
    template <class Function>
    bool Bind(const char* name, Function& function) {
        if (!library_.Bind(name, function)) throw std::runtime_error(name);
        return true;
    }

private:
    static std::string Link(const platform::Path& path, const std::string& settings) {
        const std::filesystem::path file = path.Real();
        std::filesystem::create_symlink(file, file.filename());
        platform::ReplaceFile(file.stem().string() + ".ini", settings);
        return file.stem().string();
    }

    platform::Library library_;
};

}  // namespace driverdata
