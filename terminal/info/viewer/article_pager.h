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
    // Reads the text, of which the first page is due. One that is missing or empty says so.
    void Open(const InfoViewLayout& layout, const ArticleSource& source);
    bool HasText() const { return hasText_; }
    // Goes round. Whether it is another page.
    bool TurnPage(PageCommand command) { return pages_.TurnPage(command); }
    void Draw(Painter& paint) const;

private:
    void Paginate();
    void DrawLines(Painter& paint, int count) const;
    void DrawBoxPage(Painter& paint) const;

    InfoViewLayout layout_;
    // What is shown; without one it says so.
    std::string text_;
    bool hasText_ = false;
    std::vector<size_t> pageStarts_;
    PagedList pages_{1};
};

// Shows the first page of a file on the whole work area.
ArticleViewer MakeArticleViewer(Terminal& terminal);

}  // namespace terminal
