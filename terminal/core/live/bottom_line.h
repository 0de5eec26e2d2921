// The two rows below the work area, with their indexes, balance bars, hint and ticker.
#pragma once

namespace terminal {

struct Terminal;

class BottomLine {
public:
    explicit BottomLine(Terminal& terminal) : terminal_(terminal) {}

    // Clears the whole picture and draws the frame and what never changes.
    void DrawMarqueeFrame();
    // Once a pass.
    void ScrollMarquee();
    // From 0 to 24.
    void ShowHint(int number);

private:
    Terminal& terminal_;
};

}  // namespace terminal
