#include "transcoder/readers/text_line_reader.h"

#include "transcoder/readers/record_line.h"

namespace transcoder {

using common::kSuccess;

namespace {

constexpr size_t kLongestLine = 254;
constexpr size_t kShortestDataLine = 2;

std::string WithoutReturnsBeforeLineFeeds(const std::string& text) {
    std::string content;
    content.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i)
        if (text[i] != '\r' || text[i + 1] != '\n') content += text[i];
    return content;
}

// With its line feed. The rest of a line that is too long is the next one.
std::string_view TakeLine(std::string_view& text) {
    std::string_view line = text.substr(0, kLongestLine);
    if (const size_t end = line.find('\n'); end != line.npos) line = line.substr(0, end + 1);
    text.remove_prefix(line.size());
    return line;
}

Result TakeDictionary(std::string_view& text, std::vector<FieldLayout>& fields) {
    Result result = kSuccess;
    for (bool isFirst = true; !text.empty(); isFirst = false) {
        const std::string_view line = TakeLine(text);
        if (line.find_first_not_of("=\n") == line.npos)
            return isFirst ? CTextLineReader::kNoDictionary : result;
        if (const size_t sign = line.find('='); sign != line.npos)
            fields.push_back({std::string(line.substr(0, sign))});
        else
            result = CTextLineReader::kBadDictionaryLine;
    }
    return CTextLineReader::kNoDictionary;
}

// False when the line has more columns than there are fields.
template <class FindBar>
bool PlaceColumns(std::vector<FieldLayout>& fields, FindBar findBar) {
    uint32_t start = 0;
    for (FieldLayout& field : fields) {
        const size_t bar = findBar(start);
        const bool isThere = bar != std::string_view::npos;
        field.offset = isThere ? start : 0;
        field.width = isThere ? static_cast<uint32_t>(bar) - start : 0;
        if (isThere) start += field.width + 1;
    }
    return findBar(start) == std::string_view::npos;
}

// A name may be cut in the middle of a character, so every bar counts at first. When that makes too many, one
// may be the second byte of a character.
bool PlaceColumnsOf(std::string_view line, std::vector<FieldLayout>& fields) {
    return PlaceColumns(fields, [line](size_t from) { return line.find('|', from); }) ||
           PlaceColumns(fields, [line](size_t from) { return common::FindAnyOf(line, "|", from); });
}

}  // namespace

Result CTextLineReader::Load(const platform::Path& path, Table& loaded) {
    if (const Result read = ReadFile(path, kLineForm, loaded); read != kSuccess) return read;
    const std::string content = WithoutReturnsBeforeLineFeeds(loaded.bytes);
    std::string_view text = content;
    if (const Result result = TakeDictionary(text, loaded.fields); Failed(result)) return result;

    while (!text.empty()) {
        const std::string_view line = TakeLine(text);
        if (line.size() < kShortestDataLine) continue;
        if (loaded.recordCount == 0) {
            if (!PlaceColumnsOf(line, loaded.fields)) return kTooManyColumns;
            loaded.recordLength = line.size();
        }
        if (line.size() == loaded.recordLength) loaded.AddLine(line);
    }
    return loaded.recordCount > 0 ? kSuccess : kNoRecords;
}

}  // namespace transcoder
