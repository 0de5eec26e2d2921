#include "terminal/info/alarms/alarm_popups.h"

#include "terminal/core/menus/list_dialogs.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr int kInset = 2;
constexpr int kTextX = 192;
constexpr Point kStockAt{216, 196};
constexpr Point kReasonAt{kTextX, 226};
constexpr Point kKeysAt{kTextX, 254};

constexpr int kShortMessageY = 210;
constexpr int kMessageRowsY[] = {200, 226};
constexpr size_t kShortMessageBytes = 32;
constexpr size_t kMessageBytes = 62;

const char* WordOf(AlarmReason reason) {
    switch (reason) {
        case AlarmReason::kCeiling:
            return "价格上限";
        case AlarmReason::kFloor:
            return "价格下限";
        case AlarmReason::kTotalVolume:
            return "总成交量";
        case AlarmReason::kTradeVolume:
            return "现成交量";
    }
    return "";
}

void DrawNoticeText(Painter& paint, Point at, std::string_view text, Font font, int colour = platform::kRed) {
    paint.DrawFontText(at, text, font, colour, platform::kLightGrey);
}

void DrawNoticeBox(Painter& paint, std::string_view keys) {
    paint.DrawPanelBox(kNoticeArea, kInset);
    DrawNoticeText(paint, kKeysAt, keys, Font::k16, platform::kBlack);
}

// No character is cut in two.
size_t FirstRowBytes(std::string_view message) {
    size_t bytes = 0;
    while (bytes < kMessageBytes / 2) bytes += DrawnCharLength(message.substr(bytes));
    return bytes;
}

}  // namespace

void AlarmPopups::ShowAlarmReached(Painter& paint, StockRef stock, AlarmReason reason) {
    const Quote& quote = terminal_.tables.QuoteOf(stock);
    DrawNoticeBox(paint, "按其他键继续,Del键删除本报警条件");
    DrawNoticeText(paint, kStockAt, DrawableText(quote.name) + "(" + quote.code + ")", Font::k24);
    DrawNoticeText(paint, kReasonAt, std::string("达到") + WordOf(reason) + "报警条件!", Font::k24);
}

void AlarmPopups::ShowAlarmMessage(Painter& paint, NoticeKind kind, std::string_view text) {
    DrawNoticeBox(paint, kind == NoticeKind::kNews ? "按Enter键查看详细信息,其他键继续"
                                                   : "按其他键继续,Del键不再弹出本窗口");
    if (text.size() <= kShortMessageBytes)
        return DrawNoticeText(paint, Centred(kShortMessageY, text, Font::k16), text, Font::k16);
    const size_t first = FirstRowBytes(text);
    DrawNoticeText(paint, {kTextX, kMessageRowsY[0]}, text.substr(0, first), Font::k16);
    DrawNoticeText(paint, {kTextX, kMessageRowsY[1]}, CutDrawn(text.substr(first), kMessageBytes - first),
                   Font::k16);
}

void AlarmPopups::DeleteAlarm(const common::AlarmCondition& condition) {
    AlarmTable& alarms = terminal_.alarms;
    alarms.Delete(condition);
    if (alarms.HasUnsavedChanges()) TellNotSaved(terminal_);
}

}  // namespace terminal
