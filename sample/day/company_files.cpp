#include "sample/day/company_files.h"

#include <random>

#include "sample/day/data_root.h"
#include "sample/day/failure.h"
#include "transcoder/sources/readers/table_writer.h"

namespace sample {
namespace {

using common::Format;

using Figures = std::vector<std::pair<const char*, double>>;

// Totals are in ten thousands, of shares and of yuan.
Figures FiguresOf(const Security& share, std::mt19937& random) {
    const auto between = [&](double low, double high) {
        return std::uniform_real_distribution(low, high)(random);
    };
    const double traded = share.issued / 1e4;
    const double all = std::round(traded * between(1, 1.5));
    const double earnings = share.prevClose / kYuan / between(10, 50);
    const double assets = share.prevClose / kYuan / between(1.2, 4);
    const double debts = between(0.2, 0.7);
    const double dividend = std::round(earnings * 30) / 100;
    const double bonusOfTen = std::max(std::round(between(-20, 5)), 0.0);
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
            {"SYL", earnings / assets * 100},
            {"ZCFZB", debts * 100},
            {"NDMGSY", earnings},
            {"ZQMGSY", earnings * between(0.4, 0.6)},
            {"MGJZC", assets},
            {"FP_DATE", isPlanned ? -1 : 20230600 + std::round(between(1, 30))},
            {"MGHL", dividend},
            {"M10G_SG", bonusOfTen},
            {"YFPHL", isPlanned ? dividend : 0},
            {"YFPSZ", isPlanned ? bonusOfTen : 0},
            // The year's earnings and the assets once more, in fen.
            {"QTZC", earnings * 100},
            {"WXDYZC", assets * 100},
            {"START_DATE", std::round(between(1995, 2020)) * 10000 + std::round(between(1, 12)) * 100 + 18}};
}

void WriteBaseTable(const Listing& listing, int market, const char* name) {
    std::mt19937 random(market);
    std::vector<transcoder::FieldLayout> fields;
    std::vector<std::vector<std::string>> rows;
    for (const Security& share : listing) {
        if (!share.IsShare() || share.market != market) continue;
        fields = {{"STOCK_CODE", 'C', 0, 6}};
        rows.push_back({share.code});
        for (const auto& [field, figure] : FiguresOf(share, random)) {
            fields.push_back({field, 'N', 0, 16, 4});
            rows.back().push_back(Format("%.4f", figure));
        }
    }
    WriteWhole(HistoryFolderOf(market) + name, transcoder::MakeDbf(fields, rows));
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
}

}  // namespace

void WriteCompanyFiles(const Listing& listing) {
    WriteBaseTable(listing, kShanghai, "shbase.dbf");
    WriteBaseTable(listing, kShenzhen, "szbase.dbf");
    WriteSectors(listing);
}

}  // namespace sample
