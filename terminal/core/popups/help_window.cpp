#include "terminal/core/popups/help_window.h"

#include <algorithm>

#include "common/text.h"
#include "terminal/core/base/text_scanner.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr Rect kBox{102, 89, 486, 391};
constexpr int kInset = 8;
constexpr Point kTitleAt{270, 89};
constexpr Point kWayOutAt{412, 375};
constexpr Point kTextAt{118, 105};
constexpr int kLineHeight = 18;
constexpr size_t kLineCount = 15;
constexpr size_t kLineBytes = 44;

constexpr char kTopicMark = '#';

// The pages of a group that differ only in the other items share a topic.
ScreenCode TopicMask(int group) {
    switch (group) {
        case kRealtimeGroup:
            return 0xFF00FF00;
        case kChartGroup:
            return 0xFF0000FF;
        case kMultiChartGroup:
        case kFeaturedInfoGroup:
        case kBrokerInfoGroup:
            return 0xFF000000;
        default:
            return 0xFFFFFFFF;
    }
}

std::optional<std::string> ReadTopic(const std::string& name) {
    const auto file = TextScanner::Open(RootPath("SYSCFG\\HELP\\ONLINE.HLP"));
    if (!file) return {};
    const std::string heading = kTopicMark + name;
    const size_t start = file->Rest().find(heading);
    if (start == std::string_view::npos) return {};
    const std::string_view rest = file->Rest().substr(start + heading.size());
    return std::string(rest.substr(0, rest.find(kTopicMark)));
}

std::optional<std::string> FindTopic(const Terminal& terminal) {
    const ScreenContext& context = terminal.context;
    const std::string name(terminal.dispatcher.HelpTopic());
    // Menus and choices have the code of a group or of the screen behind them.
    if (!context.IsMenu() && !terminal.dispatcher.IsChoosing()) {
        const ScreenCode code = context.code & TopicMask(GroupOf(context.code));
        const auto topic = ReadTopic(common::Format("%08x", code));
        if (topic || name.empty()) return topic;
    }
    return ReadTopic(name);
}

// As many as the window holds.
std::vector<std::string> BreakIntoLines(std::string text) {
    std::ranges::replace(text, '\t', ' ');
    std::vector<std::string> lines;
    for (std::string_view rest : common::Split(text, '\n')) {
        rest = rest.substr(0, rest.find('\r'));
        do {
            if (lines.size() == kLineCount) return lines;
            rest.remove_prefix(lines.emplace_back(CutDrawn(rest, kLineBytes)).size());
        } while (!rest.empty());
    }
    return lines;
}

}  // namespace

void HelpWindow::Open() {
    const auto topic = FindTopic(terminal_);
    if (!topic) return;
    lines_ = BreakIntoLines(*topic);
    terminal_.popups.Open(*this);
}

Rect HelpWindow::Area() const { return kBox; }

void HelpWindow::Draw(Painter& paint) {
    paint.DrawPanelBox(kBox, kInset);
    paint.DrawFontText(kTitleAt, "帮助窗口", Font::k16, Colour::kBackground, Colour::kCaption);
    paint.DrawFontText(kWayOutAt, "ESC返回", Font::k16, Colour::kBackground, Colour::kCaption);
    Point at = kTextAt;
    for (const std::string& line : lines_) {
        paint.DrawFontText(at, line, Font::k16, platform::kBlue, Colour::kCaption);
        at.y += kLineHeight;
    }
}

Key HelpWindow::HandleKey(Key key) {
    if (key == platform::kEsc) terminal_.popups.Close(*this);
    return kNoKey;
}

}  // namespace terminal
