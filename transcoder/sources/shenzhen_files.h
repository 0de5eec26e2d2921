// The files of Shenzhen's open funds and B-to-H shares, which each source of Shenzhen may add to its
// securities, and where the settings say that they lie.
#pragma once

#include <string>

#include "transcoder/market/source/settings.h"
#include "transcoder/readers/dbf_reader.h"
#include "transcoder/sources/quote_columns.h"
#include "transcoder/sources/watched_file.h"

namespace transcoder {

// The log's text for a file that can't be read, with its path and the reader's code.
constexpr const char* kShenzhenFileNotOpened = "[深圳库]打开文件[%s]错误,代码[%d]";

// Empty without the funds.
std::string FindOpenFundFile(const EngineSettings& settings);

struct BtohFiles {
    // Without a quote file there are no shares.
    void ReadSettings();

    WatchedFile<CDbfFile> quotes{"[深圳库]打开B转H股行情文件[%s]错误,代码[%d]"};
    WatchedFile<CDbfReader> information{"[深圳库]打开B转H股信息文件[%s]错误,代码[%d]"};
    VolumeRates rates;
};

}  // namespace transcoder
