// Answers what terminals ask: logins, and the queries of those that are logged in.
#pragma once

#include <cstdint>
#include <optional>

#include "transcoder/net/service/queries.h"
#include "transcoder/net/service/refused_logins.h"
#include "transcoder/net/service/service_port.h"
#include "transcoder/net/service/user_lists.h"

namespace transcoder {

class CDataTqService {
public:
    CDataTqService(const ServiceSources& sources, uint32_t customerNumber)
        : sources_(sources), customerNumber_(customerNumber) {}

    // For any thread. The service port runs over SPX.
    void SetOverSpx(bool overSpx) { overSpx_ = overSpx; }
    // For the port's answering threads.
    TerminalAnswer DoRequest(ServicePort& port, TerminalRequest& request);
    // Logs the refused logins that have no line yet.
    void LogRefusals();

private:
    TerminalAnswer LogIn(ServicePort& port, const TerminalRequest& request,
                         const common::ServiceRequestHead& head, common::Bytes body);
    TerminalAnswer AnswerLogin(ServicePort& port, uint64_t connection, const TerminalLogin& login,
                               bool isKnown, const common::ServiceRequestHead& head);
    std::optional<int32_t> TryLogin(ServicePort& port, uint64_t connection, const TerminalLogin& login);
    std::string LoginLine(std::string_view name, int32_t result, bool isAccepted) const;
    void LogSomeRefusals();
    int32_t Answer(const TerminalRequest& request, const common::ServiceRequestHead& head, common::Bytes body,
                   Reply& reply) const;

    const ServiceSources sources_;
    const uint32_t customerNumber_;
    std::atomic<bool> overSpx_ = true;
    UserLists users_;
    RefusedLogins refused_;
    // On the clock of PacedMillis.
    std::atomic<uint64_t> nextRefusalLine_ = 0;
};

}  // namespace transcoder
