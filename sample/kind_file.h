// Makes the binary kind file from a text that people can read and edit; its form is told in cfg/kinds.txt.
#pragma once

#include <string>
#include <string_view>

#include "common/datatree/kind_file.h"

namespace sample {

// The text is UTF-8. Empty on success, else what is wrong and in which line.
std::string MakeKindFile(std::string_view text, common::KindFile& file);

}  // namespace sample
