// The library's one export; see common/wire/http_proxy.h.
#include <type_traits>
#include <utility>

#include "Dornavel/tunnel.h"
#include "common/wire/http_proxy.h"

namespace {

// The library does not learn of a stop request to the caller's thread, so this is how long one may take.
constexpr int kTimeoutMillis = 10000;

bool IsPort(int number) { return number > 0 && std::in_range<uint16_t>(number); }

}  // namespace

extern "C" [[gnu::visibility("default")]] int http_Init(const char* targetHost, int targetPort,
                                                        const char* proxyAddress, int proxyPort,
                                                        int /*version*/) {
    if (!targetHost || !proxyAddress || !IsPort(targetPort) || !IsPort(proxyPort)) return platform::kNoSocket;
    const platform::SocketAddress proxy{platform::ParseAddress(proxyAddress),
                                        static_cast<uint16_t>(proxyPort)};
    if (proxy.address == platform::kNoAddress) return platform::kNoSocket;
    return dornavel::OpenTunnel(proxy, targetHost, static_cast<uint16_t>(targetPort), kTimeoutMillis);
}

static_assert(std::is_same_v<decltype(&http_Init), common::HttpInit>);
