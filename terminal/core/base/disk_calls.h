// How the terminal asks its disk, which is mostly a server's. Its own thread takes keys and quotes and must
// never hang, so another one makes each call. A call owns all that it uses, as it may outlast the page, the
// user and the program.
//
// A server can't tell while it is silent, or fails a call and then a question about its folder. What is
// done then follows from what the call is for.
//
// A page goes on without, at such a failure or after a moment without an answer. The call is in vain, and
// what it brings late is dropped. Until it has ended and its server answers, its file fails at once, and so
// does its folder when there are two such calls, but not what lies below. Then HasDiskComeBack lets pages
// read again.
//
// Who can't go on without it says so with a DiskNeed, and waits until the server answers: then the call is
// made again.
//
// A task, as a write, goes on alone, and is made again until the server has answered it.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "platform/files.h"

namespace terminal {

using DiskCall = std::function<platform::Result()>;

// Gives the call's result, or kTimedOut when it is in vain. Within another call it is simply made.
platform::Result CallDisk(const std::string& path, DiskCall call);

// For a call that brings a value, which stays as it is after a failure.
template <class Value, class Ask>
platform::Result AskDisk(const std::string& path, Value& value, Ask ask) {
    const auto brought = std::make_shared<Value>();
    const platform::Result result = CallDisk(path, [brought, ask = std::move(ask)] {
        // It may be made again.
        *brought = {};
        return ask(*brought);
    });
    if (!platform::Failed(result)) value = std::move(*brought);
    return result;
}

// An open file for several calls. To close it is a call too, for which nobody waits.
std::shared_ptr<platform::File> MakeDiskFile();

// While one lives, what this thread calls the disk for is needed: each call is waited for until its server
// has answered, and made again behind a failure of the server. So a failure is the file's own, which then
// fails while its folder answers.
class DiskNeed {
public:
    // Called again and again while a file is awaited, with its path and for how long its server has been
    // silent. It lets the user see that. What it throws ends the wait.
    using Wait = std::function<void(const std::string& path, int silentMillis)>;

    explicit DiskNeed(Wait wait);
    DiskNeed(const DiskNeed&) = delete;
    DiskNeed& operator=(const DiskNeed&) = delete;
    ~DiskNeed();

private:
    const Wait wait_;
    const Wait* const outer_;
};

// A call that goes on alone until its server has answered it. Behind a failure of the server it is made
// again, as a whole: it has to bear that.
class DiskTask {
public:
    virtual ~DiskTask() = default;

    // Waits for so long at most, and not for a server that goes on failing.
    virtual bool HasEnded(int millis = 0) = 0;
    // Once it has ended.
    virtual platform::Result GetResult() const = 0;
    // Grows while the disk answers it: so it is slow, and doesn't hang.
    virtual uint32_t CountAnswers() const = 0;
};
// Null when the system has no thread for it.
std::shared_ptr<DiskTask> StartDiskTask(const std::string& path, DiskCall call);
// For a task that isn't waited for longer than that: its result, or kTimedOut while it goes on.
platform::Result AwaitDiskTask(const std::string& path, DiskCall call, int mostMillis);

// Of a key, or of what else the terminal's user waits for: a page's calls in vain take a second in all from
// here on, and hardly any time when not one was answered since the last of them.
void BeginDiskPass();

// Whether a page's call in vain has ended since the last question, so that what was missing can be read now.
// One that failed by its file alone doesn't count.
bool HasDiskComeBack();

}  // namespace terminal
