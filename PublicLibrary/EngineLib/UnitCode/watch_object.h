// The base of the library's threads and locks. A scan of all of them finds those that stay busy too long, and
// those whose memory was overwritten. Any thread may call anything; a scan takes no lock of the objects and
// may see one in the middle of a change.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <string>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/line_callback.h"
#include "PublicLibrary/EngineLib/UnitCode/mstring.h"
#include "PublicLibrary/EngineLib/UnitCode/object_list.h"

namespace engine {

constexpr uint16_t kHeadGuard = 0x4442;
constexpr uint16_t kTailGuard = 0x4445;

class MWatchObject {
public:
    // The name is a constant text.
    explicit MWatchObject(const char* className);

    // Label and file name are cut to 31 bytes.
    void SetLabel(const MString& label) { label_.Set(label); }
    MString GetLabel() const { return label_.Get(); }
    // A number for the reports.
    void SetExtraData(int32_t data) { extraData_ = data; }
    int32_t GetExtraData() const { return extraData_; }
    // Keeps the file's name without its folders. A path of less than three bytes is ignored.
    void SetSourceLocation(const char* path, uint16_t line);
    MString GetSourceFile() const { return sourceFile_.Get(); }
    uint16_t GetSourceLine() const { return sourceLine_; }
    // Of a thread, or of the last holder of a lock.
    uint32_t GetThreadId() const { return threadId_; }

    // Only a busy object is watched. Its age counts from the last SetBusy or Touch.
    void SetBusy();
    void ClearBusy() { isBusy_.store(false, std::memory_order_release); }
    void Touch();

    // Reports the busy objects that are damaged or have reached the limit; true when one has reached it. No
    // lock is held while the callback runs.
    static bool CheckAll(uint32_t limitMillis, const LineCallback& print = {});
    static void ReportAll(uint32_t limitMillis, const LineCallback& print) { CheckAll(limitMillis, print); }

protected:
    const char* GetClassName() const { return className_; }
    void SetThreadId(uint32_t id) { threadId_.store(id, std::memory_order_relaxed); }
    uint32_t GetAgeMillis() const;

private:
    // Has neither pointer nor lock, so that it can be read whatever has overwritten it.
    class ShortText {
    public:
        void Set(std::string_view text);
        std::string Get() const;

    private:
        std::array<std::atomic<char>, 31> bytes_{};
    };

    bool Check(uint32_t limitMillis, std::vector<std::string>& lines) const;

    volatile uint16_t headGuard_ = kHeadGuard;
    const char* const className_;
    ShortText label_;
    ShortText sourceFile_;
    std::atomic<uint16_t> sourceLine_ = 0;
    std::atomic<uint32_t> touchedTick_;
    std::atomic<int32_t> extraData_ = 0;
    std::atomic<uint32_t> threadId_ = 0;
    std::atomic<bool> isBusy_ = false;
    volatile uint16_t tailGuard_ = kTailGuard;
    ObjectList<MWatchObject>::Entry entry_;
};

}  // namespace engine
