#include "transcoder/app/engine/operator_board.h"

namespace transcoder {

namespace {

bool IsItem(int item) { return item >= 0 && item < StateTexts::kCount; }

}  // namespace

void StateTexts::SetMarketStateText(int item, std::string_view text) {
    if (!IsItem(item)) return;
    Item& held = items_[item];
    const std::scoped_lock hold(held.lock);
    held.news = nullptr;
    held.text = text;
}

void StateTexts::SetQuote(int item, std::string_view code, std::string_view name, const char* news) {
    if (!IsItem(item)) return;
    Item& held = items_[item];
    const std::scoped_lock hold(held.lock);
    held.news = news;
    held.code = code;
    held.name = name;
}

std::string StateTexts::Get(int item) const {
    if (!IsItem(item)) return {};
    const Item& held = items_[item];
    const std::scoped_lock hold(held.lock);
    return held.news ? held.code + "(" + held.name + ") " + held.news : held.text;
}

}  // namespace transcoder
