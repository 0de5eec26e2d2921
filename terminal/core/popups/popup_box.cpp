#include "terminal/core/popups/popup_box.h"

#include <utility>

#include "terminal/core/terminal.h"

namespace terminal {

void PopupBox::Open(Rect area, int inset) {
    terminal_.notice.Close();
    CloseHelpAndCalculator(terminal_);
    if (!IsOpen()) covered_ = terminal_.paint.GetPicture().Save(area);
    terminal_.paint.DrawPanelBox(area, inset);
    terminal_.context.redraw = false;
}

void PopupBox::Close() {
    if (!IsOpen()) return;
    terminal_.paint.GetPicture().Restore(*covered_);
    covered_.reset();
    terminal_.context.redraw = true;
}

void CloseHelpAndCalculator(Terminal& terminal) {
    if (std::exchange(terminal.context.helpOpen, false)) terminal.help.OpenHelpWindow();
    if (std::exchange(terminal.context.calculatorOpen, false)) terminal.calculator.RunCalculator();
}

}  // namespace terminal
