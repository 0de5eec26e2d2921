// The calculator over the page.
#pragma once

#include "terminal/core/popups/calculation.h"
#include "terminal/core/popups/popup_box.h"

namespace terminal {

class Calculator {
public:
    explicit Calculator(Terminal& terminal) : terminal_(terminal) {}

    // One step with the context's key. Opens it when the context's flag was set, and closes it when that was
    // cleared.
    void RunCalculator();

private:
    void Open();
    void Press(char key);
    void DrawDisplay();

    Terminal& terminal_;
    PopupBox box_{terminal_};
    Calculation calculation_;
};

}  // namespace terminal
