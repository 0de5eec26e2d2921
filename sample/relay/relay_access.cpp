/*
 * Keeps one login for the relay server and its drivers. MakeRelayAccess writes it once into the
 * server's settings; ReadRelayAccess gives it to the servers, and ConnectDrivers copies it with
 * the port into the settings of both drivers. MakeRelayAccess therefore has to come before the
 * other two.
 */
#include "sample/relay/relay_access.h"

#include "common/text.h"
#include "sample/data_root/data_root.h"
#include "sample/data_root/private_settings.h"
#include "sample/day/failure.h"
#include "transcoder/base/ini_file.h"

namespace sample {
namespace {

constexpr char kSettings[] = "relay.ini";
constexpr char kSection[] = "Login";
constexpr char kUser[] = "sample";

// The folder is put straight before the file name, so it must end with a slash or be empty for the
// working folder.
std::string ReadLogin(const std::string& folder, const char* key) {
    return transcoder::ReadSetting(folder + kSettings, kSection, key);
}

}  // namespace

void MakeRelayAccess() {
    const std::string path = kRelayFolder + std::string(kSettings);
    // A login once made is kept, so that drivers already set up with it still get in.
    if (platform::Exists(path)) return;
    WritePrivateSettings(
        path,
        {{kSection, "User", kUser}, {kSection, "Password", MakeSecret()}, {kSection, "Key", MakeSecret()}});
}

RelayAccess ReadRelayAccess(const std::string& folder) {
    RelayAccess access{ReadLogin(folder, "User"), ReadLogin(folder, "Password"), ""};
    const std::string digits = ReadLogin(folder, "Key");
    // Two hexadecimal digits make one byte of the key, so 16 digits give 8 bytes. An odd digit at
    // the end is dropped.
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
    // The first driver's settings show whether this root was connected before. This has to be
    // asked ahead of the loop, which writes that very file.
    if (!platform::Exists(folder + "korvelin.ini"))
        WritePrivateSettings(folder + transcoder::kSettingsFile,
                             {{transcoder::kMainSection, "SzDrvMode", "0"},
                              {"SZL2", "Enable", "1"},
                              {"SZL2", "Dll", "./korvelax.dll"}});
    // Done on each call, as the server's port may be another one.
    for (const std::string name : {"korvelin", "korvelax"}) {
        Require(platform::CopyFile(PROGRAM_FOLDER + name + ".so", folder + name + ".so", false), name);
        std::vector<PrivateSetting> settings = {{"Server", "Count", "1"},
                                                {"Server", "IP0", "127.0.0.1"},
                                                {"Server", "Port0", std::to_string(port)}};
        for (const char* key : {"User", "Password", "Key"})
            settings.push_back({kSection, key, ReadLogin(kRelayFolder, key)});
        WritePrivateSettings(folder + name + ".ini", settings);
    }
}

}  // namespace sample
