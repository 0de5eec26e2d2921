// The settings that a new user of the terminal starts with.
#pragma once

#include <string>

namespace sample {

// "RUKDCFG4.DFT": a user's whole record, and four more parameter blocks behind it, as the terminal looks for
// a period's defaults four blocks further on than a record has them.
std::string MakeDefaultImage();

}  // namespace sample
