// For tests: an application without a display, and somebody who sits at its windows all the same. What an
// operator couldn't do, such as clicking a disabled button, has no effect.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/dialog/application.h"
#include "platform/dialog/dialog.h"

namespace platform {

class TestOperator {
public:
    enum class Key { kEnter, kEscape, kF4 };
    // To questions. Any but kNone also closes a message.
    enum class Answer { kYes, kNo, kNone };

    TestOperator();
    ~TestOperator();

    void Click(Dialog& dialog, int number);
    // In place of what the edit holds. The keyboard stays there.
    void Type(Dialog& dialog, int number, std::string_view text);
    // Of a list or of tabs.
    void Select(Dialog& dialog, int number, int index);
    // Over a list that isn't open.
    void TurnWheel(Dialog& dialog, int number);
    // In a window that is shown.
    void Press(Dialog& window, Key key);
    void ClickCloseBox(Dialog& window);
    // Lets a timer tick now. Its period in milliseconds; 0, and no tick, when it doesn't run.
    int Tick(Dialog& dialog, int timer);
    // Makes the calls that have been posted.
    void Settle();

    // On the screen, in pixels, with its frame.
    Rect GetPlace(const Dialog& window) const;
    Colour GetTextColour(const Dialog& dialog, int number) const;
    // "title: text" of the boxes that have appeared since it was last asked.
    std::vector<std::string> TakeBoxes();

    Application application{"test", Application::Display::kNone};
    Answer answer = Answer::kYes;
    // Called while a box is open, before the answer.
    std::function<void()> beforeAnswer;

private:
    class BoxWatch;
    std::unique_ptr<BoxWatch> watch_;
};

}  // namespace platform
