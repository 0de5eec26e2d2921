// Two text files of the office's own complete what the exchange tells of a day's securities. Each may be
// missing.
#pragma once

#include <functional>
#include <string>
#include <unordered_map>

#include "v5source/settings/options.h"

namespace v5 {

// Short names by code, in the place of the exchange's. Lines of "code,name".
using IndexNames = std::unordered_map<std::string, std::string>;
IndexNames ReadIndexNames(const std::string& path, const driverdata::DriverHost& host);

// The delisted and the suspended securities, which the exchange's files no longer have. Lines of "code=name"
// below "[TS_SZ]" or "[ZT_SZ]".
void ReadDelisted(const std::string& path, const driverdata::DriverHost& host,
                  const std::function<void(std::string_view code, std::string_view name)>& add);

}  // namespace v5
