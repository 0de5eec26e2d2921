#include "transcoder/sources/short_name.h"

#include <algorithm>

namespace transcoder {

void FixShortName(std::string_view name, QuoteRecord& quote) {
    constexpr size_t kLast = sizeof(quote.name) - 1;
    std::ranges::fill(quote.name, ' ');
    name.copy(quote.name, sizeof(quote.name));
    std::ranges::replace(quote.name, '\0', ' ');
    size_t i = 0;
    while (i < kLast) i += quote.name[i] > 0x80 ? 2 : 1;
    if (i == kLast && quote.name[kLast] > 0x80) quote.name[kLast] = ' ';
}

}  // namespace transcoder
