// The system's parameters, such as how often pages turn by themselves. End stores none while one is out of
// its range.
#pragma once

#include "terminal/info/settings/number_rows.h"
#include "terminal/info/settings/settings_page.h"

namespace terminal {

class GeneralSettings : public SettingsPage {
public:
    explicit GeneralSettings(Terminal& terminal) : SettingsPage(terminal) {}

private:
    void Load() override;
    bool Keeps(Key key) override;
    void Change(Key key, std::string_view typed) override;
    bool Store() override;
    void DrawSettings() override;

    bool IsAllowed(int row);

    NumberRows numbers_{Font::k24};
};

}  // namespace terminal
