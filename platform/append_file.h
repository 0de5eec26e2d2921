// Files that grow line by line, such as logs.
#pragma once

#include <string_view>

#include "platform/errors.h"
#include "platform/paths.h"

namespace platform {

// Adds the text behind whatever the file holds by then, in one write, so that several programs can share a
// file. A missing file is created.
Result AppendToFile(const Path& path, std::string_view text);

}  // namespace platform
