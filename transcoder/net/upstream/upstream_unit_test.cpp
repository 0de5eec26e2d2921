#include "transcoder/net/upstream/upstream_unit.h"

#include <gmock/gmock.h>

#include "common/wire/frames.h"
#include "platform/test_folder.h"
#include "transcoder/base/ini_file.h"
#include "transcoder/base/log.h"
#include "transcoder/net/upstream/test_proxy.h"

namespace transcoder {
namespace {

std::string FrameOf(std::string_view body, uint16_t flags = 0) {
    common::ShortFrame head = common::HeadForBody(common::BytesOf(body));
    head.lengthWord |= flags;
    return std::string(common::RecordText(head)) += body;
}

std::string Compressed(std::string_view body) {
    std::string stream(body.size(), '\0');
    const common::Result size =
        common::MLZW8K().Compress(common::BytesOf(body), common::MutableArrayBytes(stream));
    return stream.substr(0, size);
}

TEST(UpstreamUnit, CutsWholeFramesOutOfWhatComes) {
    const platform::TestFolder folder;
    CreateLogDirectory();
    const std::string quotes(300, 'q');
    std::string damaged = FrameOf("trade");
    damaged.back() ^= 1;
    struct Case {
        Reply pieces;
        std::vector<std::string> frames;
    };
    const Case cases[] = {
        {{FrameOf("one") + FrameOf("two") + FrameOf("three").substr(0, 9), FrameOf("three").substr(9)},
         {"one", "two", "three"}},
        {{"noise" + FrameOf("one")}, {"one"}},
        {{FrameOf(Compressed(quotes), common::kFrameCompressed) + FrameOf("two")}, {quotes, "two"}},
        // It can't be expanded.
        {{FrameOf("\xff\xff\xff", common::kFrameReservedBit) + FrameOf("two")}, {"two"}},
        {{FrameOf("one") + damaged + FrameOf("two")}, {"one"}},
        {{FrameOf(std::string(common::kFrameLengthMask, 'x')), FrameOf("two")},
         {std::string(common::kFrameLengthMask, 'x'), "two"}},
    };
    for (const auto& [pieces, frames] : cases) {
        SCOPED_TRACE(frames.back().substr(0, 10));
        const ScriptedProxy server({pieces});
        MIniFile ini;
        ini.SetFileName(kSettingsFile);
        ini.WriteInteger("SHL2", "SERVERPORT", server.address.port);
        ini.Close();
        CUpstreamUnit unit("link", "SHL2", {"SERVERPORT", 1}, 1 << 20, nullptr);
        ASSERT_TRUE(unit.Connect());
        unit.SendHeartbeat();
        std::vector<std::string> taken;
        while (unit.IsConnected()) {
            unit.Receive();
            for (common::Bytes frame; unit.NextFrame(frame);) taken.emplace_back(common::TextOf(frame));
        }
        EXPECT_EQ(taken, frames);
    }
}

}  // namespace
}  // namespace transcoder
