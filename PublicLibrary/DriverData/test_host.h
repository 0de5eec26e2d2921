// A host that keeps what a driver tells it, on whatever thread. One at a time.
#pragma once

#include <cstdarg>
#include <mutex>
#include <string>
#include <utility>

#include "common/text.h"
#include "common/wire/driver_interface.h"

namespace driverdata {

class TestHost {
public:
    TestHost() { current_ = this; }
    ~TestHost() { current_ = nullptr; }

    common::DriverHostBlock Block(uint16_t maxFrameSize = 8000) const {
        common::DriverHostBlock block{};
        block.marketWord = 77;
        block.bufferSize = 8192;
        block.maxFrameSize = maxFrameSize;
        block.receive = [](uint8_t, uint8_t dataKind, const void* data, uint16_t length, uint8_t market,
                           uint16_t marketWord, uint8_t isCompressed) {
            const std::scoped_lock hold(current_->mutex_);
            current_->pushes_ += common::Format("%d/%d/%d/%d ", dataKind, market, marketWord, isCompressed) +
                                 common::ToHex(common::BytesOf(data, length)) + "\n";
            current_->lengths_ += common::Format("%d ", length);
        };
        block.log = Log;
        block.consolePart = block.consoleAnswer = [](int32_t, const char* text) {
            const std::scoped_lock hold(current_->mutex_);
            current_->console_ += text;
        };
        block.reset = [](uint8_t, uint16_t) {
            const std::scoped_lock hold(current_->mutex_);
            return ++current_->resets_;
        };
        return block;
    }
    std::string TakePushes() {
        const std::scoped_lock hold(mutex_);
        lengths_.clear();
        return std::exchange(pushes_, {});
    }
    std::string TakeLengths() {
        const std::scoped_lock hold(mutex_);
        pushes_.clear();
        return std::exchange(lengths_, {});
    }
    std::string TakeLog() { return Take(log_); }
    std::string TakeConsole() { return Take(console_); }
    int TakeResets() { return Take(resets_); }

private:
    template <class Value>
    Value Take(Value& value) {
        const std::scoped_lock hold(mutex_);
        return std::exchange(value, {});
    }
    static void Log(uint8_t level, uint16_t, uint8_t, const char* source, const char* format, ...) {
        va_list arguments;
        va_start(arguments, format);
        const std::scoped_lock hold(current_->mutex_);
        current_->log_ +=
            common::Format("%d %s: ", level, source) + common::FormatList(format, arguments) + "\n";
        va_end(arguments);
    }

    static inline TestHost* current_ = nullptr;

    std::mutex mutex_;
    std::string pushes_;
    std::string lengths_;
    std::string log_;
    std::string console_;
    int32_t resets_ = 0;
};

}  // namespace driverdata
