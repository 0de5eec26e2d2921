// The calculator over the page.
#pragma once

#include "terminal/core/popups/calculation.h"
#include "terminal/core/popups/popup_stack.h"

namespace terminal {

class Calculator : public Popup {
public:
    explicit Calculator(Terminal& terminal) : terminal_(terminal) {}

    void Open();

    Rect Area() const override;
    void Draw(Painter& paint) override;
    // Esc closes it; it leaves no key.
    Key HandleKey(Key key) override;

private:
    void Press(char key);

    Terminal& terminal_;
    Calculation calculation_;
    // Of the button that lights up; 0 for none.
    char pressed_ = 0;
};

}  // namespace terminal
