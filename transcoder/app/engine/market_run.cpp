#include "transcoder/app/engine/market_run.h"

namespace transcoder {

namespace {

struct StageRow {
    MarketStage stage;
    MarketState state;
    MarketFlag flag;
    // Null: the steps of the stage tell of themselves.
    const char* text;
};

const StageRow& RowOf(MarketStage stage) {
    static constexpr StageRow kRows[] = {
        {MarketStage::kStandby, MarketState::kStandby, MarketFlag::kStandby, "待机状态"},
        {MarketStage::kHoliday, MarketState::kStandby, MarketFlag::kStandby, "休息日"},
        {MarketStage::kElsewhere, MarketState::kStandby, MarketFlag::kStandby, "另一转码机正在使用"},
        {MarketStage::kOpening, MarketState::kStandby, MarketFlag::kOpening, "开市了"},
        {MarketStage::kInitialising, MarketState::kInitialising, MarketFlag::kOpening, nullptr},
        {MarketStage::kTrading, MarketState::kTrading, MarketFlag::kInSession, "盘中状态"},
        {MarketStage::kClosing, MarketState::kClosing, MarketFlag::kClosing, nullptr},
        {MarketStage::kClosed, MarketState::kStandby, MarketFlag::kStandby, "闭市了"},
    };
    static_assert(
        [] {
            int place = 0;
            for (const StageRow& row : kRows)
                if (row.stage != MarketStage{place++}) return false;
            return place == static_cast<int>(MarketStage::kClosed) + 1;
        }(),
        "each stage has its row, in the order of MarketStage");
    return kRows[static_cast<size_t>(stage)];
}

}  // namespace

void MarketRun::Enter(MarketStage stage) const {
    const StageRow& row = RowOf(stage);
    // What another one had stays its own until the market is opened here again.
    if (stage == MarketStage::kElsewhere || row.flag != MarketFlag::kStandby)
        engine.state.standsBy[market] = stage == MarketStage::kElsewhere;
    if (row.state == MarketState::kStandby) ClearReady();
    data.state = row.state;
    engine.sender.SetMarketFlag(market, row.flag);
    if (row.text) ShowState(stage == MarketStage::kTrading ? name + std::string(row.text) : row.text);
}

}  // namespace transcoder
