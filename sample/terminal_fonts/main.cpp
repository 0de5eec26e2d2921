// make_fonts UNIFONT_HEX ZENHEI_COLLECTION FOLDER/
#include <cstdio>
#include <stdexcept>

#include "platform/files.h"
#include "sample/terminal_fonts/font_files.h"

namespace {

// In the collection.
constexpr int kProportionalFace = 0;
constexpr int kMonospacedFace = 1;

void Check(platform::Result result, const std::string& path) {
    if (platform::Failed(result)) throw std::runtime_error(path + ": " + platform::ErrorText(result));
}

std::string Read(const std::string& path) {
    std::string content;
    Check(platform::ReadFile(path, content), path);
    return content;
}

void MakeFonts(const std::string& hexText, const std::string& collection, const std::string& folder) {
    const sample::HexFont hex(hexText);
    const sample::OutlineFont proportional(collection, kProportionalFace);
    const sample::OutlineFont monospaced(collection, kMonospacedFace);
    const std::pair<const char*, std::string> files[] = {
        {"ASC08.FON", MakeAscii8(hex)},
        {"ASC16.FON", MakeAscii16(hex)},
        {"ASC24.FON", MakeAscii24(monospaced)},
        {"CHN16.FON", MakeChinese16(hex)},
        {"CHN24.FON", MakeChinese24(proportional)},
        {"KVMARK.DAT", MakeLogo(proportional)},
    };
    for (const auto& [name, content] : files)
        Check(platform::ReplaceFile(folder + name, content), folder + name);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 4) {
        std::fprintf(stderr, "usage: make_fonts UNIFONT_HEX ZENHEI_COLLECTION FOLDER/\n");
        return 2;
    }
    try {
        MakeFonts(Read(arguments[1]), Read(arguments[2]), arguments[3]);
    } catch (const std::runtime_error& error) {
        std::fprintf(stderr, "make_fonts: %s\n", error.what());
        return 1;
    }
    return 0;
}
