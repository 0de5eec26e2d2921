// The box that lists all that the typed command can mean. The common keys drive it.
#pragma once

namespace terminal {

struct Terminal;

class KeyboardWizard {
public:
    explicit KeyboardWizard(Terminal& terminal) : terminal_(terminal) {}

    // For the command as it now stands; opens the box when it is closed.
    void Search();
    // The context's key moves the cursor or takes the candidate.
    void HandleKey();
    void Close();

private:
    Terminal& terminal_;
};

}  // namespace terminal
