#include "transcoder/drivers/driver_types.h"

#include "transcoder/drivers/driver_quotes.h"
#include "transcoder/sources/shenzhen_tables.h"

namespace transcoder {
namespace {

constexpr int kAsMapped = -1;
constexpr int kFinestDecimals = 9;

// Types that the market's own categories don't settle, by the beginnings of their names.
struct NamedType {
    std::string_view name;
    int category;
    int classCode;
};
constexpr NamedType kShanghaiTypes[] = {
    {"开放基金", common::kShanghaiOpenFunds, kAsMapped},
    {"上证ETF", common::kShanghaiFunds, kAsMapped},
};
constexpr NamedType kShenzhenTypes[] = {
    {"LOF基金", kAsMapped, kLof},           {"非LOF", kAsMapped, kFlof},
    {"深证ETF", kAsMapped, kEtf},           {"深证基金", kAsMapped, kClosedFund},
    {"深证退市", kAsMapped, kDelisted},     {"开放基金", common::kShenzhenOpenFunds, kAsMapped},
    {"Ｂ转Ｈ股", kBtohCategory, kAsMapped},
};

int32_t UnitOf(uint8_t decimals) {
    if (decimals > kFinestDecimals) return kMilliUnit;
    int32_t unit = 1;
    while (decimals-- > 0) unit *= 10;
    return unit;
}

int CategoryOf(int market, std::string_view name, const CategoryTable* categories) {
    if (!categories) return kOtherCategory;
    if (market == kShanghai && name == kAdditionalIndexBoard && categories->additionalIndex != kNoCategory)
        return categories->additionalIndex;
    const int found = categories->FindByName(name);
    return found == kNoCategory ? kOtherCategory : found;
}

MappedType Map(int market, uint8_t number, const common::DriverMarketType& type,
               const CategoryTable* categories) {
    const std::string_view name = common::FieldText({type.name, sizeof(type.name)});
    // The first one is the indexes. In Shenzhen another type's number would be the class of open funds.
    const uint16_t classCode = market == kShenzhen ? 0 : number;
    MappedType mapped{0, classCode, UnitOf(type.decimals)};
    if (number == 0) return mapped;
    mapped.category = static_cast<uint8_t>(CategoryOf(market, name, categories));
    for (const NamedType& known :
         market == kShanghai ? std::span<const NamedType>(kShanghaiTypes) : kShenzhenTypes) {
        if (!name.starts_with(known.name)) continue;
        if (known.category != kAsMapped) mapped.category = static_cast<uint8_t>(known.category);
        if (known.classCode != kAsMapped) mapped.classCode = static_cast<uint16_t>(known.classCode);
    }
    return mapped;
}

}  // namespace

std::vector<MappedType> MapTypes(int market, const std::vector<common::DriverMarketType>& types,
                                 const CategoryTable* categories) {
    std::vector<MappedType> mapped;
    for (const common::DriverMarketType& type : types)
        mapped.push_back(Map(market, static_cast<uint8_t>(mapped.size()), type, categories));
    return mapped;
}

MappedType UnknownType(uint8_t type) { return {static_cast<uint8_t>(type > 0), 0, kMilliUnit}; }

}  // namespace transcoder
