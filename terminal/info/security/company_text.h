// The page of an information service's text about a security: articles under tabs, or one text whole. "/" and
// "*" turn through the services.
#pragma once

#include "terminal/core/menus/page.h"
#include "terminal/core/terminal.h"
#include "terminal/info/viewer/tab_page.h"

namespace terminal {

class CompanyText : public Page {
public:
    explicit CompanyText(Terminal& terminal) : terminal_(terminal) {}

    void Enter(Entry entry) override;
    void ReadAgain() override;
    void HandleKey(Key key, std::string_view typed) override;
    void TurnPage() override { Handle({.page = PageCommand::kNext}); }
    void Draw(Due due) override;

private:
    void Open(std::optional<Step> step = {});
    void Handle(const InfoViewEvent& event);
    void ShowFourPictures();

    Terminal& terminal_;
    // The services can change while the page is open, and several can have the same name.
    std::string provider_;
    int place_ = 0;
    std::string tabsPath_;
    bool hasTabs_ = false;
    TabPage tabs_{terminal_.paint, terminal_.session};
    ArticlePager text_;
};

}  // namespace terminal
