#include "terminal/info/login/files/user_scrambler.h"

#include <gtest/gtest.h>

#include <numeric>
#include <optional>

#include "common/text.h"

namespace terminal {
namespace {

// Stored files depend on every byte of this, so the results are worked out by hand.
TEST(UserScrambler, TurnsTheBytesAndLaysTheTurnedKeyOverWholeBlocks) {
    const struct {
        // Of the site; without one, the record is a user's.
        std::optional<uint32_t> number;
        common::UserKey key;
        const char* scrambled;
    } cases[] = {
        // 3 places to the back; 81h turned left by 3 is 0Ch.
        {13, {0x81}, "0B080900010203040506"},
        // 2 places to the front; the key's last byte becomes 04h.
        {2, {0, 0, 0, 0, 0, 0, 0, 1}, "020304050607080D0001"},
        // 7 places turn the key by one bit.
        {7, {0x80}, "02040506070809000102"},
        // The sum of 259 gives 9 places; 81h and 82h turned right by 2 are 60h and A0h.
        {std::nullopt, {0x81, 0x82}, "61A20304050607080900"},
    };
    for (const auto& each : cases) {
        std::array<uint8_t, 10> bytes;
        std::iota(bytes.begin(), bytes.end(), 0);
        const auto apply = [&](Direction direction) {
            each.number ? DecodeUserRecord(direction, bytes, *each.number, each.key)
                        : EncodeUserRecord(direction, bytes, each.key);
            return common::ToHex(bytes);
        };
        EXPECT_EQ(apply(Direction::kScramble), each.scrambled);
        EXPECT_EQ(apply(Direction::kDescramble), "00010203040506070809");
    }
}

}  // namespace
}  // namespace terminal
