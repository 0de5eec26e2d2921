// Files and folders. A File is owned by one thread at a time; its records are read and written at an offset,
// whole or not at all. A file that is rewritten whole goes through ReplaceFile, so that a failure leaves the
// old one.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "common/bytes.h"
#include "platform/errors.h"
#include "platform/paths.h"

namespace platform {

enum class Access { kRead, kWrite, kReadWrite };
enum class SeekFrom { kStart, kCurrent, kEnd };

// Of an open mode whose bit 0 asks for reading and bit 1 for writing. With neither, the file is read.
Access AccessOfMode(uint32_t mode);

struct FileInfo {
    int64_t size = 0;
    // Nanoseconds since 1970 in UTC. A file replaced by another has another inode.
    int64_t modified = 0;
    int64_t accessed = 0;
    int64_t created = 0;
    uint64_t inode = 0;
    bool isFolder = false;
    bool isReadOnly = false;
};

// A file's time in the whole seconds that the programs' date classes hold.
constexpr int32_t FileSeconds(int64_t nanoseconds) {
    return static_cast<int32_t>(nanoseconds / 1'000'000'000);
}

// From here on lie the locks of a file that others read: some file servers let nobody read what is locked. No
// file of the system is larger.
constexpr int64_t kBehindAllData = int64_t{1} << 31;

class File {
public:
    File() = default;
    // Takes over an open handle, such as one that Release gave away.
    explicit File(int handle) : handle_(handle) {}
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;
    ~File();

    // Both close what was open before.
    Result Open(const Path& path, Access access);
    // A new file, for reading and writing; one that exists is refused with kExists.
    Result Create(const Path& path);
    // A file server may refuse only now what it seemed to take: who has written asks what this answers.
    Result Close();
    bool IsOpen() const { return handle_ >= 0; }
    int Handle() const { return handle_; }
    // Gives the handle away; the file counts as closed.
    int Release();

    // The whole record or a failure, kIncomplete when the file ends before it. Do not move the position.
    Result ReadAt(int64_t offset, common::MutableBytes record) const;
    Result WriteAt(int64_t offset, common::Bytes record);
    // For what isn't tried again soon. Linux tells an NFS server's refusal once more when the file is next
    // written, and there may be room by then: a write that fails is made a second time.
    Result WriteTwiceAt(int64_t offset, common::Bytes record);

    // At the position, which they move. Read gives fewer bytes only at the end of the file.
    Result Read(common::MutableBytes buffer);
    Result Write(common::Bytes data);
    // The new position, or a failure.
    int64_t Seek(int64_t distance, SeekFrom from);

    // Failures are negative.
    int64_t GetLength() const;
    Result SetLength(int64_t length);
    // Moves the position and ends the file there.
    Result EndAt(int64_t distance, SeekFrom from);
    // Brings what was written to the disk.
    Result Flush();
    // Brings it only to the file's server, which other machines read, and waits for no disk. Fails when the
    // server has refused it.
    Result Send();
    // Whether it lies on a file server: what was written may reach that half a minute later, unless it is
    // flushed or sent.
    enum class Server { kNone, kNfs, kSmb };
    Server GetServer() const;
    Result GetInfo(FileInfo& info) const;
    // Nanoseconds since 1970; a negative one is left as it is.
    Result SetTimes(int64_t accessed, int64_t modified);
    // The file's times one by one, in seconds since 1970. One that the system can't tell is 0; a negative one
    // is refused.
    int32_t GetSeconds(int64_t FileInfo::*time) const;
    Result SetAccessedSeconds(int32_t seconds);
    Result SetModifiedSeconds(int32_t seconds);
    // Refused with kWouldBlock while another handle has locked a part of it. To be asked for once: some file
    // servers refuse what this handle has already, and may take it away then.
    Result LockRange(int64_t offset, int64_t length);
    // As LockRange, but beside others that do the same, and for a file that is open for reading. On a file
    // server, what is read behind it is what other machines have written by now.
    Result ShareRange(int64_t offset, int64_t length);
    Result UnlockRange(int64_t offset, int64_t length);
    // What LockRange would answer. Not for what this handle has locked itself. Any failure but kWouldBlock:
    // nobody can tell.
    Result AskRange(int64_t offset, int64_t length) const;

private:
    int handle_ = -1;
};

Result GetFileInfo(const Path& path, FileInfo& info);
// For what other machines write or replace: of a file or folder on a file server, GetFileInfo and open
// handles may tell for up to a minute what it was. This asks the server each time.
Result GetPresentInfo(const Path& path, FileInfo& info);
// By the machine's own clock. A file's time is coarse and set when a write begins: of one written so lately,
// the same size and time don't prove the same content.
bool WasJustWritten(const FileInfo& info);
bool Exists(const Path& path);
// Success for a folder in which this process may read and write.
Result FindUsableFolder(const Path& path);
// Whether both lead to one file or folder that exists, whatever their spelling and the links on the way.
bool IsSameFile(const Path& a, const Path& b);

// The content is empty after a failure. Its memory is used again: who reads a file often keeps the string.
Result ReadFile(const Path& path, std::string& content);
// Writes beside the old file and renames over it; the old file's mode and owner stay.
Result ReplaceFile(const Path& path, std::string_view content);
// For a content that is too large to be held: it is written into the empty file handed over, which then takes
// the place of the old one.
Result ReplaceFile(const Path& path, const std::function<Result(File&)>& write);

// Adds the text behind whatever the file holds by then, in one write, so that several programs can share a
// file. A missing file is created.
Result AppendToFile(const Path& path, std::string_view text);

Result DeleteFile(const Path& path);
// Refuses an existing target.
Result RenameFile(const Path& from, const Path& to);
Result CopyFile(const Path& from, const Path& to, bool failIfExists);
Result SetReadOnly(const Path& path, bool readOnly);
// Leaves only its owner the right to read and write it; a missing file is created so, empty. For a file that
// is about to be replaced by one with a secret.
Result MakePrivate(const Path& path);

Result CreateFolder(const Path& path);
// Every missing folder on the path; success when all exist in the end.
Result CreateFolders(std::string_view path);
Result RemoveFolder(const Path& path);
// Deletes all that is in the folder, at any depth, up to the first failure. No link is followed: one inside
// is deleted itself, one in the folder's place is refused.
Result EmptyFolder(const Path& path);
Result SetCurrentFolder(const Path& path);

struct FolderEntry {
    std::string name;
    FileInfo info;
};

// The entries of a folder that match the wildcard pattern at the end of the path, in the order of their names
// without case. "*.*" matches every name; "." and ".." are never among them. kNotFound when nothing matches.
Result ListFolder(std::string_view pathAndPattern, std::vector<FolderEntry>& entries);

// What ListFolder gives, as it was at Start, entry by entry.
class FolderSearch {
public:
    Result Start(std::string_view pathAndPattern);
    // Null at the end. Valid until the next Start or Close.
    const FolderEntry* Next() { return next_ < entries_.size() ? &entries_[next_++] : nullptr; }
    void Close() { entries_.clear(); }

private:
    std::vector<FolderEntry> entries_;
    size_t next_ = 0;
};

}  // namespace platform
