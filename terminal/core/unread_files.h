// What a run had to go on without, as it couldn't be read when that was due. The terminal begins anew once it
// can be, or once the office has replaced what was damaged.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "terminal/core/base/disk_calls.h"
#include "terminal/core/paged_list.h"

namespace terminal {

class UnreadFiles {
public:
    void Add(const std::vector<std::string>& files);
    // Some of these may be damaged, and can be read. To be called while a DiskNeed lives.
    void AddDamaged(const std::vector<std::string>& files);

    // To be asked in each pass. Never waits for the disk.
    bool HaveComeBack();

private:
    using Lengths = std::vector<int64_t>;

    std::vector<std::string> files_;
    // Below 0 for a file that can't be read.
    Lengths lengths_;

    std::shared_ptr<DiskTask> look_;
    std::shared_ptr<Lengths> found_;
    IntervalTimer lookTimer_;
};

}  // namespace terminal
