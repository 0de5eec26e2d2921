#include "terminal/core/tables/own_tables.h"

#include "terminal/core/base/read_watch.h"

namespace terminal {

void OwnTables::Load() {
    const ReadWatch watch;
    lists_.Reload(kSelfSelectedKind);
    alarms_.Load();
    areIncomplete_ = watch.HasFailed();
}

}  // namespace terminal
