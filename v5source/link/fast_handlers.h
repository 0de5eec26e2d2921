// Turn the gateway's FAST messages into what its binary ones tell.
#pragma once

#include <functional>

#include "common/wire/gateway_messages.h"
#include "v5source/decode/fast_decoder.h"
#include "v5source/link/snapshots.h"

namespace v5 {

class TimeHandler final : public FastHandler {
public:
    explicit TimeHandler(MProcessIO& store) : store_(store) {}

    void OnValue(uint32_t fieldId, const FastValue& value, int precision) override;

private:
    MProcessIO& store_;
};

class AnnouncementHandler final : public FastHandler {
public:
    // Takes binary messages, each as a whole.
    using Taker = std::function<void(common::Bytes message)>;
    explicit AnnouncementHandler(Taker taker) : taker_(std::move(taker)) {}

    void OnBegin(uint32_t templateId) override;
    void OnValue(uint32_t fieldId, const FastValue& value, int precision) override;
    void OnBytes(common::Bytes content) override { text_ = content; }
    void OnEnd() override;

private:
    const Taker taker_;
    common::GatewayAnnouncement head_{};
    common::Bytes text_;
};

class SnapshotHandler final : public FastHandler {
public:
    explicit SnapshotHandler(MProcessIO& store) : store_(store) {}

    void OnBegin(uint32_t templateId) override;
    void OnValue(uint32_t fieldId, const FastValue& value, int precision) override;
    void OnEnd() override;

private:
    void TakeEntryValue(uint32_t fieldId, const FastValue& value);

    MProcessIO& store_;
    Snapshot snapshot_{};
    bool isOfDay_ = true;
    char code_[sizeof(common::GatewaySnapshot::code)];
    std::vector<SnapshotEntry> entries_;
};

}  // namespace v5
