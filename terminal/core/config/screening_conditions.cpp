#include "terminal/core/config/screening_conditions.h"

#include "common/text.h"
#include "terminal/core/base/paths.h"
#include "terminal/core/base/text_scanner.h"

namespace terminal {
namespace {

// A line as "1,2,换手率大于#%,3.5".
ScreeningCondition ReadCondition(TextScanner& text) {
    return {.number = common::ParseInt(text.ReadField({.bytes = 4}).substr(0, 2)),
            .decimals = common::ParseInt(text.ReadField({.bytes = 3}).substr(0, 1)),
            .text = text.ReadField({.bytes = 72, .keepsBlanks = true}),
            .threshold = common::ParseDouble(text.ReadField({.end = '\n', .bytes = 8}))};
}

}  // namespace

std::vector<ScreeningCondition> LoadScreeningSet(std::string_view section) {
    constexpr size_t kMostConditions = 20;
    auto text = TextScanner::Open(OwnConfigPath("SELSTK.INI"), TextScanner::Mode::kRaw);
    if (!text || !text->FindSection(section)) return {};
    TextScanner lines{std::string(text->ReadSection())};
    std::vector<ScreeningCondition> conditions;
    while (!lines.AtEnd() && conditions.size() < kMostConditions)
        if (const ScreeningCondition condition = ReadCondition(lines); condition.number > 0)
            conditions.push_back(condition);
    return conditions;
}

}  // namespace terminal
