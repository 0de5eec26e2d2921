// The page of what is known about a security besides its prices: a company's figures, a bond's terms, or the
// list by which an exchange-traded fund is created and redeemed.
#pragma once

#include "terminal/core/menus/page.h"
#include "terminal/core/tables/side_files.h"
#include "terminal/core/terminal.h"
#include "terminal/info/viewer/article_pager.h"

namespace terminal {

class CompanyFacts : public Page {
public:
    explicit CompanyFacts(Terminal& terminal) : terminal_(terminal) {}

    void Enter(Entry entry) override;
    void ReadAgain() override;
    void HandleKey(Key key, std::string_view typed) override;
    void Draw(Due due) override;

private:
    const std::string& Code() const;
    void ShowEtfList();
    void ShowCompanyBasics();
    void DrawSecurityBlocks();
    void ShowBondFacts();
    void DrawBondYield(const BondInfo& bond);
    void DrawPrefixLine();

    Terminal& terminal_;
    // The text that a fund has in place of the facts.
    ArticlePager list_;
};

}  // namespace terminal
