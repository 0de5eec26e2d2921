// For tests: the messages of the binary protocol as the STEP protocol has them.
#pragma once

#include "common/wire/step_messages.h"
#include "v5source/decode/template_reader.h"
#include "v5source/link/test_stream.h"

namespace v5 {

// Each field stands in its message.
inline void LoadTestTemplates(TemplateReader& templates, const driverdata::DriverHost& host) {
    platform::PutFile("templates.xml", R"(<templates>
        <template id="4001"><int64 id="42"/></template>
        <template id="4002"><int64 id="42"/><uInt32 id="10201"/><string id="1472"/><string id="148"/>
            <string id="10209"/><byteVector id="96"/></template>
        <template id="4101"><int64 id="42"/><string id="1500"/><string id="48"/><string id="8538"/>
            <int64 id="140"/><int64 id="8503"/><int64 id="387"/><int64 id="8504"/>
            <sequence id="268"><string id="269"/><int64 id="270"/><int64 id="271"/><uInt32 id="1023"/></sequence>
        </template></templates>)");
    MOptionIO options;
    options.isStep = true;
    options.templateFile = std::filesystem::absolute("templates.xml");
    templates.Load(options, host);
}

class TestFastMessage {
public:
    explicit TestFastMessage(uint32_t templateId) {
        constexpr uint8_t kPresence = 0xC0;
        bytes_.push_back(kPresence);
        Put(templateId);
    }
    TestFastMessage& Put(int64_t number) {
        constexpr int kBits = 7;
        int shift = 0;
        while (number >> shift > 63 || number >> shift < -64) shift += kBits;
        for (; shift >= 0; shift -= kBits) bytes_.push_back(number >> shift & 0x7F);
        return End();
    }
    TestFastMessage& Put(std::string_view text) {
        bytes_.insert(bytes_.end(), text.begin(), text.end());
        if (text.empty()) bytes_.push_back(0);
        return End();
    }
    TestFastMessage& PutBytes(std::string_view bytes) {
        Put(static_cast<int64_t>(bytes.size()));
        bytes_.insert(bytes_.end(), bytes.begin(), bytes.end());
        return *this;
    }
    common::Bytes Get() const { return bytes_; }

private:
    TestFastMessage& End() {
        bytes_.back() |= 0x80;
        return *this;
    }

    std::vector<uint8_t> bytes_;
};

inline std::string TestStepMessage(std::string_view type, const TestFastMessage& message) {
    common::StepMessageWriter writer(type);
    writer.PutRawData(message.Get());
    return writer.Finish();
}

inline std::string TestStepSnapshot(const common::GatewaySnapshot& head,
                                    const std::vector<common::GatewayStockEntry>& entries = {}) {
    TestFastMessage message(kSnapshotTemplate);
    message.Put(head.time).Put({head.stream, sizeof(head.stream)}).Put({head.code, sizeof(head.code)});
    message.Put({head.phase, sizeof(head.phase)}).Put(head.prevClose).Put(head.tradeCount);
    message.Put(head.volume).Put(head.amount).Put(static_cast<int64_t>(entries.size()) + 1);
    for (const common::GatewayStockEntry& entry : entries)
        message.Put(common::TextOf(entry.kind.bytes)).Put(entry.price).Put(entry.volume).Put(entry.level);
    return TestStepMessage(common::kStepSnapshot, message);
}

// The share's last price, in yuan.
inline std::string TestStepQuote(int price) {
    return TestStepSnapshot(TestSnapshot("010", "000001"),
                            {TestEntry(common::GatewayEntryKind::kLast, price * 1'000'000)});
}

}  // namespace v5
