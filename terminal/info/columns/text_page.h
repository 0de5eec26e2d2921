// The page of a help or a notice, which takes hardly any command: the operation, the new functions, what
// stands in place of pages that aren't there, and the explanation of a report.
#pragma once

#include "terminal/info/columns/article_page.h"

namespace terminal {

// The window's item is the number of the report.
constexpr ScreenCode kReportExplanationCode = 0x7D0B0000;

class TextPage : public ArticlePage {
public:
    using ArticlePage::ArticlePage;

    bool TakeKey(Key key, std::string_view typed) override;

private:
    Article FindArticle() const override;
};

}  // namespace terminal
