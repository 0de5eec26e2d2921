#include "sample/data_root/info_services/hk_pages.h"

#include <random>

#include "common/datatree/file_names.h"
#include "common/text.h"
#include "sample/data_root/info_services/hk_brokers.h"
#include "sample/data_root/info_services/news_files.h"
#include "sample/day/failure.h"
#include "sample/day/made_day.h"
#include "transcoder/readers/table_writer.h"

namespace sample {
namespace {

using common::Format;

constexpr int kUpdateDate = 20230831;
// The share that the channel's news are about.
constexpr char kMarkedCode[] = "00700";
// Of the menu from "宏观要闻" on.
constexpr int kColumns = 5;

constexpr char kRates[] =
    "    沪港通参考汇率    买入 0.9102    卖出 0.9298\r\n"
    "    深港通参考汇率    买入 0.9101    卖出 0.9299\r\n"
    "    每日额度          420 亿元\r\n"
    "    （样例数据，内容均为虚构）\r\n";
constexpr char kHolidays[] =
    "    港股休市期间不受理申报，恢复交易日期以交易所通知为准。\r\n"
    "    （样例数据，内容均为虚构）\r\n";

const std::vector<News> kAnnouncements = {
    {std::string(kHkAnnouncedCode) + " 关于派发中期股息的公告", 90000,
     "    本公司董事会建议派发中期股息，每股 0.50 港元。\r\n    （样例公告，内容均为虚构）\r\n"}};
const std::vector<News> kHkNews = {
    {"港股早盘综述", 93500, "    港股今日平稳开盘，各板块互有涨跌。\r\n    （样例资讯，内容均为虚构）\r\n"}};

void WriteFigures(const HkListing& listing) {
    std::mt19937 random;
    const auto between = [&](double low, double high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    const std::vector<transcoder::FieldLayout> fields = {
        {"STOCK_CODE", 'C', 0, 6}, {"ZGB", 'N', 0, 16},       {"HG", 'N', 0, 16},
        {"JLR", 'N', 0, 16},       {"NDMGSY", 'N', 0, 16, 4}, {"MGJZC", 'N', 0, 16, 4},
        {"START_DATE", 'N', 0, 8}, {"UPDATEDATE", 'N', 0, 8}};
    std::vector<std::vector<std::string>> rows;
    for (const HkSecurity& share : listing) {
        if (!share.IsShare()) continue;
        // In ten thousands.
        const double shares = std::round(between(5e4, 2e6));
        const double earnings = share.prevClose / kYuan / between(8, 40);
        rows.push_back(
            {share.code, Format("%.0f", shares), Format("%.0f", shares), Format("%.0f", shares * earnings),
             Format("%.4f", earnings), Format("%.4f", share.prevClose / kYuan / between(1, 4)),
             Format("%d0618", static_cast<int>(between(1985, 2020))), std::to_string(kUpdateDate)});
    }
    WriteWhole(common::MarketTablePath(kHongKong, "base"), transcoder::MakeDbf(fields, rows));
}

}  // namespace

void WriteHkCompanies(const HkListing& listing) {
    WriteFigures(listing);
    for (const HkSecurity& share : listing)
        if (share.IsShare())
            WriteNewsIndex(
                common::SecurityFilesFolder(common::kCompanyTextFiles, kHongKong) + "deviro\\" + share.code,
                common::kCompanyTextFiles.extension, kUpdateDate,
                {{"公司概况", 0,
                  "公司名称    " + share.name + "有限公司（样例）\r\n股票代码    " + share.code +
                      "\r\n上市地点    香港联合交易所\r\n"}});
    WriteWhole("sysdata/realtime/Hkse/ExchAmt.TXT", kRates);
    WriteWhole("sysdata/realtime/Hkse/HOLIDAY.TXT", kHolidays);
    WriteHkBrokers();
}

void WriteHkNews(int date) {
    WriteNewsIndex("sysdata/realtime/Hkse/hkmsg1", ".idx", date, kAnnouncements, kHongKong);
    for (int column = 1; column <= kColumns; ++column)
        WriteNewsIndex(Format("sysdata/ZADA/HKSE/INFO5/%04d", column), ".IDX", date, kHkNews);
    WriteNewsIndex(Format("sysdata/DEVIRO/HKSE/INFO1/%s", kMarkedCode), ".HID", date, kHkNews);
    WriteNewsIndex(Format("sysdata/DEVIRO/HKSE/INFO2/%s", kMarkedCode), ".RID", date, kHkNews);
}

}  // namespace sample
