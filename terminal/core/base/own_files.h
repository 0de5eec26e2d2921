// The users' own files: lists, alarms and settings. The terminal shows a change at once; it reaches the file
// by another thread, one for each user, in what the file has by then, since its user may work at another
// terminal too. A guest's changes hold for his run only.
//
// While a server can't tell or refuses a write, the change waits: keys go on after a moment, and the thread
// tries again until all is saved, whatever the terminal shows meanwhile. So one keeper outlives all runs of
// the terminal. What a write has brought into the file isn't made twice, though its answer was lost.
//
// A user's folder is as old as his login: while it is missing, it is only away, and so are his files. Nothing
// is made in its place then.
#pragma once

#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "terminal/core/base/read_watch.h"
#include "terminal/core/base/user.h"

namespace terminal {

// As that of the platform, but kAway without the folder.
platform::Result ReadOwnFile(const User& user, const std::string& path, std::string& content);

// What a change finds in a file, and what it leaves there.
struct OwnFile {
    std::string content;
    // Without a file the content is empty.
    bool exists = false;
    // Whether the user has written the file at another terminal since he made the change here. Asks the disk.
    std::function<bool()> wasWrittenSince = [] { return false; };
};

class OwnFiles {
public:
    // Made again in each content that the file has until it is saved, by several threads at once: it owns all
    // that it uses, and changes none of that. After a failure the file stays as it is, and the change waits.
    using Change = std::function<platform::Result(OwnFile&)>;

    enum class Saving {
        kDone,
        // The file had it already.
        kUnneeded,
        // A guest's holds for this run only. Else it is saved later, which was reported.
        kWaits,
    };

    // How long a change is waited for while the server is silent.
    explicit OwnFiles(int patienceMillis = 800);
    // Gives up what waits, and reports it.
    ~OwnFiles();
    OwnFiles(const OwnFiles&) = delete;
    OwnFiles& operator=(const OwnFiles&) = delete;

    // Forgets what a guest has changed. Others may find other files than the run before.
    void BeginRun();
    // Reads the file anew. The content has all changes, also after a failure: then, and when the file has
    // gone, it is the one last known.
    platform::Result Read(const User& user, const std::string& path, std::string& content);
    std::string Content(const User& user, const std::string& path);
    Saving Save(const User& user, const std::string& path, Change change);
    bool HasUnsaved(const User& user, const std::string& path);
    // Whether a change was saved after its Save had ended, and the file hasn't been read since.
    bool HasNews(const User& user, const std::string& path);

    // Tries all that waits once more, now.
    void SaveNow();
    // Whether it may still be saved soon: neither all is, nor has the server refused it since SaveNow. Waits
    // so long for that.
    bool IsSaving(int millis);

private:
    struct Home;

    // Of the user's folder.
    Home& HomeOf(const User& user);

    const std::chrono::milliseconds patience_;
    std::map<std::string, std::shared_ptr<Home>> homes_;
};

}  // namespace terminal
