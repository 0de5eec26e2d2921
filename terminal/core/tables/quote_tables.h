// The quotes of all markets. The loader makes the tables at the start, the receiver keeps them current, every
// screen reads them. Any StockRef may be asked for: what is absent reads as zeros and can't be changed.
#pragma once

#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "common/datatree/trading_periods.h"
#include "terminal/core/base/stock_ref.h"
#include "terminal/core/tables/quote_slots.h"

namespace terminal {

struct CategoryRecord {
    std::string name;
    // Its securities stand together: so many slots from the first on, all of which exist.
    int count = 0;
    int first = 0;
    common::TradingPeriods periods{};
    // Shares of a lot, and price steps of a yuan. Never 0.
    int tradingUnit = 100;
    int priceUnit = 1000;
    int decimals = 2;
    // The day's trend positions, and the latest one that the feed told. Files of others can have -1 before
    // the open.
    int trendCount = 0;
    int trendIndex = 0;
    bool isFuturesStyle = false;
    // Of futures: the code of the index that they follow.
    std::string underlying;
};

struct MarketDescriptor {
    bool enabled = false;
    // All of its securities are known. A quote that wasn't read, or that a power cut took, has no code.
    bool isWhole = false;
    // The trading date, YYYYMMDD.
    int32_t date = 0;
    // With category 0, without Shanghai's extra category. Even a market that is off has one.
    int categoryCount = 1;
    int indexCount = 0;
    int stockCount = 0;
    // In a block of its tick file, and for each security in its trend file.
    int ticksPerBlock = 0;
    int trendCount = 0;
};

// Shanghai's last category can be set apart for the indexes of an outside firm ("ZSKIND.INI").
struct ExtraCategoryInfo {
    // Its securities have the figures of indexes in place of an order book.
    static constexpr int kIndexFiguresMode = 2;

    bool IsDefined() const { return !groups.empty(); }
    bool Holds(StockRef stock) const {
        return IsDefined() && stock.market == kShanghai && stock.category == category;
    }

    int mode = 0;
    int category = 0;
    std::string name;
    // At most 8 names.
    std::vector<std::string> groups;
    // Shown in the right-hand box.
    std::array<StockRef, 8> linked{};
};

// Heads the futures whose codes begin with the prefix.
struct FuturesGroup {
    StockRef leader;
    std::string prefix;
};

class QuoteTables {
public:
    using Categories = std::array<CategoryRecord, common::kCategoryCount>;

    // Switches the market on. Its counts become those of the slots, and categories are cut to them.
    void SetMarket(int market, MarketDescriptor descriptor, Categories categories,
                   std::vector<IndexSlot> indexes, std::vector<QuoteSlot> stocks);
    // Takes a defined category out of Shanghai's count.
    void SetExtraCategory(ExtraCategoryInfo info);

    const MarketDescriptor& Market(int market) const;
    bool IsEnabled(int market) const { return Market(market).enabled; }
    const CategoryRecord& Category(int market, int category) const;
    const CategoryRecord& Category(StockRef stock) const { return Category(stock.market, stock.category); }
    const ExtraCategoryInfo& ExtraCategory() const { return extra_; }

    bool Has(StockRef stock) const {
        return stock.index <
               (stock.HasIndexSlot() ? Indexes(stock.market).size() : Stocks(stock.market).size());
    }
    // From its index slot or its quote slot.
    const Quote& QuoteOf(StockRef stock) const;
    // An index has no quote slot, and reads as absent.
    const QuoteSlot& Slot(StockRef stock) const;
    StockKey MakeStockKey(StockRef stock) const { return {stock.market, QuoteOf(stock).code}; }
    std::span<const IndexSlot> Indexes(int market) const;
    std::span<const QuoteSlot> Stocks(int market) const;

    // Null for what is absent. Codes are not to be changed.
    Quote* ChangeQuote(StockRef stock);
    QuoteSlot* ChangeSlot(StockRef stock);
    QuoteSlot* ChangeSlot(int market, int index);
    std::span<QuoteSlot> ChangeStocks(int market);
    // A position that the category's day doesn't have is ignored.
    void SetTrendIndex(int market, int category, int position);

    // Whether its quote changed since the page was last drawn. All that ask in a pass get the same answer.
    bool IsNews(StockRef stock);
    // What was asked for is no news any more.
    void EndPass();

    bool HasChange(StockRef stock, uint8_t bit) const { return QuoteOf(stock).changed & bit; }
    // Whether it was set.
    bool TakeChange(StockRef stock, uint8_t bit);

    // The security of a quote slot, with its category.
    int CategoryOfSecurity(int market, int index) const;
    StockRef StockAt(int market, int index) const {
        return {market, CategoryOfSecurity(market, index), index};
    }

    // Codes are compared without case, on six characters at most (Hong Kong's stocks on five). One that
    // doesn't begin with a digit is found only by a search with indexes, which come before the stocks.
    enum class Scope { kStocks, kWithIndexes };
    std::optional<StockRef> FindSecurityByCode(int market, std::string_view code,
                                               Scope scope = Scope::kStocks) const;
    // Both go through the markets in the order 4, 0, 1, 2, 3.
    std::optional<StockRef> FindStockInAnyMarket(std::string_view code) const;
    std::vector<StockRef> FindAllByCode(std::string_view code) const;

    int TotalIndexRecords() const;
    int TotalStockRecords() const;
    // One for each category but 0; the futures have one for three.
    int CategoryListCount() const;
    int MaxTrendCapacity() const;

    // At most 10 ("GZQH.INI").
    std::vector<FuturesGroup> futuresGroups;

private:
    using Places = std::unordered_map<std::string, int>;

    struct Tables {
        MarketDescriptor descriptor;
        Categories categories;
        std::vector<IndexSlot> indexes;
        std::vector<QuoteSlot> stocks;
        // The first slot of each code in upper case.
        Places indexPlaces;
        Places stockPlaces;
    };

    const Tables& Of(int market) const;
    std::optional<StockRef> FindIndex(int market, std::string_view code) const;
    std::optional<StockRef> FindStock(int market, std::string_view code) const;

    std::array<Tables, kMarketCount> markets_;
    ExtraCategoryInfo extra_;
    // Whose news the page has asked for in this pass.
    std::vector<StockRef> seen_;
};

}  // namespace terminal
