#include "sample/gateway/announcements.h"

#include "common/text.h"
#include "common/wire/gateway_messages.h"

namespace sample {
namespace {

// The first letters of a number tell how its text is laid out.
constexpr struct {
    const char* newsId;
    const char* headline;
    const char* text;
} kAnnouncements[] = {
    {"GG000101", "关于签订重大合同的公告",
     "主标题：000002 关于签订重大合同的公告\r\n\r\n"
     "    本公司(000002)近日签订一项供货合同，对本年度业绩有积极影响。\r\n"
     "    （样例公告，内容均为虚构）\r\n"},
    // Longer than what one field of the quotes may be.
    {"XX000102", "关于召开本年度第二次临时股东大会并提供网络投票平台审议发行可转换公司债券方案的提示性公告",
     "主标题：000004 关于召开临时股东大会的提示性公告\r\n\r\n"
     "    本公司(000004)定于下月十五日召开临时股东大会，提供网络投票。\r\n"
     "    （样例公告，内容均为虚构）\r\n"},
    // Each of its numbered parts becomes an announcement.
    {"GS000103", "上市公司公告摘要",
     "上市公司公告摘要\r\n\r\n"
     "一、000006 董事会决议公告\r\n"
     "    董事会审议通过半年度报告。\r\n\r\n"
     "二、002001 股东减持股份的公告\r\n"
     "    持股百分之五以上的股东减持公司股份。\r\n"
     "    （样例公告，内容均为虚构）\r\n"}};

}  // namespace

GatewayBytes MakeAnnouncements(const MadeDay& day, int second) {
    GatewayBytes messages;
    for (const auto& [newsId, headline, content] : kAnnouncements) {
        const std::string text = common::ToUtf8(content);
        common::GatewayAnnouncement head{};
        head.time = MakeTimeStamp(day, second);
        head.channel = 2;
        common::SetBlankFilled(head.newsId, newsId);
        common::SetBlankFilled(head.headline, common::ToUtf8(headline));
        common::SetBlankFilled(head.format, "txt");
        head.textLength = static_cast<uint32_t>(text.size());
        common::BinaryMessageWriter message(common::kGatewayAnnouncement);
        message.Put(head);
        message.PutBytes(common::BytesOf(text));
        const GatewayBytes& whole = message.Finish();
        messages.insert(messages.end(), whole.begin(), whole.end());
    }
    return messages;
}

}  // namespace sample
