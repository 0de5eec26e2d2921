// The text of a mark, over the right-hand box of a picture or a chart.
#pragma once

#include "common/datatree/message_index.h"
#include "terminal/core/base/paths.h"
#include "terminal/core/popups/popup_stack.h"
#include "terminal/info/viewer/article_pager.h"

namespace terminal {

class ArticleBox : public Popup {
public:
    explicit ArticleBox(Terminal& terminal) : terminal_(terminal) {}
    ~ArticleBox() override { Close(); }

    // Reads the text. The kind is what the mark was read with.
    void Open(int market, InfoMarks kind, const common::MessageIndexItem& mark);
    void Close();
    // False while it is closed.
    bool HasText() const { return pager_.HasText(); }

    Rect Area() const override { return kRightBoxArea; }
    void Draw(Painter& paint) override;
    // PgUp and PgDn turn its pages; all else is the page's below.
    Key HandleKey(Key key) override;
    void Advance() override;

private:
    Terminal& terminal_;
    std::string provider_;
    ArticlePager pager_;
    IntervalTimer pageTimer_;
};

}  // namespace terminal
