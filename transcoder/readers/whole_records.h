// How the readers get a file's bytes. The exchanges write over their quote files in place, record by record,
// round and round, while these are read: a record counts as whole when two reads in a row tell it alike. The
// file's time says nothing of that: on a Windows server, or Samba's, it stands still while a program of
// another machine has the file open and writes.
#pragma once

#include <string>
#include <string_view>

#include "platform/paths.h"
#include "transcoder/base/error_code.h"

namespace transcoder {

// Somebody was writing what the reader can't do without.
constexpr Result kStillWritten = -999;
constexpr char kStillWrittenText[] = "读取时文件总在改写";

// From a record's first byte to the one behind its last.
struct RecordPlace {
    size_t begin = 0;
    size_t end = 0;
};

// The record in which a byte of the text lies.
using RecordFinder = RecordPlace (*)(std::string_view text, size_t at);
// With its line end.
RecordPlace LineAt(std::string_view text, size_t at);
// Of a dBASE table. Its head and the first row count as one: there the exchanges have date and time.
RecordPlace TableRowAt(std::string_view text, size_t at);

// What becomes of records that somebody goes on writing. Those that are left out are blanks but for their "|"
// and their line end, so that nobody finds a code in them. The first record is never left out.
enum class Unsettled { kRefused, kLeftOut };

// The whole file, into a text whose memory is used again. Known is the text of an earlier read, or empty:
// what is still as it was there needs no second read. Gives 1, kStillWritten or the system's failure; the
// text then means nothing.
Result ReadWholeRecords(const platform::Path& path, RecordFinder findRecord, Unsettled unsettled,
                        std::string_view known, std::string& text);

}  // namespace transcoder
