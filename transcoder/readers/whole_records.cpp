#include "transcoder/readers/whole_records.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <limits>
#include <memory>
#include <span>
#include <vector>

#include "platform/clock.h"
#include "platform/fresh_reads.h"
#include "platform/threads.h"

namespace transcoder {

using common::kSuccess;

namespace {

// Some write a record in several pieces, or through a buffer, which at the exchange's pace is full every ten
// milliseconds. After so long the next piece has come.
constexpr int kApartMillis = 30;
constexpr size_t kPiece = 256 << 10;
// So often a part of the file is read. On a slow share it is mostly the last records that need more than two.
constexpr int kReads = 4;
// And so often, without a pause, what changes faster than that: a small file may be written as fast as a
// large one.
constexpr int kReadsAtOnce = 12;

// In steps that the machine compares at once.
size_t CountAlike(std::string_view text, const char* other) {
    constexpr size_t kStep = 512;
    size_t alike = 0;
    for (size_t step; alike < text.size(); alike += step) {
        step = std::min(kStep, text.size() - alike);
        if (std::memcmp(&text[alike], other + alike, step) != 0) break;
    }
    return std::mismatch(text.begin() + alike, text.end(), other + alike).first - text.begin();
}

class Reading {
public:
    Reading(const platform::File& file, const RecordForm& form, std::string_view known, std::string& text)
        : file_(file), form_(form), known_(known), text_(text) {}

    // Part by part, so that the reads of a record lie close together on a slow share too.
    Result ReadAll() {
        for (RecordPlace part; part.begin < text_.size(); part.begin = part.end) {
            if (const Result read = ReadPart(part); Failed(read)) return read;
            if (const Result settled = Settle(part); Failed(settled)) return settled;
        }
        return hasNews_ ? kSuccess : kNothingNew;
    }

private:
    using Records = std::vector<RecordPlace>;

    // For the first time, as much as comes in a moment. Sets the end, behind a whole record.
    Result ReadPart(RecordPlace& part) {
        const uint64_t start = platform::TickMillis();
        part.end = part.begin;
        do {
            const size_t size = std::min(kPiece, text_.size() - part.end);
            if (const Result read = ReadAt(part.end, {&text_[part.end], size}); Failed(read)) return read;
            part.end += size;
        } while (part.end < text_.size() && platform::TickMillis() < start + ApartMillis());
        if (part.end == text_.size()) return kSuccess;
        if (const size_t cut = form_.findRecord(text_, part.end).begin; cut > part.begin) part.end = cut;
        return kSuccess;
    }

    // Reads again and again what wasn't told alike, and first all that isn't known from before.
    Result Settle(const RecordPlace& part) {
        Records open;
        if (known_.empty())
            open = {part};
        else
            AddDifferent(part, &known_[part.begin], open);
        hasNews_ |= !open.empty();
        for (int read = 1; read < kReads + kReadsAtOnce && !open.empty(); ++read) {
            if (read < kReads) Pause();
            if (const Result result = ReadAgain(open); Failed(result)) return result;
        }
        if (open.empty()) return kSuccess;
        if (known_.empty() || open.front().begin == 0) return kStillWritten;
        for (const auto& [begin, end] : open) known_.copy(&text_[begin], end - begin, begin);
        return kSuccess;
    }

    // Leaves those records open that are told otherwise now.
    Result ReadAgain(Records& open) {
        const size_t begin = open.front().begin;
        const size_t size = open.back().end - begin;
        const auto again = std::make_unique_for_overwrite<char[]>(size);
        if (const Result result = ReadAt(begin, {again.get(), size}); Failed(result)) return result;
        Records different;
        for (const RecordPlace& one : open) AddDifferent(one, &again[one.begin - begin], different);
        for (const RecordPlace& one : different)
            std::copy(&again[one.begin - begin], again.get() + (one.end - begin), &text_[one.begin]);
        open = std::move(different);
        return kSuccess;
    }

    // The other text is that of the part.
    void AddDifferent(const RecordPlace& part, const char* other, Records& different) const {
        const std::string_view text = text_;
        for (size_t at = part.begin; at < part.end;) {
            at += CountAlike(text.substr(at, part.end - at), other + (at - part.begin));
            if (at == part.end) return;
            if (const size_t next = form_.passUnused(text, at); next > at) {
                at = std::min(next, part.end);
                continue;
            }
            const RecordPlace record = form_.findRecord(text, at);
            different.push_back({std::max(record.begin, part.begin), std::min(record.end, part.end)});
            at = different.back().end;
        }
    }

    // A file that has become shorter is being written anew.
    Result ReadAt(size_t offset, std::span<char> part) const {
        const Result read = file_.ReadAt(static_cast<int64_t>(offset), common::MutableArrayBytes(part));
        return read == platform::kIncomplete ? kStillWritten : read;
    }

    // No Sleep, which would move the clock of a test.
    static void Pause() {
        platform::Event never;
        never.Wait(static_cast<int>(ApartMillis()));
    }
    static uint64_t ApartMillis() { return platform::RealMillis(kApartMillis); }

    const platform::FreshReads file_;
    const RecordForm& form_;
    const std::string_view known_;
    std::string& text_;
    bool hasNews_ = known_.empty();
};

}  // namespace

Result ReadWholeRecords(const platform::Path& path, const RecordForm& form, std::string_view known,
                        std::string& text) {
    platform::File file;
    if (const Result result = file.Open(path, platform::Access::kRead); Failed(result)) return result;
    const int64_t length = file.GetLength();
    if (length < 0) return static_cast<Result>(length);
    if (length > std::numeric_limits<Result>::max()) return platform::SystemError(EFBIG);
    text.resize(static_cast<size_t>(length));
    if (known.size() != text.size()) known = {};
    return Reading(file, form, known, text).ReadAll();
}

}  // namespace transcoder
