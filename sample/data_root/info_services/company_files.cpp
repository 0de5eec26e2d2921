#include "sample/data_root/info_services/company_files.h"

#include <random>

#include "common/datatree/file_names.h"
#include "common/datatree/message_index.h"
#include "sample/day/failure.h"
#include "transcoder/readers/table_writer.h"

namespace sample {
namespace {

using common::Format;

// When the service brought all of it up to date, YYYYMMDD.
constexpr int kUpdateDate = 20230831;

struct Figure {
    const char* field;
    double value;
    int decimals = 0;
};
using Figures = std::vector<Figure>;

std::string IndustryOf(const Security& share) { return kIndustries[share.industry]; }

// Totals are in ten thousands, of shares and of yuan.
Figures FiguresOf(const Security& share, std::mt19937& random) {
    const auto between = [&](double low, double high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    const double traded = share.issued / 1e4;
    const double all = std::round(traded * between(1, 1.5));
    const double price = share.prevClose / kYuan;
    const double earnings = price / between(10, 50);
    const double assets = price / between(1.2, 4);
    const double debts = between(0.2, 0.7);
    const double dividend = std::round(earnings * 30) / 100;
    const double bonusOfTen = std::max(std::round(between(-20, 5)), 0.0);
    const double rightsOfTen = bonusOfTen > 2 ? 3 : 0;
    // What the others paid out last summer, these have only planned yet.
    const bool isPlanned = between(0, 1) < 0.25;
    return {{"ZGB", all},
            {"AG", share.kind == Kind::kAShare ? traded : 0},
            {"BG", share.kind == Kind::kBShare ? traded : 0},
            {"ZZC", all * assets / (1 - debts)},
            {"GDQY", all * assets},
            {"ZBGJJ", all * assets * between(0.1, 0.4)},
            {"WFPLR", all * assets * between(0.1, 0.3)},
            {"ZYSR", all * earnings * between(5, 12)},
            {"ZYYWLR", all * earnings * between(1.4, 2)},
            {"LRZE", all * earnings / 0.75},
            {"JLR", all * earnings},
            {"SYL", earnings / assets * 100, 2},
            {"ZCFZB", debts * 100, 2},
            {"NDMGSY", earnings, 4},
            {"ZQMGSY", earnings * between(0.4, 0.6), 4},
            {"MGJZC", assets, 4},
            {"FP_DATE", isPlanned ? -1 : 20230600 + std::round(between(1, 30))},
            {"MGHL", dividend, 2},
            {"M10G_SG", bonusOfTen},
            {"M10G_PG", rightsOfTen},
            {"PGJ_HIGH", rightsOfTen > 0 ? price * 0.8 : 0, 2},
            {"PGJ_LOW", rightsOfTen > 0 ? price * 0.7 : 0, 2},
            {"YFPHL", isPlanned ? dividend : 0, 2},
            {"YFPSZ", isPlanned ? bonusOfTen : 0},
            // The year's earnings and the assets once more, in fen.
            {"QTZC", earnings * 100, 4},
            {"WXDYZC", assets * 100, 4},
            {"START_DATE", std::round(between(1995, 2020)) * 10000 + std::round(between(1, 12)) * 100 + 18},
            {"UPDATEDATE", kUpdateDate}};
}

void WriteBaseTable(const Listing& listing, int market) {
    std::mt19937 random(market);
    std::vector<transcoder::FieldLayout> fields;
    std::vector<std::vector<std::string>> rows;
    for (const Security& share : listing) {
        if (!share.IsShare() || share.market != market) continue;
        fields = {{"STOCK_CODE", 'C', 0, 6}, {"VOCATION", 'C', 0, 8}};
        rows.push_back({share.code, IndustryOf(share)});
        for (const auto& [field, value, decimals] : FiguresOf(share, random)) {
            fields.push_back({field, 'N', 0, 16, static_cast<uint8_t>(decimals)});
            rows.back().push_back(Format("%.*f", decimals, value));
        }
    }
    WriteWhole(common::MarketTablePath(market, "base"), transcoder::MakeDbf(fields, rows));
}

void WriteBondTable(const Listing& listing) {
    const std::vector<transcoder::FieldLayout> fields = {
        {"CODE", 'C', 0, 6},     {"NAME", 'C', 0, 20},    {"ISSUDATE", 'C', 0, 8}, {"ISSUTYPE", 'C', 0, 8},
        {"ISSUVOL", 'N', 0, 8},  {"PRICE", 'N', 0, 8, 2}, {"PAYTIMES", 'N', 0, 4}, {"SDATE", 'C', 0, 8},
        {"EDATE", 'C', 0, 8},    {"RATE", 'N', 0, 8, 2},  {"PAYFREQ", 'N', 0, 2},  {"MARKET", 'C', 0, 1},
        {"PROPERTY", 'N', 0, 1}, {"MDATE", 'C', 0, 8}};
    std::vector<std::vector<std::string>> rows;
    for (const Security& bond : listing) {
        if (bond.kind != Kind::kBond) continue;
        const auto [first, last, coupon] = TermsOf(bond);
        rows.push_back({bond.code, "样本国债" + bond.code, Format("%d0715", first / 10000), "公开发行",
                        Format("%.0f", bond.issued * bond.prevClose / kYuan / 1e8), "100.00",
                        std::to_string((last - first) / 10000), std::to_string(first), std::to_string(last),
                        Format("%.2f", coupon * 100), "1", std::to_string(bond.market), "0",
                        std::to_string(kUpdateDate)});
    }
    WriteWhole("sysdata/history/gzxx.dbf", transcoder::MakeDbf(fields, rows));
}

// Two articles in one text, and the index that names them.
void WriteCompanyTexts(const Listing& listing) {
    for (const Security& share : listing) {
        if (!share.IsShare()) continue;
        const std::string industry = IndustryOf(share);
        const std::pair<const char*, std::string> articles[] = {
            {"公司概况", "公司名称    " + share.name + "股份有限公司（样例）\r\n股票代码    " + share.code +
                             "\r\n上市地点    " + (share.market == kShanghai ? "上海" : "深圳") +
                             "证券交易所\r\n所属行业    " + industry + "\r\n"},
            {"经营情况", "本公司主营" + industry + "业务，公司及全部数据均为虚构。\r\n"}};
        std::string index(common::RecordText(common::MessageIndexHeader::Of(std::size(articles))));
        std::string text;
        for (const auto& [title, article] : articles) {
            common::MessageIndexItem item{};
            item.date = kUpdateDate;
            common::SetText(item.title, title);
            common::SetText(item.fileName, share.code + ".TXT");
            item.textOffset = static_cast<uint32_t>(text.size());
            item.textLength = static_cast<uint32_t>(article.size());
            index += common::RecordText(item);
            text += article;
        }
        const std::string path =
            common::SecurityFilesFolder(common::kCompanyTextFiles, share.market) + "deviro\\" + share.code;
        WriteWhole(path + common::kCompanyTextFiles.extension, index);
        WriteWhole(path + ".txt", text);
    }
}

std::string MemberLine(const Security& share) {
    return Format("%d,%s\r\n", share.market, share.code.c_str());
}

void WriteSectors(const Listing& listing) {
    std::string industries;
    for (int industry = 0; industry < std::ssize(kIndustries); ++industry) {
        industries += Format("[%s板块]\r\n", kIndustries[industry]);
        for (const Security& share : listing)
            if (share.kind == Kind::kAShare && share.industry == industry) industries += MemberLine(share);
    }
    WriteWhole("SYSCFG/CFG/HYBK.INI", industries);

    std::string indexes;
    for (const Security& index : listing) {
        if (index.kind != Kind::kIndex) continue;
        indexes += '[' + index.name + "]\r\n";
        for (const int member : index.members) indexes += MemberLine(listing[member]);
    }
    WriteWhole("SYSCFG/CFG/ZSBK.INI", indexes);

    // Its initials are those of Shanghai's 谷雨银行 too.
    std::string themes = "[国有银行]\r\n";
    for (const Security& share : listing)
        if (share.kind == Kind::kAShare && share.market == kShenzhen && IndustryOf(share) == "银行")
            themes += MemberLine(share);
    WriteWhole("SYSCFG/CFG/GNBK.INI", themes);
}

}  // namespace

void WriteCompanyFiles(const Listing& listing) {
    WriteBaseTable(listing, kShanghai);
    WriteBaseTable(listing, kShenzhen);
    WriteBondTable(listing);
    WriteCompanyTexts(listing);
    WriteSectors(listing);
}

}  // namespace sample
