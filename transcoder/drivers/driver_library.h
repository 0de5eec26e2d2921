// A feed driver's library: loaded, bound and begun with the host's functions. Once begun, any thread may call
// the driver until it is unloaded.
#pragma once

#include <atomic>
#include <cstdarg>
#include <string_view>

#include "common/text.h"
#include "common/wire/driver_interface.h"
#include "platform/libraries.h"

namespace transcoder {

// A push as the driver hands it over.
struct PushHead {
    uint8_t frameClass;
    uint8_t dataKind;
    uint8_t market;
    // The data is a packed frame, whose body is the push.
    bool isPacked;
};

// What a driver tells its host, on threads of its own.
class DriverListener {
public:
    virtual void Receive(const PushHead& head, common::Bytes data) = 0;
    virtual void LogLine(uint8_t level, std::string_view text) = 0;
    virtual void Reset() = 0;

protected:
    ~DriverListener() = default;
};

// The driver's calls don't say for whom they are. So each kind of host has functions of its own, which reach
// the one listener that has begun its driver.
struct HostFunctions {
    std::atomic<DriverListener*>& listener;
    common::ReceiveCallback receive;
    common::LogCallback log;
    common::ResetCallback reset;
};

class DriverLibrary {
public:
    DriverLibrary(const char* name, const HostFunctions& host) : name_(name), host_(host) {}

    // Goes on with a library that is loaded. Failures are logged.
    bool Load(std::string_view path, DriverListener& listener);
    // Asks the driver once to begin. It may refuse, with a negative result.
    int32_t Begin();
    bool HasBegun() const { return hasBegun_; }
    // Ends what was begun: calls that are under way return.
    void EndWork();
    // When no call is under way any more. The listener hears no more.
    void Unload();

    const common::DriverFunctions& Functions() const { return functions_; }

private:
    bool Bind();

    const char* const name_;
    const HostFunctions host_;
    platform::Library library_;
    common::DriverFunctions functions_{};
    std::atomic<bool> hasBegun_ = false;
};

// The functions of one kind of host.
template <class Host>
class FunctionsOf {
public:
    static HostFunctions Get() { return {listener_, Receive, Log, Reset}; }

private:
    static void Receive(uint8_t frameClass, uint8_t dataKind, const void* data, uint16_t length,
                        uint8_t market, uint16_t /*marketWord*/, uint8_t isCompressed) {
        if (DriverListener* const listener = listener_)
            listener->Receive({frameClass, dataKind, market, isCompressed != 0},
                              common::BytesOf(data, length));
    }
    __attribute__((format(printf, 5, 6))) static void Log(uint8_t level, uint16_t /*marketWord*/,
                                                          uint8_t /*flag*/, const char* /*source*/,
                                                          const char* format, ...) {
        va_list arguments;
        va_start(arguments, format);
        if (DriverListener* const listener = listener_)
            listener->LogLine(level, common::FormatList(format, arguments));
        va_end(arguments);
    }
    static int32_t Reset(uint8_t /*market*/, uint16_t /*marketWord*/) {
        if (DriverListener* const listener = listener_) listener->Reset();
        return 0;
    }

    static inline std::atomic<DriverListener*> listener_ = nullptr;
};

}  // namespace transcoder
