// A host that keeps what a driver tells it. One at a time.
#pragma once

#include <cstdarg>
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
            current_->pushes_ += common::Format("%d/%d/%d/%d ", dataKind, market, marketWord, isCompressed) +
                                 common::ToHex(common::BytesOf(data, length)) + "\n";
            current_->lengths_ += common::Format("%d ", length);
        };
        block.log = Log;
        return block;
    }
    std::string TakePushes() {
        lengths_.clear();
        return std::exchange(pushes_, {});
    }
    std::string TakeLengths() {
        pushes_.clear();
        return std::exchange(lengths_, {});
    }
    std::string TakeLog() { return std::exchange(log_, {}); }

private:
    static void Log(uint8_t level, uint16_t, uint8_t, const char* source, const char* format, ...) {
        va_list arguments;
        va_start(arguments, format);
        current_->log_ +=
            common::Format("%d %s: ", level, source) + common::FormatList(format, arguments) + "\n";
        va_end(arguments);
    }

    static inline TestHost* current_ = nullptr;

    std::string pushes_;
    std::string lengths_;
    std::string log_;
};

}  // namespace driverdata
