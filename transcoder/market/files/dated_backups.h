// Backups that have their date in their name, of which only the latest are kept.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace transcoder {

enum class Backups { kFiles, kFolders };

// The paths of all but the newest so many, newest first; none when that number is below 0. The name at the
// end of the pattern has "????????" in the place of the date, and only digits count as one.
std::vector<std::string> OutdatedBackups(std::string_view pattern, Backups kind, int kept);

}  // namespace transcoder
