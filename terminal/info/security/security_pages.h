// The pages about one security, which are a detour of its pictures and charts. A typed number leads from one
// to another.
#pragma once

#include <string_view>

#include "terminal/core/draw/painter.h"
#include "terminal/core/screen_context.h"

namespace terminal {

struct Terminal;

constexpr ScreenCode kIndexMinutesCode = 0x50010000;
constexpr ScreenCode kIndexFiveMinutesCode = 0x51020000;
constexpr ScreenCode kTradeDetailsCode = 0x50040000;
constexpr ScreenCode kPriceTableCode = 0x51050000;
// The item of both reports is the BarPeriod of the chart that they belong to.
constexpr ScreenCode kIndexPeriodReportCode = 0x51030000;
constexpr ScreenCode kStockPeriodReportCode = 0x50060000;
constexpr ScreenCode kCompanyFactsCode = 0x53090000;

constexpr int kFootLineY = 423;

// For a number that was typed before Enter. Nothing for one that means nothing here, or this very page.
void SwitchStockInfoItem(Terminal& terminal, std::string_view typed);

// At the foot of figures that others have brought.
void DrawCaution(Painter& paint);

}  // namespace terminal
