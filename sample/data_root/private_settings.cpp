/*
 * Writes settings into an ini file of restricted access, and makes random secrets as text; a step
 * that fails ends the writing through Require.
 */
#include "sample/data_root/private_settings.h"

#include <random>

#include "common/text.h"
#include "sample/day/failure.h"
#include "transcoder/base/ini_file.h"

namespace sample {

void WritePrivateSettings(const std::string& path, const std::vector<PrivateSetting>& settings) {
    Require(platform::CreateFolders(platform::FolderPart(path)), path);
    // Comes before the first value is written, so that no setting lies in a file that isn't
    // private yet.
    Require(platform::MakePrivate(path), path);
    transcoder::MIniFile ini;
    Require(ini.Open(path), path);
    for (const auto& [section, key, value] : settings) Require(ini.WriteString(section, key, value), path);
    Require(ini.Close(), path);
}

std::string MakeSecret() {
    std::random_device random;
    // Two draws of 32 bits give 16 hexadecimal digits; the zero padding keeps that length for
    // small numbers.
    return common::Format("%08X%08X", random(), random());
}

}  // namespace sample
