// For tests: one of two transcoders that share a data tree, each in its own engine. It hears what the other
// one sends. The test makes its passes.
#pragma once

#include "transcoder/app/engine/test_engine.h"

namespace transcoder {

class TestPartner {
public:
    // The destructor of every derived class ends the engine, which still sends then.
    explicit TestPartner(int mode) : mode_(mode) {}
    virtual ~TestPartner() = default;

    void ListenTo(TestPartner& other) { other.listener_ = this; }
    virtual bool Listens() const = 0;
    virtual bool IsHeard() const = 0;

protected:
    void Start() {
        // Each start has a stamp of its own.
        platform::Sleep(1000);
        EngineFolder::Set(common::Format("MDXMODE=%d", mode_));
        engine_.emplace(window_, StartOptions{}, MadeFactories());
        engine_->Create();
        watch_.emplace(engine_->broadcast, engine_->state,
                       [this](const common::LanStatus& status) { return engine_->SharesDataTree(status); });
        auto wire = std::make_unique<Wire>(*this);
        wire->Open(common::kDefaultBroadcastPort);
        engine_->sender.SetBroadcastCaster(std::move(wire));
    }
    virtual void NoteSent(common::Bytes /*datagram*/) {}

    const int mode_;
    TestPartner* listener_ = nullptr;
    std::optional<CDataEngine> engine_;
    std::optional<PartnerWatch> watch_;

private:
    class Wire : public CUdpCaster {
    public:
        explicit Wire(TestPartner& sender) : sender_(sender) {}

    private:
        Result SendTo(const Destination&, common::Bytes datagram) override {
            sender_.NoteSent(datagram);
            if (sender_.IsHeard() && sender_.listener_->Listens())
                sender_.listener_->watch_->Hear(datagram, platform::WallTime());
            return common::kSuccess;
        }

        TestPartner& sender_;
    };

    TestWindow window_;
};

}  // namespace transcoder
