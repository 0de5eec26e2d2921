// How the relay drivers of a played root, which is the working folder, find its relay server and log in
// there. The login's secrets are made up for each root. Failures are thrown.
#pragma once

#include <cstdint>
#include <string>

#include "common/bytes.h"

namespace sample {

constexpr char kRelayFolder[] = "relay/";
// In that folder: where the server listens.
constexpr char kRelayPortFile[] = "port";

struct RelayAccess {
    std::string user;
    std::string password;
    // Of the login's cipher.
    std::string key;

    // For the servers' records of a login.
    template <class Login>
    bool Admits(const Login& login) const {
        return common::FieldText({login.user, sizeof(login.user)}) == user &&
               common::FieldText({login.password, sizeof(login.password)}) == password;
    }
};

// Makes the server's settings where they are missing.
void MakeRelayAccess();
// From the server's folder.
RelayAccess ReadRelayAccess(const std::string& folder);
// 0 while the server doesn't listen.
uint16_t ReadRelayPort();

// Gives the transcoder both drivers as built, and them the server. A root without them had Shenzhen's quotes
// from the exchange's files; from then on its user may go back to those.
void ConnectDrivers(uint16_t port);

}  // namespace sample
