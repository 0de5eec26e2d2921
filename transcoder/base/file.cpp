/*
 * Wraps the platform's files with timing, logging and a remembered name and mode. Reads and writes
 * run under a TransferWatch, which logs slow ones when it goes out of scope; writes also leave
 * their duration in lastWriteTime_. Open and Create close the previous file first and then store
 * name and mode, which ReOpen uses again and Close clears. Close may pass the handle to MCloseFile
 * instead of waiting itself. MFindFile turns the entries of a platform folder search into
 * MFindFileInfo.
 */
#include "transcoder/base/file.h"

#include <utility>

#include "transcoder/base/close_file.h"
#include "transcoder/base/failure_text.h"
#include "transcoder/base/log.h"

namespace transcoder {

using platform::SeekFrom;

namespace {

// Applies to closing whatever g_nRWTimeOut says.
constexpr uint32_t kSlowCloseMillis = 10000;

// Measures the transfer during which it lives, and logs one that took longer than the setting allows.
class TransferWatch {
public:
    // Keeps a reference to the name, which must therefore outlive the watch; the callers pass
    // their own name_.
    TransferWatch(const char* kind, const platform::Path& name, uint32_t* millis = nullptr)
        : kind_(kind), name_(name), millis_(millis) {
        watch_.Start();
    }
    TransferWatch(const TransferWatch&) = delete;
    TransferWatch& operator=(const TransferWatch&) = delete;
    // Runs after the return value of the transfer has been computed, so the time covers the whole
    // call.
    ~TransferWatch() {
        const uint32_t elapsed = watch_.GetElapsed();
        // Stored before the limit is looked at, so that the duration is known even when logging is
        // off.
        if (millis_) *millis_ = elapsed;
        // The limit is in seconds: with 3, a transfer of 3000 ms passes and one of 3001 is logged.
        if (g_nRWTimeOut <= 0 || elapsed <= static_cast<uint32_t>(g_nRWTimeOut) * 1000) return;
        WriteLogFormat(kLogError, "%s [%s] TimeOut[%dsec]", kind_, name_.Text().c_str(), g_nRWTimeOut);
    }

private:
    const char* const kind_;
    const platform::Path& name_;
    uint32_t* const millis_;
    MCounter watch_;
};

uint32_t AttributesOf(const platform::FileInfo& info) {
    return (info.isReadOnly ? kAttributeReadOnly : 0) | (info.isFolder ? kAttributeFolder : 0);
}

MDateTime TimeOf(int64_t nanoseconds) { return MDateTime(platform::FileSeconds(nanoseconds)); }

}  // namespace

int g_nRWTimeOut = 0;

Result MFile::Open(const platform::Path& name, uint32_t mode) {
    Close();
    // Stored before the attempt, so that ReOpen has them after a failure, and after Close, which
    // clears both.
    name_ = name;
    mode_ = mode;
    return file_.Open(name_, platform::AccessOfMode(mode));
}

Result MFile::Create(const platform::Path& name) {
    Close();
    name_ = name;
    // Lets ReOpen open the created file for reading and writing, and makes Close wait, as the
    // write bit is set.
    mode_ = kFileRead | kFileWrite | kFileShared;
    return file_.Create(name_);
}

Result MFile::ReOpen() {
    // A copy is needed: Open takes a reference and its Close empties name_ before the name is
    // used.
    const platform::Path name = name_;
    return Open(name, mode_);
}

Result MFile::Close() {
    // Cleared even when no file is open, as after a failed Open. The local copies serve the
    // decision and the log below.
    const platform::Path name = std::exchange(name_, {});
    const uint32_t mode = std::exchange(mode_, 0);
    if (!IsOpen()) return platform::kSuccess;

    // Whoever has written waits for the answer.
    if (g_nRWTimeOut > 0 && !(mode & kFileWrite)) {
        // An answer of 0 or less means the handle wasn't taken, and the file is closed here after
        // all.
        const int queued = MCloseFile::AddHandle({file_.Handle(), MCloseHandleRecord::kFile});
        if (queued > 0) {
            // The handle now belongs to the queue; without this file_ would still hold it and it
            // could be closed twice.
            file_.Release();
            return queued;
        }
    }

    MCounter watch;
    watch.Start();
    const Result result = file_.Close();
    const uint32_t elapsed = watch.GetElapsed();
    if (elapsed > kSlowCloseMillis) {
        const std::string error = Failed(result) ? ", Error[" + NumberAndWords(result) + "]" : "";
        WriteLogFormat(kLogWarning, "Close [%s] TimeOut[%u]%s", name.Text().c_str(), elapsed, error.c_str());
    }
    return result;
}

Result MFile::ReadAt(int64_t offset, void* record, size_t size) {
    const TransferWatch watch("Read", name_);
    return file_.ReadAt(offset, common::MutableBytesOf(record, size));
}

Result MFile::WriteAt(int64_t offset, const void* record, size_t size) {
    const TransferWatch watch("Write", name_, &lastWriteTime_);
    return file_.WriteAt(offset, common::BytesOf(record, size));
}

Result MFile::WriteTwiceAt(int64_t offset, const void* record, size_t size) {
    // One watch spans the whole call, so time and limit apply to both writes together.
    const TransferWatch watch("Write", name_, &lastWriteTime_);
    return file_.WriteTwiceAt(offset, common::BytesOf(record, size));
}

Result MFile::Read(void* buffer, size_t size) {
    const TransferWatch watch("Read", name_);
    return file_.Read(common::MutableBytesOf(buffer, size));
}

Result MFile::Write(const void* data, size_t size) {
    const TransferWatch watch("Write", name_, &lastWriteTime_);
    return file_.Write(common::BytesOf(data, size));
}

// Reads a full buffer from the current position, then moves back to just behind the line end. With
// "AB\r\nCD" at 100, end is 2 and the next position 104. An empty line gives 1 with an empty text,
// unlike the end of the file, which gives 0.
Result MFile::ReadLine(MString& line) {
    constexpr std::string_view kLineEnd = "\r\n";
    char buffer[4095];
    const int64_t start = Seek(0, SeekFrom::kCurrent);
    if (start < 0) return static_cast<Result>(start);
    const Result size = Read(buffer, sizeof(buffer));
    // Leaves line as it was, at the end of the file as well as on failure.
    if (size <= 0) return size;

    const std::string_view text(buffer, static_cast<size_t>(size));
    const size_t end = text.find(kLineEnd);
    line = text.substr(0, end);
    // Without a line end the whole piece is the line and the position is already right behind it.
    if (end == text.npos) return platform::kSuccess;
    const int64_t next = Seek(start + static_cast<int64_t>(end + kLineEnd.size()), SeekFrom::kStart);
    return next < 0 ? static_cast<Result>(next) : platform::kSuccess;
}

MString MFile::ReadLine() {
    MString line;
    const Result result = ReadLine(line);
    return Failed(result) ? MString(result) : line;
}

Result MFile::WriteLine(const MString& text) {
    // Joined first so that text and line end go out in one write; the result counts both, 4 for
    // "AB".
    const MString line = text + "\r\n";
    return Write(line.GetBuffer(), static_cast<size_t>(line.GetLength()));
}

Result MFile::SetCreateTime(MDateTime) { return platform::SystemError(ENOTSUP); }

uint32_t MFile::GetAttributes(const platform::Path& name) {
    platform::FileInfo info;
    // A name that can't be looked up also has kAttributeFolder set, so that bit alone doesn't
    // prove a folder.
    return Failed(platform::GetFileInfo(name, info)) ? kAllAttributes : AttributesOf(info);
}

Result MFile::SetAttributes(const platform::Path& name, uint32_t attributes) {
    // Leaving the bit out removes the protection: 0 makes the file writable.
    return platform::SetReadOnly(name, (attributes & kAttributeReadOnly) != 0);
}

// Starts the search anew and takes its first entry the same way as the following ones.
int MFindFile::FindFirst(std::string_view pattern, MFindFileInfo& info) {
    search_.Start(pattern);
    return FindNext(info);
}

int MFindFile::FindNext(MFindFileInfo& info) {
    const platform::FolderEntry* const found = search_.Next();
    // At the end info keeps the previous entry.
    if (!found) return -1;
    const auto& [name, entry] = *found;
    // Filled by position, so the order must follow MFindFileInfo; the three times share a type,
    // and a swap would still compile.
    info = {name,
            AttributesOf(entry),
            entry.size,
            TimeOf(entry.created),
            TimeOf(entry.modified),
            TimeOf(entry.accessed)};
    return 1;
}

}  // namespace transcoder
