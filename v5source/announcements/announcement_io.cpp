#include "v5source/announcements/announcement_io.h"

#include "common/text_converter.h"
#include "common/wire/gateway_messages.h"

namespace v5 {

using common::ByteReader;
using common::Bytes;
using engine::Failed;
using engine::MLocalSection;
using engine::Result;

Result MAnnouncementIO::Start() {
    if (!options_.announces) return engine::kSuccess;
    Stop();
    if (const Result result = AgainInstance(); Failed(result)) return result;
    const Result result = thread_.Start(
        "AnnouncementThreadFunc线程", [this] { Run(); }, true);
    if (Failed(result))
        host_.Log(common::kDriverError, kDriverName,
                  "<MAnnouncementIO>创建AnnouncementThreadFunc线程失败[%s]",
                  engine::MErrorCode::GetErrorText(result).GetBuffer());
    return result;
}

Result MAnnouncementIO::AgainInstance() {
    if (!options_.announces) return engine::kSuccess;
    const Result result = resolver_.Init();
    if (Failed(result))
        host_.Log(common::kDriverError, kDriverName, "<MAnnouncementIO>初始化ResolveAnnouncement类失败[%s]",
                  engine::MErrorCode::GetErrorText(result).GetBuffer());
    return result;
}

void MAnnouncementIO::Stop() { thread_.Stop(platform::kForever); }

bool MAnnouncementIO::PutAnnouncement(Bytes message) {
    constexpr size_t kMostHeld = 8'192'000;
    if (!options_.announces) return false;
    MLocalSection hold(&section_);
    const bool hasRoom = held_ + message.size() <= kMostHeld;
    if (hasRoom) {
        messages_.emplace_back(message.begin(), message.end());
        held_ += message.size();
    }
    hold.Detach();
    if (hasRoom)
        arrived_.Set();
    else
        host_.Log(common::kDriverWarning, kDriverName, "<MAnnouncementIO>公告缓存已满");
    return hasRoom;
}

void MAnnouncementIO::Run() {
    constexpr int kMostWaitMillis = 1000;
    bool isLastPass;
    do {
        arrived_.Wait(kMostWaitMillis);
        // Asked first: what was put before the stop is then seen below.
        isLastPass = thread_.ShouldExit();
        while (const std::optional<Message> message = TakeMessage())
            engine::TryWork([&] { Write(*message); }, [&](const char*) { LogLoss(); });
    } while (!isLastPass);
}

std::optional<MAnnouncementIO::Message> MAnnouncementIO::TakeMessage() {
    const MLocalSection hold(&section_);
    if (messages_.empty()) return std::nullopt;
    Message message = std::move(messages_.front());
    messages_.pop_front();
    held_ -= message.size();
    return message;
}

void MAnnouncementIO::Write(Bytes message) {
    ByteReader whole(message);
    const auto head = whole.Read<common::GatewayHead>();
    if (head.type != common::kGatewayAnnouncement) return;
    ByteReader body(whole.Take(head.length));
    const auto announcement = body.Read<common::GatewayAnnouncement>();
    const Bytes text = body.Take(announcement.textLength);
    if (!body.Ok()) return LogLoss();
    resolver_.Resolve(common::FieldText({announcement.newsId, sizeof(announcement.newsId)}),
                      common::ToGbk(common::FieldText(common::TextOf(text))));
}

void MAnnouncementIO::LogLoss() const {
    host_.Log(common::kDriverWarning, kDriverName,
              "<MAnnouncementIO>unknow error occur while process a announcement");
}

}  // namespace v5
