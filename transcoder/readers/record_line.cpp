#include "transcoder/readers/record_line.h"

namespace transcoder {

Result ReadRecordFile(std::string_view path, Unsettled unsettled, std::string_view known, std::string& text) {
    if (const Result result = ReadWholeRecords(path, LineAt, unsettled, known, text); Failed(result))
        return result;
    return text.empty() ? kRecordFileEmpty : common::kSuccess;
}

std::string_view RecordLines::Next() {
    const std::string_view line(next_, std::strcspn(next_, "\r\n"));
    next_ += line.size();
    if (*next_ == '\0') return line;
    const char partner = *next_++ == '\r' ? '\n' : '\r';
    if (*next_ == partner) ++next_;
    return line;
}

}  // namespace transcoder
