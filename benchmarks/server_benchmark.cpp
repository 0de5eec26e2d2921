// The relay protocol's server engine between one host and many drivers over the loopback.
#include <benchmark/benchmark.h>

#include <thread>

#include "PublicLibrary/EngineLib/UnitCode/CommUnit/srv_comm_iocp.h"

namespace {

using namespace engine;

// The server and the plain sockets that play its drivers live in one process, joined over the
// loopback. The constructor connects the drivers one by one and notes the link of each from the
// server's messages. One benchmark then pushes to all links while a thread for each socket reads
// the bytes away; the other sends a request, takes it from the server, answers it and reads the
// answer, all in one thread.
struct Drivers {
    explicit Drivers(int count) {
        server.Init({.maxLinks = 100,
                     .linkTimeoutSeconds = 60,
                     .requestQueueBytes = 1 << 20,
                     .sendMemoryBytes = 1 << 30,
                     .sendRetries = 1000});
        // Port 0 leaves the choice to the system, so the connects need the port that comes back.
        const auto port = static_cast<uint16_t>(server.CreateListener(0));
        for (int i = 0; i < count; ++i) {
            SocketHandle socket;
            MSocket::Create(socket, SocketKind::kStream);
            MSocket::Connect(socket, "127.0.0.1", port);
            sockets.push_back(socket);
            // Taking the message before the next connect keeps links[i] with sockets[i].
            links.push_back(Next().link);
        }
    }
    ~Drivers() {
        server.Stop();
        for (const SocketHandle socket : sockets) MSocket::Close(socket);
    }

    // Tries again until a message comes, and uses the shared payload as its buffer, so what was
    // there before may be overwritten.
    IocpRequestHeader Next() {
        IocpRequestHeader message;
        while (Failed(server.GetMessage(message, payload))) continue;
        return message;
    }

    MSrvCommIocp server;
    std::vector<SocketHandle> sockets;
    std::vector<uint32_t> links;
    std::array<uint8_t, common::kFrameBufferSize> payload{};
};

// Pushes of so many bytes to each of so many drivers.
void BM_Pushes(benchmark::State& state) {
    Drivers drivers(static_cast<int>(state.range(1)));
    std::vector<std::jthread> readers;
    for (const SocketHandle socket : drivers.sockets)
        readers.emplace_back([socket] {
            std::vector<uint8_t> received(1 << 16);
            while (platform::Receive(socket, received) > 0) continue;
        });
    const auto push = common::Bytes(drivers.payload).first(state.range(0));
    for (auto _ : state)
        for (const uint32_t link : drivers.links)
            if (drivers.server.SendPush(link, {.compress = false}, push, true) != kSuccess)
                state.SkipWithError("lost");
    // A push to four drivers counts as four items.
    state.SetItemsProcessed(state.iterations() * state.range(1));
    // The readers are joined before the drivers are destroyed, since they were declared later.
    // Their receives have to end by then, so the server stops here and not only in the destructor.
    drivers.server.Stop();
}
BENCHMARK(BM_Pushes)->Args({60, 1})->Args({60, 4})->Args({7000, 4})->UseRealTime();

// From the request of one driver to its answer.
void BM_Request(benchmark::State& state) {
    Drivers drivers(1);
    std::array<uint8_t, common::kFrameBufferSize> answer;
    for (auto _ : state) {
        SendPacket(drivers.sockets[0], 2, 7, 1, common::Bytes(drivers.payload).first(3), '#');
        // The answer must go to the link that the request came in on.
        const uint32_t link = drivers.Next().link;
        drivers.server.SendResponse(link, {}, common::Bytes(drivers.payload).first(7000));
        if (ReceivePacket(drivers.sockets[0], answer, '#') <= 0) state.SkipWithError("lost");
    }
}
BENCHMARK(BM_Request)->UseRealTime();

}  // namespace
