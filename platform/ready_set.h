// A set of sockets to wait for, which keeps them from one wait to the next: a wait costs the same with ten
// and with ten thousand. One thread waits; any thread may add, change and remove sockets meanwhile, and wake
// it.
//
// A socket leaves the set before its owner closes it. Of those found ready in one wait the first may lead to
// the end of another: give each connection a key of its own, and pass over keys that are gone.
#pragma once

#include <cstdint>
#include <span>

#include "platform/sockets.h"

namespace platform {

struct ReadySocket {
    uint64_t key = 0;
    bool canRead = false;
    bool canWrite = false;
};

class ReadySet {
public:
    ReadySet() = default;
    ~ReadySet() { Close(); }
    ReadySet(const ReadySet&) = delete;
    ReadySet& operator=(const ReadySet&) = delete;

    // An open set is emptied.
    Result Open();
    // Not beside a wait. The sockets stay open.
    void Close();

    // A socket whose connection has failed or ended on both sides is found ready to read whatever it is
    // watched for.
    Result Add(SocketHandle socket, uint64_t key, bool read, bool write);
    Result Change(SocketHandle socket, uint64_t key, bool read, bool write);
    Result Remove(SocketHandle socket);

    // How many sockets are ready, 64 at most and no more than have room; the others come in the next waits. 0
    // on time-out and after a Wake, kInterrupted on a stop request while none is ready.
    Result Wait(std::span<ReadySocket> ready, int millis);
    // Ends the present wait, or the next one that finds no socket ready.
    void Wake();

private:
    Result Control(int operation, SocketHandle socket, uint64_t key, bool read, bool write);
    Result TakeReady(std::span<ReadySocket> ready);

    int set_ = kNoSocket;
    int wake_ = kNoSocket;
};

}  // namespace platform
