// What a dialog looks like: a table of controls. Texts are GBK. Places and sizes are in dialog units, which
// follow the font: a line of text is 8 units high, a Chinese character at most 8 wide.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace platform {

struct Rect {
    int left;
    int top;
    int width;
    int height;
};

// 0xRRGGBB.
using Colour = uint32_t;

enum class ControlKind {
    kLabel,
    // A frame with its caption at the top.
    kGroup,
    // The application's icon.
    kIcon,
    kButton,
    kCheckBox,
    // The caption of these two stands to the left of their rectangle. The list drops down.
    kEdit,
    kList,
    // Many lines, to be read only.
    kTextBox,
    kTabs,
};

enum ControlFlag : unsigned {
    kDisabled = 1,
    // Of an edit.
    kReadOnly = 2,
    kPassword = 4,
    // The button that Enter presses.
    kDefault = 8,
    // Of a label, which then also breaks its lines.
    kCentred = 16,
};

// Of a control that nobody asks for.
constexpr int kNoNumber = -1;

struct Control {
    ControlKind kind;
    int number;
    std::string caption;
    Rect rect;
    unsigned flags = 0;
};

struct Form {
    std::string title;
    int width;
    int height;
    // In the order of the Tab key.
    std::vector<Control> controls;
};

// A family that the machine lacks is replaced by one that has Chinese characters.
struct Font {
    const char* family;
    int pixels;
    // From 100, thin, to 900.
    int weight = 400;
};

}  // namespace platform
