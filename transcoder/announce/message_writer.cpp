#include "transcoder/announce/message_writer.h"

#include <algorithm>
#include <optional>

#include "common/datatree/file_names.h"
#include "common/text.h"
#include "platform/disk_answers.h"
#include "transcoder/announce/message_reader.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"

namespace transcoder {

using common::MessageIndexItem;

namespace {

constexpr const char* kChannelNames[] = {"shmsg1", "shmsg2", "", "szmsg1", "szmsg2", "cymsg1"};

std::string PathOf(std::string_view dataRoot, unsigned channel, const char* extension) {
    const std::string root(dataRoot.empty() ? "..\\.." : dataRoot);
    const int market = static_cast<int>(channel / kChannelsPerMarket);
    return root + "\\" + common::MarketFolder(common::kRealtimeTree, market) + "\\" + kChannelNames[channel] +
           "." + extension;
}

bool Open(MFile& file, const std::string& path) {
    return !Failed(file.Open(path, kFileRead | kFileWrite | kFileShared));
}

bool OpenOrCreate(MFile& file, const std::string& path) {
    return Open(file, path) || !Failed(file.Create(path));
}

bool Check(const char* action, const std::string& path, Result result) {
    if (Failed(result))
        WriteLogFormat(kLogError, "%s公告文件[%s]失败,错误代码[%s]", action, path.c_str(),
                       NumberAndWords(result).c_str());
    return !Failed(result);
}

Result WriteHeader(MFile& index, int count) {
    const auto header = common::MessageIndexHeader::Of(count);
    return index.WriteAt(0, &header, sizeof(header));
}

}  // namespace

bool CheckMessageWrite(const std::string& path, Result result) { return Check("写", path, result); }

TZvMsg3::TZvMsg3(std::string_view dataRoot, unsigned channel, bool isOwner)
    : channel_(channel % std::size(kChannelNames)),
      isOwner_(isOwner),
      indexPath_(PathOf(dataRoot, channel_, "idx")),
      textPath_(PathOf(dataRoot, channel_, "txt")) {}

void TZvMsg3::Reset() {
    count_ = 0;
    resumed_.clear();
    state_ = ResetFiles() ? State::kReady : State::kMustReset;
}

void TZvMsg3::Resume() {
    // Those that can't be read now may be there all the same.
    state_ = State::kMustResume;
    const std::optional<Result> read =
        isOwner_ ? platform::AskServer(indexPath_, [&] { return ReadItems(resumed_); }) : common::kSuccess;
    if (!read) return;
    if (!Check("读", indexPath_, *read)) return Reset();
    const auto today = static_cast<uint32_t>(MDateTime::Now().GetDate8());
    if (resumed_.empty() || resumed_.back().date != today) return Reset();
    count_ = static_cast<int>(resumed_.size());
    state_ = State::kReady;
}

Result TZvMsg3::ReadItems(std::vector<MessageIndexItem>& items) const {
    items.clear();
    MFile index;
    const Result opened = index.Open(indexPath_, kFileRead | kFileShared);
    if (Failed(opened)) return opened == platform::kNotFound ? common::kSuccess : opened;
    const int64_t count = CountMessageItems(index);
    if (count <= 0) return static_cast<Result>(count);
    common::MessageIndexHeader header{};
    if (const Result read = index.ReadAt(0, &header, sizeof(header)); Failed(read)) return read;
    items.resize(std::min<int64_t>(header.count, count));
    const common::MutableBytes bytes = common::MutableArrayBytes(items);
    return index.ReadAt(common::MessageItemOffset(0), bytes.data(), bytes.size());
}

bool TZvMsg3::WasResumed(std::string_view title, std::string_view text) const {
    MFile texts;
    for (const MessageIndexItem& item : resumed_) {
        if (item.Title() != title || item.textLength != text.size()) continue;
        std::string known(text.size(), '\0');
        if (!texts.IsOpen()) texts.Open(textPath_, kFileRead | kFileShared);
        if (!Failed(texts.ReadAt(item.textOffset, known.data(), known.size())) && known == text) return true;
    }
    return false;
}

bool TZvMsg3::ResetFiles() {
    MFile index;
    MFile texts;
    return isOwner_ && OpenOrCreate(index, indexPath_) &&
           CheckMessageWrite(indexPath_, WriteHeader(index, 0)) &&
           CheckMessageWrite(indexPath_, index.SetLength(common::MessageItemOffset(0))) &&
           OpenOrCreate(texts, textPath_) && CheckMessageWrite(textPath_, texts.SetLength(0));
}

bool TZvMsg3::AddMessage(std::string_view title, std::string_view text,
                         const common::RelatedStocks& related) {
    if (state_ == State::kMustResume) Resume();
    if (state_ == State::kMustReset) Reset();
    const std::string_view shortTitle = common::Cut(title, sizeof(MessageIndexItem::title) - 1);
    if (state_ != State::kReady) return false;
    if (WasResumed(shortTitle, text)) return true;
    if (count_ >= common::kMaximumMessages) return false;

    MessageIndexItem item{};
    const MDateTime now = MDateTime::Now();
    item.market = static_cast<uint8_t>(channel_ / kChannelsPerMarket);
    item.date = now.GetDate8();
    item.time = now.GetTime6();
    std::ranges::copy(shortTitle, item.title);
    std::ranges::copy(platform::FileNamePart(textPath_), item.fileName);
    std::ranges::copy(common::RecordBytes(related), item.extra);
    if (!AppendText(text, item) || !AppendItem(item)) return false;
    ++count_;
    return true;
}

bool TZvMsg3::AppendText(std::string_view text, MessageIndexItem& item) {
    MFile texts;
    if (!Open(texts, textPath_)) return false;
    const int64_t end = texts.GetLength();
    if (end < 0) return CheckMessageWrite(textPath_, static_cast<Result>(end));
    item.textOffset = static_cast<uint32_t>(end);
    item.textLength = static_cast<uint32_t>(text.size());
    return CheckMessageWrite(textPath_, texts.WriteAt(item.textOffset, text.data(), text.size()));
}

bool TZvMsg3::AppendItem(const MessageIndexItem& item) {
    MFile index;
    if (!Open(index, indexPath_)) return false;
    Result result = index.WriteAt(common::MessageItemOffset(count_), &item, sizeof(item));
    if (!Failed(result)) result = WriteHeader(index, count_ + 1);
    return CheckMessageWrite(indexPath_, result);
}

}  // namespace transcoder
