#include "terminal/core/base/disk_calls.h"

#include <algorithm>
#include <atomic>
#include <vector>

#include "common/text.h"
#include "platform/disk_answers.h"
#include "platform/process.h"
#include "platform/threads.h"

namespace terminal {
namespace {

// Without an answer.
constexpr int kMostMillis = 400;
constexpr int kMostReadMillis = 1000;
// No key waits for two seconds.
constexpr int kMostWriteMillis = 1800;
constexpr int kStepMillis = 20;
constexpr int kAskAgainMillis = 1000;
constexpr int kMostPendingInFolder = 2;

struct Call {
    Call(std::string itsPath, DiskCall itsBody) : path(std::move(itsPath)), body(std::move(itsBody)) {}

    const std::string path;
    DiskCall body;
    std::atomic<uint32_t> answers = 0;
    // The server failed it. Nobody waits for such a call.
    std::atomic<bool> wasAway = false;
    std::atomic<bool> isInVain = false;
    // Valid once it has ended.
    platform::Result result = platform::kTimedOut;
    std::atomic<bool> hasEnded = false;
    // When it has ended, or its server is away.
    platform::Event isTold;
};

// The call that this thread makes.
thread_local Call* current = nullptr;

// A new name each time, since the system may remember which ones are missing.
bool DoesServerAnswer(const std::string& path) {
    static std::atomic<unsigned> count;
    const std::string nobodys = common::Format("~%d-%u.no", platform::ProcessId(), ++count);
    platform::FileInfo info;
    const platform::Folder folder(platform::FolderPart(path));
    return platform::IsAnswer(platform::GetFileInfo(folder.File(nobodys), info));
}

// A failure may be the file's own or its server's.
platform::Result AwaitServer(const std::string& path, platform::Result result) {
    if (platform::IsAnswer(result)) return result;
    while (!DoesServerAnswer(path)) {
        current->wasAway = true;
        current->isTold.Set();
        platform::Event().Wait(kAskAgainMillis);
    }
    return result;
}

// Makes one call after another, and never ends.
class DiskThread {
public:
    static std::shared_ptr<DiskThread> Start() {
        const auto started = std::make_shared<DiskThread>();
        uint32_t id = 0;
        const auto body = [started] {
            for (;;) started->MakeNext();
        };
        return platform::Failed(platform::StartDetachedThread(0, body, id)) ? nullptr : started;
    }

    bool IsFree() const { return isFree_; }
    void Make(std::shared_ptr<Call> call) {
        isFree_ = false;
        next_ = std::move(call);
        hasNext_.Set();
    }

private:
    void MakeNext() {
        hasNext_.Wait(platform::kForever);
        const std::shared_ptr<Call> call = std::move(next_);
        current = call.get();
        platform::CountDiskAnswers(&call->answers);
        call->result = AwaitServer(call->path, call->body());
        // What it owns may be open files.
        call->body = nullptr;
        platform::CountDiskAnswers(nullptr);
        current = nullptr;
        isFree_ = true;
        call->hasEnded = true;
        call->isTold.Set();
    }

    std::shared_ptr<Call> next_;
    platform::Event hasNext_;
    std::atomic<bool> isFree_ = true;
};

// Spellings of a path differ in letter case and separators.
std::string KeyOf(std::string_view path) {
    std::string key = common::ToLower(path);
    std::ranges::replace(key, '/', '\\');
    return key;
}

class Disk {
public:
    platform::Result MakeCall(const std::string& path, DiskCall body, DiskWait wait) {
        if (IsRefused(path)) return platform::kTimedOut;
        const auto call = std::make_shared<Call>(path, std::move(body));
        if (!Start(call)) return platform::SystemError(EAGAIN);
        if (HasEndedInTime(*call, wait)) return call->result;
        call->isInVain = true;
        pending_.push_back(call);
        return platform::kTimedOut;
    }

    bool Start(const std::shared_ptr<Call>& call) {
        auto free = std::ranges::find_if(threads_, &DiskThread::IsFree);
        if (free == threads_.end()) {
            auto started = DiskThread::Start();
            if (!started) return false;
            free = threads_.insert(free, std::move(started));
        }
        (*free)->Make(call);
        return true;
    }

    void BeginPass(DiskPass pass) {
        pass_ = pass;
        if (isAnswering_) vainMillis_ = 0;
    }

    bool IsAway() {
        TakeEnded();
        return !pending_.empty();
    }

    bool HasComeBack() {
        TakeEnded();
        return std::exchange(hasComeBack_, false);
    }

private:
    void TakeEnded() {
        std::erase_if(pending_, [&](const std::shared_ptr<Call>& call) {
            if (!call->hasEnded) return false;
            isAnswering_ = true;
            hasComeBack_ |= call->wasAway || platform::IsAnswer(call->result);
            return true;
        });
    }

    bool IsRefused(const std::string& path) {
        TakeEnded();
        if (pending_.empty()) return false;
        const std::string key = KeyOf(path);
        int inFolder = 0;
        for (const auto& call : pending_) {
            const std::string pending = KeyOf(call->path);
            if (pending == key) return true;
            inFolder += platform::FolderPart(pending) == platform::FolderPart(key);
        }
        return inFolder >= kMostPendingInFolder && pass_ != DiskPass::kStart;
    }

    // Counts how long the disk is silent. With nothing left for that each of its answers still has the time
    // that a sound one needs.
    bool HasEndedInTime(Call& call, DiskWait wait) {
        const int left = std::max(kStepMillis, MostSilentMillis(wait));
        int silentMillis = 0;
        for (uint32_t heard = 0; call.isTold.Wait(kStepMillis) == platform::WaitResult::kTimeout;) {
            silentMillis += kStepMillis;
            if (const uint32_t answers = call.answers; answers != heard) {
                heard = answers;
                silentMillis = 0;
            }
            if (silentMillis >= left) break;
        }
        isAnswering_ = call.hasEnded;
        if (!isAnswering_ || !platform::IsAnswer(call.result)) vainMillis_ += silentMillis;
        return isAnswering_;
    }

    int MostSilentMillis(DiskWait wait) const {
        if (wait == DiskWait::kWrite) return kMostWriteMillis - vainMillis_;
        return pass_ == DiskPass::kStart ? kMostMillis : std::min(kMostMillis, kMostReadMillis - vainMillis_);
    }

    std::vector<std::shared_ptr<DiskThread>> threads_;
    std::vector<std::shared_ptr<Call>> pending_;
    bool hasComeBack_ = false;
    DiskPass pass_ = DiskPass::kKey;
    int vainMillis_ = 0;
    // The last call was not in vain, or another one has ended since.
    bool isAnswering_ = true;
};

// Of this thread, which only in tests isn't the terminal's one.
Disk& TheDisk() {
    thread_local Disk disk;
    return disk;
}

void CloseOnDisk(platform::File* file) {
    const std::shared_ptr<platform::File> closed(file);
    if (current || !file->IsOpen()) return;
    TheDisk().Start(std::make_shared<Call>("", [closed] { return closed->Close(); }));
}

}  // namespace

platform::Result CallDisk(const std::string& path, DiskCall call, DiskWait wait) {
    if (!current) return TheDisk().MakeCall(path, std::move(call), wait);
    // What follows behind a late answer would be dropped with it.
    return current->isInVain ? platform::kTimedOut : AwaitServer(path, call());
}

std::shared_ptr<platform::File> MakeDiskFile() { return {new platform::File, CloseOnDisk}; }

void BeginDiskPass(DiskPass pass) { TheDisk().BeginPass(pass); }

bool HasDiskComeBack() { return TheDisk().HasComeBack(); }

bool IsDiskAway() { return TheDisk().IsAway(); }

}  // namespace terminal
