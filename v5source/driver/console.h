// The driver's maintenance console: its host passes the words of a command, and the answer comes through the
// host's console functions. Its commands show the market's tables, push them again and load the day anew.
#pragma once

#include <functional>

#include "v5source/driver/driver_work.h"

namespace v5 {

class MDosCommandControl final : public common::DriverConsole {
public:
    // Null while the driver doesn't work: then there is no answer.
    using GetWork = std::function<std::shared_ptr<DriverWork>()>;

    MDosCommandControl(const driverdata::DriverHost& host, GetWork getWork)
        : host_(host), getWork_(std::move(getWork)) {}

    // 1, or more for a command whose words are wrong. -1 while the driver doesn't work.
    int32_t Execute(int32_t command, const char* const* words, int32_t count) override;

private:
    const driverdata::DriverHost& host_;
    const GetWork getWork_;
};

}  // namespace v5
