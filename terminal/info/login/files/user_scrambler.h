// How the users' files are scrambled: the bytes are turned round, and a key is laid over them. It keeps a
// password from a glance and no more. Both functions work in both directions.
#pragma once

#include "common/bytes.h"
#include "common/datatree/terminal_files.h"

namespace terminal {

enum class Direction { kScramble, kDescramble };

// For a user's record, with the user's key.
void EncodeUserRecord(Direction direction, common::MutableBytes record, const common::UserKey& key);
// For one record of the user list, with the site's number and key.
void DecodeUserRecord(Direction direction, common::MutableBytes record, uint32_t number,
                      const common::UserKey& key);

}  // namespace terminal
