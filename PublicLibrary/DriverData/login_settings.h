// The words of a login may not reach the server as an operator wrote them: in the settings file a ';' begins
// a comment, and the login's record has little room.
#pragma once

#include <string>
#include <string_view>

namespace driverdata {

// What was cut off the value of the key, for the log and without a part of the value; empty when nothing was.
std::string DescribeCut(std::string_view settings, std::string_view key, std::string_view value, size_t room);

}  // namespace driverdata
