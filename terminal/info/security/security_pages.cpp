#include "terminal/info/security/security_pages.h"

#include "terminal/core/menus/navigation.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

// 0 when the number leads nowhere.
ScreenCode PageOfNumber(std::string_view number, StockRef stock, ScreenCode from) {
    const bool isWithReport = from == kStockPeriodReportCode || from == kShareChangesCode;
    if (number == "01")
        return stock.IsIndex() ? kIndexMinutesCode
               : isWithReport  ? kStockPeriodReportCode
                               : kTradeDetailsCode;
    if (number == "02")
        return stock.IsIndex() ? kIndexFiveMinutesCode : isWithReport ? kShareChangesCode : kPriceTableCode;
    if (number == "10") return kCompanyTextCode;
    return number == "11" && !stock.IsIndex() ? kCompanyFactsCode : 0;
}

}  // namespace

void SwitchStockInfoItem(Terminal& terminal, std::string_view typed) {
    ScreenContext& context = terminal.context;
    const ScreenCode code = PageOfNumber(typed, context.stock, context.code);
    if (code == 0 || code == context.code) return;
    // The way from the report to the ex-rights data and back keeps the period.
    const int item = context.item;
    GoToScreen(terminal, code);
    context.item = item;
}

void DrawCaution(Painter& paint) {
    constexpr char kCaution[] = "以上数据仅供参考，用户需谨慎采信";
    paint.DrawCentred(kFootLineY, kCaution, Font::k16, Colour::kTitle);
}

}  // namespace terminal
