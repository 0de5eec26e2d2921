#include "terminal/quotes/trend/list_cursor.h"

#include <algorithm>

namespace terminal {
namespace {

int NextPosition(const ListCursor& cursor, CursorCommand command) {
    const bool isHidden = cursor.position == ListCursor::kHidden;
    switch (command) {
        case CursorCommand::kNone:
            break;
        case CursorCommand::kHide:
            return ListCursor::kHidden;
        case CursorCommand::kToggle:
            return isHidden ? cursor.last : ListCursor::kHidden;
        case CursorCommand::kFirst:
            return cursor.first;
        case CursorCommand::kLast:
            return cursor.last;
        case CursorCommand::kBack:
            return isHidden ? cursor.last : std::max(cursor.position - 1, cursor.first);
        case CursorCommand::kForward:
            return isHidden ? cursor.first : std::min(cursor.position + 1, cursor.last);
    }
    return cursor.position;
}

}  // namespace

void MoveListCursor(ListCursor& cursor, CursorCommand command) {
    cursor.position = NextPosition(cursor, command);
}

}  // namespace terminal
