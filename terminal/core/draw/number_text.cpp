#include "terminal/core/draw/number_text.h"

#include <algorithm>
#include <cmath>

#include "common/datatree/font_files.h"
#include "common/text.h"
#include "common/volume.h"
#include "terminal/core/tables/quote_figures.h"

namespace terminal {
namespace {

using common::Format;
using common::kInHundreds;
using enum NumberFormat;

constexpr int kWidth = 7;
constexpr int kMostDecimals = 5;

std::string RightAligned(std::string text, size_t width) {
    return text.insert(0, width - std::min(width, text.size()), ' ');
}

std::string SignText(int64_t value, Sign sign) {
    if (sign == Sign::kNone) return "";
    if (value == 0) return " ";
    if (sign == Sign::kArrow) return {value > 0 ? common::kRiseArrow : common::kFallArrow};
    return value > 0 ? "+" : "-";
}

std::string FractionText(uint64_t rest, uint64_t divisor, FixedFlags flags) {
    std::string digits(std::clamp(flags.decimals, 0, kMostDecimals), '0');
    for (char& digit : digits) {
        digit += static_cast<char>(rest * 10 / divisor);
        rest = rest * 10 % divisor;
    }
    return flags.point ? "." + digits : SmallDigits(digits);
}

std::string Fitted(std::string text, size_t width, bool mayUseUnit) {
    constexpr size_t kUnitDigits = 4;
    if (mayUseUnit && text.size() > std::max(width, kUnitDigits) && text.size() <= width + 2)
        text.replace(text.size() - kUnitDigits, kUnitDigits, "万");
    if (text.size() > width) {
        text.resize(width);
        if (text.ends_with('.')) text.pop_back();
    }
    return RightAligned(std::move(text), width);
}

// Without its fraction, and small enough to be multiplied.
int64_t Whole(double value) { return static_cast<int64_t>(std::clamp(value, -1e15, 1e15)); }

std::string WholeText(int64_t value, int width = kWidth) { return FormatFixedPoint(value, 1, width); }

// A real that is too wide takes the cells that it needs.
std::string RealText(double value, int width, int decimals, std::string_view unit = "") {
    return RightAligned(Format("%.*f", decimals, value).append(unit), width);
}

std::string MainlandText(double value, int width) {
    if (value >= 1e8) return RealText(value / 1e8, width, 1, "亿");
    if (value >= 1e4) return RealText(value / 1e4, width, 1, "万");
    return RealText(std::trunc(value), width, 0);
}

// An amount up to the turnover of a whole market.
std::string MarketAmountText(double yuan, int width) {
    constexpr double kTrillion = 1e12;
    if (yuan < kTrillion) return MainlandText(yuan, width);
    return RealText(yuan / kTrillion, width, yuan < 10 * kTrillion ? 2 : 1, "万亿");
}

std::string HongKongText(int64_t value, int width = kWidth) {
    constexpr FixedFlags kThousandths{.point = true, .decimals = 3};
    const int64_t size = std::abs(value);
    if (size >= 1'000'000'000)
        return FormatFixedPoint(value / 1'000'000, 1000, width - 1, kThousandths) + "B";
    if (size >= 10'000'000) return FormatFixedPoint(value / 1000, 1000, width - 1, kThousandths) + "M";
    return WholeText(value, width);
}

bool IsInHundreds(uint32_t volume, StockRef stock) { return volume > kInHundreds && !stock.IsIndex(); }

// Shares in Hong Kong, lots elsewhere.
std::string VolumeText(uint32_t volume, int lot, StockRef stock, int width) {
    const bool inHundreds = IsInHundreds(volume, stock);
    const int64_t hundreds = volume & ~kInHundreds;
    if (stock.market == kHongKong) return HongKongText(inHundreds ? hundreds * 100 : volume);
    return inHundreds ? WholeText(hundreds / lot * 100) : WholeText(volume / lot, width);
}

int VolumeWidth(NumberFormat format) { return IsCompact(format) ? kWidth - 1 : kWidth; }

std::string IndexVolumeText(uint32_t volume, int market, NumberFormat format) {
    const bool isInPanel = format == kPanelLeft || format == kPanelRight;
    if (market == kHongKong) {
        const int width = isInPanel ? kWidth : kWidth + 1;
        return volume == 0 ? Dashes().append(width - kWidth, ' ')
                           : HongKongText(int64_t{volume} * 100, width);
    }
    const int width = format == kIndexPanel ? 9 : isInPanel || format == kListVolume ? kWidth : 8;
    if (volume == 0) return Dashes(width);
    return format == kIndexPanel ? MainlandText(volume, width) : WholeText(volume, width);
}

int PriceWidth(StockRef stock, NumberFormat format) {
    if (!IsCompact(format)) return kWidth;
    return IsNineLevelKind(stock) ? 6 : 5;
}

// An index is rounded where its last digit isn't shown.
int RoundingOf(PriceScale scale, StockRef stock) {
    const bool isCut = scale.divisor > std::pow(10, scale.decimals);
    return stock.IsIndex() && stock.market != kHongKong && isCut ? 5 : 0;
}

int AmountWidth(StockRef stock, NumberFormat format) {
    const bool isMainlandIndex = stock.IsIndex() && stock.market != kHongKong;
    switch (format) {
        case kTrendCursor:
            return kWidth;
        case kListAmount:
            return stock.IsIndex() ? 9 : kWidth;
        case kChartCursor:
            return 8;
        case kChartScale:
            return isMainlandIndex ? 8 : 9;
        case kBottomLine:
            return isMainlandIndex ? 9 : 8;
        default:
            return 9;
    }
}

std::string IndexAmountText(double amount, int market, NumberFormat format, int width) {
    if (market == kHongKong || format == kTrendCursor)
        return RealText(std::trunc(amount / (format == kChartCursor ? 10 : 100)), width, 0);
    return MarketAmountText(amount * (format == kChartCursor || format == kChartScale ? 1000 : 100), width);
}

std::string StockAmountText(double amount, int market, NumberFormat format, int width) {
    if (format == kListAmount || format == kBottomLine) return FormatFixedPoint(Whole(amount), 100, width);
    if (market == kHongKong)
        return HongKongText(Whole(amount * (format == kChartCursor ? 1000 : 100)), width);
    return FormatFixedPoint(Whole(amount), format == kChartCursor ? 10 : 100, width,
                            {.point = true, .decimals = 1});
}

bool IsPositive(double value) { return std::isfinite(value) && value > 0; }
bool IsMissing(double value) { return !IsPositive(std::abs(value)); }

}  // namespace

std::string FormatFixedPoint(int64_t value, int divisor, int width, FixedFlags flags) {
    const uint64_t size = value < 0 ? -static_cast<uint64_t>(value) : value;
    const uint64_t unit = std::max(divisor, 1);
    return Fitted(
        SignText(value, flags.sign) + std::to_string(size / unit) + FractionText(size % unit, unit, flags),
        std::max(width, 0), flags == FixedFlags{});
}

std::string SmallDigits(std::string text) {
    for (char& character : text)
        if (character >= '0' && character <= '9') character = common::SmallDigit(character);
    return text;
}

std::string Dashes(int width) { return RightAligned("-- ", width); }

bool StandsOut(int32_t price, StockRef stock, NumberFormat format) {
    return IsCompact(format) && (stock.market == kShanghai || stock.market == kShenzhen) &&
           price >= 1'000'000;
}

std::string PriceText(int32_t price, PriceScale scale, StockRef stock, NumberFormat format) {
    const int width = StandsOut(price, stock, format) ? 6 : PriceWidth(stock, format);
    if (price <= 1) return Dashes(width);
    return FormatFixedPoint(int64_t{price} + RoundingOf(scale, stock), scale.divisor, width,
                            {.decimals = scale.decimals});
}

std::string PriceChangeText(int32_t price, int32_t reference, PriceScale scale, NumberFormat format) {
    if (price == 0 || price == reference) return Dashes();
    return FormatFixedPoint(int64_t{price} - reference, scale.divisor, format == kTradeList ? 6 : kWidth,
                            {.sign = Sign::kArrow, .decimals = scale.decimals});
}

std::string CurrentVolumeText(uint32_t volume, int lot, StockRef stock, NumberFormat format) {
    if (volume == 0) return Dashes(VolumeWidth(format));
    const bool isInLots = (format == kPanelRight || format == kCompactBook) && !IsInHundreds(volume, stock);
    return VolumeText(volume, isInLots ? 1 : lot, stock, VolumeWidth(format));
}

std::string TotalVolumeText(uint32_t volume, int lot, StockRef stock, NumberFormat format) {
    if (stock.IsIndex()) return IndexVolumeText(volume, stock.market, format);
    return volume == 0 ? Dashes() : VolumeText(volume, lot, stock, kWidth);
}

std::string VolumeSignedText(int32_t volume, int lot, bool inHundreds, StockRef stock, NumberFormat format) {
    if (volume == 0) return Dashes(VolumeWidth(format));
    if (stock.market == kHongKong)
        return HongKongText(int64_t{volume} * (stock.IsIndex() || inHundreds ? 100 : 1));
    if (stock.IsIndex()) return WholeText(volume);
    return WholeText(int64_t{volume} / lot * (inHundreds ? 100 : 1), VolumeWidth(format));
}

std::string AmountRealText(float value) { return IsPositive(value) ? MainlandText(value, 8) : Dashes(8); }

std::string NumberRealText(float amount, StockRef stock, NumberFormat format) {
    const int width = AmountWidth(stock, format);
    if (!IsPositive(amount)) return Dashes(width);
    return (stock.IsIndex() ? IndexAmountText : StockAmountText)(amount, stock.market, format, width);
}

std::string AmountFloatText(float amount, StockRef stock) {
    if (IsMissing(amount)) return Dashes();
    return stock.market == kHongKong ? HongKongText(Whole(amount)) : WholeText(Whole(amount / 1e4));
}

std::string Real92Text(double value) {
    return IsMissing(value) ? Dashes(8) + " " : RealText(value, 9, 2).substr(0, 9);
}

std::string PercentText(int32_t hundredths, Sign sign) {
    if (hundredths == 0) return Dashes();
    return FormatFixedPoint(hundredths, 100, kWidth - 1, {.sign = sign, .point = true, .decimals = 2}) + "%";
}

std::string HundredthsText(int32_t hundredths) {
    return hundredths == 0 ? Dashes()
                           : FormatFixedPoint(hundredths, 100, kWidth, {.point = true, .decimals = 2});
}

std::string CountText(int count) { return count == 0 ? Dashes(4) : WholeText(count, 4); }

std::string OrderImbalanceText(int64_t bids, int64_t asks) {
    if (bids + asks == 0) return Dashes();
    return RealText(100.0 * static_cast<double>(bids - asks) / static_cast<double>(bids + asks), kWidth, 2);
}

std::string TimeText(int minutes, bool compact) {
    const std::string rest = Format("%02d", minutes % 60);
    return Format("%02d", minutes / 60) + (compact ? SmallDigits(rest) : ":" + rest);
}

std::string MonthDayTimeText(int32_t date, int minutes) {
    return Format("%04d%02d%02d", date % 10000, minutes / 60, minutes % 60);
}

std::string ClockText(int32_t hhmmss) {
    return Format("%02d:%02d:%02d", hhmmss / 10000, hhmmss / 100 % 100, hhmmss % 100);
}

std::string PageNumberText(int page, int pageCount) {
    return Format(pageCount >= 100 ? "%03d页/共%03d页" : "第%02d页/共%02d页", page + 1, pageCount);
}

}  // namespace terminal
