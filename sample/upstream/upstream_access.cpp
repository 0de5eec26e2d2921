/*
 * Hands the upstream server's ports to the transcoder's clients by way of a file.
 * TellUpstreamPorts has to have written it as "requests,pushes" before ConnectUpstreamClients
 * reads it and puts the ports, the local address and the relay's login into the sections of both
 * clients.
 */
#include "sample/upstream/upstream_access.h"

#include "common/text.h"
#include "sample/data_root/data_root.h"
#include "sample/data_root/private_settings.h"
#include "sample/data_root/service_access.h"
#include "sample/day/failure.h"
#include "sample/relay/relay_access.h"
#include "transcoder/base/ini_file.h"

namespace sample {
namespace {

constexpr char kPortsFile[] = "upstream_ports";

// Sections of the transcoder's settings.
constexpr char kLevel1[] = "SHDRV";
constexpr char kLevel2[] = "SHL2";
constexpr char kRequestPort[] = "SERVERPORT";

}  // namespace

void TellUpstreamPorts(UpstreamPorts ports) {
    WriteWhole(std::string("./") + kPortsFile, common::Format("%d,%d", ports.requests, ports.pushes));
}

void ConnectUpstreamClients() {
    const std::string settings = kTranscoderFolder + std::string(transcoder::kSettingsFile);
    const std::string portsFile = kRelayFolder + std::string(kPortsFile);
    std::string ports;
    Require(platform::ReadFile(portsFile, ports), portsFile);
    const size_t comma = ports.find(',');
    // An empty request port marks a root that has not been connected yet. This has to be asked
    // before the loop below writes the port; later calls then leave Enable as the user set it.
    if (transcoder::ReadSetting(settings, kLevel2, kRequestPort).empty()) {
        WritePrivateSettings(settings, {{kLevel1, "Enable", "1"}, {kLevel2, "Enable", "1"}});
        AllowTerminal(kShanghai);
    }
    const RelayAccess access = ReadRelayAccess(kRelayFolder);
    for (const char* client : {kLevel1, kLevel2})
        WritePrivateSettings(settings, {{client, "ServerIP", "127.0.0.1"},
                                        {client, kRequestPort, ports.substr(0, comma)},
                                        {client, "PUSHPORT", ports.substr(comma + 1)},
                                        {client, "User", access.user},
                                        {client, "Psw", access.password}});
}

}  // namespace sample
