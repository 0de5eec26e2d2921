// For tests: a module that records a driver's pushes, and one that holds them back, in a single library. The
// records stand in the file "recorded" in the folder that the driver names, a line for each.
#include <deque>
#include <mutex>
#include <string>

#include "Korvel/Base/RealTime/push_modules.h"
#include "common/text.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "platform/threads.h"

#define EXPORTED extern "C" [[gnu::visibility("default")]]

namespace {

struct HeldPush {
    uint64_t dueAt;
    uint8_t mainRequest;
    uint8_t subRequest;
    std::string body;
};

std::string recordFile;
std::mutex mutex;
std::deque<HeldPush> held;
uint32_t delayMillis;
relay::PushFunction release;
platform::Thread thread;

void ReleaseDue() {
    while (platform::SleepReal(5)) {
        std::unique_lock lock(mutex);
        if (held.empty() || platform::PacedMillis() < held.front().dueAt) continue;
        const HeldPush push = std::move(held.front());
        held.pop_front();
        lock.unlock();
        release(push.mainRequest, push.subRequest, push.body.data(), static_cast<uint32_t>(push.body.size()));
    }
}

}  // namespace

EXPORTED uint32_t GetDllVersion() { return 1 << 16; }

EXPORTED int32_t InitRecAnalog(const char* folder) {
    recordFile = std::string(folder) + "recorded";
    return 1;
}

EXPORTED int32_t ALGRecOnPushData(uint8_t mainRequest, uint8_t subRequest, const void* data,
                                  uint32_t length) {
    const std::string body(static_cast<const char*>(data), length);
    return platform::AppendToFile(recordFile,
                                  common::Format("%d/%d %s\n", mainRequest, subRequest, body.c_str()));
}

EXPORTED int32_t EndDriverWork() { return 1; }

EXPORTED int32_t BeginWork(uint32_t seconds, relay::PushFunction function) {
    delayMillis = seconds * 1000;
    release = function;
    return thread.Start("delay", ReleaseDue);
}

EXPORTED int32_t InsertData(uint8_t mainRequest, uint8_t subRequest, const void* data, uint32_t length) {
    const std::scoped_lock hold(mutex);
    held.push_back({platform::PacedMillis() + delayMillis, mainRequest, subRequest,
                    std::string(static_cast<const char*>(data), length)});
    return 1;
}

EXPORTED int32_t EndWork() {
    thread.RequestStop();
    thread.WaitForEnd(platform::kForever);
    return 1;
}

EXPORTED int32_t GetDelayThreadStatus(relay::DelayStatus* status) {
    status->isStarted = status->isWorking = thread.Exists();
    return 1;
}
