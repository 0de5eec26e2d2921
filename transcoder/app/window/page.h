// What the pages of the main window have in common. They are views of the engine, which outlives them, and
// belong to the window's thread.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/dialog/dialog.h"

namespace transcoder {

class CDataEngine;

constexpr platform::Colour kWarningRed = 0xFF0000;
// In place of a figure that there isn't yet.
constexpr const char* kNoFigure = "----";

// 307 x 192 dialog units, the room in the main window's tabs.
platform::Form PageForm(std::vector<platform::Control> controls);
// An item for each market in use, in their order.
std::vector<std::string> MarketListItems(const CDataEngine& engine);

// Both wait for the operator.
bool Confirm(std::string_view question);
void TellFailure(std::string_view text);

}  // namespace transcoder
