// For tests: the messages of the binary protocol as the STEP protocol has them.
#pragma once

#include "common/wire/step_messages.h"
#include "v5source/decode/template_reader.h"
#include "v5source/link/test_stream.h"

namespace v5 {

// As the exchange packs its messages.
inline void LoadTestTemplates(TemplateReader& templates, const driverdata::DriverHost& host) {
    platform::PutFile("templates.xml", R"(<templates>
        <template id="4001"><int64 id="42"><delta/></int64><uInt32 id="10201"><copy/></uInt32><string id="48"/>
            <string id="22"/><string id="291" presence="optional"/><sequence id="10202" presence="optional">
            <uInt32 id="10203"/><string id="10204"/></sequence></template>
        <template id="4002"><int64 id="42" presence="optional"/><uInt32 id="10201"><copy/></uInt32>
            <string id="1472" presence="optional"/><string id="148" charset="unicode"/><string id="10209"/>
            <length id="95"/><byteVector id="96"/></template>
        <template id="4101"><int64 id="42"><delta/></int64><uInt32 id="10201"><copy/></uInt32>
            <string id="1500"><copy/></string><string id="48"/><string id="22"/><string id="8538"><copy/></string>
            <int64 id="140"/><int64 id="8503"/><int64 id="387"/><int64 id="8504"/>
            <uInt32 id="10207" presence="optional"/><sequence id="268" presence="optional"><string id="269"/>
            <int64 id="270" presence="optional"/><int64 id="271" presence="optional"/>
            <uInt32 id="1023" presence="optional"/><int64 id="346" presence="optional"/>
            <sequence id="73" presence="optional"><int64 id="38" presence="optional"/></sequence></sequence>
        </template></templates>)");
    MOptionIO options;
    options.isStep = true;
    options.templateFile = std::filesystem::absolute("templates.xml");
    templates.Load(options, host);
}

// One or several, in a block.
class TestFastMessage {
public:
    explicit TestFastMessage(uint32_t templateId) { Begin(templateId); }
    // What may be as in the message before is in this one only when it tells all.
    TestFastMessage& Begin(uint32_t templateId, bool tellsAll = true) {
        constexpr uint8_t kAll = 0xF8, kNumberAlone = 0xC0;
        bytes_.push_back(tellsAll ? kAll : kNumberAlone);
        return Put(templateId);
    }
    TestFastMessage& PutOptional(int64_t number) { return Put(number < 0 ? number : number + 1); }
    TestFastMessage& PutNothing() { return Put(0); }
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

using TestEntries = std::vector<common::GatewayStockEntry>;

// Behind the phase.
inline void PutTestFigures(const common::GatewaySnapshot& head, const TestEntries& entries, int members,
                           TestFastMessage& message) {
    message.Put(head.prevClose).Put(head.tradeCount).Put(head.volume).Put(head.amount);
    if (members == 0)
        message.PutNothing();
    else
        message.PutOptional(members);
    message.PutOptional(static_cast<int64_t>(entries.size()));
    for (const common::GatewayStockEntry& entry : entries)
        message.Put(common::TextOf(entry.kind.bytes))
            .PutOptional(entry.price)
            .PutOptional(entry.volume)
            .PutOptional(entry.level)
            .PutNothing()
            .PutNothing();
}

// With the number of its members for the totals of a board.
inline std::string TestStepSnapshot(const common::GatewaySnapshot& head, const TestEntries& entries = {},
                                    int members = 0) {
    TestFastMessage message(kSnapshotTemplate);
    message.Put(head.time).Put(1011).Put({head.stream, sizeof(head.stream)});
    message.Put({head.code, sizeof(head.code)}).Put("102").Put({head.phase, sizeof(head.phase)});
    PutTestFigures(head, entries, members, message);
    return TestStepMessage(common::kStepSnapshot, message);
}

// The share's last price, in yuan.
inline std::string TestStepQuote(int price) {
    return TestStepSnapshot(TestSnapshot("010", "000001"),
                            {TestEntry(common::GatewayEntryKind::kLast, price * 1'000'000)});
}

}  // namespace v5
