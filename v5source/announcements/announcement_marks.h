// "gglist.note": which announcements stand in the files beside it, so that none is written twice, and of
// which day they are. Used by one thread at a time.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"

namespace v5 {

// With zeros behind a shorter one.
using NewsId = std::array<char, 8>;

class AnnouncementMarks {
public:
    explicit AnnouncementMarks(const std::string& folder) : path_(folder + "\\gglist.note") {}

    // Only marks of today are taken. A missing file has none, and is of no other day.
    engine::Result Load();
    bool AreOfAnotherDay() const { return date_ != 0 && date_ != Today(); }
    // The day's files, for who cleans up after it. The marks are then of today.
    engine::Result SetFileList(std::vector<std::string> paths);

    bool IsProcessed(const NewsId& id) const;
    engine::Result MarkProcessed(const NewsId& id);

private:
    static uint32_t Today();
    engine::Result Save() const;

    const std::string path_;
    // YYYYMMDD, 0 without a file.
    uint32_t date_ = 0;
    std::vector<std::string> files_;
    std::vector<NewsId> processed_;
};

}  // namespace v5
