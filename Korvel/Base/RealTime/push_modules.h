// Two outside modules that get a driver's pushes: one records them, the other holds them back for so many
// seconds before the driver goes on with them. They lie in the driver's folder. All is for the work thread.
#pragma once

#include <functional>
#include <string>

#include "PublicLibrary/DriverData/driver_host.h"
#include "PublicLibrary/EngineLib/UnitCode/dll.h"

namespace relay {

// The functions that the modules export, by their names. Negative results are failures.

// The data is the push's body.
using PushFunction = int32_t (*)(uint8_t mainRequest, uint8_t subRequest, const void* data, uint32_t length);
struct RecorderFunctions {
    uint32_t (*GetDllVersion)();
    // The folder for the recordings ends in a separator.
    int32_t (*InitRecAnalog)(const char* folder);
    PushFunction ALGRecOnPushData;
    int32_t (*EndDriverWork)();
};
struct DelayStatus {
    uint8_t isStarted;
    uint8_t isWorking;
    uint8_t reserved[126];
};
static_assert(sizeof(DelayStatus) == 128);
struct DelayFunctions {
    uint32_t (*GetDllVersion)();
    // The module calls the function on a thread of its own.
    int32_t (*BeginWork)(uint32_t seconds, PushFunction function);
    PushFunction InsertData;
    // Returns when the function is called no more.
    int32_t (*EndWork)();
    int32_t (*GetDelayThreadStatus)(DelayStatus* status);
};

class CAnalogUnit {
public:
    // Failures are logged; the driver goes on without a recording.
    void Start(const driverdata::DriverHost& host, const std::string& folder, const char* module);
    void Stop();
    void OnPush(uint8_t mainRequest, uint8_t subRequest, common::Bytes body);

private:
    engine::MDll module_;
    RecorderFunctions functions_{};
    bool isWorking_ = false;
};

// One at a time, since the module's calls don't say for whom they are.
class CDelayUnit {
public:
    using Receiver = std::function<void(uint8_t subRequest, common::Bytes body)>;

    // Failures are logged. The driver can't serve then, since nobody may get the pushes early.
    bool Start(const driverdata::DriverHost& host, const std::string& folder, int seconds, Receiver receiver);
    void Stop();

    // Whether pushes take this way.
    bool IsOn() const { return isOn_; }
    void InsertData(uint8_t mainRequest, uint8_t subRequest, common::Bytes body);
    // Without a delay there is nothing to wait for.
    bool IsWorking() const;

private:
    static int32_t Receive(uint8_t mainRequest, uint8_t subRequest, const void* data, uint32_t length);

    static inline Receiver receiver_;

    engine::MDll module_;
    DelayFunctions functions_{};
    bool isOn_ = false;
    bool hasBegun_ = false;
};

}  // namespace relay
