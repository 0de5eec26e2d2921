#include "terminal/quotes/pages/quote_pages.h"

#include <utility>

#include "terminal/core/menus/common_keys.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

using namespace platform;

// The categories of the futures' lists, by the items of their menu.
constexpr int kIndexFutures = 1;
constexpr int kBondFutures = 13;
constexpr int kFuturesOfItems[] = {kIndexFutures, kBondFutures, 4, 7, 10};

int GroupListOf(const Terminal& terminal, ScreenCode code) {
    if (GroupOf(code) == kHongKongGroup) return kHongKongList;
    const size_t item = ItemOf(code, 1) - 1;
    if (item >= std::size(kFuturesOfItems)) return kEmptyList;
    return terminal.lists.ListOfCategory({kFutures, kFuturesOfItems[item]}).value_or(kEmptyList);
}

// Of the window's list, when that is one of futures.
std::optional<int> FuturesCategoryOf(const Terminal& terminal) {
    const auto kind = terminal.lists.ListNumberToMarketKind(terminal.context.list);
    if (!kind || kind->market != kFutures) return {};
    return kind->category;
}

// The common keys would open the window's security.
bool IsBareEnter(const Terminal& terminal) {
    return terminal.context.key == kEnter && terminal.context.typed.empty() &&
           terminal.notice.Kind() != NoticeKind::kNews;
}

}  // namespace

void QuotePages::RunCustomListQuotePage() {
    if (ChooseList(SelectorKind::kOwnLists)) RunPage();
}

void QuotePages::RunCategoryQuotePage() {
    if (!ChooseList(SelectorKind::kCategories)) return;
    // Only the first layout shows the open interest.
    const auto futures = IsStarting() ? FuturesCategoryOf(terminal_) : std::nullopt;
    RunPage(futures && *futures < kBondFutures ? std::optional(LayoutIndex::kList) : std::nullopt);
}

void QuotePages::RunBlockQuotePage() {
    if (ChooseList(SelectorKind::kBlocks) && RunPage()) TakeReturnSlot(terminal_);
}

void QuotePages::RunAllQuotePage() {
    if (IsStarting()) TakeList(kMainlandList);
    RunPage();
}

void QuotePages::RunGivenListQuotePage() {
    if (RunPage()) TakeReturnSlot(terminal_);
}

void QuotePages::RunIndexCompositionScreen() {
    if (ChooseList(SelectorKind::kExtraGroups)) RunPage();
}

void QuotePages::RunGroupListScreen() {
    if (IsStarting()) TakeList(GroupListOf(terminal_, terminal_.context.code));
    RunPage(LayoutIndex::kList);
}

bool QuotePages::ChooseList(SelectorKind kind) {
    ScreenContext& context = terminal_.context;
    if (context.firstEntry && context.entryMode != EntryMode::kDirect) {
        context.entryMode = EntryMode::kChoosing;
        context.firstEntry = false;
    }
    if (context.entryMode != EntryMode::kChoosing) return true;

    HandleCommonKeys(terminal_);
    if (!context.redraw && !context.firstEntry) return false;
    const Selection selection = terminal_.listSelector.RunListSelector(kind);
    if (selection.state != PickState::kChosen) return false;
    TakeList(selection.list);
    context.key = kNoKey;
    return true;
}

// A list that is come to through the menus begins in the first layout.
void QuotePages::TakeList(int list) {
    ScreenContext& context = terminal_.context;
    if (context.entryMode != EntryMode::kDirect) SavedLayout() = 0;
    context.list = list;
    context.firstEntry = true;
}

bool QuotePages::IsStarting() const { return terminal_.context.firstEntry || !page_; }

bool QuotePages::RunPage(std::optional<LayoutIndex> firstLayout) {
    ScreenContext& context = terminal_.context;
    if (IsStarting())
        Start(firstLayout.value_or(LayoutIndex{SavedLayout() < kLayoutCount ? SavedLayout() : 0}));

    const bool hadWayBack = context.previous.has_value();
    HandleKey();
    if (context.firstEntry)
        Leave(hadWayBack);
    else
        page_->Refresh();
    return context.firstEntry;
}

void QuotePages::Start(LayoutIndex layout) {
    ScreenContext& context = terminal_.context;
    context.firstEntry = false;
    context.entryMode = EntryMode::kMenus;
    context.number = ScreenNumber::kList;
    // Nothing of the screen before may keep Esc from this one.
    context.popup = PopupKind::kNone;
    context.daysBack = 0;
    const bool returns = !context.previous && std::exchange(returnsToStock_, false);
    Show(layout, returns ? std::optional(context.stock) : std::nullopt);
}

void QuotePages::Show(LayoutIndex layout, std::optional<StockRef> stock) {
    if (layout == LayoutIndex::kList) newsFlags_.LoadInfoIndex(terminal_.session, terminal_.tables);
    page_.emplace(terminal_, layout, stock);
}

void QuotePages::HandleKey() {
    const ScreenContext& context = terminal_.context;
    if (terminal_.saveDialog.IsOpen()) return terminal_.saveDialog.Run();
    if (page_->IsEmpty() && IsBareEnter(terminal_)) return;
    HandleCommonKeys(terminal_);
    if (context.firstEntry || page_->IsEmpty()) return;
    switch (WithoutKeypad(context.key)) {
        case kSlash:
        case kHome:
            return StepLayout(Step::kForward);
        case kStar:
        case kEndKey:
            return StepLayout(Step::kBack);
        default:
            return page_->HandleListPageKeys(context.key);
    }
}

void QuotePages::StepLayout(Step step) {
    if (FuturesCategoryOf(terminal_) == kIndexFutures) return;
    SavedLayout() = static_cast<uint8_t>(Stepped(static_cast<int>(page_->Layout()), step, kLayoutCount));
    terminal_.context.turnsPages = false;
    Show(LayoutIndex{SavedLayout()}, std::nullopt);
}

void QuotePages::Leave(bool hadWayBack) {
    const bool isEsc = terminal_.context.key == kEsc;
    returnsToStock_ = !isEsc || (returnsToStock_ && !hadWayBack);
    SavedLayout() = isEsc ? 0 : static_cast<uint8_t>(page_->Layout());
    terminal_.context.turnsPages = false;
    page_.reset();
}

uint8_t& QuotePages::SavedLayout() { return terminal_.settings.config.windows[0].layout; }

}  // namespace terminal
