#include "platform/screen/picture_reader.h"

#include <algorithm>
#include <climits>
#include <iterator>

namespace platform {
namespace {

using Note = std::pair<const NotedGlyph, Stamping>;
using Points = std::vector<Point>;

constexpr int kTouchingGap = 2;
// By which the middles of the texts of one line may differ.
constexpr int kLineSlackRows = 6;
constexpr char kSmallZero = 0x80;

Glyph ShapeOf(const NotedGlyph& glyph) {
    return {common::BytesOf(glyph.rows), glyph.width, glyph.height, {}};
}

int PixelOf(const Picture& picture, const NotedGlyph& glyph, Point at) {
    return picture.GetPixel({glyph.x + at.x, glyph.y + at.y});
}

// At the top and at the bottom of its cell, where the neighbouring lines of text may reach.
int MarginRows(const NotedGlyph& glyph) { return glyph.height * 3 / 16; }

// Whether more than half of the pixels that the glyph paints have this colour.
bool IsMostly(const Picture& picture, const NotedGlyph& glyph, int colour) {
    const Glyph shape = ShapeOf(glyph);
    int balance = 0;
    for (int y = 0; y < glyph.height; ++y)
        for (int x = 0; x < glyph.width; ++x)
            if (shape.IsPainted({x, y}, glyph.halfToned))
                balance += PixelOf(picture, glyph, {x, y}) == colour ? 1 : -1;
    return balance > 0;
}

// ---- Whether one glyph stands

// How many of some pixels lie in each row and each column of a cell.
struct Spread {
    Spread(const NotedGlyph& glyph, const Points& points) : rows(glyph.height), columns(glyph.width) {
        for (const Point at : points) {
            ++rows[at.y];
            ++columns[at.x];
        }
    }

    std::vector<int> rows;
    std::vector<int> columns;
};

// A glyph's cell on the picture, pixel by pixel.
struct Comparison {
    Points standing;
    Points missing;
    // In the glyph's colour, where it paints nothing.
    Points extra;
    // The commonest of the other colours where it paints nothing; none in a filled cell.
    std::optional<int> paper;
};

Comparison Compare(const Picture& picture, const NotedGlyph& glyph) {
    const Glyph shape = ShapeOf(glyph);
    Comparison cell;
    std::array<int, Palette().size()> papers{};
    for (int y = 0; y < glyph.height; ++y) {
        for (int x = 0; x < glyph.width; ++x) {
            const int pixel = PixelOf(picture, glyph, {x, y});
            if (shape.IsPainted({x, y}, glyph.halfToned))
                (pixel == glyph.colour ? cell.standing : cell.missing).push_back({x, y});
            else if (pixel == glyph.colour)
                cell.extra.push_back({x, y});
            else
                ++papers[pixel];
        }
    }
    if (const auto most = std::ranges::max_element(papers); *most > 0) cell.paper = most - papers.begin();
    return cell;
}

bool LieOnStraightLine(const Points& points) {
    return std::ranges::all_of(points, [&](Point at) { return at.x == points[0].x; }) ||
           std::ranges::all_of(points, [&](Point at) { return at.y == points[0].y; });
}

// No more than a level line and one of any slope can leave.
bool LieOnThinLines(const NotedGlyph& glyph, Points points) {
    const Spread all(glyph, points);
    const int fullestRow = std::ranges::max_element(all.rows) - all.rows.begin();
    std::erase_if(points, [&](Point at) { return at.y == fullestRow; });
    const Spread rest(glyph, points);
    return std::ranges::max(rest.rows) <= 1 || std::ranges::max(rest.columns) <= 1;
}

// Whether what is wrong between the first and the last rows can be the work of lines.
bool IsOnlyCrossed(const Picture& picture, const NotedGlyph& glyph, const Comparison& cell) {
    const int margin = MarginRows(glyph);
    const auto isInside = [&](Point at) { return at.y >= margin && at.y < glyph.height - margin; };
    Points wrong;
    std::ranges::copy_if(cell.missing, std::back_inserter(wrong), isInside);
    Points erased = wrong;
    std::erase_if(erased, [&](Point at) { return PixelOf(picture, glyph, at) != cell.paper; });
    std::ranges::copy_if(cell.extra, std::back_inserter(wrong), isInside);
    return erased.empty() ? LieOnThinLines(glyph, wrong) : LieOnStraightLine(wrong);
}

// A line of the glyph's colour along the place of a "-" or a "|" doesn't bring it back.
bool IsMoreThanLines(const NotedGlyph& glyph, const Comparison& cell) {
    const Spread standing(glyph, cell.standing);
    const Spread extra(glyph, cell.extra);
    const auto isLine = [](int own, int others, int length) {
        return others > 1 || (others == 1 && own == length - 1);
    };
    const auto isLineRow = [&](Point at) {
        return isLine(standing.rows[at.y], extra.rows[at.y], glyph.width);
    };
    Points besideRows = cell.extra;
    std::erase_if(besideRows, isLineRow);
    const Spread beside(glyph, besideRows);
    const auto own = std::ranges::count_if(cell.standing, [&](Point at) {
        return !isLineRow(at) && !isLine(standing.columns[at.x], beside.columns[at.x], glyph.height);
    });
    return own * 4 >= std::ssize(cell.standing);
}

// Nothing when the glyph doesn't stand; else the higher, the more of the cell it explains.
std::optional<int> Match(const Picture& picture, const NotedGlyph& glyph) {
    if (!IsMostly(picture, glyph, glyph.colour)) return std::nullopt;
    const Comparison cell = Compare(picture, glyph);
    if (!cell.paper || !IsOnlyCrossed(picture, glyph, cell) || !IsMoreThanLines(glyph, cell))
        return std::nullopt;
    // What the next line of text paints into the cell must not make a glyph lose to one of its own strokes.
    constexpr int kWeightOfStanding = 4;
    return kWeightOfStanding * std::ssize(cell.standing) - std::ssize(cell.missing) - std::ssize(cell.extra);
}

// ---- Rivals

// The glyphs that stand, best first.
std::vector<const Note*> FindMatches(const Picture& picture, const std::map<NotedGlyph, Stamping>& glyphs) {
    std::map<std::pair<int, uint64_t>, const Note*, std::greater<>> ranking;
    for (const Note& note : glyphs)
        if (const std::optional<int> score = Match(picture, note.first))
            ranking[{*score, note.second.number}] = &note;
    std::vector<const Note*> matches;
    for (const auto& [rank, note] : ranking) matches.push_back(note);
    return matches;
}

// A glyph loses when most of it lies on better ones, or between the margins of their cells.
void DropRivals(std::vector<const Note*>& matches) {
    Picture taken;
    std::vector<const Note*> winners;
    for (const Note* note : matches) {
        const NotedGlyph& glyph = note->first;
        if (!IsMostly(taken, glyph, kBlack)) continue;
        const int margin = MarginRows(glyph);
        taken.Fill(
            {glyph.x, glyph.y + margin, glyph.x + glyph.width - 1, glyph.y + glyph.height - 1 - margin},
            kWhite);
        taken.Stamp({glyph.x, glyph.y}, ShapeOf(glyph), kWhite);
        winners.push_back(note);
    }
    matches = std::move(winners);
}

// ---- From glyphs to texts

// In the smallest font a single byte is square too.
int BytesWide(const NotedGlyph& glyph) { return glyph.width >= glyph.height && glyph.height > 8 ? 2 : 1; }

// For each byte. Wider gaps between small letters part the columns of a table.
int WidestSpacing(const NotedGlyph& glyph) { return glyph.height >= 24 ? 20 : BytesWide(glyph) == 2 ? 8 : 6; }

// The pixels for each byte between a glyph and what begins at x, when they may be parts of one text.
std::optional<int> SpacingBehind(const NotedGlyph& left, const NotedGlyph& right, int x) {
    if (left.y != right.y || left.height != right.height || left.colour != right.colour) return std::nullopt;
    const int spacing = (x - left.x - left.width) / BytesWide(left);
    if (spacing < -kTouchingGap || spacing > WidestSpacing(left)) return std::nullopt;
    return spacing;
}

// A text is spaced evenly: a gap that is wider than the one before or behind it lies between two texts.
std::vector<bool> FindWhichContinue(const std::vector<const Note*>& notes) {
    std::vector<int> spacings(notes.size() + 1, INT_MAX);
    for (size_t i = 1; i < notes.size(); ++i) {
        const auto& [glyph, stamping] = *notes[i];
        spacings[i] =
            SpacingBehind(notes[i - 1]->first, glyph, glyph.x - stamping.blanksWidth).value_or(INT_MAX);
    }
    std::vector<bool> continues(notes.size());
    for (size_t i = 1; i < notes.size(); ++i)
        continues[i] = spacings[i] != INT_MAX &&
                       spacings[i] <= std::max(kTouchingGap, std::min(spacings[i - 1], spacings[i + 1]));
    return continues;
}

bool IsSmallDigit(const NotedGlyph& glyph) {
    return glyph.text.size() == 1 && glyph.text[0] >= kSmallZero && glyph.text[0] <= kSmallZero + 9;
}

std::vector<ShownText> JoinIntoTexts(const std::vector<const Note*>& notes) {
    const std::vector<bool> continues = FindWhichContinue(notes);
    std::vector<ShownText> texts;
    for (size_t i = 0; i < notes.size(); ++i) {
        const auto& [glyph, stamping] = *notes[i];
        if (continues[i])
            texts.back().text += stamping.blanks;
        else
            texts.push_back({{glyph.x, glyph.y}, glyph.height, glyph.colour, {}});
        ShownText& shown = texts.back();
        shown.width = glyph.x + glyph.width - shown.at.x;
        if (!IsSmallDigit(glyph)) {
            shown.text += glyph.text;
            continue;
        }
        if (!continues[i] || !stamping.blanks.empty() || !IsSmallDigit(notes[i - 1]->first))
            shown.text += '.';
        shown.text += static_cast<char>(glyph.text[0] - kSmallZero + '0');
    }
    return texts;
}

Point MiddleOf(const NotedGlyph& glyph) {
    return {glyph.x + (glyph.width - 1) / 2, glyph.y + (glyph.height - 1) / 2};
}

}  // namespace

void PictureReader::Note(Point at, const Glyph& glyph, int colour, bool halfToned) {
    if (glyph.text.empty()) return;
    NotedGlyph noted{at.y,
                     glyph.height,
                     at.x,
                     glyph.width,
                     colour,
                     halfToned,
                     std::string(glyph.text),
                     std::string(common::TextOf(glyph.rows.first(glyph.RowBytes() * glyph.height)))};
    Stamping stamping;
    if (lastBlank_ && SpacingBehind(lastBlank_->first, noted, at.x)) {
        const auto& [blank, before] = *lastBlank_;
        stamping.blanks = before.blanks + blank.text;
        stamping.blanksWidth = before.blanksWidth + at.x - blank.x;
    }
    stamping.number = ++stamps_;
    lastBlank_.reset();
    if (noted.rows.find_first_not_of('\0') == noted.rows.npos)
        lastBlank_ = {std::move(noted), std::move(stamping)};
    else
        glyphs_.insert_or_assign(std::move(noted), std::move(stamping));
}

void PictureReader::NoteMoved(const Picture& picture, Rect area, Point shift) {
    std::vector<std::pair<NotedGlyph, Stamping>> moved;
    for (const auto& [glyph, stamping] : glyphs_)
        if (area.Holds(MiddleOf(glyph))) moved.emplace_back(glyph, stamping);
    for (auto& [glyph, stamping] : moved) {
        glyph.x += shift.x;
        glyph.y += shift.y;
        stamping.number = ++stamps_;
        if (Match(picture, glyph)) glyphs_.insert_or_assign(glyph, stamping);
    }
}

std::vector<ShownText> PictureReader::Read(const Picture& picture, Rect area) const {
    auto notes = FindMatches(picture, glyphs_);
    DropRivals(notes);
    std::erase_if(notes, [&](const auto* note) { return !area.Holds(MiddleOf(note->first)); });
    std::ranges::sort(notes, [](const auto* a, const auto* b) { return a->first < b->first; });
    std::vector<ShownText> texts = JoinIntoTexts(notes);
    std::ranges::stable_sort(texts, {},
                             [](const ShownText& shown) { return std::pair(shown.at.y, shown.at.x); });
    return texts;
}

std::string JoinIntoLines(std::vector<ShownText> texts) {
    const auto middleOf = [](const ShownText& shown) { return shown.at.y + shown.height / 2; };
    std::ranges::stable_sort(texts, {}, middleOf);
    std::string lines;
    for (auto first = texts.begin(), end = first; first != texts.end(); first = end) {
        const int lowest = middleOf(*first) + kLineSlackRows;
        end = std::find_if(first, texts.end(),
                           [&](const ShownText& shown) { return middleOf(shown) > lowest; });
        std::stable_sort(first, end, [](const ShownText& a, const ShownText& b) { return a.at.x < b.at.x; });
        if (!lines.empty()) lines += '\n';
        for (auto shown = first; shown != end; ++shown) {
            if (shown != first && shown->at.x > shown[-1].at.x + shown[-1].width + kTouchingGap) lines += ' ';
            lines += shown->text;
        }
    }
    return lines;
}

}  // namespace platform
