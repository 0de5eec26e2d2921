// The settings of which the user marks one choice: the provider of company texts, the information channel,
// and the indicator with which charts begin.
#pragma once

#include <string>
#include <vector>

#include "terminal/info/settings/settings_page.h"

namespace terminal {

struct SettingChoice {
    std::string name;
    // What the setting becomes; a provider is known by its name.
    int value = 0;
};

// One of these settings, and where its choices stand.
struct ChoiceKind;

class ChoiceSettings : public SettingsPage {
public:
    explicit ChoiceSettings(Terminal& terminal) : SettingsPage(terminal) {}

private:
    void ReadAgain() override;
    void Load() override;
    void Change(Key key, std::string_view typed) override;
    bool Store() override;
    void DrawSettings() override;
    void DrawChoice(int place);

    const ChoiceKind* kind_ = nullptr;
    std::vector<SettingChoice> choices_;
    int current_ = 0;
    // The user has moved to the current one.
    bool hasChosen_ = false;
};

}  // namespace terminal
