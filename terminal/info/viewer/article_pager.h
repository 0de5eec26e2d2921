// A text, page by page. A wide layout of few lines is a preview, which only tells that there is more; a
// narrow one is a box with a short page number above it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "terminal/core/popups/start_screens.h"
#include "terminal/info/viewer/article_source.h"
#include "terminal/info/viewer/info_view.h"

namespace terminal {

class ArticlePager {
public:
    explicit ArticlePager(Painter& paint) : paint_(paint) {}

    // Reads the text and draws its first page. One that is missing or empty says so.
    void ShowInfoArticle(const InfoViewLayout& layout, const ArticleSource& source);
    // Goes round, and draws only another page.
    void TurnPage(PageCommand command);
    void Draw();

private:
    void Paginate();
    void DrawLines(int count);
    void DrawBoxPage();

    Painter& paint_;
    InfoViewLayout layout_;
    std::string text_;
    std::vector<size_t> pageStarts_;
    PagedList pages_{1};
};

// Shows the first page of a file on the whole work area.
ArticleViewer MakeArticleViewer(Terminal& terminal);

}  // namespace terminal
