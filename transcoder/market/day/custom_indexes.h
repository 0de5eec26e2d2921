// Indexes of Hong Kong whose volume and amount are the sums of securities that the site lists for them, in
// ".\cfg\hkidx.ini".
#pragma once

#include <cstddef>
#include <vector>

namespace transcoder {

class MarketDay;

class CCustomIndexTable {
public:
    static constexpr size_t kMaximumIndexes = 64;
    static constexpr size_t kMaximumMembers = 65535;

    // In place of those before. Codes that the day lacks are passed over.
    void Load(const MarketDay& day);
    // The positions of the index's securities, each once; null when it isn't a custom index.
    const std::vector<int>* MembersOf(int position) const;

private:
    struct Entry {
        int position;
        std::vector<int> members;
    };
    std::vector<Entry> entries_;
};

}  // namespace transcoder
