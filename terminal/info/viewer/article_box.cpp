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

ArticleBox::ArticleBox(Terminal& terminal) : terminal_(terminal), pager_(terminal.paint) {}

void ArticleBox::DrawInfoArticleBox(int market, InfoMarks kind, const common::MessageIndexItem& mark) {
    Painter& paint = terminal_.paint;
    paint.Outline(kRightBoxArea, Colour::kFrame);
    paint.ClearRect(kInside);
    const int provider = ProviderOf(mark);
    paint.DrawFontText(kProviderAt, CutDrawn(ProviderName(terminal_.infoMenus, provider), kProviderBytes),
                       Font::k16, platform::kLightCyan);
    const std::string folder = TextFolder(terminal_.session, market, kind, provider);
    pager_.ShowInfoArticle(kArticleBoxLayout, SourceOfItem(terminal_.session, mark, folder, kLongestOwnName));
}

void ArticleBox::TurnPage(Step step) {
    if (step != Step::kNone)
        pager_.TurnPage(step == Step::kBack ? PageCommand::kPrevious : PageCommand::kNext);
}

}  // namespace terminal
