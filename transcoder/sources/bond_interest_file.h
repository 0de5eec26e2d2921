// "gzlx.MDD": what interest bonds have accrued, as Shanghai's exchange tells it. The sources of both markets
// may read it beside their quotes.
#pragma once

#include <string_view>
#include <vector>

#include "transcoder/market/source/quote_driver.h"
#include "transcoder/readers/record_cursor.h"
#include "transcoder/sources/file_securities.h"

namespace transcoder {

// Puts the interest into the quotes of the bonds whose codes begin so, with this mark. Gives the terms of
// these.
std::vector<BondInterest> StoreBondInterest(const CRecordCursor& table, std::string_view codes, int32_t mark,
                                            FileSecurities& securities);

}  // namespace transcoder
