// One channel of announcements for the terminals: an index and a text file in a market's realtime folder,
// which grow through the day. Used by one thread. Terminals read while it writes, so a text is in its file
// before its item, and an item before the header counts it. What the disk refuses is kept until it takes it,
// and later messages wait behind it. Who hands them in needn't know.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "common/datatree/message_index.h"
#include "transcoder/base/file.h"

namespace transcoder {

// A channel's number is its market times this, plus 0 for messages and 1 for notes.
constexpr int kChannelsPerMarket = 3;

// What the channel's files in this folder hold: the items, and all texts. Success also when they hold none.
Result ReadChannel(const std::string& folder, unsigned channel, std::vector<common::MessageIndexItem>& items,
                   std::string& texts);
// One of these texts, or what there is of it.
std::string_view TextOf(const common::MessageIndexItem& item, std::string_view texts);

class TZvMsg3 {
public:
    // Who doesn't own the channel never touches its files and refuses every message. An empty root is
    // "..\..".
    TZvMsg3(std::string_view dataRoot, unsigned channel, bool isOwner);

    // Begins with empty files again. When that or Resume fails, WriteOwed tries it once more.
    void Reset();
    // Goes on behind the messages of today that are there; without any it begins with empty files. The
    // sources may tell them again, or not: each stays, and none comes twice.
    void Resume();
    // Of the title 63 bytes are kept. False when there is no room for the message in the channel, or in
    // memory while the disk is full.
    bool AddMessage(std::string_view title, std::string_view text, const common::RelatedStocks& related = {});
    // Tries once more what the disk has refused. To be called each minute, and at the end of the day.
    void WriteOwed();
    // Whether the files have got a message since this was last asked.
    bool TakeNew() { return std::exchange(hasNew_, false); }

private:
    enum class State { kMustReset, kMustResume, kReady };
    struct Message {
        // Without the place of its text.
        common::MessageIndexItem item;
        std::string text;
    };

    void Begin(State state);
    // What a Reset or Resume still owes. False while the disk refuses it.
    bool MakeReady();
    void ReadResumed();
    bool ResetFiles();
    // Nothing while the file server can't tell.
    std::optional<bool> WasResumed(const Message& message, MFile& texts) const;
    // Both write behind what the files hold: another try overwrites whatever was left of this one. The first
    // gives how many kept messages are done with, and the items of those that are new.
    ptrdiff_t WriteTexts(std::vector<common::MessageIndexItem>& items) const;
    bool WriteItems(const std::vector<common::MessageIndexItem>& items) const;

    const unsigned channel_;
    const bool isOwner_;
    const std::string folder_;
    const std::string indexPath_;
    const std::string textPath_;
    State state_ = State::kMustReset;
    // Of the latest Reset or Resume, YYYYMMDD.
    uint32_t date_ = 0;
    // What the files hold: the items, and the bytes of their texts. Anything behind them is the rest of a
    // write that failed.
    int count_ = 0;
    uint32_t textEnd_ = 0;
    std::vector<common::MessageIndexItem> resumed_;
    // Not in the files yet, the oldest first.
    std::vector<Message> kept_;
    bool hasNew_ = false;
};

// Whether a write to a file of announcements with this result succeeded. Logs one that didn't.
bool CheckMessageWrite(const std::string& path, Result result);

}  // namespace transcoder
