// What the readers and writers of a market's reference data share. For any thread.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/bytes.h"
#include "common/datatree/reference_files.h"
#include "transcoder/base/error_code.h"
#include "transcoder/market/source/host.h"

namespace transcoder {

// For the result of writing a file. False when that failed, which is logged; the file is then owed.
bool CheckWritten(MarketHost& host, int market, const std::string& path, Result result);
// The old file stays when this fails.
bool WriteReferenceFile(MarketHost& host, int market, const std::string& path, std::string_view content);

// What a file with a head holds.
template <class Record>
std::string MakeSideTable(int date, const std::vector<Record>& records) {
    const common::SideTableHead head{date, static_cast<int32_t>(records.size()), {}};
    return std::string(common::RecordText(head)).append(common::TextOf(common::ArrayBytes(records)));
}

}  // namespace transcoder
