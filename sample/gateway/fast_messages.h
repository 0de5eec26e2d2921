// What messages of the gateway's binary protocol tell, as fields for FAST.
#pragma once

#include "common/wire/gateway_messages.h"
#include "sample/gateway/fast_encoder.h"

namespace sample {

FastMessage MakeFastTime(common::Bytes body);
FastMessage MakeFastAnnouncement(common::Bytes body);
FastMessage MakeFastSnapshot(const common::GatewayMessageView& message);

}  // namespace sample
