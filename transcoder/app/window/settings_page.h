// The page "基本设定". It shows the settings in force and changes them at once. Those that only a start or
// the upstream client reads it shows as the file has them.
#pragma once

#include <vector>

#include "transcoder/app/window/page.h"
#include "transcoder/app/window/settings_file.h"

namespace transcoder {

class CMarketData;

class CSettingsPage : public platform::Dialog {
public:
    explicit CSettingsPage(CDataEngine& engine);

    // Once the engine has its markets.
    void Load();

private:
    void OnCommand(int number) override;

    CMarketData& SelectedMarket() const;
    void ShowMarket();
    void LoadFromFile();

    void SetAll();
    // These tell the operator what can't be set.
    bool CheckHours() const;
    bool CheckDays() const;
    bool CheckUpstreamTexts() const;
    // Each puts the controls' values into force and adds them to those for the file.
    void TakeHours(std::vector<Setting>& settings);
    void TakeHistorySwitch(int number, std::vector<Setting>& settings);
    void TakeGeneral(std::vector<Setting>& settings);
    Setting OfSelectedMarket(const char* key, int value) const;
    int GetNumber(int number) const;

    CDataEngine& engine_;
};

}  // namespace transcoder
