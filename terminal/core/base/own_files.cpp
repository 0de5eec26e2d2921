#include "terminal/core/base/own_files.h"

#include <algorithm>
#include <mutex>
#include <optional>
#include <tuple>
#include <vector>

#include "common/text.h"
#include "platform/clock.h"
#include "platform/disk_answers.h"
#include "platform/report.h"
#include "platform/threads.h"
#include "terminal/core/base/paths.h"

namespace terminal {
namespace {

constexpr int kStepMillis = 20;
// For a write that the server has begun to take: a busy disk needs long to sync it.
constexpr int kMostWriteMillis = 2000;
constexpr int kTryAgainMillis = 2000;
// What the server refuses, as on a full disk.
constexpr int kTryRefusedMillis = 30'000;

// Of a user whose login has found or made it; else empty.
std::string KnownFolder(const User& user) { return user.hasFolder ? UserPath(user, "") : ""; }

bool IsAway(const std::string& knownFolder) { return !knownFolder.empty() && !platform::Exists(knownFolder); }

platform::Result ReadIn(const std::string& knownFolder, const std::string& path, std::string& content) {
    const platform::Result result = platform::ReadFile(path, content);
    if (result != platform::kNotFound) return result;
    // Who finds no file makes one. A folder that has just come back has it.
    return IsAway(knownFolder) ? kAway : platform::ReadFile(path, content);
}

// For a new file. The user's own folder may go at any moment, and isn't made then.
void MakeFolderOf(const std::string& path, const std::string& knownFolder) {
    if (knownFolder.empty())
        platform::CreateFolders(platform::FolderPart(path));
    else
        platform::CreateFolder(platform::FolderPart(path));
}

// Held while files are read, changed and replaced, so that the changes of several terminals in the same
// moment follow each other. Where locks can't be had, nobody waits.
class FilesLock {
public:
    platform::Result Take(const std::string& path, const std::string& knownFolder);
    // What the server's clock says. Negative when it can't be told.
    int64_t ServerNanoseconds();

private:
    platform::File file_;
};

platform::Result FilesLock::Take(const std::string& path, const std::string& knownFolder) {
    constexpr int kAttempts = 50;
    platform::Result result = file_.Open(path, platform::Access::kReadWrite);
    if (result == platform::kNotFound) {
        MakeFolderOf(path, knownFolder);
        // Another terminal may have just made it.
        result = file_.Create(path);
        if (result == platform::kExists) result = file_.Open(path, platform::Access::kReadWrite);
    }
    // Its folder may come back at any moment, and others with it.
    if (platform::Failed(result) && result != platform::kAccessDenied) return result;
    for (int i = 0; i < kAttempts; ++i) {
        if (file_.LockRange(0, 1) != platform::kWouldBlock) return platform::kSuccess;
        platform::Event().Wait(kStepMillis);
    }
    return platform::kWouldBlock;
}

// It dates a write.
int64_t FilesLock::ServerNanoseconds() {
    platform::FileInfo info;
    const bool isDated = !platform::Failed(file_.WriteAt(0, common::BytesOf(" "))) &&
                         !platform::Failed(file_.Flush()) && !platform::Failed(file_.GetInfo(info));
    return isDated ? info.modified : -1;
}

struct MadeChange {
    uint64_t number = 0;
    OwnFiles::Change make;
    uint64_t madeMillis = 0;
};

// What is known of a file.
struct FileState {
    // On the disk.
    std::string content;
    bool exists = false;
    std::vector<MadeChange> unsaved;

    // What was last written here, and the last change in it. The server may have taken that though its answer
    // was lost, or is on the way.
    std::string written;
    uint64_t lastWritten = 0;
    // By the server's clock, when the user last wrote the file elsewhere.
    int64_t writtenElsewhere = 0;

    uint64_t savings = 0;
    bool wasNeeded = false;
    bool hasNews = false;
};

using WasWrittenSince = std::function<bool(uint64_t madeMillis)>;

// Those that the file doesn't have yet.
platform::Result MakeChanges(const FileState& state, OwnFile& file, const WasWrittenSince& wasWrittenSince) {
    platform::Result result = platform::kSuccess;
    const uint64_t had = file.content == state.written ? state.lastWritten : 0;
    for (const MadeChange& change : state.unsaved) {
        if (change.number <= had) continue;
        if (wasWrittenSince)
            file.wasWrittenSince = [&, made = change.madeMillis] { return wasWrittenSince(made); };
        if (const platform::Result made = change.make(file); platform::Failed(made)) result = made;
        file.exists |= !file.content.empty();
    }
    return result;
}

std::string ContentOf(const FileState& state) {
    OwnFile file{state.content, state.exists};
    MakeChanges(state, file, {});
    return file.content;
}

}  // namespace

platform::Result ReadOwnFile(const User& user, const std::string& path, std::string& content) {
    content.clear();
    return ReadShared(path, content, [folder = KnownFolder(user), path](std::string& read) {
        return ReadIn(folder, path, read);
    });
}

// Has a thread of its own while something waits, which shares it with the keeper.
class OwnFiles::Saver : public std::enable_shared_from_this<Saver> {
public:
    explicit Saver(const User& user)
        : folder_(UserPath(user, "")), lockPath_(OwnUserPath(user, "RUKD.LCK")) {}

    void SetUser(const User& user) {
        const std::lock_guard hold(lock_);
        isGuest_ = user.IsGuest();
        knownFolder_ = KnownFolder(user);
    }
    void BeginRun();
    FileState StateOf(const std::string& path) {
        const std::lock_guard hold(lock_);
        return files_[path];
    }
    // What was read, unless the file has been saved since the state was asked.
    void TakeRead(const std::string& path, const FileState& before, std::string content);
    bool HasUnsaved(const std::string& path) {
        const std::lock_guard hold(lock_);
        return !files_[path].unsaved.empty();
    }
    bool HasNews(const std::string& path) {
        const std::lock_guard hold(lock_);
        return files_[path].hasNews;
    }
    void EndNews(const std::string& path) {
        const std::lock_guard hold(lock_);
        files_[path].hasNews = false;
    }

    // Gives its number.
    uint64_t Add(const std::string& path, Change change);
    Saving Await(const std::string& path, uint64_t number, int patienceMillis);
    void SaveNow();
    bool IsSaving(int millis);
    void GiveUp();

private:
    // With the lock held.
    bool HasUnsaved() const;
    void Start();

    // By the thread.
    void Work();
    bool DoesServerAnswer();
    platform::Result SaveFiles();
    platform::Result SaveFile(const std::string& path, FilesLock& lock, const std::string& knownFolder);

    const std::string folder_;
    const std::string lockPath_;

    std::mutex lock_;
    bool isGuest_ = false;
    std::string knownFolder_;
    std::map<std::string, FileState> files_;
    uint64_t lastNumber_ = 0;
    // Each try has all changes up to one.
    uint64_t lastTried_ = 0;
    platform::Result lastResult_ = platform::kSuccess;
    // Tries are numbered too.
    uint64_t tries_ = 0;
    uint64_t lastRefused_ = 0;
    uint64_t lastChance_ = 0;
    bool isWorking_ = false;
    bool isGivenUp_ = false;
    // A change has been waited for in vain, and the try goes on.
    bool isSlow_ = false;
    platform::Event hasWork_;
    platform::Event hasTried_;
};

void OwnFiles::Saver::BeginRun() {
    const std::lock_guard hold(lock_);
    for (auto& [path, state] : files_) {
        state.content.clear();
        state.exists = false;
        if (isGuest_) state.unsaved.clear();
    }
}

void OwnFiles::Saver::TakeRead(const std::string& path, const FileState& before, std::string content) {
    const std::lock_guard hold(lock_);
    FileState& state = files_[path];
    if (state.savings != before.savings) return;
    state.content = std::move(content);
    state.exists = true;
}

uint64_t OwnFiles::Saver::Add(const std::string& path, Change change) {
    const std::lock_guard hold(lock_);
    files_[path].unsaved.push_back({++lastNumber_, std::move(change), platform::TickMillis()});
    if (!isGuest_) Start();
    return lastNumber_;
}

OwnFiles::Saving OwnFiles::Saver::Await(const std::string& path, uint64_t number, int patienceMillis) {
    platform::Result result = platform::kTimedOut;
    for (int waited = 0;; waited += kStepMillis) {
        {
            const std::lock_guard hold(lock_);
            if (isGuest_) return Saving::kWaits;
            FileState& state = files_[path];
            if (state.unsaved.empty() || state.unsaved.back().number < number) {
                state.hasNews = false;
                return state.wasNeeded ? Saving::kDone : Saving::kUnneeded;
            }
            if (lastTried_ >= number) {
                result = lastResult_;
                break;
            }
            const bool isBeingWritten = state.lastWritten >= number;
            if (waited >= (isBeingWritten ? kMostWriteMillis : patienceMillis)) isSlow_ = true;
            if (isSlow_) break;
        }
        hasTried_.Wait(kStepMillis);
    }
    platform::Report(platform::Severity::kError, "暂未存盘: " + path + ": " + platform::ErrorText(result));
    return Saving::kWaits;
}

void OwnFiles::Saver::SaveNow() {
    const std::lock_guard hold(lock_);
    lastChance_ = tries_ + 1;
    if (!isGuest_ && HasUnsaved()) Start();
}

bool OwnFiles::Saver::IsSaving(int millis) {
    const auto isSaving = [this] {
        const std::lock_guard hold(lock_);
        return !isGuest_ && HasUnsaved() && lastRefused_ < lastChance_;
    };
    if (isSaving() && millis > 0) hasTried_.Wait(millis);
    return isSaving();
}

void OwnFiles::Saver::GiveUp() {
    const std::lock_guard hold(lock_);
    isGivenUp_ = true;
    hasWork_.Set();
    if (isGuest_) return;
    for (const auto& [path, state] : files_)
        if (!state.unsaved.empty()) platform::Report(platform::Severity::kError, "未能存盘: " + path);
}

bool OwnFiles::Saver::HasUnsaved() const {
    return std::ranges::any_of(files_, [](const auto& file) { return !file.second.unsaved.empty(); });
}

void OwnFiles::Saver::Start() {
    hasWork_.Set();
    if (isWorking_) return;
    const auto work = [self = shared_from_this()] {
        self->Work();
        return platform::kSuccess;
    };
    isWorking_ = StartDiskTask(lockPath_, work) != nullptr;
}

void OwnFiles::Saver::Work() {
    for (;;) {
        hasWork_.Reset();
        uint64_t last = 0;
        {
            const std::lock_guard hold(lock_);
            last = lastNumber_;
            ++tries_;
        }
        const platform::Result result = SaveFiles();
        const bool isRefused =
            platform::Failed(result) && result != platform::kWouldBlock && DoesServerAnswer();
        {
            const std::lock_guard hold(lock_);
            lastTried_ = last;
            lastResult_ = result;
            if (isRefused) lastRefused_ = tries_;
            isSlow_ = false;
            isWorking_ = HasUnsaved() && !isGivenUp_;
            hasTried_.Set();
            if (!isWorking_) return;
        }
        if (platform::Failed(result) && result != platform::kWouldBlock)
            hasWork_.Wait(isRefused ? kTryRefusedMillis : kTryAgainMillis);
    }
}

// Only a folder that the user has had may be away. One that can't even be made is refused.
bool OwnFiles::Saver::DoesServerAnswer() {
    platform::FileInfo info;
    const platform::Result result = platform::GetFileInfo(folder_, info);
    const std::lock_guard hold(lock_);
    return knownFolder_.empty() ? platform::IsAnswer(result) : !platform::Failed(result);
}

platform::Result OwnFiles::Saver::SaveFiles() {
    std::vector<std::string> paths;
    std::string knownFolder;
    {
        const std::lock_guard hold(lock_);
        knownFolder = knownFolder_;
        for (const auto& [path, state] : files_)
            if (!state.unsaved.empty()) paths.push_back(path);
    }
    if (IsAway(knownFolder)) return kAway;
    FilesLock lock;
    platform::Result result = lock.Take(lockPath_, knownFolder);
    if (platform::Failed(result)) return result;
    for (const std::string& path : paths)
        if (const auto saved = SaveFile(path, lock, knownFolder); platform::Failed(saved)) result = saved;
    return result;
}

platform::Result OwnFiles::Saver::SaveFile(const std::string& path, FilesLock& lock,
                                           const std::string& knownFolder) {
    FileState state = StateOf(path);
    const uint64_t last = state.unsaved.back().number;
    OwnFile file;
    const platform::Result read = ReadIn(knownFolder, path, file.content);
    if (platform::Failed(read) && read != platform::kNotFound) return read;
    const std::string found = file.content;
    file.exists = read != platform::kNotFound;
    platform::FileInfo info;
    if (file.exists && found != state.written && !platform::Failed(platform::GetFileInfo(path, info)))
        state.writtenElsewhere = info.modified;
    // One that has gone is made again as it was.
    if (!file.exists) std::tie(file.content, file.exists) = std::tie(state.content, state.exists);

    // Only who has waited asks. The clocks of server and terminal may differ, but not in how long it is ago.
    std::optional<int64_t> fileMillis;
    const auto wasWrittenSince = [&](uint64_t madeMillis) {
        constexpr int64_t kSoonMillis = 2000;
        const auto changeMillis = static_cast<int64_t>(platform::TickMillis() - madeMillis);
        if (changeMillis < kSoonMillis) return false;
        if (!fileMillis) fileMillis = (lock.ServerNanoseconds() - state.writtenElsewhere) / 1'000'000;
        return *fileMillis < changeMillis;
    };
    const bool wasTaken = file.content == state.written && state.lastWritten >= state.unsaved.front().number;
    if (const auto made = MakeChanges(state, file, wasWrittenSince); platform::Failed(made)) return made;
    const bool isNeeded = file.content != found;
    if (isNeeded) {
        {
            const std::lock_guard hold(lock_);
            FileState& shared = files_[path];
            shared.written = file.content;
            shared.lastWritten = last;
            shared.writtenElsewhere = state.writtenElsewhere;
        }
        if (read == platform::kNotFound) MakeFolderOf(path, knownFolder);
        if (const auto replaced = platform::ReplaceFile(path, file.content); platform::Failed(replaced))
            return replaced;
    }
    const std::lock_guard hold(lock_);
    FileState& shared = files_[path];
    shared.content = file.content;
    shared.exists = file.exists;
    std::erase_if(shared.unsaved, [last](const MadeChange& change) { return change.number <= last; });
    ++shared.savings;
    shared.wasNeeded = isNeeded || wasTaken;
    shared.hasNews = true;
    return platform::kSuccess;
}

OwnFiles::OwnFiles(int patienceMillis) : patienceMillis_(patienceMillis) {}

OwnFiles::~OwnFiles() {
    for (const auto& [folder, saver] : savers_) saver->GiveUp();
}

OwnFiles::Saver& OwnFiles::SaverOf(const User& user) {
    std::shared_ptr<Saver>& saver = savers_[common::ToLower(UserPath(user, ""))];
    if (!saver) saver = std::make_shared<Saver>(user);
    saver->SetUser(user);
    return *saver;
}

void OwnFiles::BeginRun() {
    for (const auto& [folder, saver] : savers_) saver->BeginRun();
}

platform::Result OwnFiles::Read(const User& user, const std::string& path, std::string& content) {
    Saver& saver = SaverOf(user);
    saver.EndNews(path);
    const FileState before = saver.StateOf(path);
    const platform::Result result = ReadOwnFile(user, path, content);
    if (!platform::Failed(result)) saver.TakeRead(path, before, std::move(content));
    content = Content(user, path);
    return result;
}

std::string OwnFiles::Content(const User& user, const std::string& path) {
    return ContentOf(SaverOf(user).StateOf(path));
}

OwnFiles::Saving OwnFiles::Save(const User& user, const std::string& path, Change change) {
    Saver& saver = SaverOf(user);
    return saver.Await(path, saver.Add(path, std::move(change)), patienceMillis_);
}

bool OwnFiles::HasUnsaved(const User& user, const std::string& path) {
    return SaverOf(user).HasUnsaved(path);
}

bool OwnFiles::HasNews(const User& user, const std::string& path) { return SaverOf(user).HasNews(path); }

void OwnFiles::SaveNow() {
    for (const auto& [folder, saver] : savers_) saver->SaveNow();
}

bool OwnFiles::IsSaving(int millis) {
    return std::ranges::any_of(savers_, [&](const auto& saver) { return saver.second->IsSaving(millis); });
}

}  // namespace terminal
