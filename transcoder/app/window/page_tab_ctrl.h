// The tabs of the main window and their pages, one of which is visible. Mouse and keyboard switch them.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "platform/dialog/dialog.h"

namespace transcoder {

class CPageTabCtrl {
public:
    static constexpr int kMostPages = 16;

    CPageTabCtrl(platform::Dialog& window, int control) : window_(window), control_(control) {}

    // False when there are kMostPages already. The page stays the caller's.
    bool AddPage(std::string title, platform::Dialog& page);
    // Once: puts the pages added into the control, which gives them their place and size.
    void CreatePages();
    // The page that was visible before, or -1 when there is no such page.
    int SelectPage(int index);
    int GetCurSel() const { return window_.GetSelection(control_); }

private:
    platform::Dialog& window_;
    const int control_;
    std::vector<std::pair<std::string, platform::Dialog*>> pages_;
};

}  // namespace transcoder
