// What a run had to begin without: files that are damaged, or can't be read. The terminal begins anew with
// them once they have become others.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "terminal/core/base/disk_calls.h"
#include "terminal/core/paged_list.h"

namespace terminal {

class UnreadFiles {
public:
    // While a DiskNeed lives.
    void Add(const std::vector<std::string>& files);
    const std::vector<std::string>& Files() const { return files_; }

    // Whether one can be read now and is another one than at the start, but not still being written. To be
    // asked in each pass. Never waits for the disk.
    bool HaveChanged();

private:
    // Below 0 for a file that can't be read.
    using Lengths = std::vector<int64_t>;

    std::vector<std::string> files_;
    Lengths atStart_;
    // At the latest look, and at the one before.
    std::shared_ptr<Lengths> found_;
    Lengths before_;
    std::shared_ptr<DiskTask> look_;
    IntervalTimer lookTimer_;
};

}  // namespace terminal
