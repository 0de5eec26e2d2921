#include "terminal/info/settings/choice_settings.h"

#include <cmath>

#include "terminal/core/base/fields.h"
#include "terminal/core/config/indicator_params.h"
#include "terminal/core/menus/navigation.h"
#include "terminal/core/paged_list.h"
#include "terminal/core/terminal.h"

namespace terminal {
namespace {

constexpr int kRows = 18;
constexpr int kColumnWidth = 200;

struct Layout {
    const char* keys;
    int keysY;
    Font font;
    int spacing;
    // Of the first name.
    Point at;
    int rowHeight;
    // From a name to the middle of its circle.
    Point toCircle;
    int radius;
    int dotRadius;
};

constexpr Layout kOneColumn{.keys = "按↑↓键选择，END键存盘退出，ESC键取消",
                            .keysY = 400,
                            .font = Font::k24,
                            .spacing = 3,
                            .at = {240, 100},
                            .rowHeight = 28,
                            .toCircle = {-42, 12},
                            .radius = 9,
                            .dotRadius = 6};
constexpr Layout kThreeColumns{.keys = "按←↑↓→键选择，END键存盘，ESC键取消",
                               .keysY = 420,
                               .font = Font::k16,
                               .spacing = 1,
                               .at = {80, 54},
                               .rowHeight = 20,
                               .toCircle = {-20, 7},
                               .radius = 7,
                               .dotRadius = 4};

void DrawDot(Painter& paint, Point middle, int radius, Ink ink) {
    for (int y = -radius; y <= radius; ++y) {
        const auto half = static_cast<int>(std::lround(std::sqrt(radius * radius - y * y)));
        paint.Line({middle.x - half, middle.y + y}, {middle.x + half, middle.y + y}, ink);
    }
}

std::vector<SettingChoice> ListProviders(const Terminal& terminal) {
    std::vector<SettingChoice> choices;
    for (const Provider& provider : terminal.side.providers) choices.push_back({provider.name});
    return choices;
}

bool IsProvider(const Terminal& terminal, const SettingChoice& choice) {
    return choice.name == TextIn(terminal.settings.config.provider);
}

bool StoreProvider(Terminal& terminal, const SettingChoice& choice) {
    SetText(terminal.settings.config.provider, choice.name);
    return terminal.settings.WriteUserConfig(ConfigPart::kProvider);
}

std::vector<SettingChoice> ListChannels(const Terminal&) {
    std::vector<SettingChoice> choices;
    for (const InfoChannel& channel : ListInfoChannels()) choices.push_back({channel.title, channel.number});
    choices.push_back({"禁用资讯功能", kNoInfoChannel});
    return choices;
}

bool IsChannel(const Terminal& terminal, const SettingChoice& choice) {
    return choice.value == terminal.settings.config.infoChannel;
}

bool StoreChannel(Terminal& terminal, const SettingChoice& choice) {
    terminal.settings.config.infoChannel = static_cast<int16_t>(choice.value);
    const bool isStored = terminal.settings.WriteUserConfig(ConfigPart::kParameters);
    LoadInfoChannel(terminal);
    return isStored;
}

std::vector<SettingChoice> ListIndicators(const Terminal& terminal) {
    std::vector<SettingChoice> choices;
    for (const std::string& name : terminal.configuration.captions.indicators)
        choices.push_back({name, static_cast<int>(choices.size())});
    choices.push_back({"关闭开机指标", kIndicatorCount});
    return choices;
}

bool IsStartupIndicator(const Terminal& terminal, const SettingChoice& choice) {
    const UserSettings& settings = terminal.settings;
    return choice.value ==
           (settings.isStartupIndicatorFixed ? settings.config.startupIndicator : kIndicatorCount);
}

bool StoreStartupIndicator(Terminal& terminal, const SettingChoice& choice) {
    UserSettings& settings = terminal.settings;
    settings.isStartupIndicatorFixed = choice.value != kIndicatorCount;
    settings.config.startupIndicator =
        static_cast<int16_t>(settings.isStartupIndicatorFixed ? choice.value : 0);
    return settings.WriteUserConfig(ConfigPart::kParameters);
}

}  // namespace

struct ChoiceKind {
    // Of the tools' menu.
    int item;
    int hint;
    const Layout& layout;
    std::vector<SettingChoice> (*list)(const Terminal& terminal);
    bool (*isSet)(const Terminal& terminal, const SettingChoice& choice);
    // False when it holds for this run only.
    bool (*store)(Terminal& terminal, const SettingChoice& choice);
};

constexpr ChoiceKind kKinds[] = {
    {5, 16, kOneColumn, ListProviders, IsProvider, StoreProvider},
    {6, 20, kOneColumn, ListChannels, IsChannel, StoreChannel},
    {8, 17, kThreeColumns, ListIndicators, IsStartupIndicator, StoreStartupIndicator}};

void ChoiceSettings::Load() {
    hasChosen_ = false;
    kind_ = std::ranges::find(kKinds, ItemOf(terminal_.context.code, 1), &ChoiceKind::item);
    choices_ = kind_->list(terminal_);
    const auto isSet = [&](const SettingChoice& choice) { return kind_->isSet(terminal_, choice); };
    const auto set = std::ranges::find_if(choices_, isSet);
    current_ = set == choices_.end() ? 0 : static_cast<int>(set - choices_.begin());
}

void ChoiceSettings::ReadAgain() {
    const std::string chosen = hasChosen_ ? choices_[current_].name : "";
    Load();
    const auto again = std::ranges::find(choices_, chosen, &SettingChoice::name);
    if (again != choices_.end()) current_ = static_cast<int>(again - choices_.begin());
    hasChosen_ = again != choices_.end();
}

void ChoiceSettings::Change(Key key, std::string_view) {
    const int count = static_cast<int>(choices_.size());
    hasChosen_ = count > 0;
    if (key == platform::kUp) current_ = Stepped(current_, Step::kBack, count);
    if (key == platform::kDown) current_ = Stepped(current_, Step::kForward, count);
    if (key == platform::kLeft && current_ >= kRows) current_ -= kRows;
    if (key == platform::kRight && current_ + kRows < count) current_ += kRows;
}

bool ChoiceSettings::Store() { return kind_->store(terminal_, choices_.at(current_)); }

void ChoiceSettings::DrawSettings() {
    terminal_.bottomLine.ShowHint(kind_->hint);
    DrawKeys(kind_->layout.keysY, kind_->layout.keys);
    for (int place = 0; place < std::ssize(choices_); ++place) DrawChoice(place);
}

void ChoiceSettings::DrawChoice(int place) {
    Painter& paint = terminal_.paint;
    const Layout& layout = kind_->layout;
    const bool isCurrent = place == current_;
    const Point at{layout.at.x + kColumnWidth * (place / kRows),
                   layout.at.y + layout.rowHeight * (place % kRows)};
    paint.DrawFontText(at, choices_[place].name, layout.font, isCurrent ? Colour::kMenuItem : Colour::kFrame,
                       Colour::kBackground, layout.spacing);
    const Point middle{at.x + layout.toCircle.x, at.y + layout.toCircle.y};
    paint.GetPicture().Circle(middle, layout.radius, paint.ColourOf(Colour::kFrame));
    if (isCurrent) DrawDot(paint, middle, layout.dotRadius, Colour::kMenuItem);
}

}  // namespace terminal
