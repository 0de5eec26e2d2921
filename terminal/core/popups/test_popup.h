// For tests: a terminal with a page on which any pixel that isn't given back shows.
#pragma once

#include "terminal/core/test_terminal.h"

namespace terminal {

class PopupTest : public TerminalTest {
protected:
    PopupTest() { DrawPage(0); }

    void DrawPage(int look) {
        for (int y = 0; y < platform::kPictureHeight; ++y)
            terminal.paint.Fill({0, y, 639, y}, (y + look) % 7);
        page_ = screen.GetPicture().Save(platform::kWholePicture).pixels;
    }
    bool ShowsOnlyThePage() { return screen.Shown().Save(platform::kWholePicture).pixels == page_; }

    // What is left of the key.
    Key Press(Key key) { return terminal.popups.HandleKey(key); }
    static void PutHelp(std::string_view content) { PutFile(RootPath("SYSCFG\\HELP\\ONLINE.HLP"), content); }

private:
    std::vector<uint8_t> page_;
};

}  // namespace terminal
