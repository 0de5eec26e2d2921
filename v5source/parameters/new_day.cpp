#include "v5source/parameters/new_day.h"

#include "common/bytes.h"
#include "common/text.h"

namespace v5 {

Security MakeSecurity(std::string_view code, std::string_view name, int category) {
    Security security;
    common::SetText(security.name.code, code);
    common::SetText(security.name.name, common::Cut(name, sizeof(security.name.name)));
    std::ranges::fill(security.name.status, '.');
    security.name.type = static_cast<uint8_t>(category);
    common::SetText(security.extension.code, code);
    common::SetText(security.quote.day.code, code);
    return security;
}

void NewDay::Add(const Security& security) {
    if (codes.insert(std::string(driverdata::CodeOf(security.name))).second) securities.push_back(security);
}

}  // namespace v5
