// What a server engine and its host hand each other.
#pragma once

#include <cstdint>

#include "PublicLibrary/EngineLib/UnitCode/date_time.h"
#include "PublicLibrary/EngineLib/UnitCode/mstring.h"
#include "platform/sockets.h"

namespace engine {

constexpr uint32_t kNoLink = UINT32_MAX;

// Values that are too small are raised to the least sound ones, so that zeros make a small server.
struct IocpServerConfig {
    uint16_t maxLinks = 0;
    // A link without a byte in either direction for so long is closed.
    uint16_t linkTimeoutSeconds = 0;
    // Requests that find no room are lost.
    uint32_t requestQueueBytes = 0;
    // All links together: each has its part for what its peer doesn't take at once.
    uint32_t sendMemoryBytes = 0;
    uint16_t listenBacklog = 0;
    // How often a send is tried while the link's queue is full, every 50 ms.
    uint16_t sendRetries = 0;
    // Shorter payloads are not compressed.
    uint16_t compressionThreshold = 0;
    // Closes a link with so many sends given up.
    uint32_t failedSendLimit = UINT32_MAX;
    // What ClassifyActivity takes for many and for some failed sends; both 0 unless 0 < low < high.
    uint16_t highFailureThreshold = 0;
    uint16_t lowFailureThreshold = 0;

    // The logs lie in "logs" below this folder.
    MString logFolder = ".";
    // A line for each link that has ended.
    bool keepsChannelLog = false;
    // A line in "./IOCPSndData.txt" for each send that found its link's queue full.
    bool logsRefusedSends = false;
    bool countsSendsOfEachLink = false;

    IocpServerConfig Corrected() const;
    uint32_t SendLimitOfLink() const;
};

enum class IocpMessageKind : uint8_t { kConnected, kClosedByPeer, kClosedOtherwise, kRequest };

// A request or, with the fields from the flag on left at 0, the beginning or the end of a link.
struct IocpRequestHeader {
    IocpMessageKind kind = IocpMessageKind::kConnected;
    // Names one connection; a later one on the same slot has another number.
    uint32_t link = kNoLink;
    uint16_t listeningPort = 0;
    platform::SocketAddress peer;
    // What SetLinkData had given the link by then.
    uint32_t hostData = 0;

    // The form of the request's frame, for the answer.
    uint8_t flag = 0;
    uint8_t type1 = 0;
    uint8_t type2 = 0;
    uint16_t code = 0;
    uint16_t length = 0;
};

struct IocpLinkInfo {
    uint32_t link = kNoLink;
    uint16_t listeningPort = 0;
    platform::SocketAddress peer;
    MCounter connected;
    MCounter lastReceive;
    MCounter lastSend;
    // Of whole frames.
    uint32_t bytesReceived = 0;
    uint32_t bytesSent = 0;
    uint32_t failedSends = 0;
    uint32_t retries = 0;
    uint32_t waitingBytes = 0;
    uint32_t sendLimit = 0;
};

// Rates are per second.
struct IocpCommStat {
    uint16_t maxLinks = 0;
    uint16_t links = 0;
    uint16_t peakLinks = 0;
    uint32_t requestQueuePercent = 0;
    uint32_t requestRate = 0;
    uint32_t lostRequestRate = 0;
    uint32_t sendRate = 0;
    uint32_t refusedSendRate = 0;
};

struct IocpMemoryUse {
    MString name;
    uint32_t allocatedBytes = 0;
    uint32_t usedBytes = 0;
};

}  // namespace engine
