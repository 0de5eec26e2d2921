// One channel of announcements for the terminals: an index and a text file in a market's realtime folder,
// which grow through the day. Used by one thread. Terminals read while it writes, so a text is in its file
// before its item, and an item before the header counts it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/datatree/message_index.h"
#include "transcoder/base/file.h"

namespace transcoder {

// A channel's number is its market times this, plus 0 for messages and 1 for notes.
constexpr int kChannelsPerMarket = 3;

class TZvMsg3 {
public:
    // Who doesn't own the channel never touches its files and refuses every message. An empty root is
    // "..\..".
    TZvMsg3(std::string_view dataRoot, unsigned channel, bool isOwner);

    // Begins with empty files again. When that or Resume fails, the next message tries it once more.
    void Reset();
    // Goes on behind the messages of today that are there; without any it begins with empty files. The
    // sources may tell them again, or not: each stays, and none comes twice.
    void Resume();
    // Of the title 63 bytes are kept. False when the channel is full or a file doesn't take the message; it
    // isn't counted then.
    bool AddMessage(std::string_view title, std::string_view text, const common::RelatedStocks& related = {});

private:
    enum class State { kMustReset, kMustResume, kReady };

    bool ResetFiles();
    // Success also for files that hold none.
    Result ReadItems(std::vector<common::MessageIndexItem>& items) const;
    bool WasResumed(std::string_view title, std::string_view text) const;
    bool AppendText(std::string_view text, common::MessageIndexItem& item);
    bool AppendItem(const common::MessageIndexItem& item);

    const unsigned channel_;
    const bool isOwner_;
    const std::string indexPath_;
    const std::string textPath_;
    State state_ = State::kMustReset;
    int count_ = 0;
    std::vector<common::MessageIndexItem> resumed_;
};

// Whether a write to a file of announcements with this result succeeded. Logs one that didn't.
bool CheckMessageWrite(const std::string& path, Result result);

}  // namespace transcoder
