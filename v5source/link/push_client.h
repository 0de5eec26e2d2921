// The link to the gateway in the binary protocol: logs on, keeps the connection alive and feeds the stream to
// the parser. It can record the stream, and play a recording in the gateway's place.
#pragma once

#include "platform/files.h"
#include "v5source/link/client_io.h"
#include "v5source/link/stream_parser.h"

namespace v5 {

class PushClient final : public MClientIO {
public:
    PushClient(const MOptionIO& options, const driverdata::DriverHost& host, MProcessIO& store,
               MAnnouncementIO& announcements);
    ~PushClient() override { Stop(); }

    engine::Result Start() override;
    void Stop() override;
    // A recording counts as connected, and begins when its day is loaded.
    LinkStatus GetStatus() const override;

    // Only while the link is stopped or its stream held.
    StreamParser& GetParser() { return parser_; }

private:
    void OnConnected() override;
    void ProcessData(common::Bytes data) override;
    void OnTimer() override;
    engine::Result SendLogon();

    void EndStream();
    void Record(common::Bytes data);
    engine::Result OpenRecording();
    engine::Result StartPlayback();
    void Play();
    // False at the recording's end.
    bool PlayChunk(common::MutableBytes buffer);

    StreamParser parser_;
    uint64_t heartbeatAt_ = 0;
    platform::File recording_;
    bool isRecordingBroken_ = false;
    platform::File playback_;
    engine::MThreadRunner playbackThread_;
};

}  // namespace v5
