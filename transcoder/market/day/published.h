// An object that one thread owns and replaces as a whole, while others hold on to the one they got.
#pragma once

#include <memory>
#include <mutex>

namespace transcoder {

template <class Value>
class Published {
public:
    // For the owner's thread.
    Value* operator->() const { return value_.get(); }
    Value& operator*() const { return *value_; }
    explicit operator bool() const { return value_ != nullptr; }
    void Publish(std::shared_ptr<Value> value) {
        const std::scoped_lock hold(lock_);
        value_.swap(value);
    }

    // For all others; null before the first.
    std::shared_ptr<Value> Get() const {
        const std::scoped_lock hold(lock_);
        return value_;
    }

private:
    mutable std::mutex lock_;
    std::shared_ptr<Value> value_;
};

}  // namespace transcoder
