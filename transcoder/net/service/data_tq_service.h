// Answers what terminals ask: logins, and the queries of those that are logged in.
#pragma once

#include <cstdint>

#include "transcoder/net/service/queries.h"
#include "transcoder/net/service/service_port.h"
#include "transcoder/net/service/user_lists.h"

namespace transcoder {

class CDataTqService {
public:
    // A stranger waits so long for the answer to a login that is refused.
    static constexpr int kRefusalMillis = 1000;

    CDataTqService(const ServiceSources& sources, uint32_t customerNumber)
        : sources_(sources), customerNumber_(customerNumber) {}

    // For any thread. The service port runs over SPX.
    void SetOverSpx(bool overSpx) { overSpx_ = overSpx; }
    // For the port's answering threads.
    TerminalAnswer DoRequest(ServicePort& port, TerminalRequest& request);

private:
    TerminalAnswer LogIn(ServicePort& port, const TerminalRequest& request,
                         const common::ServiceRequestHead& head, common::Bytes body);
    int32_t TryLogin(ServicePort& port, const TerminalRequest& request, const std::string& name,
                     const UserLists::Access& access);
    void LogLogin(std::string_view name, int32_t result, bool isAccepted) const;
    int32_t Answer(const TerminalRequest& request, const common::ServiceRequestHead& head, common::Bytes body,
                   Reply& reply) const;

    const ServiceSources sources_;
    const uint32_t customerNumber_;
    std::atomic<bool> overSpx_ = true;
    UserLists users_;
};

}  // namespace transcoder
