// The user's 32 colours, each with a sample that shows it at once.
#pragma once

#include "terminal/info/settings/settings_page.h"

namespace terminal {

class ColourSettings : public SettingsPage {
public:
    explicit ColourSettings(Terminal& terminal) : SettingsPage(terminal) {}

private:
    using Colours = decltype(common::UserConfig::colours);

    void Load() override;
    void Change(Key key, std::string_view typed) override;
    bool Store() override;
    void DrawSettings() override;

    void RestoreDefaults();
    void DrawSampleBoxes();
    void DrawSample(int item);
    // The colours that the samples show.
    Ink Chosen(Colour colour) const { return colours_[static_cast<int>(colour)]; }

    Colours colours_{};
    int current_ = 0;
};

}  // namespace terminal
