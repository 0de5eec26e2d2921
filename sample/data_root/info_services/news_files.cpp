/*
 * Writes a day's made news as three kinds of files. The menus are fixed texts that lead to the
 * QSXX index or its texts. WriteNews puts the same items of kNews in every place through
 * WriteNewsIndex, which builds an index and the texts that it points into. DropAnnouncements
 * writes each exchange text as a plain file named by the date. The functions share nothing but the
 * constant tables, and the two for a date can run in either order.
 */
#include "sample/data_root/info_services/news_files.h"

#include "common/calendar.h"
#include "common/datatree/message_index.h"
#include "common/text.h"
#include "sample/day/failure.h"

namespace sample {
namespace {

using common::Format;

// The targets are the index and texts that WriteNews writes as sysdata/NEWS/QSXX, so a new name
// there has to be repeated here.
constexpr std::pair<const char*, const char*> kMenus[] = {
    {"sysdata/ZXCFG0.INI", "[样例财经]\r\nPATH=..\\..\\SYSDATA\\DEVIRO\r\n"},
    {"sysdata/DEVIRO/ZXMENU.INI", "样例要闻,..\\..\\SYSDATA\\NEWS\\QSXX.IDX\r\n"},
    {"sysdata/ZADA/ZXMENU.INI", "样例期货,..\\..\\SYSDATA\\NEWS\\QSXX.IDX\r\n"},
    {"SYSCFG/CFG/QSMENU.INI", "营业部公告,..\\..\\SYSDATA\\NEWS\\QSXX.IDX\r\n"},
    {"SYSCFG/CFG/ZVXXZX.INI", "今日资讯,..\\..\\SYSDATA\\NEWS\\QSXX.TXT\r\n"}};

// Each has its title in the first line, and names the securities that it concerns.
constexpr struct {
    const char* folder;
    const char* text;
    // Makes DropAnnouncements add MakeReport's long text after this one.
    bool hasReport = false;
} kAnnouncements[] = {{"shmsg",
                       "600000 关于召开年度股东大会的公告\r\n\r\n"
                       "    本公司(600000)定于下月十五日召开年度股东大会，审议利润分配方案。\r\n"
                       "    （样例公告，内容均为虚构）\r\n",
                       true},
                      {"shnote",
                       "上交所：关于交易系统例行测试的通知\r\n\r\n"
                       "    本周六进行交易系统例行测试，各会员单位请提前做好准备。\r\n"
                       "    （样例公告，内容均为虚构）\r\n"},
                      {"szmsg",
                       "000002 关于召开年度股东大会的公告\r\n\r\n"
                       "    本公司(000002)定于下月十八日召开年度股东大会，审议利润分配方案。\r\n"
                       "    （样例公告，内容均为虚构）\r\n"},
                      {"sznote",
                       "深交所：关于节假日休市安排的通知\r\n\r\n"
                       "    节假日休市期间不受理业务申报。\r\n"
                       "    （样例公告，内容均为虚构）\r\n"}};

// Times are HHMMSS without a leading zero: 93500 is 9:35:00.
const std::vector<News> kNews = {{"沪深两市早盘综述", 93500,
                                  "    沪深两市今日平稳开盘，成交与前一交易日相近，各行业互有涨跌。\r\n"
                                  "    （样例资讯，内容均为虚构）\r\n"},
                                 {"券商研究报告摘要", 101500,
                                  "    研究人员认为，本公司主营业务稳定，盈利能力与同行业平均水平相当。\r\n"
                                  "    （样例资讯，内容均为虚构）\r\n"}};

// Of Shanghai and of Shenzhen, with the folder and the code.
constexpr std::pair<const char*, const char*> kMarkedShares[] = {{"SHASE", "600000"}, {"SZNSE", "000002"}};

int64_t EightOClock(int date) { return common::SecondsOf(common::CalendarTimeOf(date, 80000)); }

// As long as those of real companies.
std::string MakeReport() {
    // In bytes, not characters. The loop ends with the line that reaches it, so the report comes
    // out slightly longer.
    constexpr size_t kLength = 600'000;
    std::string text = "\r\n附件：年度报告\r\n";
    // The remainders keep the figures below 1000: note 143 gets 143 * 7 % 1000 = 1 and 143 * 3 %
    // 1000 = 429.
    for (int note = 1; text.size() < kLength; ++note)
        text += Format("    附注%d | 本年%d万元 | 上年%d万元\r\n", note, note * 7 % 1000, note * 3 % 1000);
    return text + "年度报告到此为止。\r\n";
}

}  // namespace

// The index is a header with the number of items, then one record for each in the order of the
// news. Without news it is the header alone, beside an empty text file.
void WriteNewsIndex(const std::string& name, const char* extension, int date, const std::vector<News>& news,
                    int market) {
    std::string index(common::RecordText(common::MessageIndexHeader::Of(static_cast<int>(news.size()))));
    std::string texts;
    for (const auto& [title, time, text] : news) {
        common::MessageIndexItem item{};
        item.market = static_cast<uint8_t>(market);
        item.date = date;
        item.time = time;
        common::SetText(item.title, title);
        // Only the last part of the name, as the texts lie beside the index: sysdata/NEWS/QSXX
        // gives QSXX.TXT.
        common::SetText(item.fileName, std::string(platform::FileNamePart(name)) + ".TXT");
        // Taken before the text is appended, so it is where this text starts. If the first text
        // has 120 bytes, the items get offsets 0 and 120.
        item.textOffset = static_cast<uint32_t>(texts.size());
        item.textLength = static_cast<uint32_t>(text.size());
        index += common::RecordText(item);
        texts += text;
    }
    WriteWhole(name + extension, index);
    WriteWhole(name + ".TXT", texts);
}

void WriteNewsMenus() {
    for (const auto& [path, text] : kMenus) WriteWhole(path, text);
}

void DropAnnouncements(int date) {
    for (const auto& [folder, text, hasReport] : kAnnouncements) {
        const std::string path = Format("exchange/%s/%d.txt", folder, date);
        WriteWhole(path, text + (hasReport ? MakeReport() : ""));
        // Writing sets the file's time to now, so the morning's time is put on it only after the
        // content is complete.
        platform::File file;
        Require(file.Open(path, platform::Access::kReadWrite), path);
        Require(file.SetModifiedSeconds(static_cast<int32_t>(EightOClock(date))), path);
    }
}

void WriteNews(int date) {
    for (const char* folder : {"NEWS", "DEVIRO", "ZADA"})
        WriteNewsIndex(Format("sysdata/%s/%d", folder, date), ".IDX", date, kNews);
    // These names carry no date, so the next day's news goes to the same files.
    for (const char* name : {"NEWS/QSXX", "realtime/sznse/CYMSG1"})
        WriteNewsIndex(std::string("sysdata/") + name, ".IDX", date, kNews);
    for (const auto& [market, code] : kMarkedShares) {
        // Both calls write texts named by the code alone; the separate folders INFO1 and INFO2
        // keep them apart.
        WriteNewsIndex(Format("sysdata/DEVIRO/%s/INFO1/%s", market, code), ".HID", date, kNews);
        WriteNewsIndex(Format("sysdata/DEVIRO/%s/INFO2/%s", market, code), ".RID", date, kNews);
    }
}

}  // namespace sample
