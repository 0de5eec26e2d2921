#include "transcoder/app/command_line.h"

#include <algorithm>

#include "common/text.h"

namespace transcoder {
namespace {

constexpr std::array<std::string_view, common::kMarketCount> kMarketSwitches{"ISHA", "ISZN", "IHK"};

// False when there is none of that name.
bool ApplySwitch(std::string_view word, StartOptions& options) {
    const bool isTest = common::EqualNoCase(word, "TEST");
    options.g_bTestMode |= isTest;
    bool isKnown = isTest;
    for (int market = 0; market < common::kMarketCount; ++market) {
        if (!common::EqualNoCase(word, "IALL") && !common::EqualNoCase(word, kMarketSwitches[market]))
            continue;
        options.g_bForceFullInit[market] = isKnown = true;
    }
    return isKnown;
}

}  // namespace

StartOptions ParseCommandLine(std::span<const char* const> arguments) {
    StartOptions options;
    for (const char* argument : arguments) {
        for (const std::string_view piece : common::Split(argument, ' ')) {
            const size_t slash = piece.find('/');
            if (piece.empty() || (slash != piece.npos && ApplySwitch(piece.substr(slash + 1), options)))
                continue;
            if (!options.unknownWords.empty()) options.unknownWords += ' ';
            options.unknownWords += piece;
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
