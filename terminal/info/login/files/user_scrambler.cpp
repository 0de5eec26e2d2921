#include "terminal/info/login/files/user_scrambler.h"

#include <algorithm>
#include <bit>
#include <numeric>

namespace terminal {
namespace {

enum KeyTurn { kRight = -1, kLeft = 1 };

// A tail that is shorter than the key stays as it is.
void LayKeyOver(common::MutableBytes record, const common::UserKey& key, int bitsLeft) {
    const size_t end = record.size() - record.size() % key.size();
    for (size_t i = 0; i < end; ++i) record[i] ^= std::rotl(key[i % key.size()], bitsLeft);
}

void Apply(Direction direction, common::MutableBytes record, uint32_t number, const common::UserKey& key,
           KeyTurn turn) {
    if (record.empty()) return;
    const int places = static_cast<int>(number % record.size());
    const int bitsLeft = turn * std::max(places % 7, 1);
    const bool isDescrambling = direction == Direction::kDescramble;
    const bool toFront = (places % 2 == 1) == isDescrambling;

    if (isDescrambling) LayKeyOver(record, key, bitsLeft);
    std::ranges::rotate(record, toFront ? record.begin() + places : record.end() - places);
    if (!isDescrambling) LayKeyOver(record, key, bitsLeft);
}

}  // namespace

void EncodeUserRecord(Direction direction, common::MutableBytes record, const common::UserKey& key) {
    Apply(direction, record, std::accumulate(key.begin(), key.end(), 0u), key, kRight);
}

void DecodeUserRecord(Direction direction, common::MutableBytes record, uint32_t number,
                      const common::UserKey& key) {
    Apply(direction, record, number, key, kLeft);
}

}  // namespace terminal
