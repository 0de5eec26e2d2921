#include "transcoder/app/engine/operator_board.h"

#include <algorithm>

#include "common/text.h"

namespace transcoder {

namespace {

bool IsItem(int item) { return item >= 0 && item < StateTexts::kCount; }

}  // namespace

void StateTexts::SetMarketStateText(int item, std::string_view text) {
    if (!IsItem(item)) return;
    Item& held = items_[item];
    const std::scoped_lock hold(held.lock);
    held.isQuote = false;
    held.text = text;
}

void StateTexts::SetQuote(int item, std::string_view code, std::string_view name, const char* what) {
    if (!IsItem(item)) return;
    Item& held = items_[item];
    const std::scoped_lock hold(held.lock);
    held.isQuote = true;
    common::SetText(held.code, code);
    common::SetText(held.name, name);
    held.what = what;
}

std::string StateTexts::Get(int item) const {
    if (!IsItem(item)) return {};
    const Item& held = items_[item];
    const std::scoped_lock hold(held.lock);
    if (!held.isQuote) return held.text;
    return common::Format("%.6s(%.8s)%s", held.code, held.name, held.what);
}

}  // namespace transcoder
