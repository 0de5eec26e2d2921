// The page of a help or a notice, which takes hardly any command: the operation, the new functions, what
// stands in place of pages that aren't there, and the explanation of a report.
#pragma once

#include "terminal/core/menus/page.h"
#include "terminal/info/viewer/article_pager.h"

namespace terminal {

struct Terminal;

// The window's item is the number of the report.
constexpr ScreenCode kReportExplanationCode = 0x7D0B0000;

class TextPage : public Page {
public:
    explicit TextPage(Terminal& terminal) : terminal_(terminal) {}

    void Enter(Entry entry) override;
    bool TakeKey(Key key, std::string_view typed) override;
    void HandleKey(Key key, std::string_view typed) override;
    void TurnPage() override { Turn(PageCommand::kNext); }
    void Draw(Due due) override;
    void Leave() override;
    std::string_view HelpTopic() const override { return "ARTICLES"; }

private:
    void Turn(PageCommand command);

    Terminal& terminal_;
    std::string title_;
    ArticlePager pager_;
};

}  // namespace terminal
