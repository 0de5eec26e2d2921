#include "terminal/info/security/fact_sheet.h"

#include "common/text.h"
#include "terminal/core/base/numbers.h"

namespace terminal {
namespace {

constexpr Point kNameAt{271, 15};
constexpr Point kDateLabelAt{448, 40};
constexpr Point kDateAt{520, 40};
constexpr int kTitleX = 32;
constexpr int kTitleRise = 8;
constexpr size_t kMostBytes = 20;

std::string CopyNonBlank(std::string text) {
    std::erase(text, ' ');
    return std::string(common::Cut(common::FieldText(text), kMostBytes));
}

// Of the B shares' prices.
const char* ForeignCurrency(StockRef stock) {
    if (stock.category != common::kBShares) return "";
    return stock.market == kShanghai ? "美" : stock.market == kShenzhen ? "港" : "";
}

}  // namespace

void DrawFactSheet(Painter& paint, StockRef stock, const FactSheet& sheet) {
    paint.DrawStockName(kNameAt, stock, Font::k24, Colour::kName);
    paint.DrawFontText(kDateLabelAt, "更新日期:", Font::k16, Colour::kCursor);
    for (const auto& [title, area] : sheet.boxes) {
        paint.Outline(area, Colour::kText);
        paint.DrawFontText({kTitleX, area.top - kTitleRise}, title, Font::k16, Colour::kText);
    }
    for (const Fact& fact : sheet.facts)
        paint.DrawFontText(fact.labelAt, fact.label, Font::k16, Colour::kCursor, Colour::kBackground,
                           fact.labelSpacing);
}

bool DrawUpdateDate(Painter& paint, std::string_view date) {
    constexpr int kFirstDate = 20000001;
    const bool isFilledIn = common::ParseInt(date) >= kFirstDate;
    if (isFilledIn)
        paint.DrawFontText(kDateAt, DateFact(date), Font::k16, Colour::kLevel);
    else
        paint.DrawFontText(kDateAt, "资料尚未输入!", Font::k16, Colour::kTitle);
    return isFilledIn;
}

void DrawFacts(Painter& paint, StockRef stock, std::span<const Fact> facts,
               const std::function<std::string(std::string_view field)>& read) {
    for (const Fact& fact : facts) {
        std::string text = CopyNonBlank(read(fact.field));
        if (fact.text && !text.empty()) text = fact.text(text);
        if (text.empty()) continue;
        if (std::string_view(fact.unit).starts_with("元")) text += ForeignCurrency(stock);
        paint.DrawFontText({fact.valueX, fact.labelAt.y}, text + fact.unit, Font::k16, Colour::kLevel);
    }
}

std::string PositiveFact(std::string_view value) {
    return common::ParseDouble(value) > 0 ? std::string(value) : "";
}

std::string DateFact(std::string_view value) {
    const int date = common::ParseInt(value);
    if (date <= 0) return {};
    return common::Format("%04d年%02d月%02d日", date / 10000, date / 100 % 100, date % 100);
}

}  // namespace terminal
