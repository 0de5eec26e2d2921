#include "transcoder/app/window/page.h"

#include "platform/dialog/application.h"
#include "transcoder/app/engine/data_engine.h"
#include "transcoder/market/source/market_names.h"

namespace transcoder {

platform::Form PageForm(std::vector<platform::Control> controls) {
    return {"", 307, 192, std::move(controls)};
}

std::vector<std::string> MarketListItems(const CDataEngine& engine) {
    std::vector<std::string> names;
    for (int market = 0; market < engine.settings.MarketCount(); ++market)
        names.push_back(NamesOf(market).exchange);
    return names;
}

bool Confirm(std::string_view question) { return platform::AskYesNo("请确认", question); }

void TellFailure(std::string_view text) { platform::ShowMessageBox("L2MDX", text); }

}  // namespace transcoder
