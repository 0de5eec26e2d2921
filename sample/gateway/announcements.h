// The exchange's announcements of a made day, as its gateway tells them. All are made up.
#pragma once

#include "sample/gateway/snapshots.h"

namespace sample {

GatewayBytes MakeAnnouncements(const MadeDay& day, int second);

}  // namespace sample
