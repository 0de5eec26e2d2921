#include "PublicLibrary/EngineLib/UnitCode/CommUnit/send_queue.h"

namespace engine {

bool SendQueue::Append(MBlockPool& pool, common::Bytes data) {
    const size_t blocksBefore = blocks_.size();
    size_t room = blocks_.empty() ? 0 : MBlockPool::kBlockBytes - blocks_.back()->usedLength;
    for (; room < data.size(); room += MBlockPool::kBlockBytes) {
        blocks_.push_back(TakeBlock(pool));
        if (blocks_.back()) continue;
        blocks_.resize(blocksBefore);
        return false;
    }

    bytes_ += static_cast<uint32_t>(data.size());
    for (size_t i = blocksBefore == 0 ? 0 : blocksBefore - 1; !data.empty(); ++i)
        data = data.subspan(MBlockPool::Write(blocks_[i].get(), blocks_[i]->usedLength, data));
    return true;
}

common::Bytes SendQueue::Front() const {
    if (blocks_.empty()) return {};
    return common::Bytes(blocks_.front()->data, blocks_.front()->usedLength).subspan(droppedBytes_);
}

void SendQueue::Drop(uint32_t count) {
    bytes_ -= count;
    droppedBytes_ += count;
    if (droppedBytes_ < blocks_.front()->usedLength) return;
    blocks_.erase(blocks_.begin());
    droppedBytes_ = 0;
}

}  // namespace engine
