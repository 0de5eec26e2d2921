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

void StateTexts::SetQuote(int item, const L2SnapshotRecord& stock) {
    if (!IsItem(item)) return;
    Item& held = items_[item];
    const std::scoped_lock hold(held.lock);
    held.isQuote = true;
    std::ranges::copy(stock.code, held.code.begin());
    std::ranges::copy(stock.name, held.name.begin());
}

std::string StateTexts::Get(int item) const {
    if (!IsItem(item)) return {};
    const Item& held = items_[item];
    const std::scoped_lock hold(held.lock);
    if (!held.isQuote) return held.text;
    return common::Format("%.6s(%.8s) 数据到", held.code.data(), held.name.data());
}

}  // namespace transcoder
