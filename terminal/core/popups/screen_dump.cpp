#include "terminal/core/popups/screen_dump.h"

#include "terminal/core/draw/picture_files.h"
#include "terminal/core/terminal.h"

namespace terminal {

void SaveScreenDump(Terminal& terminal) {
    const Session& session = terminal.session;
    const auto write = [dump = MakeBmpFile(terminal.screen.Shown(), platform::kWholePicture)](OwnFile& file) {
        if (!file.wasWrittenSince()) file.content = dump;
        return platform::kSuccess;
    };
    const std::string path = OwnUserPath(session.user, "SCRDUMP.BMP");
    if (session.user.IsGuest() ||
        session.ownFiles->Save(session.user, path, write) != OwnFiles::Saving::kWaits)
        terminal.screen.Bell();
}

}  // namespace terminal
