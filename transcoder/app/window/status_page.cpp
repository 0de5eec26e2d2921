/*
 * Fills a read-only page with each market's figures, the work state and the sources that feed
 * Shanghai and Shenzhen. StatusForm lays out the fields once, at construction; each Refresh then
 * reads the engine afresh and overwrites their texts. The functions declared in the header turn
 * plain values into texts and touch no page, so they can be checked alone. The control numbers tie
 * form and refresh together, and both sides take a market's numbers from FigureOf. A market whose
 * standsBy flag is set shows no figures of its own.
 */
#include "transcoder/app/window/status_page.h"

#include "common/text.h"
#include "platform/clock.h"
#include "transcoder/app/engine/data_engine.h"
#include "transcoder/market/source/market_names.h"

namespace transcoder {

namespace {

using common::Format;

enum Number {
    // Four for each market, in the order of MarketTexts.
    kFirstFigure = 1001,
    // The figures of market 2 end at 1001 + 2 * 4 + 3 = 1012, just below this number, so another
    // market or a fifth figure would collide with it.
    kWorkState = 1013,
    kRunningTime = 1015,
    kShLevel2 = 1016,
    kUsers = 1017,
    kShSource = 1018,
    kSzSource = 1019,
    kSzLevel2 = 1022,
    kFileCount = 1088,
};

constexpr int kFiguresPerMarket = 4;
constexpr int kTooManyFiles = 2000;

// Both arguments count from 0: market 1, figure 2 is 1001 + 4 + 2 = 1007.
int FigureOf(int market, int figure) { return kFirstFigure + market * kFiguresPerMarket + figure; }

platform::Form StatusForm() {
    using enum platform::ControlKind;
    std::vector<platform::Control> controls;
    // Column 0 starts at 64 and column 1 at 216; the field then ends at 296, inside the group's
    // right edge at 303.
    const auto add = [&](int number, std::string caption, int column, int top) {
        controls.push_back(
            {kEdit, number, std::move(caption), {64 + 152 * column, top, 80, 12}, platform::kReadOnly});
    };
    for (int market = 0; market < kMarketCount; ++market) {
        // Groups are 36 high and 39 apart, so the third one ends at 82 + 36 = 118 and the group
        // below can start at 121.
        const int top = 4 + 39 * market;
        controls.push_back({kGroup, platform::kNoNumber, "", {4, top, 299, 36}});
        add(FigureOf(market, 0), Format("%s指数", NamesOf(market).name), 0, top + 5);
        add(FigureOf(market, 1), "总成交量", 1, top + 5);
        add(FigureOf(market, 2), "总成交金额", 1, top + 20);
        add(FigureOf(market, 3), "商品数量", 0, top + 20);
    }
    controls.push_back({kGroup, platform::kNoNumber, "", {4, 121, 299, 66}});
    add(kWorkState, "工作状态", 0, 126);
    add(kRunningTime, "累计工作时间", 1, 126);
    add(kShLevel2, "上海L2数据源", 0, 141);
    add(kSzLevel2, "深圳L2数据源", 1, 141);
    add(kShSource, "上海行情源", 0, 156);
    add(kSzSource, "深圳行情源", 1, 156);
    add(kUsers, "连接用户数", 0, 171);
    add(kFileCount, "信息公告文件数", 1, 171);
    return PageForm(std::move(controls));
}

// None while only the exchange's files are left, and don't deliver.
std::optional<Source> SelectedSource(CDataEngine& engine, int market) {
    const CQuoteDriver* const selected = engine.SelectQuoteDriver(market);
    // Being selected is not enough for the exchange's source: it counts once the market has
    // quotes. Any other selected driver is reported without that test.
    if (selected && selected == engine.drivers.Get(engine.drivers.ExchangeSource(market)) &&
        !engine.drivers.HasQuotes(market))
        return std::nullopt;
    // Drivers are compared by address to get back from the driver to its Source. Without a
    // selected driver the loop doesn't run.
    for (size_t i = 0; selected && i < kSourceCount; ++i)
        if (engine.drivers.Get(static_cast<Source>(i)) == selected) return static_cast<Source>(i);
    return std::nullopt;
}

const char* ReadinessText(CDataEngine& engine, int market) {
    // This asks the best source, which needn't be the one that SelectedSource names, so a market
    // can be fed and still show as not ready.
    const CQuoteDriver* const best = engine.drivers.Get(engine.drivers.BestSource(market));
    // Ready means ready for the date on the market's own clock. Without a driver the market isn't
    // asked at all.
    return best && best->IsQuoteReady(engine.GetMarket(market)->Clock().Date()) ? "就绪" : "未就绪";
}

}  // namespace

// A zero figure counts as missing and gives dashes. The index is kept in thousandths, so 987654
// becomes " 987.654", padded to eight characters; an amount of 123456789 is divided by 10000 and
// becomes "12345.68".
std::array<std::string, 4> MarketTexts(const L2SnapshotRecord& leadingIndex, int codeCount) {
    // As doubles, volume and amount keep their fractions in the divisions below, and the format
    // does the rounding.
    const double volume = leadingIndex.volume;
    const double amount = leadingIndex.amount;
    return {leadingIndex.last == 0 ? kNoFigure : Format("%8.3f", leadingIndex.last / 1000.0),
            volume == 0 ? kNoFigure : Format("%.0f", volume / 100),
            amount == 0 ? kNoFigure : Format("%.2f", amount / 10000),
            codeCount == 0 ? kNoFigure : std::to_string(codeCount)};
}

const char* WorkStateText(WorkMode mode, const EngineState& state, bool hasPartnerToday) {
    // Both markets must stand by to change the text; one alone leaves the program shown as
    // working.
    const bool standsBy = state.standsBy[kShanghai] && state.standsBy[kShenzhen];
    if (mode == WorkMode::kHotStandby)
        return state.g_nStandbyState == kStandbyRunning && !standsBy ? "双机[运行]" : "双机[监听]";
    if (mode != WorkMode::kFollower) return "全转码";
    // This comes before the broadcast flag, so a follower without a partner today shows as waiting
    // even while it broadcasts.
    if (!hasPartnerToday) return "Duvra[等待]";
    return state.g_bBroadcastOn && !standsBy ? "Duvra[工作]" : "Duvra[监听]";
}

std::string RunningTimeText(int minutes) {
    // The remainder of the day is taken before the hours: 1500 minutes are 1 day with 60 left,
    // hence 1 hour and 0 minutes.
    return Format("%d天%d小时%d分钟", minutes / kMinutesPerDay, minutes % kMinutesPerDay / 60, minutes % 60);
}

const char* SourceText(std::optional<Source> source) {
    // A source may have no feeding text in its row; it then reads the same as no source.
    const char* const text = source ? RowOf(*source).feeding : nullptr;
    return text ? text : "行情未到";
}

CStatusPage::CStatusPage(CDataEngine& engine) : Dialog(StatusForm()), engine_(engine) {}

void CStatusPage::Refresh(int runningMinutes) {
    for (int market = 0; market < kMarketCount; ++market) ShowMarket(market);
    // The partner counts when its date is today's by the wall clock, so yesterday's partner no
    // longer does after midnight.
    const bool hasPartnerToday = engine_.listener.GetWatch().GetPartnerDate() == platform::WallTime().Date8();
    SetText(kWorkState, WorkStateText(engine_.broadcast.MDXMODE, engine_.state, hasPartnerToday));
    SetText(kRunningTime, RunningTimeText(runningMinutes));
    SetText(kUsers, std::to_string(engine_.GetOnlineUserCount()));
    ShowSources();
    ShowFileCount();
}

void CStatusPage::ShowMarket(int market) {
    const CMarketData* const data = engine_.GetMarket(market);
    // The day in memory ends where the other transcoder took the market.
    const bool isOurs = data && !engine_.state.standsBy[market];
    // The shared pointer keeps the day alive until the texts are made, even if the market changes
    // to another one meanwhile.
    const std::shared_ptr<const MarketDay> day = isOurs ? data->GetDay() : nullptr;
    // Zeroed, so that without a day MarketTexts gives dashes for all four figures and old ones
    // don't stay on the page.
    L2SnapshotRecord index{};
    if (day) day->CopySnapshot(0, index);
    const auto texts = MarketTexts(index, day ? day->layout.Count() : 0);
    for (int figure = 0; figure < kFiguresPerMarket; ++figure)
        SetText(FigureOf(market, figure), texts[figure]);
}

void CStatusPage::ShowSources() {
    // The flag is read per market, so one market can show the other machine while the second still
    // shows its own source.
    const auto show = [&](int market, int level2, int feeding) {
        const bool standsBy = engine_.state.standsBy[market];
        SetText(level2, standsBy ? kNoFigure : ReadinessText(engine_, market));
        SetText(feeding, standsBy ? "另一转码机" : SourceText(SelectedSource(engine_, market)));
    };
    show(kShanghai, kShLevel2, kShSource);
    show(kShenzhen, kSzLevel2, kSzSource);
}

void CStatusPage::ShowFileCount() {
    const int count = engine_.msgTimer.GetFileCount();
    SetText(kFileCount, count == MsgTimer::kNotCounted ? "统计中" : std::to_string(count));
    // Exactly 2000 files are still accepted. Passing no colour takes the red away again once the
    // count has dropped.
    SetTextColour(kFileCount, count > kTooManyFiles ? std::optional(kWarningRed) : std::nullopt);
}

}  // namespace transcoder
