#include "terminal/quotes/panels/sector_view.h"

#include "common/text.h"
#include "terminal/core/draw/number_text.h"
#include "terminal/core/terminal.h"
#include "terminal/quotes/panels/list_rank.h"

namespace terminal {
namespace {

constexpr size_t kMostRows = 8;
constexpr int kHeadY = 266;
constexpr int kFirstRowY = 286;
constexpr int kRowHeight = 19;

constexpr int kNameX = 459;
constexpr int kMembersX = 529;
constexpr int kRisingX = 566;
constexpr int kRankX = 603;
constexpr int kUnderlineRight = 634;

constexpr struct {
    int x;
    const char* text;
} kHeads[] = {{kNameX, "所属板块"}, {kMembersX, "家数"}, {567, "上涨"}, {605, "排名"}};

int RowY(int row) { return kFirstRowY + kRowHeight * row; }

void DrawRow(Painter& paint, int row, const CustomList& block, ListRank rank) {
    const int y = RowY(row);
    paint.DrawFontText({kNameX, y}, block.name, Font::k16, Colour::kMenuItem);
    paint.DrawFontText({kMembersX, y}, common::Format("%4zu", block.stocks.size()), Font::k16,
                       Colour::kLevel);
    paint.DrawFontText({kRisingX, y}, common::Format("%4d", rank.rising), Font::k16, Colour::kRise);
    paint.DrawFontText({kRankX, y}, CountText(rank.rank), Font::k16, Colour::kLevel);
}

void DrawInfoTabUnderline(Painter& paint, int row, bool isShown) {
    const int y = RowY(row) + CellHeight(Font::k16);
    paint.Line({kNameX, y}, {kUnderlineRight, y}, isShown ? Colour::kLevel : Colour::kBackground);
}

}  // namespace

void SectorView::Draw(const PanelCommand& command, StockRef stock) {
    if (command.IsFull()) {
        for (const auto& head : kHeads)
            terminal_.paint.DrawFontText({head.x, kHeadY}, head.text, Font::k16, Colour::kTableHead);
        DrawRows(stock);
        selected_ = 0;
        if (!lists_.empty()) DrawInfoTabUnderline(terminal_.paint, selected_, true);
    }
    MoveSelection(command.sectorRow);
}

std::optional<int> SectorView::ChosenList() const {
    if (lists_.empty()) return {};
    return lists_[selected_];
}

void SectorView::DrawRows(StockRef stock) {
    lists_.clear();
    for (int kind = kListKinds - 1; kind > kSelfSelectedKind; --kind)
        for (int i = 0; i < kListsOfKind && lists_.size() < kMostRows; ++i) {
            const CustomList& block = terminal_.customLists.List(kind, i);
            if (block.name.empty() || !terminal_.customLists.TestSecurityFlag(stock, kind, i)) continue;
            const int list = CustomListNumber(kind, i);
            DrawRow(terminal_.paint, static_cast<int>(lists_.size()), block,
                    RankInList(terminal_, stock, list));
            lists_.push_back(list);
        }
}

void SectorView::MoveSelection(Step step) {
    const int row = selected_ + static_cast<int>(step);
    if (step == Step::kNone || row < 0 || row >= std::ssize(lists_)) return;
    DrawInfoTabUnderline(terminal_.paint, selected_, false);
    selected_ = row;
    DrawInfoTabUnderline(terminal_.paint, selected_, true);
}

}  // namespace terminal
