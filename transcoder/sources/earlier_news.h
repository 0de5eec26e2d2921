// What a market has told of the exchange's announcements before today, as its lists tell: those of this
// program, of an earlier run, or of a partner on the same data tree.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <unordered_set>

#include "transcoder/market/source/host.h"

namespace transcoder {

struct EarlierNews {
    // In seconds since 1970. Files from before the first time are no news. Nor are those until the second one
    // whose text the list of the latest day has; from then on the exchange sends the text again.
    int64_t since = 0;
    int64_t until = 0;
    // Hashes of that list's messages and notes.
    std::array<std::unordered_set<size_t>, 2> texts{};

    bool HasTold(int kind, const std::string& text, int64_t fileSeconds) const;
};

// Nothing while the file server can't tell. For any thread.
std::optional<EarlierNews> ReadEarlierNews(MarketHost& host, int market);

}  // namespace transcoder
