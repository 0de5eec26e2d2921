#include "terminal/charts/overview_strip.h"

#include "terminal/core/tables/display_list.h"
#include "terminal/core/terminal.h"
#include "terminal/quotes/panels/index_strip.h"

namespace terminal {
namespace {

constexpr int kMostPictures = 6;
constexpr int kMostInTwoColumns = 4;

// How the first picture stands. Only the pictures of the display list have volumes.
constexpr TrendLayout kOfMarket{.frame = {60, 24, 211, 214},
                                .referenceY = 119,
                                .priceRows = {19, 10},
                                .volumeBottom = 214,
                                .volumeRows = {},
                                .hasTimeLabels = false,
                                .hasPercentLabels = false};
constexpr TrendLayout kOfDisplayList{.frame = {60, 24, 316, 220},
                                     .referenceY = 84,
                                     .priceRows = {20, 6},
                                     .volumeBottom = 220,
                                     .volumeRows = {19, 4},
                                     .hasTimeLabels = false,
                                     .hasPercentLabels = false};

// In two rows, of two columns or of three narrow ones.
TrendLayout PlacedAt(int place, int count, TrendLayout layout) {
    constexpr int kRowStep = 220;
    const bool isNarrow = count > kMostInTwoColumns;
    const int columns = isNarrow ? 3 : 2;
    if (isNarrow) layout.frame.right = kOfMarket.frame.right;
    return layout.MovedBy({place % columns * (isNarrow ? 212 : 320), place / columns * kRowStep});
}

std::vector<StockRef> MainIndexes(const QuoteTables& tables) {
    constexpr std::pair<int, const char*> kMainIndexes[] = {{kShanghai, "000001"}, {kShenzhen, "399001"},
                                                            {kShenzhen, "399006"}, {kShanghai, "000688"},
                                                            {kShanghai, "000300"}, {kShanghai, "000852"}};
    std::vector<StockRef> indexes;
    for (const auto& [market, code] : kMainIndexes)
        if (const auto index = tables.FindSecurityByCode(market, code, QuoteTables::Scope::kWithIndexes))
            indexes.push_back(*index);
    return indexes;
}

}  // namespace

void OverviewStrip::ShowMarket(StockRef first) {
    std::vector<StockRef> indexes;
    for (StockRef index = first; terminal_.tables.Has(index) && indexes.size() < kMostPictures; ++index.index)
        indexes.push_back(index);
    Show(std::move(indexes), kOfMarket);
}

void OverviewStrip::ShowDisplayList() {
    std::vector<StockRef> indexes = LoadDisplayList(terminal_.session.user, terminal_.tables);
    if (indexes.empty()) indexes = MainIndexes(terminal_.tables);
    if (indexes.size() > kMostPictures) indexes.resize(kMostPictures);
    Show(std::move(indexes), kOfDisplayList);
}

void OverviewStrip::Turn(Step step) {
    if (indexes_.empty() || indexes_.front().market != kShenzhen) return;
    const int count = terminal_.tables.Market(kShenzhen).indexCount;
    // The round leaves out those before it, with which the menu's strip begins.
    const int start = terminal_.side.keyIndexes.sz399110.value_or(StockRef(kShenzhen, 0, 0)).index;
    int first = indexes_.front().index + static_cast<int>(step) * kMostPictures;
    if (step == Step::kForward && first >= count) first = start;
    if (step == Step::kBack && first < start)
        first = start + (count - start - 1) / kMostPictures * kMostPictures;
    std::vector<StockRef> indexes;
    for (int i = 0; i < std::min(kMostPictures, count); ++i)
        indexes.emplace_back(kShenzhen, 0, (first + i) % count);
    Show(std::move(indexes), kOfMarket);
}

void OverviewStrip::Draw(const PanelCommand& command) {
    DrawIndexStrip(terminal_, command, pictures_, indexes_);
}

void OverviewStrip::Show(std::vector<StockRef> indexes, const TrendLayout& layout) {
    indexes_ = std::move(indexes);
    pictures_.clear();
    const int count = static_cast<int>(indexes_.size());
    for (int i = 0; i < count; ++i) pictures_.emplace_back(terminal_, PlacedAt(i, count, layout));
}

}  // namespace terminal
