/*
 * Makes a table of ratings for some A shares and writes it with its menu line, columns and
 * explanation into one folder. MakeTable draws a rise for each chosen share, and both the rating
 * and the target price follow from it, so the two agree. The field names in the column list have
 * to match those of the table.
 */
#include "sample/data_root/info_services/report_files.h"

#include <random>

#include "sample/day/failure.h"
#include "transcoder/readers/table_writer.h"

namespace sample {
namespace {

using common::Format;

// Write appends the file's name directly, so the slash at the end is needed.
constexpr char kFolder[] = "sysdata/ZADA/HDBB/";
// One in so many A shares is rated.
constexpr int kSharesOfRating = 6;

constexpr char kMenu[] = "机构评级,近期机构评级一览,1\r\n";

// The title; 0 for a live quote, 1 for a text, 2 for a number; the quote's key or the table's field; the
// colour; the width.
constexpr char kColumns[] =
    "股票名称,0,code,15,8\r\n"
    "现价,0,now,15,7\r\n"
    "涨幅,0,rde,15,7\r\n"
    "总手,0,volume,15,7\r\n"
    "金额,0,amount,15,7\r\n"
    "行业,1,HY,15,4\r\n"
    "评级,1,PJ,14,4\r\n"
    "目标价,2,MBJ,11,7.2\r\n"
    "机构数,2,JGS,11,6\r\n";

constexpr char kExplanation[] =
    "    本表汇总近期各研究机构对部分Ａ股的评级，供演示使用，全部数据均为虚构。\r\n"
    "\r\n"
    "    评级    目标价与评级时股价相比：高出两成以上为买入，高出一成以上为\r\n"
    "            增持，低于股价为减持，其余为中性。\r\n"
    "    目标价  各机构目标价的平均值，单位为元。\r\n"
    "    机构数  给出评级的机构家数。\r\n"
    "\r\n"
    "    现价、涨幅、总手和金额随行情变化。\r\n";

// The limits are strict and repeat those in kExplanation: exactly 0.2 is still 增持, and exactly 0
// is 中性.
const char* RatingOf(double rise) {
    if (rise > 0.2) return "买入";
    if (rise > 0.1) return "增持";
    return rise < 0 ? "减持" : "中性";
}

std::string MakeTable(const Listing& listing) {
    const std::vector<transcoder::FieldLayout> fields = {
        {"CODE", 'C', 0, 8}, {"HY", 'C', 0, 4}, {"PJ", 'C', 0, 4}, {"MBJ", 'N', 0, 8, 2}, {"JGS", 'N', 0, 3}};
    // Starts from the default seed, so the same listing gives the same table at each run.
    std::mt19937 random;
    std::vector<std::vector<std::string>> rows;
    int shares = 0;
    for (const Security& share : listing) {
        // The count goes up only for A shares, because || stops at the other kinds. The A shares
        // numbered 0, 6, 12 and so on are rated.
        if (share.kind != Kind::kAShare || shares++ % kSharesOfRating != 0) continue;
        const double rise = std::uniform_real_distribution(-0.1, 0.4)(random);
        // A close of 10 yuan with a rise of 0.25 gives the target 12.50 and the rating 买入.
        rows.push_back({Format("%d,%s", share.market, share.code.c_str()), kIndustries[share.industry],
                        RatingOf(rise), Format("%.2f", share.prevClose / kYuan * (1 + rise)),
                        std::to_string(std::uniform_int_distribution(1, 30)(random))});
    }
    return transcoder::MakeDbf(fields, rows);
}

void Write(const char* name, std::string_view content) { WriteWhole(kFolder + std::string(name), content); }

}  // namespace

void WriteReport(const Listing& listing) {
    Write("HDBBMENU.TXT", kMenu);
    Write("HBT0001.TXT", kColumns);
    Write("HBH0001.TXT", kExplanation);
    Write("HBD0001.DBF", MakeTable(listing));
}

// Touches the date file alone, so the date can move on while the table stays.
void WriteReportDate(int date) { Write("HDBBTIME.TXT", std::to_string(date) + "\r\n"); }

}  // namespace sample
