// The framed box of the help, the calculator or the lock, and the part of the page that it hides. Only one is
// open at a time, so none can bring back another that has gone since.
#pragma once

#include <optional>

#include "platform/screen/picture.h"

namespace terminal {

struct Terminal;

class PopupBox {
public:
    explicit PopupBox(Terminal& terminal) : terminal_(terminal) {}

    bool IsOpen() const { return covered_.has_value(); }
    // First closes a notice, the help and the calculator, which clears their flags in the context.
    void Open(platform::Rect area, int inset);
    // Gives the page back. Nothing when it isn't open.
    void Close();

private:
    Terminal& terminal_;
    std::optional<platform::SavedBlock> covered_;
};

// Whichever is open.
void CloseHelpAndCalculator(Terminal& terminal);

}  // namespace terminal
