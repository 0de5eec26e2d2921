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

// Each counts ten thousand of the one before.
constexpr std::string_view kUnits[] = {"", "万", "亿", "万亿"};
constexpr size_t kDigitsOfUnit = 4;

// A number that is too wide is cut off at the smallest unit that fits, with as many decimals as there is room
// for. Where none fits, it shows its beginning.
std::string InUnit(const std::string& digits, size_t width) {
    if (digits.size() <= width) return digits;
    for (size_t i = 1; i < std::size(kUnits) && digits.size() > i * kDigitsOfUnit; ++i) {
        std::string text = digits.substr(0, digits.size() - i * kDigitsOfUnit);
        if (text.size() + kUnits[i].size() > width) continue;
        const size_t room = width - text.size() - kUnits[i].size();
        if (room > 1) text += "." + digits.substr(text.size(), room - 1);
        return text.append(kUnits[i]);
    }
    return digits.substr(0, width);
}

// Without its fraction, and small enough to be multiplied.
int64_t Whole(double value) { return static_cast<int64_t>(std::clamp(value, -1e15, 1e15)); }

std::string WholeText(int64_t value, int width = kWidth) { return FormatFixedPoint(value, 1, width); }

int WidthIn(NumberFormat format) { return format == kList ? kWidth - 1 : kWidth; }

// What has the width that its format gives it. In a list a blank comes first.
std::string InField(std::string text, NumberFormat format) {
    return format == kList ? text.insert(0, 1, ' ') : text;
}

// A real that is too wide takes the cells that it needs.
std::string RealText(double value, int width, int decimals, std::string_view unit = "") {
    return RightAligned(RoundedText(value, decimals).append(unit), width);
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
    const int64_t firstInMillions = width < kWidth ? 1'000'000 : 10'000'000;
    if (size >= 1'000'000'000)
        return FormatFixedPoint(value / 1'000'000, 1000, width - 1, kThousandths) + "B";
    if (size >= firstInMillions) return FormatFixedPoint(value / 1000, 1000, width - 1, kThousandths) + "M";
    return WholeText(value, width);
}

bool IsInHundreds(uint32_t volume, StockRef stock) { return volume > kInHundreds && !stock.IsIndex(); }

// Shares in Hong Kong, lots elsewhere.
std::string VolumeText(uint32_t volume, int lot, StockRef stock, int width) {
    const bool inHundreds = IsInHundreds(volume, stock);
    const int64_t hundreds = volume & ~kInHundreds;
    if (stock.market == kHongKong) return HongKongText(inHundreds ? hundreds * 100 : volume, width);
    return WholeText(inHundreds ? hundreds / lot * 100 : volume / lot, width);
}

int VolumeWidth(NumberFormat format) { return IsCompact(format) ? kWidth - 1 : WidthIn(format); }

std::string IndexVolumeText(uint32_t volume, int market, NumberFormat format) {
    const bool isNarrow = format == kPanel || format == kList;
    const int width = isNarrow ? WidthIn(format) : kWidth + 1;
    if (market == kHongKong) {
        if (volume != 0) return HongKongText(int64_t{volume} * 100, width);
        return isNarrow ? Dashes(width) : Dashes(kWidth) + " ";
    }
    if (format == kIndexPanel) return volume == 0 ? Dashes(9) : MainlandText(volume, 9);
    return volume == 0 ? Dashes(width) : WholeText(volume, width);
}

int PriceWidth(StockRef stock, NumberFormat format) {
    if (!IsCompact(format)) return WidthIn(format);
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
        case kList:
            return WidthIn(format);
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
    if (format == kList || format == kBottomLine) return TenThousandsText(amount / 100, width);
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
    const size_t cells = std::max(width, 0);
    const std::string whole = std::to_string(size / unit);
    if (flags == FixedFlags{}) return RightAligned(InUnit(whole, cells), cells);
    std::string text = SignText(value, flags.sign) + whole + FractionText(size % unit, unit, flags);
    if (text.size() > cells) {
        text.resize(cells);
        if (text.ends_with('.')) text.pop_back();
    }
    return RightAligned(std::move(text), cells);
}

std::string RoundedText(double value, int decimals, bool plus) {
    std::string text = Format(plus ? "%+.*f" : "%.*f", decimals, value);
    const bool isZero = text.find_first_not_of("-0.") == text.npos;
    if (isZero && text[0] == '-') text.replace(0, 1, plus ? "+" : "");
    return text;
}

std::string DecimalText(double value, int width, DecimalFlags flags) {
    constexpr int kDecimalsOfUnits = 2;
    if (!std::isfinite(value)) return Dashes(width);
    const size_t cells = width;
    const size_t first = flags.inTenThousands ? 1 : 0;
    std::string text;
    for (size_t unit = first; unit < std::size(kUnits); ++unit) {
        for (int decimals = unit == first ? flags.decimals : kDecimalsOfUnits; decimals >= 0; --decimals) {
            text = RoundedText(value, decimals, flags.plus);
            if (unit != first) text += kUnits[unit];
            if (text.size() <= cells) return RightAligned(std::move(text), cells);
        }
        value /= 10000;
    }
    return text.substr(0, cells);
}

std::string TenThousandsText(double tenThousands, int width) {
    return DecimalText(std::trunc(tenThousands), width, {.inTenThousands = true});
}

std::string ColumnText(double value, int width, DecimalFlags flags) {
    return " " + DecimalText(value, width - 1, flags);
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
    if (price <= 1) return InField(Dashes(width), format);
    return InField(FormatFixedPoint(int64_t{price} + RoundingOf(scale, stock), scale.divisor, width,
                                    {.decimals = scale.decimals}),
                   format);
}

std::string PriceChangeText(int32_t price, int32_t reference, PriceScale scale, NumberFormat format) {
    if (price == 0 || price == reference) return Dashes();
    const int width = format == kTradeList ? kWidth - 1 : WidthIn(format);
    return InField(FormatFixedPoint(int64_t{price} - reference, scale.divisor, width,
                                    {.sign = Sign::kArrow, .decimals = scale.decimals}),
                   format);
}

std::string CurrentVolumeText(uint32_t volume, int lot, StockRef stock, NumberFormat format) {
    const int width = VolumeWidth(format);
    if (volume == 0) return InField(Dashes(width), format);
    const bool isInLots = (format == kPanelBook || format == kCompactBook) && !IsInHundreds(volume, stock);
    return InField(VolumeText(volume, isInLots ? 1 : lot, stock, width), format);
}

std::string TotalVolumeText(uint32_t volume, int lot, StockRef stock, NumberFormat format) {
    if (stock.IsIndex()) return InField(IndexVolumeText(volume, stock.market, format), format);
    const int width = WidthIn(format);
    return InField(volume == 0 ? Dashes(width) : VolumeText(volume, lot, stock, width), format);
}

std::string VolumeSignedText(int32_t volume, int lot, bool inHundreds, StockRef stock, NumberFormat format) {
    const int width = VolumeWidth(format);
    std::string text = Dashes(width);
    if (volume != 0 && stock.market == kHongKong)
        text = HongKongText(int64_t{volume} * (stock.IsIndex() || inHundreds ? 100 : 1), width);
    else if (volume != 0)
        text = WholeText(stock.IsIndex() ? volume : int64_t{volume} / lot * (inHundreds ? 100 : 1), width);
    return InField(std::move(text), format);
}

std::string AmountRealText(float value) { return IsPositive(value) ? MainlandText(value, 8) : Dashes(8); }

std::string NumberRealText(float amount, StockRef stock, NumberFormat format) {
    const int width = AmountWidth(stock, format);
    if (!IsPositive(amount)) return InField(Dashes(width), format);
    return InField((stock.IsIndex() ? IndexAmountText : StockAmountText)(amount, stock.market, format, width),
                   format);
}

std::string AmountFloatText(float amount, StockRef stock) {
    if (IsMissing(amount)) return Dashes();
    return stock.market == kHongKong ? HongKongText(Whole(amount)) : TenThousandsText(amount / 1e4, kWidth);
}

std::string Real92Text(double value) {
    return IsMissing(value) ? Dashes(8) + " " : RealText(value, 9, 2).substr(0, 9);
}

std::string PercentText(int32_t hundredths, Sign sign, NumberFormat format) {
    if (hundredths == 0) return Dashes();
    const std::string number =
        FormatFixedPoint(hundredths, 100, WidthIn(format) - 1, {.sign = sign, .point = true, .decimals = 2});
    return InField(number + "%", format);
}

std::string HundredthsText(int32_t hundredths, NumberFormat format) {
    if (hundredths == 0) return Dashes();
    return InField(FormatFixedPoint(hundredths, 100, WidthIn(format), {.point = true, .decimals = 2}),
                   format);
}

std::string CountText(int count) { return count == 0 ? Dashes(4) : WholeText(count, 4); }

std::string TradesText(int64_t trades, int most) {
    if (trades < 1) return " -";
    return trades > most ? std::string(2, common::kLevelMark) : Format("%2d", static_cast<int>(trades));
}

std::string OrderImbalanceText(int64_t bids, int64_t asks, NumberFormat format) {
    if (bids + asks == 0) return Dashes();
    const double percent = 100.0 * static_cast<double>(bids - asks) / static_cast<double>(bids + asks);
    return InField(DecimalText(percent, WidthIn(format), {.decimals = 2}), format);
}

std::string TimeText(int minutes, bool compact) {
    const std::string rest = Format("%02d", minutes % 60);
    return Format("%02d", minutes / 60) + (compact ? SmallDigits(rest) : ":" + rest);
}

std::string MonthDayTimeText(int32_t date, int minutes) {
    return Format("%04d%02d%02d", date % 10000, minutes / 60, minutes % 60);
}

std::string PageNumberText(int page, int pageCount) {
    return Format(pageCount >= 100 ? "%03d页/共%03d页" : "第%02d页/共%02d页", page + 1, pageCount);
}

}  // namespace terminal
