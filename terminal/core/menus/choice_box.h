// A box over the page whose items stand in two columns, one of them framed.
#pragma once

#include "terminal/core/popups/popup_stack.h"

namespace terminal {

class ChoiceBox : public Popup {
public:
    struct Layout {
        Rect box;
        // Of the first item.
        Rect frame;
        Point text;
        int columnWidth = 0;
        // From the end of a row into the next.
        bool rightGoesOn = false;
    };

    Rect Area() const override { return layout_.box; }

protected:
    ChoiceBox(Terminal& terminal, const Layout& layout) : terminal_(terminal), layout_(layout) {}

    static void DrawText(Painter& paint, Point at, std::string_view text, int colour = platform::kBlack);
    void DrawItem(Painter& paint, int item, std::string_view text, int colour = platform::kBlue) const;
    void DrawFrame(Painter& paint) const;
    // By an arrow key, among so many items.
    void Move(Key key, int count);

    Terminal& terminal_;
    int selected_ = 0;

private:
    Point OffsetOf(int item) const;

    const Layout layout_;
};

}  // namespace terminal
