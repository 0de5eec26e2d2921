#include "sample/play/run_options.h"

#include <optional>
#include <stdexcept>

#include "common/text.h"

namespace sample {

RunOptions ReadRunOptions(const std::vector<std::string>& arguments) {
    RunOptions options;
    std::optional<int> speed;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string& option = arguments[i];
        // An option isn't taken for the value that was forgotten before it.
        const auto value = [&] {
            return ++i < arguments.size() && !arguments[i].starts_with("--") ? arguments[i] : "";
        };
        if (option == "--help" || option == "-h") {
            options.wantsHelp = true;
            return options;
        } else if (option == "--no-window") {
            options.hasWindows = false;
        } else if (option == "--root") {
            options.root = value();
        } else if (option == "--speed") {
            const std::string text = value();
            speed = common::ParseInt(text);
            if (std::to_string(*speed) != text || *speed < 1 || *speed > kHighestSpeed)
                throw std::runtime_error(
                    common::Format("--speed takes a whole number from 1 to %d.", kHighestSpeed));
        } else {
            throw std::runtime_error("There is no option " + option + "; see --help.");
        }
    }
    options.speed = speed.value_or(options.hasWindows ? 1 : kSpeedWithoutWindows);
    if (options.root.empty()) throw std::runtime_error("--root takes a folder.");
    return options;
}

}  // namespace sample
