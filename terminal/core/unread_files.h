// What a run had to begin without: files that are damaged, or can't be read. The terminal begins anew with
// them once they are whole.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "terminal/core/base/disk_calls.h"
#include "terminal/core/base/read_watch.h"
#include "terminal/core/paged_list.h"

namespace terminal {

class UnreadFiles {
public:
    void Add(const std::vector<UnreadFile>& files) {
        files_.insert(files_.end(), files.begin(), files.end());
    }

    // Whether one can be read whole by now, and isn't still being written. To be asked in each pass. Never
    // waits for the disk.
    bool IsAnyWhole();

private:
    // Below 0 for a file that isn't whole.
    using Lengths = std::vector<int64_t>;

    std::vector<UnreadFile> files_;
    // At the latest look, and at the one before.
    std::shared_ptr<Lengths> found_;
    Lengths before_;
    std::shared_ptr<DiskTask> look_;
    IntervalTimer lookTimer_;
};

}  // namespace terminal
