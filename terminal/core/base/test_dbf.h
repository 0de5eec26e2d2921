// For tests: the content of a dBASE file.
#pragma once

#include "common/test_dbf.h"

namespace terminal {

using common::MakeDbf;

}  // namespace terminal
