// The page of a market's large trades of today, as the transcoder has noted them until the page is entered.
#pragma once

#include <vector>

#include "common/datatree/alert_file.h"
#include "terminal/core/menus/page.h"
#include "terminal/core/paged_list.h"

namespace terminal {

struct Terminal;

class LargeTrades : public Page {
public:
    explicit LargeTrades(Terminal& terminal) : terminal_(terminal) {}

    void Enter(Entry entry) override;
    void ReadAgain() override;
    void HandleKey(Key key, std::string_view typed) override;
    void TurnPage() override { Turn(PageCommand::kNext); }
    void Draw(Due due) override;
    std::string_view HelpTopic() const override { return "BIGTRADE"; }

private:
    static constexpr int kRows = 21;

    int Market() const;
    void Turn(PageCommand command);
    void DrawHead();
    void DrawPage();
    void DrawTrade(const common::ShortAlert& trade, int y);

    Terminal& terminal_;
    // The newest first.
    std::vector<common::AlertRecord> trades_;
    PagedList pages_{kRows};
};

}  // namespace terminal
