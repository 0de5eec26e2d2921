// A folder of the history with one file for each security. It is listed once, so that files are found in any
// letter case, as other programs may have spelled them, without listing thousands for each one that is
// missing.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

#include "platform/paths.h"

namespace transcoder {

class SecurityFolder {
public:
    // The path ends in a separator; the extension is in lower case, with its dot.
    SecurityFolder(const std::string& path, std::string_view extension);

    // Empty, so that nothing can be opened, for a code that would lead out of the folder.
    platform::Path FileOf(std::string_view code) const;

private:
    platform::Folder folder_;
    std::string extension_;
    // By their names in lower case.
    std::unordered_map<std::string, std::string> spellings_;
};

}  // namespace transcoder
