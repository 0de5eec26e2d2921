// The picture as a PNG file, for scripts and for whoever wants to see what a test drew.
#pragma once

#include "platform/errors.h"
#include "platform/paths.h"
#include "platform/screen/picture.h"

namespace platform {

Result SavePng(const Picture& picture, const Path& path);

}  // namespace platform
