// Which day's news are current, and which securities the information service has news about then.
#pragma once

#include "terminal/core/base/session.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

// YYYYMMDD: the day whose news are current.
int32_t NewsDate(const QuoteTables& tables);

class NewsFlags {
public:
    // Reads the day's index only when the number of its items has changed.
    void LoadInfoIndex(const Session& session, QuoteTables& tables);

private:
    // Of the index that was read last.
    std::string path_;
    int64_t count_ = 0;
};

}  // namespace terminal
