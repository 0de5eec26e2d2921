#include "transcoder/app/engine/alert_pace.h"

#include <algorithm>

#include "transcoder/base/ini_file.h"

namespace transcoder {

namespace {

// In hundreds of millions of yuan.
constexpr int kBandWidth = 400;

}  // namespace

void AlertPace::LoadAlertIntervals() {
    MIniFile ini;
    ini.Open(run_.engine.settings.DATA + "\\syscfg\\cfg\\dxj.ini");
    const char* const section = run_.market == kShanghai ? "SH" : "SZ";
    for (int band = 1; int& interval : intervals_) {
        interval = ini.ReadInteger(section, common::Format("a%d", band * kBandWidth), 2 * band);
        ++band;
    }
}

void AlertPace::Meet(int index, const QuoteRecord& quote) {
    const bool isTrigger =
        run_.market == kShanghai ? index == 0 : run_.market == kShenzhen && quote.category == 0;
    if (!isTrigger) return;
    hasMetTrigger_ = true;
    PickAlertInterval();
    const int interval = run_.engine.shared.alertInterval;
    if (interval == 0 || triggers_++ % interval != 0) return;
    triggers_ = 1;
    wasDue_ = true;
    run_.data.SetWriteFlag(true);
}

void AlertPace::EndWalk() {
    if (hasMetTrigger_) run_.data.SetWriteFlag(wasDue_);
    hasMetTrigger_ = wasDue_ = false;
}

void AlertPace::PickAlertInterval() {
    const std::shared_ptr<const MarketDay> day = run_.data.GetDay();
    if (day->layout.Count() == 0) return;
    const TrendClock& clock = run_.data.Clock();
    // At the open any turnover is an endless promise, and none is not a number.
    const double turnover =
        day->Snapshot(0).amount * clock.StoredTrendCount() / clock.StoredTrendIndex() / (1e8 / kIndexUnit);
    if (!(turnover >= kBandWidth)) return;
    const double band = std::min<double>(turnover / kBandWidth, intervals_.size());
    run_.engine.shared.alertInterval = intervals_[static_cast<size_t>(band) - 1];
}

}  // namespace transcoder
