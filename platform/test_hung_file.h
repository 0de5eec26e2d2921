// For tests: a file on a share that doesn't answer.
#pragma once

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <string>

#include "platform/files.h"

namespace platform {

// Takes the place of a file, and keeps whoever opens it waiting.
class HungFile {
public:
    explicit HungFile(const std::string& path) : path_(path), pipe_(path + ".pipe") {
        EXPECT_EQ(mkfifo(pipe_.c_str(), 0600), 0);
        std::filesystem::remove(path_);
        std::filesystem::create_hard_link(pipe_, path_);
    }
    // Whoever waits goes on, and finds what has taken its place, or nothing.
    ~HungFile() {
        if (std::filesystem::is_fifo(path_)) std::filesystem::remove(path_);
        File().Open(pipe_, Access::kReadWrite);
        std::filesystem::remove(pipe_);
    }

private:
    const std::string path_;
    const std::string pipe_;
};

}  // namespace platform
