// The made news of a day: the exchanges' announcements as their software drops them, and what information
// services and the office would bring. All is written into the working folder's data root. Failures are
// thrown.
#pragma once

namespace sample {

// The services' folders, and what leads there from the menus.
void WriteNewsMenus();
// The date is YYYYMMDD.
void WriteNews(int date);

}  // namespace sample
