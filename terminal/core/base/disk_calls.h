// How the terminal asks its disk, which is mostly a server's. Its own thread takes keys and quotes and must
// never hang, so another one makes each call, and is waited for while the disk goes on answering. A call that
// it stops answering goes on alone and is in vain: what it brings late is dropped. So a call owns all that it
// uses, as it may outlast the page, the user and the program.
//
// A call in vain is pending until it ends. Its file fails at once then, and so does its folder when two are
// pending there, but not what lies below. A call whose server fails, as another question there shows, is
// pending too, until the server answers.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "platform/files.h"

namespace terminal {

using DiskCall = std::function<platform::Result()>;

enum class DiskWait { kRead, kWrite };

// Gives the call's result, or kTimedOut when it is in vain. Within another call it is simply made.
platform::Result CallDisk(const std::string& path, DiskCall call, DiskWait wait = DiskWait::kRead);

// For a call that brings a value, which stays as it is after a failure.
template <class Value, class Ask>
platform::Result AskDisk(const std::string& path, Value& value, Ask ask) {
    const auto brought = std::make_shared<Value>();
    const platform::Result result = CallDisk(path, [brought, ask = std::move(ask)] { return ask(*brought); });
    if (!platform::Failed(result)) value = std::move(*brought);
    return result;
}

// An open file for several calls. To close it is a call too, for which nobody waits.
std::shared_ptr<platform::File> MakeDiskFile();

// Calls in vain take a second in all from here on, and with a write less than two; hardly any time when not
// one was answered since the last of them. The start tries again and again, and can't do without some files:
// there one that hangs keeps no other of its folder away, and takes no other's time.
enum class DiskPass { kKey, kStart };
void BeginDiskPass(DiskPass pass = DiskPass::kKey);

// Whether a call in vain has ended since the last question, so that what was missing can be read now. One
// that failed by its file alone doesn't count.
bool HasDiskComeBack();
// Whether a call in vain is still pending.
bool IsDiskAway();

}  // namespace terminal
