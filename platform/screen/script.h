// The script that stands in for the terminal's user: a UTF-8 text with one command a line. A line that begins
// with # is a comment. TEXT is the rest of its line, without the blanks around it.
//
//   key NAME...         presses keys: Enter, Esc, F3, Shift+F1, Alt+H, Ctrl+End, PgDn, KP+, a, 0x1C0D (see
//                       key_names.h)
//   type TEXT           presses the key of each character
//   wait MILLIS         lets the program run for so much real time
//   await SECONDS TEXT  lets it run until the text stands on the picture, but no longer than that
//   expect TEXT         the text must stand on the picture
//   refuse TEXT         it must not
//   print               writes the picture's text to the console
//   save FILE           saves the picture as PNG; a relative name is taken from the working folder
//
// A text is looked for in what Picture::ReadText gives, which is what `print` shows.
//
// The script advances only while the program waits. `wait` and `await` also do in a plain Wait, so `await`
// can see a notice that goes away by itself. All other commands are held back until the program is at rest,
// which is when it gives WaitKey a time other than 0: no key is lost, and a look sees all that the last key
// did.
//
// The screen closes at the script's end and at its first failure. It is a failure too when the program ends
// while commands other than `wait` and `save` are left.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "platform/screen/keys.h"

namespace platform {

enum class Verb { kKey, kWait, kAwait, kExpect, kRefuse, kPrint, kSave };

// A line that presses several keys is a step for each.
struct ScriptStep {
    int line = 0;
    Verb verb = Verb::kKey;
    Key key = kNoKey;
    int millis = 0;
    // In GBK.
    std::string text{};
};

// Nothing when the file can't be read or has bad lines, each of which is reported.
std::optional<std::vector<ScriptStep>> ReadScript(const std::string& file);

void ReportScriptLine(const std::string& file, int line, const std::string& text);

}  // namespace platform
