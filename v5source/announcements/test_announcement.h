// For tests: announcements as the gateway sends them.
#pragma once

#include "common/text.h"
#include "common/wire/gateway_messages.h"

namespace v5 {

// The text's length may be announced wrongly.
inline std::vector<uint8_t> AnnouncementMessage(std::string_view newsId, const std::string& text,
                                                int more = 0) {
    common::GatewayAnnouncement head{};
    common::SetBlankFilled(head.newsId, newsId);
    const std::string utf8 = common::ToUtf8(text);
    head.textLength = static_cast<uint32_t>(utf8.size() + more);
    common::BinaryMessageWriter message(common::kGatewayAnnouncement);
    message.Put(head);
    message.PutBytes(common::BytesOf(utf8));
    return message.Finish();
}

}  // namespace v5
