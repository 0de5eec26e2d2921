#include "terminal/core/tables/display_list.h"

#include <cctype>

#include "terminal/core/base/paths.h"
#include "terminal/core/base/text_scanner.h"

namespace terminal {
namespace {

constexpr char kFileName[] = "INDEX.INI";
constexpr size_t kMostIndexes = 12;

bool FindDisplaySection(TextScanner& text) {
    while (const auto name = text.ReadSectionName())
        if (name->starts_with("DISPLIST")) return true;
    return false;
}

std::string ReadLettersAndDigits(TextScanner& text) {
    std::string kept;
    for (std::string_view next = text.GetChar(); !next.empty() && next != "\n"; next = text.GetChar())
        if (std::isalnum(next[0])) kept += next;
    return kept;
}

std::optional<StockRef> FindIndex(const QuoteTables& tables, std::string_view code) {
    for (int market = 0; market < kMarketCount; ++market) {
        const auto found = tables.FindSecurityByCode(market, code, QuoteTables::Scope::kWithIndexes);
        if (found && found->HasIndexSlot()) return found;
    }
    return {};
}

}  // namespace

std::vector<StockRef> LoadDisplayList(const User& user, const QuoteTables& tables) {
    if (user.IsGuest()) return {};
    auto text = TextScanner::Open(OwnUserPath(user, kFileName));
    if (!text) text = TextScanner::Open(OwnConfigPath(kFileName));
    if (!text || !FindDisplaySection(*text)) return {};

    std::vector<StockRef> indexes;
    while (!text->AtEnd() && indexes.size() < kMostIndexes) {
        const std::string code = ReadLettersAndDigits(*text);
        if (code.size() != kCodeLength) continue;
        if (const auto index = FindIndex(tables, code)) indexes.push_back(*index);
    }
    return indexes;
}

}  // namespace terminal
