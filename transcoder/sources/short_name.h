// The short names of securities, as the exchanges' files give them.
#pragma once

#include <string_view>

#include "transcoder/market/source/quote_record.h"

namespace transcoder {

// Puts the first eight bytes of the name into the record, printable: blanks stand for zero bytes, for what is
// missing, and for half a character at the end.
void FixShortName(std::string_view name, QuoteRecord& quote);

}  // namespace transcoder
