// The pushes that wait for one terminal, in the order in which they came. For holders of its owner's lock.
#pragma once

#include <deque>
#include <vector>

#include "common/bytes.h"

namespace transcoder {

class PushQueue {
public:
    static constexpr size_t kBlockBytes = 64 * 1024;
    static constexpr size_t kMostBlocks = 10 * 1024 * 1024 / kBlockBytes;

    // The frame stays whole. False when the oldest quarter of those that waited had to go for it.
    bool Add(common::Bytes frame) {
        bool hadRoom = true;
        if (blocks_.empty() || blocks_.back().size() + frame.size() > kBlockBytes) {
            if (blocks_.size() == kMostBlocks) {
                blocks_.erase(blocks_.begin(), blocks_.begin() + kMostBlocks / 4);
                hadRoom = false;
            }
            blocks_.push_back(std::move(spare_));
            spare_ = {};
        }
        blocks_.back().insert(blocks_.back().end(), frame.begin(), frame.end());
        return hadRoom;
    }
    // Takes the oldest frames, which the buffer gets in place of its content. False when there are none.
    bool Take(std::vector<uint8_t>& buffer) {
        if (blocks_.empty()) return false;
        buffer.swap(blocks_.front());
        spare_ = std::move(blocks_.front());
        spare_.clear();
        blocks_.pop_front();
        return true;
    }

private:
    // Of whole frames.
    std::deque<std::vector<uint8_t>> blocks_;
    // Its memory is used again.
    std::vector<uint8_t> spare_;
};

}  // namespace transcoder
