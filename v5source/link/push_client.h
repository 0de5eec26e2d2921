// The link to the gateway: logs on, keeps the connection alive and hands on the stream. It can record the
// stream, and play a recording in the gateway's place.
#pragma once

#include "platform/files.h"
#include "v5source/link/client_io.h"
#include "v5source/link/gateway_parser.h"
#include "v5source/link/session_messages.h"

namespace v5 {

class PushClient final : public MClientIO {
public:
    // While it is started, others use the parser only under a hold of the stream.
    PushClient(const MOptionIO& options, const driverdata::DriverHost& host, GatewayParser& parser);
    ~PushClient() override { Stop(); }

    engine::Result Start() override;
    void Stop() override;
    // A recording counts as connected, and begins when its day is loaded.
    driverdata::LinkTimes GetStatus() const override;

private:
    void OnConnected() override;
    void ProcessData(common::Bytes data) override;
    void OnTimer() override;

    void EndStream();
    void Record(common::Bytes data);
    engine::Result OpenRecording();
    engine::Result StartPlayback();
    void Play();
    // False at the recording's end.
    bool PlayChunk(common::MutableBytes buffer);

    GatewayParser& parser_;
    SessionMessages messages_;
    uint64_t heartbeatAt_ = 0;
    // What the parser and the recording have of a message is of the connection before.
    bool isStreamNew_ = false;
    platform::File recording_;
    bool isRecordingBroken_ = false;
    platform::File playback_;
    engine::MThreadRunner playbackThread_;
};

}  // namespace v5
