#include "terminal/core/tables/quote_tables.h"

#include <algorithm>
#include <cctype>

#include "common/text.h"

namespace terminal {
namespace {

constexpr int kSearchOrder[] = {kNeeq, kShanghai, kShenzhen, kHongKong, kFutures};

const QuoteSlot kAbsentSlot;
const CategoryRecord kAbsentCategory;

bool IsBelow(int number, size_t limit) { return static_cast<size_t>(number) < limit; }

std::string SearchKey(std::string_view code, size_t length) {
    return common::ToUpper(common::TrimRight(code.substr(0, length)));
}

size_t StockCodeLength(int market) { return market == kHongKong ? kHongKongCodeLength : kCodeLength; }

bool BeginsWithDigit(std::string_view code) { return !code.empty() && std::isdigit(code[0]); }

template <class Slot>
auto PlacesOf(const std::vector<Slot>& slots, size_t codeLength) {
    std::unordered_map<std::string, int> places(slots.size());
    for (size_t i = 0; i < slots.size(); ++i)
        if (!slots[i].code.empty()) places.emplace(SearchKey(slots[i].code, codeLength), i);
    return places;
}

}  // namespace

void QuoteTables::SetMarket(int market, MarketDescriptor descriptor, Categories categories,
                            std::vector<IndexSlot> indexes, std::vector<QuoteSlot> stocks) {
    const auto hasCode = [](const Quote& quote) { return !quote.code.empty(); };
    descriptor.enabled = true;
    descriptor.isWhole = std::ranges::all_of(indexes, hasCode) && std::ranges::all_of(stocks, hasCode);
    descriptor.categoryCount = std::clamp(descriptor.categoryCount, 1, common::kCategoryCount);
    descriptor.indexCount = static_cast<int>(indexes.size());
    descriptor.stockCount = static_cast<int>(stocks.size());
    for (int i = 0; i < common::kCategoryCount; ++i) {
        CategoryRecord& category = categories[i];
        const int slots =
            StockRef(market, i, 0).HasIndexSlot() ? descriptor.indexCount : descriptor.stockCount;
        category.first = std::clamp(category.first, 0, slots);
        category.count = std::clamp(category.count, 0, slots - category.first);
        if (category.tradingUnit <= 0) category.tradingUnit = kAbsentCategory.tradingUnit;
        if (category.priceUnit <= 0) category.priceUnit = kAbsentCategory.priceUnit;
    }
    Tables& tables = markets_.at(market);
    tables.indexPlaces = PlacesOf(indexes, kCodeLength);
    tables.stockPlaces = PlacesOf(stocks, StockCodeLength(market));
    tables.descriptor = descriptor;
    tables.categories = std::move(categories);
    tables.indexes = std::move(indexes);
    tables.stocks = std::move(stocks);
}

void QuoteTables::SetExtraCategory(ExtraCategoryInfo info) {
    markets_[kShanghai].descriptor.categoryCount += extra_.IsDefined() - info.IsDefined();
    extra_ = std::move(info);
}

const QuoteTables::Tables& QuoteTables::Of(int market) const {
    static const Tables kAbsent;
    return IsBelow(market, markets_.size()) ? markets_[market] : kAbsent;
}

const MarketDescriptor& QuoteTables::Market(int market) const { return Of(market).descriptor; }

const CategoryRecord& QuoteTables::Category(int market, int category) const {
    return IsBelow(category, common::kCategoryCount) ? Of(market).categories[category] : kAbsentCategory;
}

const Quote& QuoteTables::QuoteOf(StockRef stock) const {
    const auto indexes = Indexes(stock.market);
    return stock.HasIndexSlot() && stock.index < indexes.size() ? indexes[stock.index] : Slot(stock);
}

const QuoteSlot& QuoteTables::Slot(StockRef stock) const {
    const auto stocks = Stocks(stock.market);
    return !stock.HasIndexSlot() && stock.index < stocks.size() ? stocks[stock.index] : kAbsentSlot;
}

std::span<const IndexSlot> QuoteTables::Indexes(int market) const { return Of(market).indexes; }
std::span<const QuoteSlot> QuoteTables::Stocks(int market) const { return Of(market).stocks; }

Quote* QuoteTables::ChangeQuote(StockRef stock) {
    if (!stock.HasIndexSlot()) return ChangeSlot(stock);
    return stock.index < Indexes(stock.market).size() ? &markets_[stock.market].indexes[stock.index]
                                                      : nullptr;
}

QuoteSlot* QuoteTables::ChangeSlot(StockRef stock) {
    return stock.HasIndexSlot() ? nullptr : ChangeSlot(stock.market, stock.index);
}

QuoteSlot* QuoteTables::ChangeSlot(int market, int index) {
    const auto stocks = ChangeStocks(market);
    return IsBelow(index, stocks.size()) ? &stocks[index] : nullptr;
}

std::span<QuoteSlot> QuoteTables::ChangeStocks(int market) {
    return IsBelow(market, markets_.size()) ? markets_[market].stocks : std::span<QuoteSlot>();
}

void QuoteTables::SetTrendIndex(int market, int category, int position) {
    // An absent category has no positions.
    if (position >= 0 && position < Category(market, category).trendCount)
        markets_[market].categories[category].trendIndex = position;
}

bool QuoteTables::IsNews(StockRef stock) {
    if (!HasChange(stock, kWindowChange)) return false;
    seen_.push_back(stock);
    return true;
}

void QuoteTables::EndPass() {
    for (const StockRef stock : seen_) TakeChange(stock, kWindowChange);
    seen_.clear();
}

bool QuoteTables::TakeChange(StockRef stock, uint8_t bit) {
    if (!HasChange(stock, bit)) return false;
    ChangeQuote(stock)->changed &= ~bit;
    return true;
}

int QuoteTables::CategoryOfSecurity(int market, int index) const {
    const Tables& tables = Of(market);
    for (int i = 1; i < tables.descriptor.categoryCount; ++i)
        if (index < tables.categories[i].first + tables.categories[i].count) return i;
    return market == kShanghai && extra_.IsDefined() ? extra_.category : 1;
}

std::optional<StockRef> QuoteTables::FindIndex(int market, std::string_view code) const {
    const Places& places = Of(market).indexPlaces;
    const auto place = places.find(SearchKey(code, kCodeLength));
    if (place == places.end()) return {};
    return StockRef(market, 0, place->second);
}

std::optional<StockRef> QuoteTables::FindStock(int market, std::string_view code) const {
    const Places& places = Of(market).stockPlaces;
    const auto place = places.find(SearchKey(code, kCodeLength));
    if (place == places.end()) return {};
    return StockAt(market, place->second);
}

std::optional<StockRef> QuoteTables::FindSecurityByCode(int market, std::string_view code,
                                                        Scope scope) const {
    if (scope == Scope::kStocks && !BeginsWithDigit(code)) return {};
    if (scope == Scope::kWithIndexes)
        if (const auto index = FindIndex(market, code)) return index;
    return FindStock(market, code.substr(0, StockCodeLength(market)));
}

std::optional<StockRef> QuoteTables::FindStockInAnyMarket(std::string_view code) const {
    if (!BeginsWithDigit(code)) return {};
    for (const int market : kSearchOrder)
        if (const auto stock = FindStock(market, code)) return stock;
    return {};
}

std::vector<StockRef> QuoteTables::FindAllByCode(std::string_view code) const {
    std::vector<StockRef> all;
    for (const int market : kSearchOrder)
        for (const auto found : {FindIndex(market, code), FindStock(market, code)})
            if (found) all.push_back(*found);
    return all;
}

int QuoteTables::TotalIndexRecords() const {
    int total = 0;
    for (const Tables& tables : markets_) total += tables.descriptor.indexCount;
    return total;
}

int QuoteTables::TotalStockRecords() const {
    int total = 0;
    for (const Tables& tables : markets_) total += tables.descriptor.stockCount;
    return total;
}

int QuoteTables::CategoryListCount() const {
    int total = 0;
    for (int market = 0; market < kMarketCount; ++market) {
        const int count = Market(market).categoryCount;
        total += market == kFutures ? count / 3 : count - 1;
    }
    return total;
}

int QuoteTables::MaxTrendCapacity() const {
    int largest = 0;
    for (const Tables& tables : markets_) largest = std::max(largest, tables.categories[0].trendCount);
    return largest;
}

}  // namespace terminal
