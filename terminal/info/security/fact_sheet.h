// A sheet of facts about one security: boxes with labels, and behind each label what a table's row says.
#pragma once

#include <functional>
#include <span>
#include <string>

#include "terminal/core/draw/painter.h"

namespace terminal {

struct Fact {
    const char* label;
    Point labelAt;
    // The value stands in the label's row.
    int valueX;
    // A field of the table.
    const char* field = "";
    // What is drawn of the value, which comes without blanks. Nothing for one that says nothing.
    std::string (*text)(std::string_view value) = nullptr;
    // "元" gets the name of a foreign currency in front.
    const char* unit = "";
    int labelSpacing = 0;
};

struct FactBox {
    const char* title;
    Rect area;
};

struct FactSheet {
    std::span<const FactBox> boxes;
    std::span<const Fact> facts;
};

// With the security's name and the label of the date on which the facts were brought up to date.
void DrawFactSheet(Painter& paint, StockRef stock, const FactSheet& sheet);
// False, and the sheet says so, for the date of a row that isn't filled in yet.
bool DrawUpdateDate(Painter& paint, std::string_view date);
// The function gives the text of a field.
void DrawFacts(Painter& paint, StockRef stock, std::span<const Fact> facts,
               const std::function<std::string(std::string_view field)>& read);

// Forms of a value. A date is shown as 2024年03月05日.
std::string PositiveFact(std::string_view value);
std::string DateFact(std::string_view value);

}  // namespace terminal
