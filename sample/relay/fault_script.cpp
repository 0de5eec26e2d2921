#include "sample/relay/fault_script.h"

#include <algorithm>
#include <stdexcept>

#include "common/text.h"

namespace sample {
namespace {

bool IsFault(std::string_view line) {
    constexpr std::string_view kFaults[] = {kWrongCount, kChangeDate, kFallSilent, kSkipBlock,
                                            kShortLogin, kOldDate,    kNoPages,    kRepeatPage,
                                            kWrongPlace, kBreakFrame, kHangUp};
    for (const std::string_view start : {"refuse ", "ignore "}) {
        if (!line.starts_with(start)) continue;
        const std::string number(line.substr(start.size()));
        return std::to_string(common::ParseInt(number)) == number;
    }
    return std::ranges::find(kFaults, line) != std::end(kFaults);
}

}  // namespace

void FaultScript::Play(std::string_view text) {
    lines_.clear();
    for (const std::string_view line : common::Split(text, '\n')) {
        if (line.empty()) continue;
        if (!IsFault(line)) throw std::runtime_error("No fault is called \"" + std::string(line) + "\".");
        lines_.emplace_back(line);
    }
}

bool FaultScript::Takes(std::string_view fault) {
    if (lines_.empty() || lines_.front() != fault) return false;
    lines_.pop_front();
    return true;
}

}  // namespace sample
