#include "terminal/core/popups/screen_dump.h"

#include "platform/report.h"
#include "terminal/core/base/disk_calls.h"
#include "terminal/core/draw/picture_files.h"
#include "terminal/core/terminal.h"

namespace terminal {

void SaveScreenDump(Terminal& terminal) {
    const User& user = terminal.session.user;
    if (!user.IsGuest()) {
        const std::string path = OwnUserPath(user, "SCRDUMP.BMP");
        const auto write = [path, dump = MakeBmpFile(terminal.screen.Shown(), platform::kWholePicture)] {
            return platform::ReplaceFile(path, dump);
        };
        const platform::Result result = CallDisk(path, write);
        if (platform::Failed(result))
            return platform::Report(platform::Severity::kError,
                                    "画面未能保存: " + path + ": " + platform::ErrorText(result));
    }
    terminal.screen.Bell();
}

}  // namespace terminal
