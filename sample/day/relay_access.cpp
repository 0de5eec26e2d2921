/*
 * Makes the relay's login once, with random secrets, keeps it in an INI file, and hands it on to
 * the two drivers that are copied into the transcoder's folder. MakeRelayAccess has to come first,
 * since ReadRelayAccess and ConnectDrivers read what it has written. The key stays hexadecimal
 * text in the files; ReadRelayAccess alone turns it into bytes.
 */
#include "sample/day/relay_access.h"

#include <array>
#include <random>
#include <vector>

#include "common/text.h"
#include "sample/day/data_root.h"
#include "sample/day/failure.h"
#include "transcoder/base/ini_file.h"

namespace sample {
namespace {

constexpr char kSettings[] = "relay.ini";
constexpr char kSection[] = "Login";
constexpr char kUser[] = "sample";

using Setting = std::array<std::string, 3>;

// Of a section, a key and a value each. The file becomes its owner's alone.
void WriteSettings(const std::string& path, const std::vector<Setting>& settings) {
    Require(platform::CreateFolders(platform::FolderPart(path)), path);
    // Comes before the values are written, so that a password doesn't land in a file that others
    // can still read.
    Require(platform::MakePrivate(path), path);
    transcoder::MIniFile ini;
    Require(ini.Open(path), path);
    for (const auto& [section, key, value] : settings) Require(ini.WriteString(section, key, value), path);
    Require(ini.Close(), path);
}

// 16 hexadecimal digits.
std::string MakeSecret() {
    std::random_device random;
    // Each draw is filled with zeros to eight digits, so the count is even and ReadRelayAccess
    // gets eight bytes from a key.
    return common::Format("%08X%08X", random(), random());
}

std::string ReadLogin(const std::string& folder, const char* key) {
    return transcoder::ReadSetting(folder + kSettings, kSection, key);
}

}  // namespace

void MakeRelayAccess() {
    const std::string path = kRelayFolder + std::string(kSettings);
    // An existing login stays, so that drivers set up with it earlier still fit.
    if (platform::Exists(path)) return;
    WriteSettings(
        path,
        {{kSection, "User", kUser}, {kSection, "Password", MakeSecret()}, {kSection, "Key", MakeSecret()}});
}

RelayAccess ReadRelayAccess(const std::string& folder) {
    RelayAccess access{ReadLogin(folder, "User"), ReadLogin(folder, "Password"), ""};
    const std::string digits = ReadLogin(folder, "Key");
    // Two digits make a byte: "0A41" becomes the bytes 10 and 65. An odd last digit is dropped,
    // and a pair like "zz" makes std::stoi throw.
    for (size_t i = 0; i + 1 < digits.size(); i += 2)
        access.key += static_cast<char>(std::stoi(digits.substr(i, 2), nullptr, 16));
    return access;
}

uint16_t ReadRelayPort() {
    std::string text;
    platform::ReadFile(kRelayFolder + std::string(kRelayPortFile), text);
    return static_cast<uint16_t>(common::ParseInt(text));
}

void ConnectDrivers(uint16_t port) {
    const std::string folder = kTranscoderFolder;
    // The loop below makes korvelin.ini, so later calls leave the transcoder's own settings alone
    // and only renew those of the drivers, with the port of this call.
    if (!platform::Exists(folder + "korvelin.ini"))
        WriteSettings(folder + transcoder::kSettingsFile, {{transcoder::kMainSection, "SzDrvMode", "0"},
                                                           {"SZL2", "Enable", "1"},
                                                           {"SZL2", "Dll", "./korvelax.dll"}});
    for (const std::string name : {"korvelin", "korvelax"}) {
        Require(platform::CopyFile(PROGRAM_FOLDER + name + ".so", folder + name + ".so", false), name);
        std::vector<Setting> settings = {{"Server", "Count", "1"},
                                         {"Server", "IP0", "127.0.0.1"},
                                         {"Server", "Port0", std::to_string(port)}};
        for (const char* key : {"User", "Password", "Key"})
            settings.push_back({kSection, key, ReadLogin(kRelayFolder, key)});
        WriteSettings(folder + name + ".ini", settings);
    }
}

}  // namespace sample
