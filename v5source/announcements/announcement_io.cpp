#include "v5source/announcements/announcement_io.h"

namespace v5 {

MAnnouncementIO::MAnnouncementIO(const MOptionIO& options, const driverdata::DriverHost& host)
    : options_(options), host_(host) {}

engine::Result MAnnouncementIO::Start() { return engine::kSuccess; }

engine::Result MAnnouncementIO::AgainInstance() { return engine::kSuccess; }

void MAnnouncementIO::Stop() {}

bool MAnnouncementIO::PutAnnouncement(common::Bytes) { return options_.announces && host_.GetMarket() > 0; }

}  // namespace v5
