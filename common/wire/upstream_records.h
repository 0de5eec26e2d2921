// The records of upstream servers' blocks (bit_fields.h): each names its fields in their order. Prices of
// levels and those called "...Above" count from the record's first price.
#pragma once

#include "common/wire/bit_fields.h"

namespace common {

struct UpstreamIndexL2 {
    uint16_t security;
    uint32_t low;
    uint32_t openAbove, highAbove, lastAbove;
    float amount;
    double volume;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kIndexField, security);
        coder.Code(kPriceField, low);
        coder.Code(kDeltaField, openAbove);
        coder.Code(kDeltaField, highAbove);
        coder.Code(kDeltaField, lastAbove);
        coder.CodeAmount(amount);
        coder.Code(kVolumeField, volume);
    }
};

struct UpstreamIndexL1 {
    uint16_t security;
    uint32_t low;
    uint32_t openAbove, highAbove, lastAbove;
    int32_t prevCloseAbove;
    float amount;
    double volume;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kIndexField, security);
        coder.Code(kPriceField, low);
        coder.Code(kDeltaField, openAbove);
        coder.Code(kDeltaField, highAbove);
        coder.Code(kDeltaField, lastAbove);
        coder.Code(kSignedDeltaField, prevCloseAbove);
        coder.CodeAmount(amount);
        coder.Code(kVolumeField, volume);
    }
};

struct UpstreamLevel {
    int32_t above;
    double volume;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kSignedDeltaField, above);
        coder.Code(kVolumeField, volume);
    }
};

struct UpstreamSnapshotL2 {
    uint16_t security;
    uint32_t last;
    int32_t openAbove, highAbove, lowAbove;
    float amount;
    double volume;
    uint32_t tradeCount;
    UpstreamLevel bids[10], asks[10];
    // Of all orders: the average price and the volume.
    UpstreamLevel allBids, allAsks;
    // In ten-thousandths.
    uint32_t valuation;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kIndexField, security);
        coder.Code(kPriceField, last);
        coder.Code(kSignedDeltaField, openAbove);
        coder.Code(kSignedDeltaField, highAbove);
        coder.Code(kSignedDeltaField, lowAbove);
        coder.CodeAmount(amount);
        coder.Code(kVolumeField, volume);
        coder.Code(kCountField, tradeCount);
        for (UpstreamLevel& level : bids) level.Code(coder);
        for (UpstreamLevel& level : asks) level.Code(coder);
        allBids.Code(coder);
        allAsks.Code(coder);
        coder.Code(kPriceField, valuation);
    }
};

struct UpstreamSnapshotL1 {
    uint16_t security;
    uint32_t last;
    int32_t openAbove, highAbove, lowAbove, prevCloseAbove, limitUpAbove, limitDownAbove;
    float amount;
    double volume;
    uint32_t tradeCount;
    UpstreamLevel bids[5], asks[5];
    // In ten-thousandths.
    uint32_t valuation;
    uint32_t extra;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kIndexField, security);
        coder.Code(kPriceField, last);
        for (int32_t* above :
             {&openAbove, &highAbove, &lowAbove, &prevCloseAbove, &limitUpAbove, &limitDownAbove})
            coder.Code(kSignedDeltaField, *above);
        coder.CodeAmount(amount);
        coder.Code(kVolumeField, volume);
        coder.Code(kCountField, tradeCount);
        for (UpstreamLevel& level : bids) level.Code(coder);
        for (UpstreamLevel& level : asks) level.Code(coder);
        coder.Code(kPriceField, valuation);
        coder.Code(kPriceField, extra);
    }
};

struct UpstreamClosePrice {
    uint16_t security;
    uint32_t price;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kIndexField, security);
        coder.Code(kPriceField, price);
    }
};

struct UpstreamPrefixText {
    uint16_t security;
    char prefix[8];

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kIndexField, security);
        coder.CodeBytes(prefix);
    }
};

// Of a call auction.
struct UpstreamSinglePrice {
    uint16_t security;
    uint32_t price;
    double matched;
    double bidsLeft, asksLeft;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kIndexField, security);
        coder.Code(kPriceField, price);
        coder.Code(kVolumeField, matched);
        coder.Code(kVolumeField, bidsLeft);
        coder.Code(kVolumeField, asksLeft);
    }
};

struct UpstreamMarketTime {
    uint8_t market;
    uint8_t state;
    uint32_t date;
    uint32_t time;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kByte3Field, market);
        coder.Code(kByte4Field, state);
        coder.CodeDate(date);
        coder.CodeTime(time);
    }
};

// A block of ticks: the head, then before each tick a flag that tells which of the two kinds follows. The
// offsets count from the head; that of the time is the difference of two HHMMSS numbers.
struct UpstreamTickHead {
    uint32_t sequence;
    uint32_t time;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kPriceField, sequence);
        coder.CodeTime(time);
    }
};

struct UpstreamTickFlag {
    uint8_t isOfSameSecurity;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kFlagField, isOfSameSecurity);
    }
};

struct UpstreamFirstTick {
    uint16_t security;
    uint32_t sequenceOffset, timeOffset;
    uint32_t price;
    double volume;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kIndexField, security);
        coder.Code(kStepField, sequenceOffset);
        coder.Code(kStepField, timeOffset);
        coder.Code(kPriceField, price);
        coder.Code(kSmallVolumeField, volume);
    }
};

struct UpstreamNextTick {
    uint32_t sequenceOffset, timeOffset;
    // Since the tick before.
    int32_t priceChange;
    double volume;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kStepField, sequenceOffset);
        coder.Code(kStepField, timeOffset);
        coder.Code(kSignedDeltaField, priceChange);
        coder.Code(kSmallVolumeField, volume);
    }
};

// The volumes of the first orders follow, kMostUpstreamOrders at most.
constexpr int kMostUpstreamOrders = 50;
struct UpstreamOrderQueue {
    uint16_t security;
    // 0 is buy.
    uint8_t side;
    uint32_t price;
    uint16_t orderCount;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kIndexField, security);
        coder.Code(kByte4Field, side);
        coder.Code(kPriceField, price);
        coder.Code(kIndexField, orderCount);
    }
};

struct UpstreamOrderVolume {
    double volume;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kSmallVolumeField, volume);
    }
};

// A ranking of ten; behind those that there are, all is zero.
template <class Item>
struct UpstreamRanking {
    uint8_t row;
    // 1 is buy.
    uint8_t side;
    Item items[10];

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kByte4Field, row);
        coder.Code(kByte4Field, side);
        for (Item& item : items) item.Code(coder);
    }
};

struct UpstreamTradeRank {
    uint16_t security;
    double first, second;
    float third;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kIndexField, security);
        coder.Code(kVolumeField, first);
        coder.Code(kVolumeField, second);
        coder.CodeAmount(third);
    }
};

struct UpstreamCancelRank {
    uint16_t security;
    uint32_t time;
    uint32_t price;
    double volume;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kIndexField, security);
        coder.CodeTime(time);
        coder.Code(kPriceField, price);
        coder.Code(kVolumeField, volume);
    }
};

struct UpstreamCancelSum {
    uint16_t security;
    double volume;

    template <class Coder>
    void Code(Coder& coder) {
        coder.Code(kIndexField, security);
        coder.Code(kVolumeField, volume);
    }
};

}  // namespace common
