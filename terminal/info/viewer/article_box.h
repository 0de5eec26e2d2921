// The text of a mark, in the place of the right-hand box of a picture or a chart.
#pragma once

#include "common/datatree/message_index.h"
#include "terminal/core/base/paths.h"
#include "terminal/core/paged_list.h"
#include "terminal/info/viewer/article_pager.h"

namespace terminal {

struct Terminal;

class ArticleBox {
public:
    explicit ArticleBox(Terminal& terminal);

    // Reads the text, and draws the box with its first page. The kind is what the mark was read with.
    void DrawInfoArticleBox(int market, InfoMarks kind, const common::MessageIndexItem& mark);
    void TurnPage(Step step);

private:
    Terminal& terminal_;
    ArticlePager pager_;
};

}  // namespace terminal
