// A value that one thread changes and others copy whole. It is zero and takes no memory until its first
// change: most securities never have one.
#pragma once

#include <memory>
#include <mutex>
#include <new>

namespace transcoder {

template <class Value>
class OnDemand {
public:
    Value Copy() const {
        const std::scoped_lock hold(lock_);
        return value_ ? *value_ : Value{};
    }

    // For the owner's thread, which may read the changed value until its next call. Null without memory.
    template <class Function>
    const Value* Change(Function change) {
        const std::scoped_lock hold(lock_);
        if (!value_) value_.reset(new (std::nothrow) Value{});
        if (value_) change(*value_);
        return value_.get();
    }

private:
    mutable std::mutex lock_;
    std::unique_ptr<Value> value_;
};

}  // namespace transcoder
