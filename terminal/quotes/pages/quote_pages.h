// The screens that show the live quotes of a list. They differ only in how they come by the list: entered
// through the menus they let the user choose it or have their own, and begin in the first layout; entered
// directly they take the window's list and the layout that the settings keep. One object serves the run.
#pragma once

#include <optional>

#include "terminal/core/menus/list_selector.h"
#include "terminal/info/viewer/news_flags.h"
#include "terminal/quotes/pages/quote_page.h"

namespace terminal {

class QuotePages {
public:
    explicit QuotePages(Terminal& terminal) : terminal_(terminal) {}

    // Each is a screen's entry, called once a pass.
    void RunCustomListQuotePage();
    void RunCategoryQuotePage();
    void RunBlockQuotePage();
    void RunAllQuotePage();
    void RunGivenListQuotePage();
    void RunIndexCompositionScreen();
    // Hong Kong's list and those of the futures, by the window's code.
    void RunGroupListScreen();

private:
    // False while the user has not chosen yet.
    bool ChooseList(SelectorKind kind);
    void TakeList(int list);
    bool IsStarting() const;
    // True when the window leaves the page.
    bool RunPage(std::optional<LayoutIndex> firstLayout = {});
    void Start(LayoutIndex layout);
    void Show(LayoutIndex layout, std::optional<StockRef> stock);
    void HandleKey();
    void StepLayout(Step step);
    void Leave(bool hadWayBack);
    uint8_t& SavedLayout();

    Terminal& terminal_;
    NewsFlags newsFlags_;
    std::optional<QuotePage> page_;
    // The next page that begins without a way back puts its cursor on the window's security.
    bool returnsToStock_ = false;
};

}  // namespace terminal
