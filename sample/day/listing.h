// The securities of the sample's two markets. Companies, prices and figures are made up, the same ones in
// every run. Prices are in thousandths of a yuan.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "common/datatree/markets.h"

namespace sample {

using common::kShanghai;
using common::kShenzhen;

inline constexpr std::array kMarkets = {kShanghai, kShenzhen};
constexpr double kYuan = 1000;
inline constexpr std::array kIndustries = {"银行", "电器", "酒业", "钢铁", "医药",
                                           "科技", "地产", "电力", "汽车", "食品"};

// A price as the exchanges' files have it.
std::string YuanText(int price);

// Totals are what the shares of a board have traded; the exchange gives them as a security without a price. A
// B-to-H share is one of Shenzhen's that has moved to Hong Kong. A repo is money lent against bonds: its
// price is the yearly rate in per cent. A receipt stands for shares that are listed in London. An issue is a
// bond on its way to those who ordered it: it is listed, and never traded.
enum class Kind { kIndex, kTotals, kAShare, kBShare, kFund, kBond, kRepo, kReceipt, kBToHShare, kIssue };

struct Security {
    int market;
    Kind kind;
    std::string code;
    std::string name;
    // Before the day that is played.
    int prevClose;
    // What is traded; a share's weight in an index is their value.
    double issued = 0;
    // Of a share, in kIndustries.
    int industry = 0;
    // Of an index and of totals: places in the listing.
    std::vector<int> members{};
    // Listed, but not traded on the day that is played.
    bool isSuspended = false;

    bool IsShare() const { return kind == Kind::kAShare || kind == Kind::kBShare; }
    bool IsDebt() const { return kind == Kind::kBond || kind == Kind::kRepo; }
    // The exchange tells of B-to-H shares in files of their own, whatever brings the others' quotes.
    bool IsOfShenzhenFeed() const { return market == kShenzhen && kind != Kind::kBToHShare; }
    bool HasMembers() const { return kind == Kind::kIndex || kind == Kind::kTotals; }
    // There an order need not be for whole lots.
    bool IsOfTechnologyBoard() const { return code.starts_with("688"); }
    int PriceStep() const;
    // To whole steps.
    int RoundPrice(double price) const;
    // The characters that Shenzhen puts before the name.
    const char* Marks() const { return isSuspended ? "Y..." : "...."; }
    int Lot() const { return IsDebt() ? 10 : 100; }
};

// A treasury bond pays a coupon each year, on the day on which it also ends. Dates are YYYYMMDD.
struct BondTerms {
    int firstDate;
    int lastDate;
    // Of the face value, which is 100 yuan.
    double coupon;

    // Since the last coupon, in yuan and for so many days.
    double InterestAt(int date) const;
    int DaysOfInterestAt(int date) const;
};

BondTerms TermsOf(const Security& bond);

using Listing = std::vector<Security>;

Listing MakeListing();
// The place of the index of all the market's shares.
size_t MainIndexOf(const Listing& listing, int market);

}  // namespace sample
