/*
 * Runs a message server on one thread of its own. ListenOn opens the ports and then starts the
 * thread, whose loop hands each message that it gets to the derived class's Take. The lock is held
 * for that call and for the fault script, so a test can change the script between two messages but
 * not during one.
 */
#include "sample/relay/frame_server.h"

#include <array>

#include "common/wire/frames.h"
#include "sample/day/failure.h"

namespace sample {

void FrameServer::Misbehave(std::string_view script) {
    const std::scoped_lock hold(mutex_);
    faults_.Play(script);
}

bool FrameServer::HasMisbehaved() {
    const std::scoped_lock hold(mutex_);
    return faults_.IsOver();
}

std::vector<uint16_t> FrameServer::ListenOn(int count) {
    constexpr char kName[] = "relay server";
    Require(server_.Init({.maxLinks = 16,
                          .linkTimeoutSeconds = 60,
                          .requestQueueBytes = 1 << 20,
                          .sendMemoryBytes = 256 << 20,
                          .sendRetries = 100}),
            kName);
    std::vector<uint16_t> ports;
    for (int i = 0; i < count; ++i) {
        const engine::Result port = server_.CreateListener(0);
        Require(port, kName);
        ports.push_back(static_cast<uint16_t>(port));
    }
    Require(thread_.Start("relay", [this] { Run(); }), kName);
    return ports;
}

void FrameServer::Stop() {
    thread_.RequestStop();
    // The loop still calls GetMessage on the server, so the thread has to end before the server is
    // stopped.
    thread_.WaitForEnd(platform::kForever);
    server_.Stop();
}

void FrameServer::Run() {
    std::array<uint8_t, common::kFrameBufferSize> payload;
    Message message;
    while (!platform::StopRequested()) {
        const engine::Result length = server_.GetMessage(message, payload);
        // Without a message there is nothing to take; the loop asks again whether it should stop.
        if (engine::Failed(length)) continue;
        // Locked only once a message is there, so waiting for one doesn't hold up Misbehave or
        // HasMisbehaved.
        const std::scoped_lock hold(mutex_);
        Take(message, common::Bytes(payload).first(length));
    }
}

}  // namespace sample
