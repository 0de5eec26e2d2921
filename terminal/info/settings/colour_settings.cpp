#include "terminal/info/settings/colour_settings.h"

#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr int kColourHint = 13;
constexpr int kWayKeysY = 400;
constexpr int kChangeKeysY = 420;
constexpr int kPaletteColours = 16;

constexpr int kColumns = 2;
constexpr int kRows = 16;
constexpr int kRowHeight = 22;
constexpr int kFirstRowY = 44;

constexpr int kNameX[kColumns] = {100, 340};
constexpr Rect kSampleBoxes[kColumns] = {{250, 41, 290, 393}, {470, 41, 510, 393}};
// Of the cursor's arrows, from the left edge of a sample.
constexpr int kLeftArrow = -20;
constexpr int kRightArrow = 44;

constexpr const char* kNames[] = {
    "系统底色",   "画面外框", "菜单标题",     "菜单内容",   "画面标题",   "画面文字",   "报表表头",
    "系统提示行", "坐标线",   "股名及类别名", "股票代码",   "数值说明",   "游标及警示", "指标坐标值",
    "时间坐标值", "标示日期", "上涨及阳Ｋ线", "下跌（字）", "平盘（字）", "阴Ｋ线",     "美国线",
    "指标线１",   "指标线２", "指标线３",     "指标线４",   "指标线５",   "指标线６",   "临界线",
    "小边框",     "现手",     "总手",         "成交金额"};
constexpr int kColourCount = std::ssize(kNames);
static_assert(kColourCount == kColumns * kRows);

// The others colour texts.
bool IsOfLines(Colour colour) {
    using enum Colour;
    return colour == kFrame || colour == kGrid || colour == kRise ||
           (colour >= kFallingCandle && colour <= kSmallFrame);
}

int RowY(int item) { return kFirstRowY + kRowHeight * (item / kColumns); }

int StepOf(Key key) {
    switch (key) {
        case platform::kUp:
            return -kColumns;
        case platform::kDown:
            return kColumns;
        case platform::kLeft:
            return -1;
        case platform::kRight:
            return 1;
        default:
            return 0;
    }
}

int ColourStepOf(Key key) {
    const char character = platform::CharOf(key);
    return character == '-' ? -1 : character == '+' || character == '=' ? 1 : 0;
}

}  // namespace

void ColourSettings::Load() {
    colours_ = terminal_.settings.config.colours;
    current_ = 0;
}

void ColourSettings::Change(Key key, std::string_view) {
    if (key == platform::kAltD) return RestoreDefaults();
    current_ = (current_ + StepOf(key) + kColourCount) % kColourCount;
    int16_t& colour = colours_[current_];
    colour = static_cast<int16_t>((colour + ColourStepOf(key) + kPaletteColours) % kPaletteColours);
}

void ColourSettings::RestoreDefaults() {
    if (const auto defaults = terminal_.settings.ReadDefaultConfig(ConfigPart::kColours))
        colours_ = defaults->colours;
}

bool ColourSettings::Store() {
    terminal_.settings.config.colours = colours_;
    terminal_.bottomLine.DrawMarqueeFrame();
    return terminal_.settings.WriteUserConfig(ConfigPart::kColours);
}

void ColourSettings::DrawSettings() {
    Painter& paint = terminal_.paint;
    terminal_.bottomLine.ShowHint(kColourHint);
    DrawKeys(kWayKeysY, "按←↑↓→移动方框至设定的颜色处");
    DrawKeys(kChangeKeysY, "按＋－键改变设定，ALT_D恢复缺省值，END键存盘退出，ESC键取消");
    DrawSampleBoxes();
    for (int item = 0; item < kColourCount; ++item) {
        paint.DrawFontText({kNameX[item % kColumns], RowY(item)}, kNames[item], Font::k16, Colour::kText);
        DrawSample(item);
    }
    const int x = kSampleBoxes[current_ % kColumns].left;
    paint.DrawFontText({x + kLeftArrow, RowY(current_)}, "→", Font::k16, Colour::kText);
    paint.DrawFontText({x + kRightArrow, RowY(current_)}, "←", Font::k16, Colour::kText);
}

void ColourSettings::DrawSampleBoxes() {
    Painter& paint = terminal_.paint;
    for (const Rect& box : kSampleBoxes) {
        paint.Fill(box, Chosen(Colour::kBackground));
        paint.Outline(box, Chosen(Colour::kFrame));
        for (int row = 1; row < kRows; ++row) {
            const int y = box.top + kRowHeight * row;
            paint.Line({box.left, y}, {box.right, y}, Chosen(Colour::kFrame));
        }
    }
}

void ColourSettings::DrawSample(int item) {
    constexpr int kLineDrops[] = {2, 8, 14};
    Painter& paint = terminal_.paint;
    const auto colour = static_cast<Colour>(item);
    const Rect& box = kSampleBoxes[item % kColumns];
    const int y = RowY(item);
    if (IsOfLines(colour)) {
        for (const int drop : kLineDrops)
            paint.Line({box.left + 1, y + drop}, {box.right - 1, y + drop}, Chosen(colour));
    } else if (colour == Colour::kBackground) {
        paint.DrawFontText({box.left + 4, y}, "底色", Font::k16, Chosen(Colour::kTitle), Chosen(colour));
    } else {
        paint.DrawFontText({box.left + 12, y}, "字", Font::k16, Chosen(colour), Chosen(Colour::kBackground));
    }
}

}  // namespace terminal
