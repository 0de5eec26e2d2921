// The titles of an index, the newest first, page by page under a cursor. The cursor keeps its place from one
// opening to the next while the list reaches so far, so that the way back from an article finds it there.
#pragma once

#include <string>
#include <vector>

#include "terminal/core/screen_context.h"
#include "terminal/info/viewer/article_source.h"
#include "terminal/info/viewer/index_file.h"
#include "terminal/info/viewer/info_view.h"

namespace terminal {

struct Terminal;

// Where Enter leads: the page that shows the current title's article.
constexpr ScreenCode kArticlePageCode = 0x7E0B0000;

enum class TitleListKind {
    // One index, with dates, under its provider's name.
    kByDate,
    // What a market's index, the information service and the data tree have about the window's security.
    kOfStock,
    // One index, with days and times.
    kByTime,
};

// Of the information mode, which is the item of an information screen's place.
constexpr TitleListKind TitleListKindOf(int mode) {
    return mode < 2 ? TitleListKind::kByDate : mode < 5 ? TitleListKind::kOfStock : TitleListKind::kByTime;
}

struct InfoTitle {
    enum class Origin { kIndex, kService, kDataTree };

    MessageIndexItem item;
    ArticleSource text;
    Origin origin = Origin::kIndex;
};

class TitleList {
public:
    explicit TitleList(Terminal& terminal) : terminal_(terminal) {}

    // Reads and draws. An index that is missing or foreign has no titles.
    void Open(const InfoViewLayout& layout, const std::string& indexPath, TitleListKind kind);
    // True when the cursor has moved, so that a preview is due. Enter leads the window to the article page.
    bool RunInfoTitleList(const InfoViewEvent& event);
    // To the first item with the same flags, market, time and title, if there is one.
    void MoveTo(const MessageIndexItem& wanted);
    void Draw();

    // Null for an empty list. Valid until the next opening.
    const InfoTitle* Current() const { return titles_.empty() ? nullptr : &titles_[cursor_.Position()]; }

private:
    void AppendIndexItems(const std::string& path, InfoTitle::Origin origin);
    void MergeStockMarks();
    void StepCursor(Step step);
    void OpenArticlePage();

    void DrawHeadings();
    void DrawMove(const PagedList& before);
    void DrawPage();
    void DrawRow(int row);

    Terminal& terminal_;
    InfoViewLayout layout_ = kFullScreenLayout;
    TitleListKind kind_ = TitleListKind::kByDate;
    std::vector<InfoTitle> titles_;
    PagedList cursor_{layout_.lines};
};

}  // namespace terminal
