// What the text of an announcement says of itself: its title, its subject and its numbered sections. All are
// GBK.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace v5 {

// One entry of the index, with its stretch of the text.
struct AnnouncementItem {
    std::string title;
    std::string_view text;
};

// Empty when the text names none.
std::string MainTitleOf(std::string_view text);
// Only the subjects that make a title of their own; else empty.
std::string SubjectTitleOf(std::string_view text);
// What stands before the first section belongs to none.
std::vector<AnnouncementItem> SplitSections(std::string_view text);

}  // namespace v5
