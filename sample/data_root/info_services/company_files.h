// What an office would buy from an information service: the companies' figures and texts, the bonds' terms
// and the sectors, made up for the listing and written into the working folder's data root. Failures are
// thrown.
#pragma once

#include "sample/day/listing.h"

namespace sample {

void WriteCompanyFiles(const Listing& listing);

}  // namespace sample
