// What the settings add to the codes of securities, by patterns of six characters in which '*' stands for
// any. A pattern comes before a more general one, wherever the file has the two.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "v5source/settings/options.h"

namespace v5 {

// The columns behind the pattern, as extended codes carry them.
struct NameCodeExEntry {
    std::string pattern;
    uint8_t column1;
    bool hasTColumn;
    uint8_t column3;
};

class MNameCodeExTable {
public:
    // False, which is logged, without a file that has a first line. The table is then as it was.
    bool Load(const MOptionIO& options, const driverdata::DriverHost& host);

    // Both give the first entry that matches, null without one. The code has six characters.
    const NameCodeExEntry* FindColumns(std::string_view code) const;
    // Patterns of a "T" and the kind of a depositary receipt.
    const NameCodeExEntry* FindByKey(char kind) const;

private:
    void Add(const std::vector<std::string_view>& fields);

    std::vector<NameCodeExEntry> entries_;
};

}  // namespace v5
