// Adds lines to a log, whose folder is made when it is missing.
#pragma once

#include "PublicLibrary/EngineLib/UnitCode/mstring.h"
#include "platform/files.h"

namespace engine {

inline platform::Result AppendToLog(const MString& folder, const MString& name, std::string_view lines) {
    const platform::Result result = platform::CreateFolders(folder);
    return platform::Failed(result) ? result : platform::AppendToFile((folder + name).GetBuffer(), lines);
}

}  // namespace engine
