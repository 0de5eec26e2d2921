#include "platform/append_file.h"

#include <fcntl.h>

#include "platform/files.h"

namespace platform {

Result AppendToFile(const Path& path, std::string_view text) {
    File file(open(path.Real().c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0666));
    if (!file.IsOpen()) return LastError();
    const Result written = file.Write(common::BytesOf(text));
    return Failed(written) ? written : file.Close();
}

}  // namespace platform
