// The warrants of a market, found by their code without regard to letter case.
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "common/bytes.h"

namespace transcoder {

#pragma pack(push, 1)
struct WarrantRecord {
    char code[7];
    char exerciseCode[7];
    char name[21];
    char underlyingCode[7];
    // 'C' or 'c' for a call.
    char kind;
    double balance;
    double total;
    char settlementMode;
    char exerciseMode;
    double settlementPrice;
    // Yuan.
    double exercisePrice;
    double ratio;
    int32_t dates[4];

    std::string_view Code() const { return common::FieldText({code, sizeof(code)}); }
    std::string_view UnderlyingCode() const {
        return common::FieldText({underlyingCode, sizeof(underlyingCode)});
    }
};
#pragma pack(pop)
static_assert(sizeof(WarrantRecord) == 101);

class WarrantTable {
public:
    void Set(std::vector<WarrantRecord> warrants);
    // Of several with the same code the first one given. Null when there is none.
    const WarrantRecord* FindWarrant(std::string_view code) const;

private:
    std::vector<WarrantRecord> warrants_;
    // Sorted by code.
    std::vector<int> order_;
};

}  // namespace transcoder
