#include "terminal/info/login/log_in.h"

#include <algorithm>
#include <utility>

#include "common/text.h"
#include "platform/ipx.h"
#include "platform/report.h"
#include "terminal/core/base/own_files.h"
#include "terminal/core/terminal.h"
#include "terminal/info/login/card_login.h"
#include "terminal/info/login/files/user_files.h"
#include "terminal/info/login/name_login.h"

namespace terminal {
namespace {

using Station = std::optional<std::array<uint8_t, 6>>;

User Guest(const SiteSettings& site) {
    return {.mode = LoginMode::kAnonymous, .name = site.anonymousAccount, .folder = ""};
}

// A node has no secret, so no trouble with its record keeps it out. A damaged one is left as it is.
User Node(const std::string& name) {
    User node{.mode = LoginMode::kNetNode, .name = name, .record = NewUserRecord(name, name)};
    std::ranges::copy(name, node.key.begin());
    std::string content;
    if (ReadOwnFile(node, BuildSystemFilePath(SystemFile::kUserRecord, node), content) == platform::kNotFound)
        WriteUserFile(node);
    else if (User stored = node; ReadUserFile(stored) && HasOwnRecord(stored))
        node = stored;
    MakeUserDirs(node);
    return node;
}

User NodeOrGuest(const std::string& name, const Station& station, const SiteSettings& site) {
    if (IsUserName(name)) return Node(name);
    if (!name.empty()) platform::Report(platform::Severity::kError, "用户名不能作为目录名,不予使用");
    return station ? Node(common::ToHex(common::Bytes(*station).last(4))) : Guest(site);
}

bool LogInByCard(Terminal& terminal) {
    CardLimits limits = ReadCardLimits();
    int& runMinutes = terminal.session.switches.runMinutes;
    if (runMinutes == 0) runMinutes = limits.minutesPerUse;
    limits.minutesPerUse = runMinutes;
    return RunCardLogin(terminal, limits);
}

bool LogInByName(Terminal& terminal, const std::string& presetName, const Station& station) {
    Session& session = terminal.session;
    const LoginResult result = RunLoginScreen(terminal, presetName);
    if (result == LoginResult::kNoUsers) session.user = Guest(session.site);
    // Never under the name that was tried.
    if (result == LoginResult::kEscaped) session.user = NodeOrGuest("", station, session.site);
    return result != LoginResult::kUnreadable;
}

}  // namespace

bool LogIn(Terminal& terminal) { return LogInAt(terminal, platform::GetStationAddress()); }

bool LogInAt(Terminal& terminal, const Station& station) {
    Session& session = terminal.session;
    const User preset = std::exchange(session.user, {});
    switch (preset.mode) {
        case LoginMode::kAnonymous:
            session.user = Guest(session.site);
            return true;
        case LoginMode::kNetNode:
            session.user = NodeOrGuest(preset.name, station, session.site);
            return true;
        case LoginMode::kCard:
            return LogInByCard(terminal);
        default:
            return LogInByName(terminal, preset.name, station);
    }
}

}  // namespace terminal
