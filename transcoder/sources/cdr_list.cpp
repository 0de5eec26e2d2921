#include "transcoder/sources/cdr_list.h"

#include <string>

#include "transcoder/base/ini_file.h"
#include "transcoder/sources/watched_file.h"

namespace transcoder {

namespace {

struct TextReader {
    Result Open(const std::string& path) {
        const Result result = platform::ReadFile(path, text);
        return Failed(result) ? result : common::kSuccess;
    }
    // It keeps no file open.
    Result Reload() { return 0; }

    std::string text;
};

}  // namespace

void AddCdrList(SideFiles& files, CQuoteDriver& source) {
    AddSideFile<TextReader>(files, "SHCDRPATH", "[上海库]打开CDR文件[%s]错误,代码[%d]",
                            ReadSetting(".\\netdrv.ini", "Path", "SHCDRPATH"),
                            [&source](const TextReader& list) { source.ParseCdrFile(list.text, kShanghai); });
}

}  // namespace transcoder
