// The packed frames in which drivers hand over what they compressed.
#pragma once

#include "common/wire/frames.h"

namespace transcoder {

using common::Result;

// Gives the size of the frame at the start of the input, with its body expanded; 0 while it isn't whole. The
// frame lies in the input or, when it was compressed, in the room. Failures are logged.
Result ExpandFrame(common::Bytes input, common::Bytes& frame, common::MutableBytes room);
// ExpandFrame in the form that the drivers call: a common::UnpackCallback.
int32_t ExpandFrameForDriver(const void* input, uint16_t length, const void** frame, void* output,
                             uint16_t room);

}  // namespace transcoder
