#include "v5source/announcements/announcement_marks.h"

#include <algorithm>

#include "common/bytes.h"
#include "platform/clock.h"
#include "platform/files.h"

namespace v5 {

using engine::Failed;
using engine::Result;

namespace {

// The paths follow, then the processed announcements.
struct MarksHead {
    uint32_t processed;
    uint32_t files;
    uint32_t date;
};
static_assert(sizeof(MarksHead) == 12);
using PathField = char[256];

}  // namespace

uint32_t AnnouncementMarks::Today() { return static_cast<uint32_t>(platform::WallTime().Date8()); }

Result AnnouncementMarks::Load() {
    date_ = 0;
    processed_.clear();
    std::string content;
    const Result result = platform::ReadFile(path_, content);
    if (result == platform::kNotFound) return engine::kSuccess;
    if (Failed(result)) return result;
    common::ByteReader reader(common::BytesOf(content));
    const auto head = reader.Read<MarksHead>();
    date_ = head.date;
    if (AreOfAnotherDay()) return engine::kSuccess;
    reader.Take(size_t{head.files} * sizeof(PathField));
    if (!reader.Ok()) return engine::kSuccess;
    processed_.resize(std::min<size_t>(head.processed, reader.Left() / sizeof(NewsId)));
    for (NewsId& id : processed_) id = reader.Read<NewsId>();
    return engine::kSuccess;
}

Result AnnouncementMarks::SetFileList(std::vector<std::string> paths) {
    files_ = std::move(paths);
    date_ = Today();
    return Save();
}

bool AnnouncementMarks::IsProcessed(const NewsId& id) const {
    return std::ranges::find(processed_, id) != processed_.end();
}

Result AnnouncementMarks::MarkProcessed(const NewsId& id) {
    processed_.push_back(id);
    return Save();
}

Result AnnouncementMarks::Save() const {
    const MarksHead head{static_cast<uint32_t>(processed_.size()), static_cast<uint32_t>(files_.size()),
                         date_};
    std::string content(common::RecordText(head));
    for (const std::string& file : files_) {
        PathField path;
        common::SetText(path, std::string_view(file).substr(0, sizeof(path) - 1));
        content.append(path, sizeof(path));
    }
    content += common::TextOf(common::ArrayBytes(processed_));
    return platform::ReplaceFile(path_, content);
}

}  // namespace v5
