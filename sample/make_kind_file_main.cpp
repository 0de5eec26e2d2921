// make_kind_file TEXT FILE
#include <cstdio>

#include "common/bytes.h"
#include "platform/files.h"
#include "sample/kind_file.h"

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "usage: make_kind_file TEXT FILE\n");
        return 2;
    }
    std::string text;
    if (const auto result = platform::ReadFile(arguments[1], text); platform::Failed(result)) {
        std::fprintf(stderr, "%s: %s\n", arguments[1], platform::ErrorText(result).c_str());
        return 1;
    }
    common::KindFile file;
    if (const std::string problem = sample::MakeKindFile(text, file); !problem.empty()) {
        std::fprintf(stderr, "%s: %s\n", arguments[1], problem.c_str());
        return 1;
    }
    const auto result = platform::ReplaceFile(arguments[2], common::RecordText(file));
    if (platform::Failed(result)) {
        std::fprintf(stderr, "%s: %s\n", arguments[2], platform::ErrorText(result).c_str());
        return 1;
    }
    return 0;
}
