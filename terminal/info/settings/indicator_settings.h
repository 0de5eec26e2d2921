// All parameters of the indicators for the chart period that the user chose on the way here, which is the
// context's item. End stores none while a changed one is out of the bounds of its line.
#pragma once

#include "terminal/core/config/indicator_params.h"
#include "terminal/info/settings/number_rows.h"
#include "terminal/info/settings/settings_page.h"

namespace terminal {

class IndicatorSettings : public SettingsPage {
public:
    explicit IndicatorSettings(Terminal& terminal) : SettingsPage(terminal) {}

private:
    struct Row {
        // Of the period's parameter block.
        int word = 0;
        IndicatorParamLine line;
    };

    void ReadAgain() override {
        if (rows_.empty()) Load();
    }
    void Load() override;
    bool Keeps(Key key) override;
    void Change(Key key, std::string_view typed) override;
    bool Store() override;
    std::string Title() const override;
    void DrawSettings() override;

    common::ParameterBlock& Stored();
    void TakeValues(const common::ParameterBlock& block);
    bool IsAllowed(int row);
    void DrawRange();

    int period_ = 0;
    // Empty without the installation's list of parameters.
    std::vector<Row> rows_;
    NumberRows numbers_{Font::k16};
};

}  // namespace terminal
