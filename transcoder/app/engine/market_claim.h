// Which of the transcoders on one data tree has a market: the rule, without any effect. It belongs to the
// first transcoder while that has quotes for it, else to a spare that has. If none has, it belongs to the
// first one. Among equals it stays where it is.
#pragma once

#include <cstdint>
#include <optional>
#include <span>

namespace transcoder {

// Of a market's quotes. A source that comes and goes is unsteady, and hands the market to nobody and from
// nobody. So is one that was only just started.
enum class Supply : uint8_t {
    // Since two minutes.
    kNone,
    kUnsteady,
    // Since a minute without a gap.
    kSteady,
};

class SupplyWatch {
public:
    // To be told again and again, in paced ticks.
    void Tell(bool hasQuotes, uint64_t now);
    Supply At(uint64_t now) const;

private:
    std::optional<uint64_t> hasSince_;
    // At first when it was asked for the first time.
    std::optional<uint64_t> hadAt_;
};

// What a transcoder that is at work says of itself.
struct MarketClaim {
    bool isSpare = false;
    Supply supply = Supply::kNone;
};

// Whoever has the market leaves it to one of the others, at once.
bool MustLeave(const MarketClaim& holder, std::span<const MarketClaim> others);
// Whether one may take the market when nobody has it: not if it would have to leave it again.
bool MayTake(const MarketClaim& asker, std::span<const MarketClaim> others);

}  // namespace transcoder
