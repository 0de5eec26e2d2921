// The calculator over the page.
#pragma once

namespace terminal {

struct Terminal;

class Calculator {
public:
    explicit Calculator(Terminal& terminal) : terminal_(terminal) {}

    // One step with the context's key. Opens it when the context's flag was set, and closes it when that was
    // cleared.
    void RunCalculator();

private:
    Terminal& terminal_;
};

}  // namespace terminal
