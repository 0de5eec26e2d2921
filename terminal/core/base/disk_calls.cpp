#include "terminal/core/base/disk_calls.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <vector>

#include "common/text.h"
#include "platform/clock.h"
#include "platform/disk_answers.h"
#include "platform/threads.h"

namespace terminal {
namespace {

// Without an answer.
constexpr int kMostMillis = 400;
constexpr int kMostPassMillis = 1000;
constexpr int kStepMillis = 20;
constexpr int kAskAgainMillis = 1000;
constexpr int kMostPendingInFolder = 2;

enum class Purpose { kPage, kNeed, kTask };

struct Call : DiskTask {
    Call(std::string itsPath, DiskCall itsBody, Purpose itsPurpose)
        : path(std::move(itsPath)), body(std::move(itsBody)), purpose(itsPurpose) {}

    bool HasEnded(int millis) override {
        if (!hasEnded && millis > 0) isTold.Wait(millis);
        return hasEnded;
    }
    platform::Result GetResult() const override { return result; }
    uint32_t CountAnswers() const override { return answers; }

    const std::string path;
    DiskCall body;
    const Purpose purpose;
    std::atomic<uint32_t> answers = 0;
    const std::function<void()> countAnswer = [this] { ++answers; };
    // The server failed it. No page waits for such a call.
    std::atomic<bool> wasAway = false;
    // Nobody waits for it any more.
    std::atomic<bool> isInVain = false;
    // Valid once it has ended.
    platform::Result result = platform::kTimedOut;
    std::atomic<bool> hasEnded = false;
    // When it has ended, or its server is away and nobody needs it.
    platform::Event isTold;
};

// True when it answers at once.
bool AwaitServer(Call& call, const std::string& path) {
    if (platform::DoesServerAnswer(path)) return true;
    call.wasAway = true;
    if (call.purpose == Purpose::kPage) call.isTold.Set();
    // On the way there, other servers may answer: it is silent all the same.
    platform::HearDiskAnswers(nullptr);
    platform::Event().Wait(kAskAgainMillis);
    while (!platform::DoesServerAnswer(path)) {
        // It hasn't only stumbled.
        if (call.purpose == Purpose::kTask) call.isTold.Set();
        platform::Event().Wait(kAskAgainMillis);
    }
    platform::HearDiskAnswers(&call.countAnswer);
    return false;
}

// A failure may be the file's own or its server's. It is the file's own between two answers of its folder. A
// page is content with one, and reads again later.
platform::Result MakeAnswered(Call& call, const std::string& path, const DiskCall& body) {
    for (bool isAgain = false;; isAgain = true) {
        const platform::Result result = body();
        if (platform::IsAnswer(result)) return result;
        const bool isThere = AwaitServer(call, path);
        if (call.purpose == Purpose::kPage || call.isInVain || (isAgain && isThere)) return result;
    }
}

// The call that this thread makes.
thread_local Call* current = nullptr;

// Makes calls one after another. Only one thread rests between them; what a silent server has held ends.
class DiskThread : public std::enable_shared_from_this<DiskThread> {
public:
    struct Rest {
        std::mutex lock;
        std::shared_ptr<DiskThread> thread;
    };

    explicit DiskThread(std::shared_ptr<Rest> rest) : rest_(std::move(rest)) {}

    platform::Result Start(std::shared_ptr<Call> call) {
        next_ = std::move(call);
        uint32_t id = 0;
        const auto body = [self = shared_from_this()] {
            while (self->MakeNext()) self->hasNext_.Wait(platform::kForever);
        };
        return platform::StartDetachedThread(0, body, id);
    }
    // While it rests.
    void Make(std::shared_ptr<Call> call) {
        next_ = std::move(call);
        hasNext_.Set();
    }

private:
    // Whether the thread is to rest.
    bool MakeNext() {
        const std::shared_ptr<Call> call = std::move(next_);
        current = call.get();
        platform::HearDiskAnswers(&call->countAnswer);
        call->result = MakeAnswered(*call, call->path, call->body);
        platform::HearDiskAnswers(nullptr);
        // What it owns may be open files.
        call->body = nullptr;
        current = nullptr;
        // Whoever hears of the end may have another call.
        const bool rests = BeginRest();
        call->hasEnded = true;
        call->isTold.Set();
        return rests;
    }

    bool BeginRest() {
        const std::lock_guard hold(rest_->lock);
        if (rest_->thread) return false;
        rest_->thread = shared_from_this();
        return true;
    }

    const std::shared_ptr<Rest> rest_;
    std::shared_ptr<Call> next_;
    platform::Event hasNext_;
};

// Until the call is told, or the function gives false. It is asked after each step, with how long the disk
// has been silent.
template <class GoesOn>
void AwaitCall(Call& call, GoesOn goesOn) {
    int silentMillis = 0;
    for (uint32_t heard = 0; call.isTold.Wait(kStepMillis) == platform::WaitResult::kTimeout;) {
        silentMillis += kStepMillis;
        if (const uint32_t answers = call.answers; answers != heard) {
            heard = answers;
            silentMillis = 0;
        }
        const uint64_t begin = platform::TickMillis();
        if (!goesOn(silentMillis)) return;
        silentMillis += static_cast<int>(platform::TickMillis() - begin);
    }
}

// Spellings of a path differ in letter case and separators.
std::string KeyOf(std::string_view path) {
    std::string key = common::ToLower(path);
    std::ranges::replace(key, '/', '\\');
    return key;
}

class Disk {
public:
    // Of the latest DiskNeed; null for a page.
    const DiskNeed::Wait* need = nullptr;

    // Null when the system has no thread for it.
    std::shared_ptr<Call> Start(const std::string& path, DiskCall body, Purpose purpose) {
        auto call = std::make_shared<Call>(path, std::move(body), purpose);
        std::shared_ptr<DiskThread> resting;
        {
            const std::lock_guard hold(rest_->lock);
            resting = std::exchange(rest_->thread, nullptr);
        }
        if (resting)
            resting->Make(call);
        else if (platform::Failed(std::make_shared<DiskThread>(rest_)->Start(call)))
            return nullptr;
        return call;
    }

    platform::Result MakeForNeed(const std::string& path, DiskCall body) {
        const auto call = Start(path, std::move(body), Purpose::kNeed);
        if (!call) return platform::SystemError(EAGAIN);
        try {
            AwaitCall(*call, [&](int silentMillis) {
                (*need)(path, silentMillis);
                return true;
            });
        } catch (...) {
            call->isInVain = true;
            throw;
        }
        return call->result;
    }

    platform::Result MakeForPage(const std::string& path, DiskCall body) {
        if (IsRefused(path)) return platform::kTimedOut;
        const auto call = Start(path, std::move(body), Purpose::kPage);
        if (!call) return platform::SystemError(EAGAIN);
        if (HasEndedInTime(*call)) return call->result;
        call->isInVain = true;
        pending_.push_back(call);
        return platform::kTimedOut;
    }

    void BeginPass() {
        if (isAnswering_) vainMillis_ = 0;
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
        return inFolder >= kMostPendingInFolder;
    }

    // Counts how long the disk is silent. With nothing left for that each of its answers still has the time
    // that a sound one needs.
    bool HasEndedInTime(Call& call) {
        const int left = std::max(kStepMillis, std::min(kMostMillis, kMostPassMillis - vainMillis_));
        int silentMillis = 0;
        AwaitCall(call, [&](int millis) {
            silentMillis = millis;
            return millis < left;
        });
        isAnswering_ = call.hasEnded;
        if (!isAnswering_ || !platform::IsAnswer(call.result)) vainMillis_ += silentMillis;
        return isAnswering_;
    }

    const std::shared_ptr<DiskThread::Rest> rest_ = std::make_shared<DiskThread::Rest>();
    std::vector<std::shared_ptr<Call>> pending_;
    bool hasComeBack_ = false;
    int vainMillis_ = 0;
    // The last call of a page was not in vain, or another one has ended since.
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
    TheDisk().Start(
        "", [closed] { return closed->Close(); }, Purpose::kPage);
}

// What follows behind a late answer would be dropped with it. A task is made again as a whole.
platform::Result MakeWithin(Call& outer, const std::string& path, const DiskCall& call) {
    if (outer.isInVain) return platform::kTimedOut;
    return outer.purpose == Purpose::kTask ? call() : MakeAnswered(outer, path, call);
}

}  // namespace

platform::Result CallDisk(const std::string& path, DiskCall call) {
    if (current) return MakeWithin(*current, path, call);
    Disk& disk = TheDisk();
    return disk.need ? disk.MakeForNeed(path, std::move(call)) : disk.MakeForPage(path, std::move(call));
}

std::shared_ptr<platform::File> MakeDiskFile() { return {new platform::File, CloseOnDisk}; }

DiskNeed::DiskNeed(Wait wait) : wait_(std::move(wait)), outer_(std::exchange(TheDisk().need, &wait_)) {}

DiskNeed::~DiskNeed() { TheDisk().need = outer_; }

std::shared_ptr<DiskTask> StartDiskTask(const std::string& path, DiskCall call) {
    return TheDisk().Start(path, std::move(call), Purpose::kTask);
}

platform::Result AwaitDiskTask(const std::string& path, DiskCall call, int mostMillis) {
    const auto task = StartDiskTask(path, std::move(call));
    return task && task->HasEnded(mostMillis) ? task->GetResult() : platform::kTimedOut;
}

void BeginDiskPass() { TheDisk().BeginPass(); }

bool HasDiskComeBack() { return TheDisk().HasComeBack(); }

}  // namespace terminal
