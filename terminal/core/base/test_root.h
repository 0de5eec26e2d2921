// For tests: a data root without files, with the working folder two below it as the terminal has it.
#pragma once

#include "platform/test_files.h"
#include "platform/test_folder.h"
#include "terminal/core/base/paths.h"

namespace terminal {

class TestRoot {
public:
    TestRoot() {
        std::filesystem::create_directories("SYSDATA/REALTIME");
        std::filesystem::create_directories("SYSCFG/CFG");
        std::filesystem::create_directories("PROGRAM/RUKD");
        std::filesystem::current_path("PROGRAM/RUKD");
    }

private:
    platform::TestFolder folder_;
};

using platform::PutFile;
using platform::ReadWhole;

}  // namespace terminal
