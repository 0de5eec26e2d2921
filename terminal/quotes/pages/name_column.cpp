#include "terminal/quotes/pages/name_column.h"

#include <map>

#include "terminal/core/base/read_watch.h"
#include "terminal/core/tables/quote_figures.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr int kNameOverhang = 3;
constexpr int kMarksWidth = 5;
constexpr int kCursorMargin = 2;

// From the top left corner behind the name.
struct Stroke {
    Point from;
    Point to;
};
constexpr Stroke kPlusSign[] = {{{2, 1}, {2, 5}}, {{1, 3}, {3, 3}}};
constexpr Stroke kSquare[] = {{{1, 7}, {3, 7}}, {{1, 9}, {3, 9}}, {{1, 7}, {1, 9}}, {{3, 7}, {3, 9}}};
constexpr Stroke kBars[] = {{{1, 11}, {1, 14}}, {{3, 11}, {3, 14}}};
constexpr Point kDiamondMiddle{2, 12};

// Whether securities have a file of recent news. Each folder is looked for once and none is listed, although
// most files are missing.
class MarkFiles {
public:
    explicit MarkFiles(const Session& session) : session_(session) {}

    bool Has(int market, std::string_view code) {
        return CanRead(BuildInfoMarkPath(market, code, InfoMarks::kOwn, session_.infoRoot)) ||
               CanRead(BuildInfoMarkPath(market, code, InfoMarks::kRecent, session_.infoRoot));
    }

private:
    bool CanRead(const std::string& path) {
        if (path.empty()) return false;
        const platform::Result result = ReadUnlessPausing(path, [&] {
            const std::string name(platform::FolderPart(path));
            const platform::Folder& folder = folders_.try_emplace(name, name).first->second;
            return platform::File().Open(folder.File(platform::FileNamePart(path)), platform::Access::kRead);
        });
        // To ask each time whether one is only away would take longer than all else.
        if (platform::Failed(result) && result != platform::kNotFound) ReadWatch::NoteUnread(path);
        return !platform::Failed(result);
    }

    const Session& session_;
    std::map<std::string, platform::Folder> folders_;
};

void DrawMarks(Terminal& terminal, StockRef stock, Point corner, MarkFiles& files) {
    const auto draw = [&](std::span<const Stroke> mark, Colour colour) {
        for (const auto& [from, to] : mark)
            terminal.paint.Line({corner.x + from.x, corner.y + from.y}, {corner.x + to.x, corner.y + to.y},
                                colour);
    };
    const QuoteSlot& slot = terminal.tables.Slot(stock);
    if (HasNewsFlag(terminal.tables, stock)) draw(kPlusSign, Colour::kRise);
    if (slot.hasNews) draw(kSquare, Colour::kFrame);
    if (HasStatusCharacters(terminal.tables, stock)) {
        if (HasSpecialStatus(terminal.tables, stock)) draw(kBars, Colour::kFrame);
    } else if (files.Has(stock.market, slot.code)) {
        terminal.paint.DrawDiamond({corner.x + kDiamondMiddle.x, corner.y + kDiamondMiddle.y},
                                   Colour::kFallingCandle);
    }
}

}  // namespace

void DrawNameColumn(Terminal& terminal, std::span<const StockRef> page, const PageRows& rows, int x,
                    int list) {
    const int left = x - kNameOverhang;
    const int marksLeft = left + CellWidth(rows.font) * static_cast<int>(kNameBytes);
    MarkFiles files(terminal.session);
    for (int row = 0; row < rows.count; ++row) {
        const int y = rows.TopOf(row);
        terminal.paint.ClearRect({left, y, marksLeft + kMarksWidth - 1, y + CellHeight(rows.font) - 1});
        if (row >= std::ssize(page)) continue;
        DrawNameCell(terminal, page[row], {x, y}, rows.font, list);
        if (!page[row].IsIndex()) DrawMarks(terminal, page[row], {marksLeft, y}, files);
    }
}

void DrawNameCell(Terminal& terminal, StockRef stock, Point at, Font font, int list) {
    const bool isFavourite = !stock.IsIndex() && list != CustomListNumber(kSelfSelectedKind, 0) &&
                             terminal.customLists.TestSecurityFlag(stock, kSelfSelectedKind, 0);
    std::string name(CutDrawn(terminal.tables.QuoteOf(stock).name, kNameBytes));
    name.resize(kNameBytes, ' ');
    terminal.paint.DrawFontText({at.x - kNameOverhang, at.y}, name, font,
                                isFavourite ? Colour::kPrompt : Colour::kText,
                                QuoteBackground(IsQuoteMarked(terminal.tables, stock)));
}

void DrawRowCursor(Painter& paint, int left, int right, const PageRows& rows, int row, bool isOn) {
    const int y = rows.TopOf(row);
    paint.Outline({left, y - kCursorMargin, right, y + CellHeight(rows.font)},
                  isOn ? Colour::kFrame : Colour::kBackground);
}

}  // namespace terminal
