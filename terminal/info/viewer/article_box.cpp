#include "terminal/info/viewer/article_box.h"

#include "platform/paths.h"
#include "terminal/core/terminal.h"
#include "terminal/info/viewer/info_marks.h"

namespace terminal {
namespace {

constexpr Rect kInside{456, 264, 636, 440};
constexpr Point kProviderAt{457, 266};
// Up to the page number.
constexpr size_t kProviderBytes = 17;
// Eight characters and an extension.
constexpr size_t kLongestOwnName = 12;

std::string TextFolder(const Session& session, int market, InfoMarks kind, int provider) {
    if (kind != InfoMarks::kHistory) kind = provider == 0 ? InfoMarks::kRecent : InfoMarks::kOwn;
    return std::string(platform::FolderPart(BuildInfoMarkPath(market, "", kind, session.infoRoot)));
}

}  // namespace

void ArticleBox::Open(int market, InfoMarks kind, const common::MessageIndexItem& mark) {
    const int provider = ProviderOf(mark);
    provider_ = CutDrawn(ProviderName(terminal_.infoMenus, provider), kProviderBytes);
    const std::string folder = TextFolder(terminal_.session, market, kind, provider);
    pager_.Open(kArticleBoxLayout, SourceOfItem(terminal_.session, mark, folder, kLongestOwnName));
    // One that is read again stays below what the user has opened over it.
    if (terminal_.popups.IsOpen(*this))
        terminal_.popups.Redraw(*this);
    else
        terminal_.popups.Open(*this);
}

void ArticleBox::Close() {
    terminal_.popups.Close(*this);
    pager_ = {};
}

void ArticleBox::Draw(Painter& paint) {
    paint.Outline(kRightBoxArea, Colour::kFrame);
    paint.ClearRect(kInside);
    paint.DrawFontText(kProviderAt, provider_, Font::k16, platform::kLightCyan);
    pager_.Draw(paint);
}

Key ArticleBox::HandleKey(Key key) {
    const bool isBack = key == platform::kPageUp;
    if (!isBack && key != platform::kPageDown) return key;
    pager_.TurnPage(isBack ? PageCommand::kPrevious : PageCommand::kNext);
    return kNoKey;
}

// With the page below: only one of the two turns.
void ArticleBox::Advance() {
    const bool isDue =
        pageTimer_.TakeDueWhile(terminal_.context.turnsPages, terminal_.settings.config.pageTurnSeconds);
    if (isDue && pager_.TurnPage(PageCommand::kNext)) terminal_.popups.Redraw(*this);
}

}  // namespace terminal
