/*
 * Turns a bar-separated text of bonds into blank-padded records of one length, which the base
 * class then reads by field. Open and Reload go through the base to Load, which reads the bytes
 * and hands them to Parse; that takes the header, the announced number of lines and the trailer in
 * turn, each step cutting its line off the rest. Parse counts the accepted lines in
 * acceptedLines_, and FinishLoad turns that count into the cursor once the base has taken the new
 * table.
 */
#include "transcoder/readers/national_debt.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <utility>

#include "transcoder/base/log.h"
#include "transcoder/readers/record_line.h"

namespace transcoder {

using common::kSuccess;

namespace {

constexpr size_t kFieldCount = 32;
// Both the width of a number field and the most bytes a line may have between two bars, whatever
// the field's own width.
constexpr uint32_t kLongestField = 19;
// A record line has at least its separators and its end.
constexpr size_t kShortestRecordLine = kFieldCount;

struct Header {
    int recordCount = 0;
    int date = 0;
    // The check sum of a test file doesn't count.
    bool isTest = false;
};

// With its end.
std::string_view TakeLine(std::string_view& text) {
    // Without a line feed the whole rest is the line. For an empty text, size() - 1 wraps to the
    // largest value and the + 1 brings it back to 0, so the line is empty too.
    const std::string_view line = text.substr(0, std::min(text.find('\n'), text.size() - 1) + 1);
    text.remove_prefix(line.size());
    return line;
}

// These two give the reason why the file is refused, or an empty one.
std::string ParseHeader(std::string_view line, size_t fileSize, Header& header) {
    enum { kTag = 0, kRecordCount = 3, kTime = 6, kStatus = 8 };
    const std::string incomplete = "文件头数据不完整";
    const std::vector<std::string_view> fields = common::Split(line, '|');
    // A line without a bar, as from an empty file, falls through to the next check and is called
    // incomplete, not wrongly tagged.
    if (fields.size() > 1 && !fields[kTag].starts_with("HEADE")) return "起始标识符错误";
    if (fields.size() <= kStatus) return incomplete;

    if (fields[kRecordCount].size() <= kLongestField)
        header.recordCount = common::ParseInt(fields[kRecordCount]);
    header.date = common::ParseInt(common::TrimLeft(fields[kTime]).substr(0, 8));
    header.isTest = fields[kStatus].starts_with('T');
    // The count decides how much memory Parse fills, so it is held against the file's size first.
    // A negative one becomes huge by the cast and fails the same comparison.
    return static_cast<size_t>(header.recordCount) <= fileSize / kShortestRecordLine ? "" : incomplete;
}

// Within the field a bar may be the second byte of a character; behind it, half a character doesn't hide one.
size_t FindFieldEnd(std::string_view line, const FieldLayout& field) {
    // For a name of width 8 that starts with 0x96 and a bar, the bar at 1 is passed over and the
    // one at 8 is the end.
    const size_t bar = common::FindAnyOf(line.substr(0, field.width), "|");
    return bar != line.npos ? bar : line.find('|', field.width);
}

// Into a blank record, which a refused line leaves blank.
bool ParseRecord(std::string_view line, char* record) {
    const std::vector<FieldLayout>& fields = PreIssueFields();
    if (!line.starts_with("MD101")) return false;
    std::array<std::string_view, kFieldCount> texts;
    for (size_t i = 0; i + 1 < kFieldCount; ++i) {
        const size_t end = FindFieldEnd(line, fields[i]);
        // A missing bar is npos, which is also greater, so a line with too few fields is refused
        // here.
        if (end > kLongestField) return false;
        texts[i] = line.substr(0, end);
        line.remove_prefix(end + 1);
    }
    texts.back() = line.substr(0, line.find_first_of("|\r\n"));
    // Copied only after the whole line has been split, which is what keeps a refused record blank.
    // Longer texts are cut to the field's width, shorter ones keep the blanks behind them.
    for (size_t i = 0; i < kFieldCount; ++i) texts[i].copy(record + fields[i].offset, fields[i].width);
    return true;
}

// The sum covers the file up to the trailer's bar.
std::string CheckTrailer(std::string_view file, std::string_view line, bool isTest) {
    const size_t bar = line.find('|');
    if (bar == line.npos) return "文件尾部数据不完整";
    if (!line.starts_with("TRAILER")) return "结束标识符错误";
    // The line must be a view into the file's own bytes, as the sum runs from one pointer to the
    // other. A negative char wraps in the unsigned sum, but 256 divides that range, so 0xB9 counts
    // as 185 with signed chars as well.
    const int sum = std::accumulate(file.data(), line.data() + bar + 1, 0u) % 256;
    return isTest || sum == common::ParseInt(line.substr(bar + 1, 3)) ? "" : "校验错误";
}

}  // namespace

const std::vector<FieldLayout>& PreIssueFields() {
    static const auto kFields = [] {
        std::vector<FieldLayout> fields = {{"S0", 'C', 0, 5}, {"S1", 'C', 0, 6}, {"S2", 'C', 0, 8}};
        for (int i = 3; i < 30; ++i) {
            // S3 and the odd ones from S11 to S29 have no decimals, the others three.
            const bool isWhole = i == 3 || (i > 10 && i % 2 == 1);
            fields.push_back({"S" + std::to_string(i), 'N', 0, kLongestField, uint8_t(isWhole ? 0 : 3)});
        }
        fields.insert(fields.end(), {{"S30", 'C', 0, 8}, {"S31", 'C', 0, 12}});
        PlaceInLine(fields);
        return fields;
    }();
    return kFields;
}

// The base's Open clears the fields too and calls its own Reload, not the one below. Hence
// FinishLoad is called here, and a failure needs Reset to bring the fields back.
Result CNationalDebt::Open(std::string_view path) {
    const MSectionLock lock(lock_);
    const Result result = FinishLoad(CRecordCursor::Open(path));
    if (result != kSuccess) Reset();
    return result;
}

Result CNationalDebt::Reload() {
    const MSectionLock lock(lock_);
    return FinishLoad(CRecordCursor::Reload());
}

Result CNationalDebt::FinishLoad(Result result) {
    // Only after a success: a failed load may have changed acceptedLines_ while the old table
    // stays. With two lines accepted out of two the cursor is 2, outside the table, and nothing
    // can be read before it is moved.
    if (result == kSuccess) cursor_ = acceptedLines_;
    return result;
}

void CNationalDebt::Reset() {
    const MSectionLock lock(lock_);
    table_.Clear();
    table_.fields = PreIssueFields();
    cursor_ = 0;
}

void CNationalDebt::Close() {
    const MSectionLock lock(lock_);
    // The base drops the fields with the table, so Reset has to come after it.
    CRecordCursor::Close();
    hasToldLines_ = false;
    Reset();
}

int CNationalDebt::FindField(std::string_view name) const {
    return std::max(CRecordCursor::FindField(name), kNotReadable);
}

Result CNationalDebt::Load(const platform::Path& path, Table& loaded) {
    const Result read = ReadFile(path, kLineForm, loaded);
    failure_.clear();
    if (read == kNothingNew) return read;
    if (read == kStillWritten)
        failure_ = kStillWrittenText;
    else
        failure_ = Failed(read) ? MErrorCode::GetErrorText(read).GetBuffer() : Parse(loaded);
    // The base takes over the loaded table only for kSuccess, so 0 leaves the held one in place.
    return failure_.empty() ? kSuccess : 0;
}

std::string CNationalDebt::Parse(Table& loaded) {
    std::string_view text = loaded.bytes;
    Header header;
    if (std::string failure = ParseHeader(TakeLine(text), loaded.bytes.size(), header); !failure.empty())
        return failure;

    loaded.fields = PreIssueFields();
    loaded.recordLength = loaded.fields.back().offset + loaded.fields.back().width;
    loaded.recordCount = header.recordCount;
    loaded.date = header.date;
    // All blank beforehand: neither the gaps between fields nor the records left over are written
    // later.
    loaded.lines.assign(loaded.recordCount * loaded.recordLength, ' ');
    acceptedLines_ = 0;
    // Takes as many lines as announced, good or bad, but only a good one moves on to the next
    // record. If the first of two is refused, the second lands in record 0 and record 1 stays
    // blank. With a line too few the trailer is used up here, with one too many a bond is checked
    // as the trailer; both fail below.
    for (int i = 0; i < header.recordCount && !text.empty(); ++i)
        if (ParseRecord(TakeLine(text), &loaded.lines[acceptedLines_ * loaded.recordLength]))
            ++acceptedLines_;
    std::string failure = CheckTrailer(loaded.bytes, TakeLine(text), header.isTest);
    if (failure.empty()) TellRefusedLines(acceptedLines_ < header.recordCount);
    return failure;
}

void CNationalDebt::TellRefusedLines(bool hasAny) {
    // Logs only when the flag turns from false to true. A later load without refused lines sets it
    // back, and the next damaged file is logged again.
    if (!std::exchange(hasToldLines_, hasAny) && hasAny) WriteLog(kLogError, "[国债预发行]数据不完整！");
}

}  // namespace transcoder
