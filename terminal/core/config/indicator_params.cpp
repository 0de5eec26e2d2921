#include "terminal/core/config/indicator_params.h"

#include <algorithm>

#include "common/text.h"
#include "terminal/core/base/paths.h"
#include "terminal/core/base/text_scanner.h"

namespace terminal {
namespace {

// As "MACD快线, 99, 1, 15, 8".
IndicatorParamLine ParseLine(std::string_view text) {
    constexpr size_t kParamNameBytes = 19;
    std::vector<std::string_view> fields = common::Split(text, ',');
    fields.resize(5);
    const auto number = [&](size_t field) {
        return static_cast<int16_t>(std::clamp(common::ParseInt(fields[field]), INT16_MIN, INT16_MAX));
    };
    return {std::string(common::Cut(fields[0], kParamNameBytes)), number(1), number(2), number(3), number(4)};
}

}  // namespace

std::optional<std::vector<IndicatorParamLine>> ReadIndicatorParams(int first, int limit) {
    auto text = TextScanner::Open(BuildSystemFilePath(SystemFile::kIndicatorParams));
    if (!text) return {};
    const int end = std::min(text->ReadIntValue().value_or(0), limit);
    text->ReadLine();
    std::vector<IndicatorParamLine> lines;
    for (int word = 0; word < end && !text->AtEnd();) {
        const std::string_view line = common::TrimLeft(text->ReadLine());
        if (line.empty()) continue;
        if (word++ >= first) lines.push_back(ParseLine(line));
    }
    return lines;
}

}  // namespace terminal
