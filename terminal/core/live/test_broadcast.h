// For tests: records of the broadcast as the transcoder sends them.
#pragma once

#include <cstring>

#include "common/datatree/name_table.h"
#include "common/datatree/now_record.h"
#include "common/wire/lan_scrambler.h"
#include "common/wire/lan_status.h"
#include "platform/clock.h"

namespace terminal {

template <class Body>
common::LanBroadcastRecord MakeRecord(uint8_t type, const Body& body, uint16_t time = 0) {
    common::LanBroadcastRecord record{};
    record.type = type;
    record.time = time;
    record.SetBody(body);
    return record;
}

// The security closed at 10 yuan.
inline common::NowRecord MakeNow(uint32_t last, uint32_t volume = 0) {
    common::NowRecord now{};
    now.prevClose = 10000;
    now.last = last;
    now.volume = volume;
    return now;
}

inline common::LanBroadcastRecord MakeQuote(int market, int category, int position, std::string_view code,
                                            const common::NowRecord& now, uint16_t trendIndex = 0) {
    common::LanQuote quote{};
    quote.position = static_cast<uint16_t>(position);
    common::SetText(quote.code, code);
    std::memcpy(quote.figures, &common::RecordBytes(now)[offsetof(common::NowRecord, prevClose)],
                sizeof(quote.figures));
    return MakeRecord(common::KindByte(market, category), quote, trendIndex);
}

inline common::LanBroadcastRecord MakeFullInit() {
    common::LanControl control{};
    control.control = common::kLanFullInit;
    return MakeRecord(common::kLanControl, control);
}

// Records that aren't given are of no type.
inline common::BroadcastBlock Scrambled(common::BroadcastBlock block,
                                        const common::CalendarTime& day = platform::WallTime(),
                                        const common::ScrambleKey& key = {}) {
    const common::LanScrambler scrambler(key, day);
    for (common::LanBroadcastRecord& record : block) scrambler.ScrambleRecord(record);
    return block;
}

}  // namespace terminal
