// A driver library for tests, built once for each of the four drivers that the transcoder loads. It begins
// with a small market of its own (played_market.h), which trades every second of the sessions. Through a
// further export a test gives it other tables, lets it push, and sees what its host did with it.
//
// A test that has the library loaded itself keeps that state when the host unloads it.
#pragma once

#include <stdexcept>

#include "platform/libraries.h"
#include "transcoder/drivers/test_driver/played_market.h"

namespace transcoder {

struct PlayedDriver {
    // Ends its own market: from now on it hands out this one, and pushes only what Push says.
    void (*Play)(const PlayedMarket& market);
    // On the caller's thread. Only a body of 100 bytes or more can get smaller.
    void (*Push)(uint8_t dataKind, std::string_view body, bool isCompressed);
    void (*Reset)();
    void (*SetWorking)(bool isWorking);
    // The next calls of BeginDriverWork fail, so many of them.
    void (*FailBegins)(int count);
    // Calls of this export don't return until another one is named or the driver ends. True when one was
    // held.
    bool (*HangAt)(std::string_view function);
    // "begin end suspend activate " in the order of the calls since the last question; a failed one is
    // "failed".
    std::string (*TakeCalls)();
};
constexpr const char* kGetPlayedDriverName = "GetPlayedDriver";

class PlayedDriverLibrary {
public:
    explicit PlayedDriverLibrary(const std::string& path) {
        if (common::Failed(library_.Load(path))) throw std::runtime_error("can't load " + path);
        driver_ = reinterpret_cast<const PlayedDriver* (*)()>(library_.Find(kGetPlayedDriverName))();
    }
    const PlayedDriver* operator->() const { return driver_; }

private:
    platform::Library library_;
    const PlayedDriver* driver_;
};

}  // namespace transcoder
