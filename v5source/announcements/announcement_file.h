// The announcements of a day as the transcoder takes them: an index, and the file of its texts. Used by one
// thread at a time. Others read while it writes, so a text is in its file before its item, and an item before
// the header counts it.
#pragma once

#include <span>

#include "PublicLibrary/DriverData/driver_host.h"
#include "PublicLibrary/EngineLib/UnitCode/error_code.h"
#include "common/datatree/message_index.h"
#include "v5source/announcements/announcement_text.h"

namespace v5 {

class MAnnouncementFile {
public:
    MAnnouncementFile(std::string folder, const driverdata::DriverHost& host);

    // Goes on behind the items that the files have. Missing ones are created.
    engine::Result Open();
    // Leaves no files. The next Open begins new ones.
    engine::Result Delete();
    // All items or none. kArrayFull when the index is full. A failure is logged unless it is that of before.
    engine::Result Append(std::span<const AnnouncementItem> items);

    const std::string& GetTextPath() const { return textPath_; }
    const std::string& GetIndexPath() const { return indexPath_; }

private:
    common::MessageIndexItem MakeRecord(const AnnouncementItem& item, size_t textOffset);
    uint32_t NextItemTime();
    engine::Result AppendTexts(std::span<const AnnouncementItem> items,
                               std::vector<common::MessageIndexItem>& records);
    engine::Result AppendRecords(std::span<const common::MessageIndexItem> records);

    const std::string folder_;
    const driverdata::DriverHost& host_;
    const std::string textPath_;
    const std::string indexPath_;
    size_t count_ = 0;
    engine::Result toldFailure_ = engine::kSuccess;
    // The time of the latest item, in seconds of the day, and how many items have come since one was given a
    // new second.
    int itemSecond_ = 0;
    int itemsSinceStep_ = 0;
};

}  // namespace v5
