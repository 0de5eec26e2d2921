#include "terminal/info/viewer/tab_page.h"

#include <utility>

#include "terminal/info/viewer/index_file.h"

namespace terminal {
namespace {

constexpr int kTabsInRow = 8;
constexpr int kMostTabs = 2 * kTabsInRow;
constexpr int kTabWidth = 67;
constexpr int kTabHeight = 20;
constexpr Rect kTabArea{103, 1, 638, 39};
constexpr Point kFirstLabelAt{105, 3};
constexpr size_t kLabelBytes = 8;

int TabsAhead(InfoCursor cursor) {
    switch (cursor) {
        case InfoCursor::kLeft:
            return -1;
        case InfoCursor::kRight:
            return 1;
        case InfoCursor::kUp:
            return -kTabsInRow;
        case InfoCursor::kDown:
            return kTabsInRow;
        default:
            return 0;
    }
}

void DrawGrid(Painter& paint) {
    const int foot = kTabArea.bottom + 1;
    paint.Line({kTabArea.left, kTabHeight}, {kTabArea.right, kTabHeight}, Colour::kFrame);
    paint.Line({kWorkArea.left, foot}, {kTabArea.right, foot}, Colour::kFrame);
    for (int x = kTabArea.left; x < kTabArea.right; x += kTabWidth)
        paint.Line({x, kTabArea.top}, {x, kTabArea.bottom}, Colour::kFrame);
}

}  // namespace

void TabPage::Open(const InfoViewLayout& layout, const std::string& indexPath) {
    layout_ = layout;
    tabs_.clear();
    const auto index = IndexFile::Open(indexPath);
    const auto items = index ? index->Read(0, std::min<int64_t>(index->Count(), kMostTabs))
                             : std::vector<MessageIndexItem>();
    for (const MessageIndexItem& item : items)
        if (IsListed(session_, item))
            tabs_.push_back({std::string(CutDrawn(DrawableText(item.Title()), kLabelBytes)),
                             SourceOfItem(session_, item, platform::FolderPart(indexPath))});
    if (current_ >= std::ssize(tabs_)) current_ = 0;
    if (!tabs_.empty()) pager_.Open(layout_, tabs_[current_].text);
}

void TabPage::ReadAgain() {
    if (!tabs_.empty() && !pager_.HasText()) pager_.Open(layout_, tabs_[current_].text);
}

void TabPage::RunInfoTabPage(const InfoViewEvent& event) {
    if (tabs_.empty()) return;
    const int next = current_ + TabsAhead(event.cursor);
    if (next != current_ && next >= 0 && next < std::ssize(tabs_)) {
        DrawLabel(std::exchange(current_, next));
        DrawLabel(current_);
        pager_.Open(layout_, tabs_[current_].text);
        pager_.Draw(paint_);
    }
    if (pager_.TurnPage(event.page)) pager_.Draw(paint_);
}

void TabPage::Draw() {
    DrawTabs();
    if (!tabs_.empty()) pager_.Draw(paint_);
}

void TabPage::DrawTabs() {
    paint_.ClearRect(kTabArea);
    paint_.ClearRect({kWorkArea.left, kInfoHeadRow.top, kWorkArea.right, kWorkArea.bottom});
    DrawGrid(paint_);
    for (int tab = 0; tab < std::ssize(tabs_); ++tab) DrawLabel(tab);
    if (tabs_.empty()) DrawNoInfo(paint_, layout_);
}

void TabPage::DrawLabel(int tab) {
    const Point at{kFirstLabelAt.x + kTabWidth * (tab % kTabsInRow),
                   kFirstLabelAt.y + kTabHeight * (tab / kTabsInRow)};
    paint_.DrawFontText(at, tabs_[tab].label, Font::k16,
                        tab == current_ ? platform::kLightCyan : platform::kLightGrey);
}

}  // namespace terminal
