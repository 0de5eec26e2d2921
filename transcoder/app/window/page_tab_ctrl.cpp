#include "transcoder/app/window/page_tab_ctrl.h"

namespace transcoder {

bool CPageTabCtrl::AddPage(std::string title, platform::Dialog& page) {
    if (std::ssize(pages_) == kMostPages) return false;
    pages_.emplace_back(std::move(title), &page);
    return true;
}

void CPageTabCtrl::CreatePages() {
    for (const auto& [title, page] : pages_) window_.AddPage(control_, title, *page);
}

int CPageTabCtrl::SelectPage(int index) {
    if (index < 0 || index >= std::ssize(pages_)) return -1;
    const int before = GetCurSel();
    if (index != before) window_.Select(control_, index);
    return before;
}

}  // namespace transcoder
