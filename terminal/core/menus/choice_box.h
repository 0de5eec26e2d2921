// The box of a dialog whose items stand in two columns, one of them framed.
#pragma once

#include "terminal/core/popups/popup_box.h"
#include "terminal/core/screen_context.h"

namespace terminal {

class ChoiceBox {
public:
    struct Layout {
        platform::Rect box;
        // Of the first item.
        platform::Rect frame;
        platform::Point text;
        int columnWidth = 0;
        // From the end of a row into the next.
        bool rightGoesOn = false;
    };

    ChoiceBox(Terminal& terminal, Dialog dialog, const Layout& layout)
        : terminal_(terminal), dialog_(dialog), layout_(layout) {}

    bool IsOpen() const;
    // Empty. One that is open is wiped.
    void Open();
    void Close();
    // The key of the pass; kNoKey while it is closed.
    Key TakeKey();

    void DrawText(platform::Point at, std::string_view text, int colour = platform::kBlack);
    void DrawItem(int item, std::string_view text, int colour = platform::kBlue);
    int Selected() const { return selected_; }
    void Select(int item);
    // By an arrow key, among so many items.
    void Move(Key key, int count);

private:
    platform::Point OffsetOf(int item) const;
    void DrawFrame(int colour);

    Terminal& terminal_;
    const Dialog dialog_;
    const Layout layout_;
    std::optional<PopupBox> box_;
    int selected_ = 0;
};

}  // namespace terminal
