#include "v5source/announcements/announcement_file.h"

#include <algorithm>
#include <utility>

#include "common/text.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "v5source/settings/options.h"

namespace v5 {

using common::MessageIndexHeader;
using common::MessageIndexItem;
using engine::Failed;
using engine::Result;

namespace {

constexpr std::string_view kTextName = "szmsg1.txt";
constexpr uint8_t kShenzhen = 1;

Result CreateUnlessThere(const std::string& path, std::string_view content) {
    return platform::Exists(path) ? engine::kSuccess : platform::ReplaceFile(path, content);
}

Result DeleteIfThere(const std::string& path) {
    const Result result = platform::DeleteFile(path);
    return result == platform::kNotFound ? engine::kSuccess : result;
}

}  // namespace

MAnnouncementFile::MAnnouncementFile(std::string folder, const driverdata::DriverHost& host)
    : folder_(std::move(folder)),
      host_(host),
      textPath_(folder_ + '\\' + std::string(kTextName)),
      indexPath_(folder_ + "\\szmsg1.idx") {}

Result MAnnouncementFile::Open() {
    itemSecond_ = itemsSinceStep_ = 0;
    toldFailure_ = engine::kSuccess;
    platform::CreateFolders(folder_);
    Result result = CreateUnlessThere(indexPath_, common::RecordText(MessageIndexHeader::Of(0)));
    if (!Failed(result)) result = CreateUnlessThere(textPath_, {});
    platform::File index;
    if (!Failed(result)) result = index.Open(indexPath_, platform::Access::kReadWrite);
    MessageIndexHeader header{};
    if (!Failed(result)) result = index.ReadAt(0, common::MutableRecordBytes(header));
    // One that another program left without a whole header has no items: the first one brings its header.
    if (result == platform::kIncomplete) result = engine::kSuccess;
    if (!Failed(result))
        count_ = std::min<int64_t>(header.count, common::MessageItemCount(index.GetLength()));
    return result;
}

Result MAnnouncementFile::Delete() {
    const Result result = DeleteIfThere(indexPath_);
    return Failed(result) ? result : DeleteIfThere(textPath_);
}

Result MAnnouncementFile::Append(std::span<const AnnouncementItem> items) {
    constexpr const char* kIndexFailure = "write index file failture";
    const auto tell = [&](Result result, const char* failure) {
        if (Failed(result) && std::exchange(toldFailure_, result) != result)
            host_.Log(common::kDriverInfo, kDriverName, "%s: %s ", failure,
                      engine::MErrorCode::GetErrorText(result).GetBuffer());
        return result;
    };
    if (count_ + items.size() > common::kMaximumMessages) return tell(engine::kArrayFull, kIndexFailure);
    std::vector<MessageIndexItem> records;
    if (const Result result = AppendTexts(items, records); Failed(result))
        return tell(result, "write msg file failture");
    const Result result = AppendRecords(records);
    if (Failed(result)) {
        // The texts come again.
        platform::File texts;
        texts.Open(textPath_, platform::Access::kReadWrite);
        texts.SetLength(records.front().textOffset);
    }
    return tell(result, kIndexFailure);
}

Result MAnnouncementFile::AppendTexts(std::span<const AnnouncementItem> items,
                                      std::vector<MessageIndexItem>& records) {
    platform::File file;
    if (const Result result = file.Open(textPath_, platform::Access::kReadWrite); Failed(result))
        return result;
    const int64_t offset = file.GetLength();
    if (offset < 0) return static_cast<Result>(offset);
    std::string texts;
    for (const AnnouncementItem& item : items) {
        records.push_back(MakeRecord(item, offset + texts.size()));
        texts += item.text;
    }
    const Result result = file.WriteTwiceAt(offset, common::BytesOf(texts));
    return Failed(result) ? result : file.Close();
}

Result MAnnouncementFile::AppendRecords(std::span<const MessageIndexItem> records) {
    platform::File file;
    Result result = file.Open(indexPath_, platform::Access::kReadWrite);
    if (Failed(result)) return result;
    const int64_t offset = common::MessageItemOffset(count_);
    const size_t count = count_ + records.size();
    result = file.WriteTwiceAt(offset, common::ArrayBytes(records));
    const auto header = MessageIndexHeader::Of(static_cast<int>(count));
    if (!Failed(result)) result = file.WriteTwiceAt(0, common::RecordBytes(header));
    if (!Failed(result)) result = file.Close();
    if (!Failed(result)) {
        count_ = count;
        return result;
    }
    // Some readers count by the length.
    if (!file.IsOpen()) file.Open(indexPath_, platform::Access::kReadWrite);
    file.SetLength(offset);
    return result;
}

MessageIndexItem MAnnouncementFile::MakeRecord(const AnnouncementItem& item, size_t textOffset) {
    MessageIndexItem record{};
    record.market = kShenzhen;
    record.date = static_cast<uint32_t>(platform::WallTime().Date8());
    record.time = NextItemTime();
    common::SetText(record.title, common::Cut(item.title, sizeof(record.title) - 1));
    common::SetText(record.fileName, kTextName);
    record.textOffset = static_cast<uint32_t>(textOffset);
    record.textLength = static_cast<uint32_t>(item.text.size());
    std::ranges::fill(record.extra, uint8_t{UINT8_MAX});
    return record;
}

// HHMMSS, never earlier than before. Few items share a second, however many come at once.
uint32_t MAnnouncementFile::NextItemTime() {
    constexpr int kStepAt = 195;
    constexpr int kLastSecond = common::kDaySeconds - 1;
    const int now = platform::WallTime().SecondOfDay();
    const bool isStep = ++itemsSinceStep_ == kStepAt;
    if (isStep) itemsSinceStep_ = 0;
    itemSecond_ = std::min(std::max(now, itemSecond_ + (isStep ? 1 : 0)), kLastSecond);
    return static_cast<uint32_t>(itemSecond_ / 3600 * 10000 + itemSecond_ / 60 % 60 * 100 + itemSecond_ % 60);
}

}  // namespace v5
