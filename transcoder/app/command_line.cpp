#include "transcoder/app/command_line.h"

#include <algorithm>

#include "common/text.h"

namespace transcoder {
namespace {

constexpr std::array<std::string_view, common::kMarketCount> kMarketSwitches{"ISHA", "ISZN", "IHK"};

void ApplySwitch(std::string_view word, StartOptions& options) {
    if (common::EqualNoCase(word, "TEST")) options.g_bTestMode = true;
    for (int market = 0; market < common::kMarketCount; ++market) {
        if (common::EqualNoCase(word, "IALL") || common::EqualNoCase(word, kMarketSwitches[market]))
            options.g_bForceFullInit[market] = true;
    }
}

}  // namespace

StartOptions ParseCommandLine(std::span<const char* const> arguments) {
    StartOptions options;
    for (const char* argument : arguments) {
        for (const std::string_view piece : common::Split(argument, ' ')) {
            const size_t slash = piece.find('/');
            if (slash != piece.npos) ApplySwitch(piece.substr(slash + 1), options);
        }
    }
    return options;
}

bool WantsHelp(std::span<const char* const> arguments) {
    return std::ranges::any_of(arguments, [](std::string_view argument) {
        return argument == "--help" || argument == "-h" || argument == "/?";
    });
}

}  // namespace transcoder
