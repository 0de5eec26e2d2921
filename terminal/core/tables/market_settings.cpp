#include "terminal/core/tables/market_settings.h"

#include <algorithm>
#include <cctype>

#include "common/text.h"
#include "terminal/core/base/paths.h"
#include "terminal/core/base/text_scanner.h"

namespace terminal {
namespace {

constexpr size_t kMostGroups = 8;
constexpr int kMostFuturesGroups = 10;

// What follows the section's name in the file; empty without either.
std::string ReadSectionOf(const char* file, const char* section) {
    auto text = TextScanner::Open(ConfigPath(file));
    return text && text->FindSection(section) ? std::string(text->ReadSection()) : "";
}

// As "0,600000".
bool IsMarketAndCode(std::string_view word) {
    return word.size() == 2 + kCodeLength && std::isdigit(word[0]) && word[1] == ',';
}

int ModeOfFirm(std::string_view name) {
    static constexpr std::pair<const char*, int> kModes[] = {
        {"Brel", 1}, {"Tova", 2}, {"Mirk", 2}, {"Pold", 2}, {"Wesk", 3}};
    for (const auto& [firm, mode] : kModes)
        if (name.starts_with(firm)) return mode;
    return 0;
}

int ReadCategoryNumber(TextScanner section) {
    const std::string key = WithoutBlanks(section.Rest().substr(0, section.Rest().find('=')));
    return key == "类别" ? section.ReadIntValue().value_or(0) & (common::kCategoryCount - 1) : 0;
}

void ReadLinked(TextScanner section, const QuoteTables& tables, ExtraCategoryInfo& info) {
    for (StockRef& linked : info.linked) {
        const std::string_view word = section.ReadWord();
        if (!IsMarketAndCode(word) || word[0] > '0' + kShenzhen) continue;
        linked = tables.FindSecurityByCode(word[0] - '0', word.substr(2), QuoteTables::Scope::kWithIndexes)
                     .value_or(linked);
    }
}

// An index of Shanghai may have the same code as a member, so they are looked for in their category alone.
void ReadGroupMembers(std::string_view section, size_t group, std::span<QuoteSlot> category) {
    for (const std::string_view line : common::SplitLines(section)) {
        for (const std::string_view piece : common::Split(line, ';')) {
            const std::string word = WithoutBlanks(piece);
            if (!IsMarketAndCode(word)) continue;
            const auto member = std::ranges::find(category, word.substr(2), &QuoteSlot::code);
            if (member != category.end()) member->group = static_cast<int16_t>(group);
        }
    }
}

void ReadGroups(TextScanner& text, QuoteTables& tables, ExtraCategoryInfo& info) {
    const CategoryRecord& category = tables.Category(kShanghai, info.category);
    const auto members = tables.ChangeStocks(kShanghai).subspan(category.first, category.count);
    while (const auto name = text.ReadSectionName()) {
        const std::string section(text.ReadSection());
        if (*name == "右框内容") {
            ReadLinked(TextScanner(section), tables, info);
        } else if (info.groups.size() < kMostGroups) {
            ReadGroupMembers(section, info.groups.size(), members);
            info.groups.emplace_back(common::Cut(*name, kNameBytes));
        }
    }
}

}  // namespace

void LoadExtraCategory(QuoteTables& tables) {
    auto text = TextScanner::Open(ConfigPath("ZSKIND.INI"));
    if (!text) return;
    ExtraCategoryInfo info;
    info.name = text->ReadSectionName().value_or("");
    info.mode = ModeOfFirm(info.name);
    info.category = ReadCategoryNumber(TextScanner(std::string(text->ReadSection())));
    if (info.category > 0 && info.category == tables.Market(kShanghai).categoryCount - 1)
        ReadGroups(*text, tables, info);
    tables.SetExtraCategory(std::move(info));
}

std::vector<int> LoadTradingUnits(const QuoteTables& tables) {
    constexpr int kDefaultUnit = 300;
    constexpr size_t kPrefixLength = 3;
    const auto futures = tables.Stocks(kFutures);
    std::vector<int> units(futures.size(), kDefaultUnit);
    const std::string section = ReadSectionOf("MERVO.INI", "KindUnit");
    for (const std::string_view line : common::SplitLines(section)) {
        const auto parts = common::Split(common::TrimLeft(line), '=');
        const int unit =
            parts.size() > 1 && parts[0].size() == kPrefixLength ? common::ParseInt(parts[1]) : 0;
        for (size_t i = 0; i < futures.size(); ++i)
            if (unit > 0 && futures[i].code.starts_with(parts[0])) units[i] = unit;
    }
    return units;
}

std::array<int, common::kCategoryCount> LoadVolumeDivisors(const QuoteTables& tables) {
    constexpr int kBeforeAnyDate = 20000000;
    constexpr size_t kShortestName = 2;
    std::array<int, common::kCategoryCount> divisors;
    divisors.fill(2);
    const auto countOnce = [&](std::string_view name) {
        for (int i = 0; i < common::kCategoryCount; ++i)
            if (tables.Category(kFutures, i).name.starts_with(name)) divisors[i] = 1;
    };
    countOnce("股指期货");
    countOnce("普通合约");
    const std::string section = ReadSectionOf("QIHUO.INI", "SINGLE_VOLUME");
    for (const std::string_view line : common::SplitLines(section)) {
        const auto parts = common::Split(line, '=');
        const int since =
            parts.size() > 1 && parts[0].size() >= kShortestName ? common::ParseInt(parts[1]) : 0;
        if (since > kBeforeAnyDate && since <= tables.Market(kFutures).date) countOnce(parts[0]);
    }
    return divisors;
}

std::vector<FuturesGroup> LoadFuturesGroups(const QuoteTables& tables, StockRef defaultLeader) {
    TextScanner section(ReadSectionOf("GZQH.INI", "INDEX"));
    const auto count = section.ReadIntValue();
    if (!count) return {{defaultLeader, "3"}};
    std::vector<FuturesGroup> groups;
    while (!section.AtEnd() && std::ssize(groups) < std::min(*count, kMostFuturesGroups)) {
        const auto market = section.ReadInt();
        const auto parts = common::Split(section.ReadLine(), ',');
        if (!market || parts.size() < 3) continue;
        const auto leader =
            tables.FindSecurityByCode(*market, common::Trim(parts[1]), QuoteTables::Scope::kWithIndexes);
        const std::string prefix(TextScanner(std::string(parts[2])).ReadWord().substr(0, kCodeLength));
        groups.push_back({leader.value_or(defaultLeader), prefix});
    }
    return groups;
}

}  // namespace terminal
