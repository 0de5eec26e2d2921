// The screens that show the live quotes of a list. They differ only in how they come by the list: from the
// menus the user has chosen it or the code names it, and it is shown in the first layout; entered directly it
// has the layout that the settings keep. One object serves them all.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <utility>

#include "terminal/core/menus/screen_table.h"
#include "terminal/info/viewer/news_flags.h"
#include "terminal/quotes/pages/quote_page.h"

namespace terminal {

class QuotePages : public Page {
public:
    explicit QuotePages(Terminal& terminal) : terminal_(terminal) {}

    // What the user chooses for a code.
    static std::optional<SelectorKind> ListKindOf(ScreenCode code);

    void Enter(Entry entry) override;
    void ReadAgain() override;
    bool TakeKey(Key key, std::string_view typed) override;
    void HandleKey(Key key, std::string_view typed) override;
    void TurnPage() override { page_->TurnPage(PageCommand::kNext); }
    void Advance() override { page_->Advance(); }
    void Draw(Due due) override { page_->Draw(due); }
    void Leave() override;

private:
    LayoutIndex FirstLayout() const;
    void Show(LayoutIndex layout, std::optional<StockRef> stock);
    void StepLayout(Step step);
    uint8_t& SavedLayout() const;

    Terminal& terminal_;
    NewsFlags newsFlags_;
    std::unique_ptr<QuotePage> page_;
    // Those that the way back leads to, by their codes and lists: each goes on in its order.
    std::map<std::pair<ScreenCode, int>, std::unique_ptr<QuotePage>> left_;
    ScreenCode code_ = 0;
};

}  // namespace terminal
