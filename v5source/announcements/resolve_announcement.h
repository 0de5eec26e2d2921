// Decides what becomes of each announcement, and writes it to the files of the day: the kind of its news
// identifier tells whether it is one item of the index, one for each section, or none. Any thread may call
// anything.
#pragma once

#include "PublicLibrary/EngineLib/UnitCode/locks.h"
#include "v5source/announcements/announcement_file.h"
#include "v5source/announcements/announcement_marks.h"
#include "v5source/settings/options.h"

namespace v5 {

class ResolveAnnouncement {
public:
    // Both must outlive it.
    ResolveAnnouncement(const MOptionIO& options, const driverdata::DriverHost& host);

    // Goes on with the day's files, or begins those of a new day. A failure is logged.
    engine::Result Init();
    // GBK. One whose identifier was written before is passed over.
    void Resolve(std::string_view newsId, std::string_view text);

private:
    engine::Result OpenMarks();
    // False when the text isn't for the index, or the files don't take it.
    bool Write(const NewsId& id, std::string_view text);
    void WriteSubFile(std::string_view newsId, std::string_view text) const;
    void ClearSubFiles() const;

    const MOptionIO& options_;
    const driverdata::DriverHost& host_;
    engine::MCriticalSection section_;
    MAnnouncementFile files_;
    AnnouncementMarks marks_;
};

}  // namespace v5
