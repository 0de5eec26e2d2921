#include "transcoder/readers/whole_records.h"

#include <algorithm>
#include <cerrno>
#include <functional>
#include <limits>
#include <memory>
#include <span>
#include <vector>

#include "common/dbf.h"
#include "platform/clock.h"
#include "platform/fresh_reads.h"
#include "platform/threads.h"

namespace transcoder {

using common::kSuccess;

namespace {

// Some write a record in several pieces. After so long the next one has come.
constexpr int kApartMillis = 10;
constexpr size_t kPiece = 256 << 10;
// So often a part of the file is read. On a slow share it is mostly the last records that need more than two.
constexpr int kReads = 4;
constexpr int kReadsForAll = 20;

constexpr std::string_view kLineEnds = "\r\n";

class Reading {
public:
    Reading(const platform::File& file, RecordFinder findRecord, Unsettled unsettled, std::string& text)
        : file_(file),
          findRecord_(findRecord),
          unsettled_(unsettled),
          text_(text) {}

    // Part by part, so that the reads of a record lie close together on a slow share too.
    Result ReadAll() {
        for (RecordPlace part; part.begin < text_.size(); part.begin = part.end) {
            if (const Result read = ReadPart(part); Failed(read)) return read;
            if (const Result settled = Settle(part); Failed(settled)) return settled;
        }
        return kSuccess;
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
        if (const size_t cut = findRecord_(text_, part.end).begin; cut > part.begin) part.end = cut;
        return kSuccess;
    }

    // Again and again what wasn't told alike.
    Result Settle(const RecordPlace& part) {
        const auto buffer = std::make_unique_for_overwrite<char[]>(part.end - part.begin);
        Records open = {part};
        const int reads = unsettled_ == Unsettled::kRefused ? kReadsForAll : kReads;
        for (int read = 1; read < reads && !open.empty(); ++read) {
            Pause();
            const size_t begin = open.front().begin;
            const std::span<char> again(buffer.get(), open.back().end - begin);
            if (const Result result = ReadAt(begin, again); Failed(result)) return result;
            Records torn;
            for (const RecordPlace& one : open) Compare(one, again.data() + (one.begin - begin), torn);
            open = std::move(torn);
        }
        if (open.empty()) return kSuccess;
        if (unsettled_ == Unsettled::kRefused || open.front().begin == 0) return kStillWritten;
        for (const RecordPlace& one : open) LeaveOut(one);
        return kSuccess;
    }

    // Takes over the records that this read tells otherwise, and adds them to the torn ones.
    void Compare(const RecordPlace& part, const char* again, Records& torn) {
        char* const text = text_.data() + part.begin;
        char* const end = text_.data() + part.end;
        for (char* known = text; known < end;) {
            known = std::mismatch(known, end, again + (known - text)).first;
            if (known == end) return;
            const RecordPlace record = findRecord_(text_, known - text_.data());
            const RecordPlace own = {std::max(record.begin, part.begin), std::min(record.end, part.end)};
            std::copy(again + (own.begin - part.begin), again + (own.end - part.begin), &text_[own.begin]);
            torn.push_back(own);
            known = text_.data() + own.end;
        }
    }

    void LeaveOut(const RecordPlace& record) {
        const auto stays = [](char c) { return c == '|' || kLineEnds.find(c) != kLineEnds.npos; };
        std::replace_if(&text_[record.begin], text_.data() + record.end, std::not_fn(stays), ' ');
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
    const RecordFinder findRecord_;
    const Unsettled unsettled_;
    std::string& text_;
};

}  // namespace

RecordPlace LineAt(std::string_view text, size_t at) {
    const size_t before = at == 0 ? text.npos : text.find_last_of(kLineEnds, at - 1);
    return {before + 1, std::min(text.find_first_of(kLineEnds, at), text.size() - 1) + 1};
}

RecordPlace TableRowAt(std::string_view text, size_t at) {
    const auto header = common::ByteReader(common::BytesOf(text)).Read<common::DbfHeader>();
    const size_t second = size_t{header.headerLength} + header.recordLength;
    if (header.recordLength == 0) return {0, text.size()};
    if (at < second) return {0, second};
    const size_t begin = at - (at - second) % header.recordLength;
    return {begin, begin + header.recordLength};
}

Result ReadWholeRecords(const platform::Path& path, RecordFinder findRecord, Unsettled unsettled,
                        std::string& text) {
    platform::File file;
    if (const Result result = file.Open(path, platform::Access::kRead); Failed(result)) return result;
    const int64_t length = file.GetLength();
    if (length < 0) return static_cast<Result>(length);
    if (length > std::numeric_limits<Result>::max()) return platform::SystemError(EFBIG);
    text.resize(static_cast<size_t>(length));
    return Reading(file, findRecord, unsettled, text).ReadAll();
}

}  // namespace transcoder
