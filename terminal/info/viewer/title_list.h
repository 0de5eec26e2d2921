// The titles of an index, the newest first, page by page under a cursor. Who comes back from an article or
// follows a mark finds the cursor at that title, who follows a notice at the newest one. Everybody else finds
// it in the list's last row, or in the first one when newer titles have come since.
#pragma once

#include <map>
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
    // One index, with dates.
    kByDate,
    // What a market's indexes, the information service and the data tree have about the window's security.
    kOfStock,
    // One index, with days and times.
    kByTime,
};

struct TitleSource {
    std::string indexPath;
    TitleListKind kind = TitleListKind::kByDate;
    // Named above a list with dates.
    std::string provider = {};
    // Of a security's list: the index of the market's notes. Empty where there is none.
    std::string notesPath = {};
};

struct InfoTitle {
    enum class Origin { kIndex, kService, kDataTree };

    MessageIndexItem item;
    ArticleSource text;
    Origin origin = Origin::kIndex;
};

class TitleList {
public:
    explicit TitleList(Terminal& terminal) : terminal_(terminal) {}

    // Reads the titles, which are then to be drawn. An index that is missing or foreign has none. The cursor
    // goes to the news that the window has, if the list has them too. Only an empty list leaves them there.
    void Open(const InfoViewLayout& layout, const TitleSource& source);
    // Takes the titles if there are more now; the cursor stays at its own. False when they stay as they are.
    bool ReadAgain();
    // Before it is drawn.
    void MoveToNewest() { cursor_.MoveTo(0); }
    // True when the cursor has moved, so that a preview is due. Enter leads the window to the article page.
    bool RunInfoTitleList(const InfoViewEvent& event);
    void Draw();

    // Null for an empty list. Valid until the next opening.
    const InfoTitle* Current() const { return titles_.empty() ? nullptr : &titles_[cursor_.Position()]; }

private:
    // To the same item, else to the first with its flags, market, time and title, if there is one.
    void MoveTo(const MessageIndexItem& wanted);
    std::vector<InfoTitle> ReadTitles() const;
    void AppendIndexItems(const std::string& path, InfoTitle::Origin origin,
                          std::vector<InfoTitle>& titles) const;
    void Take(std::vector<InfoTitle> titles);
    // Of a list that has titles.
    int& LastRow();
    void StepCursor(Step step);
    void OpenArticlePage();

    void DrawHeadings();
    void DrawMove(const PagedList& before);
    void DrawPage();
    void DrawRow(int row);

    Terminal& terminal_;
    InfoViewLayout layout_ = kFullScreenLayout;
    TitleSource source_;
    std::vector<InfoTitle> titles_;
    PagedList cursor_{layout_.lines};
    // Of the list that is open.
    std::string name_;
    // Where the cursor stood last, by the names of the lists and their newest titles.
    std::map<std::string, int> rows_;
};

}  // namespace terminal
