// What "./run" builds and starts.
#include "common/text.h"
#include "platform/console.h"
#include "sample/play/day_run.h"

int main(int count, char** arguments) {
    std::vector<std::string> texts;
    for (int i = 1; i < count; ++i) texts.push_back(common::FromUtf8(arguments[i]));
    try {
        const sample::RunOptions options = sample::ReadRunOptions(texts);
        if (!options.wantsHelp) return sample::RunDay(options);
        platform::Print(sample::kUsage);
        return EXIT_SUCCESS;
    } catch (const std::exception& failure) {
        platform::Print(std::string(failure.what()) + '\n');
        return EXIT_FAILURE;
    }
}
