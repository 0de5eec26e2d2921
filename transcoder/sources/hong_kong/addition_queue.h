// Records on their way from the receiving thread to the market's. The receiver never waits: a full queue
// loses its oldest record, and says so once until it is cleared.
#pragma once

#include <cstddef>
#include <mutex>
#include <utility>

#include "common/loop_buffer.h"
#include "transcoder/base/log.h"

namespace transcoder {

constexpr size_t kHkQueueCapacity = 32768;

template <class Item>
class AdditionQueue {
public:
    // The name is for the log.
    explicit AdditionQueue(const char* name) : name_(name) { items_.Create(kHkQueueCapacity); }

    // These two for one thread at a time.
    void Push(const Item& item) {
        if (PutInRoom(item) || std::exchange(hasLost_, true)) return;
        WriteLogFormat(kLogWarning, "[香港]%s队列已满,丢弃最早的记录", name_);
    }
    void Clear() {
        hasLost_ = false;
        const std::scoped_lock hold(lock_);
        items_.Clear();
    }

    bool Pop(Item& item) {
        const std::scoped_lock hold(lock_);
        return items_.Get({&item, 1}) > 0;
    }

private:
    // False when room had to be made.
    bool PutInRoom(const Item& item) {
        const std::scoped_lock hold(lock_);
        if (items_.Put({&item, 1})) return true;
        Item oldest;
        items_.Get({&oldest, 1});
        items_.Put({&item, 1});
        return false;
    }

    const char* const name_;
    bool hasLost_ = false;
    std::mutex lock_;
    common::LoopBuffer<Item> items_;
};

}  // namespace transcoder
