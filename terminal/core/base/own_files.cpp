#include "terminal/core/base/own_files.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <ranges>
#include <vector>

#include "common/text.h"
#include "platform/clock.h"
#include "platform/disk_answers.h"
#include "platform/report.h"
#include "platform/threads.h"
#include "terminal/core/base/paths.h"

namespace terminal {
namespace {

using std::chrono::milliseconds;

// A busy disk is silent so long when it syncs a file.
constexpr milliseconds kMostSyncTime(2000);
constexpr milliseconds kTryAgainTime(2000);
// What the server refuses, as on a full disk.
constexpr milliseconds kTryRefusedTime(30'000);

// A known folder is that of a user whose login has found or made it; else its name is empty. Only such a one
// can be away.
bool IsAway(const std::string& knownFolder) { return !knownFolder.empty() && !platform::Exists(knownFolder); }

platform::Result ReadIn(const std::string& knownFolder, const std::string& path, std::string& content) {
    const platform::Result result = platform::ReadFile(path, content);
    if (result != platform::kNotFound) return result;
    // Who finds no file makes one. A folder that has just come back has it.
    return IsAway(knownFolder) ? kAway : platform::ReadFile(path, content);
}

// Held while files are read, changed and replaced, so that the changes of several terminals in the same
// moment follow each other. Where locks can't be had, nobody waits.
class FilesLock {
public:
    platform::Result Take(const std::string& path, const std::string& knownFolder);
    // How long ago the file was written. Nothing when that can't be told.
    std::optional<int64_t> MillisSinceWrite(const std::string& path);

private:
    platform::File file_;
};

platform::Result FilesLock::Take(const std::string& path, const std::string& knownFolder) {
    constexpr int kAttempts = 50;
    constexpr int kStepMillis = 20;
    platform::Result result = file_.Open(path, platform::Access::kReadWrite);
    if (result == platform::kNotFound) {
        // The user's own folder may go at any moment, and isn't made then.
        const std::string folder(platform::FolderPart(path));
        knownFolder.empty() ? platform::CreateFolders(folder) : platform::CreateFolder(folder);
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

// By the server's clock, which dates a write to the lock: the terminal's may differ.
std::optional<int64_t> FilesLock::MillisSinceWrite(const std::string& path) {
    platform::FileInfo file, lock;
    const bool areDated = !platform::Failed(platform::GetFileInfo(path, file)) &&
                          !platform::Failed(file_.WriteAt(0, common::BytesOf(" "))) &&
                          !platform::Failed(file_.Flush()) && !platform::Failed(file_.GetInfo(lock));
    if (!areDated) return {};
    return (lock.modified - file.modified) / 1'000'000;
}

// On its way into its file.
struct Waiting {
    // While another terminal holds the files, it is tried again at once.
    bool IsDue() const { return result.value_or(platform::kWouldBlock) == platform::kWouldBlock; }
    bool IsAway() const { return result && platform::IsServerFailure(*result); }
    bool IsRefused() const { return !IsDue() && !IsAway(); }

    const std::string path;
    const OwnFiles::Change make;
    const uint64_t madeMillis = platform::TickMillis();
    // Of its file in the last try.
    std::optional<platform::Result> result{};
    // When it is in the file.
    std::optional<OwnFiles::Saving> end{};
};
using Changes = std::vector<std::shared_ptr<Waiting>>;

// What is known of a file.
struct FileState {
    OwnFile onDisk;
    // A guest has changed it, and it isn't read again in his run.
    bool isGuests = false;
    // What was last written here, and the last change in it. The server may have taken that though its answer
    // was lost, or is on the way.
    std::string written;
    std::shared_ptr<Waiting> lastWritten;
    bool hasNews = false;
};

platform::Result Apply(const OwnFiles::Change& change, OwnFile& file) {
    const platform::Result result = change(file);
    file.exists |= !file.content.empty();
    return result;
}

// Makes the changes in a file. One that has waited can ask whether the user has written it elsewhere since:
// he hasn't while it is as last written here.
platform::Result Merge(const Changes& changes, const std::string& written, FilesLock& filesLock,
                       OwnFile& file) {
    constexpr int64_t kSoonMillis = 2000;
    const bool isOurs = file.content == written;
    std::optional<int64_t> fileMillis;
    for (const auto& change : changes) {
        file.wasWrittenSince = [&] {
            const auto changeMillis = static_cast<int64_t>(platform::TickMillis() - change->madeMillis);
            if (isOurs || changeMillis < kSoonMillis) return false;
            if (!fileMillis) fileMillis = filesLock.MillisSinceWrite(change->path);
            return fileMillis && *fileMillis < changeMillis;
        };
        if (const auto made = Apply(change->make, file); platform::Failed(made)) return made;
    }
    return platform::kSuccess;
}

// Those of the file's changes that its content doesn't have yet.
Changes MissingIn(const std::string& content, const FileState& state, Changes changes) {
    const auto last = std::ranges::find(changes, state.lastWritten);
    if (content == state.written && last != changes.end()) changes.erase(changes.begin(), last + 1);
    return changes;
}

}  // namespace

platform::Result ReadOwnFile(const User& user, const std::string& path, std::string& content) {
    content.clear();
    const std::string known = user.hasFolder ? UserPath(user, "") : "";
    return ReadShared(path, content, [known, path](std::string& read) { return ReadIn(known, path, read); });
}

// The files of one user. While changes wait, a thread of their own saves them, and shares this.
struct OwnFiles::Home : std::enable_shared_from_this<Home> {
    explicit Home(const User& user) : folder(UserPath(user, "")), lockPath(OwnUserPath(user, "RUKD.LCK")) {}

    // These two with the lock held.
    Changes ChangesOf(const std::string& path) const;
    void Start();

    // By the thread.
    void Work();
    std::map<std::string, platform::Result> SaveFiles(const Changes& changes);
    platform::Result SaveFile(const std::string& path, FilesLock& filesLock);

    std::string KnownFolder() const { return hasFolder ? folder : ""; }

    const std::string folder;
    const std::string lockPath;
    // The user's login has found or made it.
    std::atomic<bool> hasFolder = false;

    // Of all below.
    std::mutex lock;
    std::map<std::string, FileState> files;
    // In the order in which they were made.
    Changes waiting;
    // Of the thread, while it works.
    std::shared_ptr<DiskTask> task;
    // Somebody has waited in vain for the present try.
    bool isSlow = false;
    // Another try has been asked for since the present one began.
    bool isOutdated = false;
    // Told of new changes, and of the end of each and of each try.
    std::condition_variable progress;
};

Changes OwnFiles::Home::ChangesOf(const std::string& path) const {
    Changes changes;
    std::ranges::copy_if(waiting, std::back_inserter(changes),
                         [&](const auto& change) { return change->path == path; });
    return changes;
}

void OwnFiles::Home::Start() {
    progress.notify_all();
    if (task || waiting.empty()) return;
    task = StartDiskTask(lockPath, [self = shared_from_this()] {
        self->Work();
        return platform::kSuccess;
    });
}

void OwnFiles::Home::Work() {
    std::unique_lock hold(lock);
    while (!waiting.empty()) {
        const Changes changes = waiting;
        isOutdated = false;
        hold.unlock();
        const std::map<std::string, platform::Result> results = SaveFiles(changes);
        const bool hasFailed = std::ranges::any_of(results | std::views::values, platform::Failed);
        const bool isAway = hasFailed && IsAway(KnownFolder());
        hold.lock();
        if (!isOutdated)
            for (const auto& change : changes) change->result = isAway ? kAway : results.at(change->path);
        isSlow = false;
        progress.notify_all();
        const milliseconds pause =
            std::ranges::any_of(waiting, &Waiting::IsAway) ? kTryAgainTime : kTryRefusedTime;
        progress.wait_for(
            hold, pause, [this] { return waiting.empty() || std::ranges::any_of(waiting, &Waiting::IsDue); });
    }
    task = nullptr;
}

// The result of each file.
std::map<std::string, platform::Result> OwnFiles::Home::SaveFiles(const Changes& changes) {
    FilesLock filesLock;
    const platform::Result begun = IsAway(KnownFolder()) ? kAway : filesLock.Take(lockPath, KnownFolder());
    std::map<std::string, platform::Result> results;
    for (const auto& change : changes) results[change->path] = begun;
    if (platform::Failed(begun)) return results;
    for (auto& [path, result] : results) result = SaveFile(path, filesLock);
    return results;
}

platform::Result OwnFiles::Home::SaveFile(const std::string& path, FilesLock& filesLock) {
    std::unique_lock hold(lock);
    const FileState state = files[path];
    const Changes changes = ChangesOf(path);
    hold.unlock();
    // Given up meanwhile.
    if (changes.empty()) return platform::kSuccess;

    OwnFile file;
    const platform::Result read = ReadIn(KnownFolder(), path, file.content);
    if (platform::Failed(read) && read != platform::kNotFound) return read;
    const std::string found = file.content;
    file.exists = read != platform::kNotFound;

    // One that has gone is made again as it was.
    if (!file.exists) file = state.onDisk;
    const Changes missing = MissingIn(file.content, state, changes);
    const platform::Result made = Merge(missing, state.written, filesLock, file);
    if (platform::Failed(made)) return made;

    const bool isNeeded = file.content != found;
    if (isNeeded) {
        hold.lock();
        files[path].written = file.content;
        files[path].lastWritten = changes.back();
        hold.unlock();
        const platform::Result replaced = platform::ReplaceFile(path, file.content);
        if (platform::Failed(replaced)) return replaced;
    }

    hold.lock();
    files[path].onDisk = {file.content, file.exists};
    files[path].hasNews = true;
    const bool wasNeeded = isNeeded || missing.size() < changes.size();
    for (const auto& change : changes) change->end = wasNeeded ? Saving::kDone : Saving::kUnneeded;
    std::erase_if(waiting, [](const auto& change) { return change->end.has_value(); });
    progress.notify_all();
    return platform::kSuccess;
}

OwnFiles::OwnFiles(int patienceMillis) : patience_(patienceMillis) {}

OwnFiles::~OwnFiles() {
    for (const auto& [folder, home] : homes_) {
        const std::lock_guard hold(home->lock);
        for (const auto& [path, state] : home->files)
            if (!home->ChangesOf(path).empty())
                platform::Report(platform::Severity::kError, "未能存盘: " + path);
        home->waiting.clear();
        home->progress.notify_all();
    }
}

OwnFiles::Home& OwnFiles::HomeOf(const User& user) {
    std::shared_ptr<Home>& home = homes_[common::ToLower(UserPath(user, ""))];
    if (!home) home = std::make_shared<Home>(user);
    home->hasFolder = user.hasFolder;
    return *home;
}

void OwnFiles::BeginRun() {
    for (const auto& [folder, home] : homes_) {
        const std::lock_guard hold(home->lock);
        for (auto& [path, state] : home->files) {
            state.onDisk = {};
            state.isGuests = false;
        }
    }
}

platform::Result OwnFiles::Read(const User& user, const std::string& path, std::string& content) {
    Home& home = HomeOf(user);
    std::unique_lock hold(home.lock);
    FileState& state = home.files[path];
    state.hasNews = false;
    const std::string before = state.onDisk.content;
    hold.unlock();
    const platform::Result result = ReadOwnFile(user, path, content);
    hold.lock();
    // It may have been saved meanwhile.
    if (!platform::Failed(result) && !state.isGuests && state.onDisk.content == before)
        state.onDisk = {content, true};
    hold.unlock();
    content = Content(user, path);
    return result;
}

std::string OwnFiles::Content(const User& user, const std::string& path) {
    Home& home = HomeOf(user);
    std::unique_lock hold(home.lock);
    const FileState state = home.files[path];
    const Changes changes = home.ChangesOf(path);
    hold.unlock();
    OwnFile file = state.onDisk;
    for (const auto& change : MissingIn(file.content, state, changes)) Apply(change->make, file);
    return file.content;
}

OwnFiles::Saving OwnFiles::Save(const User& user, const std::string& path, Change make) {
    Home& home = HomeOf(user);
    std::unique_lock hold(home.lock);
    FileState& state = home.files[path];
    if (user.IsGuest()) {
        Apply(make, state.onDisk);
        state.isGuests = true;
        return Saving::kWaits;
    }
    const auto change = std::make_shared<Waiting>(path, std::move(make));
    home.waiting.push_back(change);
    home.Start();
    const std::shared_ptr<DiskTask> task = home.task;
    const auto isOver = [&] { return change->end || change->result || home.isSlow; };
    // As a page waits: while the server goes on answering, which shows after each time that it may be silent.
    // But keys have to go on some time.
    constexpr int kMostTimes = 5;
    for (int i = 0; task && i < kMostTimes; ++i) {
        const uint32_t heard = task->CountAnswers();
        const milliseconds silence = state.lastWritten == change ? kMostSyncTime : patience_;
        if (home.progress.wait_for(hold, silence, isOver) || task->CountAnswers() == heard) break;
    }
    if (change->end) {
        state.hasNews = false;
        return *change->end;
    }
    home.isSlow |= !change->result;
    const platform::Result result = change->result.value_or(platform::kTimedOut);
    hold.unlock();
    platform::Report(platform::Severity::kError, "暂未存盘: " + path + ": " + platform::ErrorText(result));
    return Saving::kWaits;
}

bool OwnFiles::HasUnsaved(const User& user, const std::string& path) {
    Home& home = HomeOf(user);
    const std::lock_guard hold(home.lock);
    return home.files[path].isGuests || !home.ChangesOf(path).empty();
}

bool OwnFiles::HasNews(const User& user, const std::string& path) {
    Home& home = HomeOf(user);
    const std::lock_guard hold(home.lock);
    return home.files[path].hasNews;
}

void OwnFiles::SaveNow() {
    for (const auto& [folder, home] : homes_) {
        const std::lock_guard hold(home->lock);
        for (const auto& change : home->waiting) change->result.reset();
        home->isOutdated = true;
        home->Start();
    }
}

bool OwnFiles::IsSaving(int millis) {
    return std::ranges::any_of(homes_, [&](const auto& entry) {
        Home& home = *entry.second;
        std::unique_lock hold(home.lock);
        return !home.progress.wait_for(hold, milliseconds(millis), [&] {
            return std::ranges::all_of(home.waiting, &Waiting::IsRefused);
        });
    });
}

}  // namespace terminal
