#include "terminal/info/security/share_changes.h"

#include "common/text.h"
#include "terminal/core/base/read_watch.h"
#include "terminal/core/terminal.h"
#include "terminal/info/security/security_pages.h"

namespace terminal {
namespace {

using common::Format;
using common::WeightRecord;

constexpr Point kUnitAt{548, 11};
constexpr int kDashX = 24;
constexpr int kRemarkX = 573;
constexpr double kTenThousand = 10'000;
constexpr double kThousand = 1'000;

struct Figure {
    int x;
    int32_t WeightRecord::*field;
    const char* format;
    double unit;
};

constexpr Figure kFigures[] = {{82, &WeightRecord::bonusShares, "%7.4f", kTenThousand},
                               {148, &WeightRecord::rightsShares, "%7.4f", kTenThousand},
                               {214, &WeightRecord::rightsPrice, "%7.3f", kThousand},
                               {280, &WeightRecord::dividend, "%7.4f", kThousand},
                               {343, &WeightRecord::capitalisationShares, "%7.4f", kTenThousand}};

std::string SplitText(int32_t thousandths) {
    return thousandths > 0 ? Format("1拆%7.4f", thousandths / kThousand)
                           : Format("%7.4f并1", -thousandths / kThousand);
}

// One that leaves the price alone.
std::string_view RemarkOf(const WeightRecord& record, bool isFirst) {
    if (record.bonusShares != 0 || record.rightsShares != 0 || record.dividend != 0 ||
        record.capitalisationShares != 0)
        return {};
    return isFirst && record.rightsPrice == 0 ? "上市日期" : "股本变动";
}

}  // namespace

TableLayout ShareChanges::Layout() const {
    return {"权息资料",
            {{"日期", 24, 77},
             {"送股数", 86, 143},
             {"配股数", 152, 209},
             {"配股价", 218, 275},
             {"红利", 292, 341},
             {"转增数", 350, 407},
             {Stock().market == kHongKong ? "拆并股" : "总股本", 424, 489},
             {"流通股", 506, 571},
             {"备注", 589}}};
}

int ShareChanges::Load() {
    events_ =
        ReadOrNone([&] { return ReadExRightsRecords(terminal_.tables, Stock(), ExRightsFilter::kAll); });
    return static_cast<int>(events_.size());
}

void ShareChanges::DrawRow(int row, Point at) const {
    const WeightRecord& record = events_[row].record;
    const auto draw = [&](int x, int dashX, int64_t value, const std::string& text) {
        DrawText({value == 0 ? dashX + kDashX : x, at.y}, value == 0 ? "--" : text, Colour::kLevel);
    };
    DrawText({8, at.y}, std::to_string(events_[row].date), Colour::kTimeScale);
    for (const auto& [x, field, format, unit] : kFigures)
        draw(x, x, record.*field, Format(format, record.*field / unit));
    draw(409, 417, record.split,
         Stock().market == kHongKong ? SplitText(record.split) : Format("%8d万", record.split));
    draw(491, 499, record.tradableShares, Format("%8u万", record.tradableShares));
    DrawText({kRemarkX, at.y}, RemarkOf(record, row == 0), Colour::kCaption);
}

void ShareChanges::DrawNotes() const {
    DrawText(kUnitAt, "单位:每十股", Colour::kCaption);
    DrawCaution(terminal_.paint);
}

bool ShareChanges::Knows(PageCommand command) const {
    return command == PageCommand::kPrevious || command == PageCommand::kNext;
}

}  // namespace terminal
