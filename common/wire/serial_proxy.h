// What a client says to a serial-port proxy, which connects it on to its server: a greeting, then the
// server's address or its name. The proxy answers each request with a SerialProxyReply. After the second one
// the connection is the server's.
#pragma once

#include <cstddef>
#include <cstdint>

namespace common {

enum class SerialProxyCommand : uint8_t { kGreet = 0, kConnectToAddress = 2, kConnectToHost = 7 };

#pragma pack(push, 1)
struct SerialProxyHead {
    uint8_t mark = '#';
    uint8_t version = 2;
    uint8_t reserved1[4] = {};
    SerialProxyCommand command{};
    uint16_t bodyLength = 0;
    uint8_t reserved2 = 0;
};

struct SerialProxyGreeting {
    static constexpr auto kCommand = SerialProxyCommand::kGreet;
    uint8_t reserved[4] = {};
};

// Address and ports are in network byte order.
struct SerialProxyAddress {
    static constexpr auto kCommand = SerialProxyCommand::kConnectToAddress;
    uint32_t address = 0;
    uint16_t port = 0;
    uint8_t reserved = 0;
};

struct SerialProxyHost {
    static constexpr auto kCommand = SerialProxyCommand::kConnectToHost;
    static constexpr size_t kLongestName = 63;
    char name[kLongestName + 1] = {};
    uint16_t port = 0;
    uint8_t reserved = 0;
};

template <class Body>
struct SerialProxyRequest {
    explicit SerialProxyRequest(const Body& content)
        : head{.command = Body::kCommand, .bodyLength = sizeof(Body)}, body(content) {}

    SerialProxyHead head;
    Body body;
};

struct SerialProxyReply {
    SerialProxyHead head;
    // 0 when the request is accepted.
    uint8_t status = 0;
    uint8_t reserved = 0;
};
#pragma pack(pop)
static_assert(sizeof(SerialProxyRequest<SerialProxyGreeting>) == 14);
static_assert(sizeof(SerialProxyRequest<SerialProxyAddress>) == 17);
static_assert(sizeof(SerialProxyRequest<SerialProxyHost>) == 77);
static_assert(offsetof(SerialProxyHead, command) == 6 && sizeof(SerialProxyReply) == 12);

}  // namespace common
