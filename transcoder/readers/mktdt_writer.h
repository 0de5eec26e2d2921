// For tests, benchmarks and the sample: the Shanghai exchange's quote file and reference data, as it writes
// them. Lines come without their line end. Texts are filled up with blanks; a number must fit its field.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/bytes.h"
#include "common/text.h"
#include "transcoder/readers/mktdt_reader.h"

namespace transcoder {

inline std::string MakeTextField(std::string_view text, size_t width) {
    std::string field(common::FieldText(text));
    field.resize(width, ' ');
    return field;
}

inline std::string MakeMktdtTime(int time) {
    return common::Format("%02d:%02d:%02d.000", time / 10000, time / 100 % 100, time % 100);
}

// In the layout of the record's stream; its streamId doesn't count.
inline std::string MakeMktdtLine(const MktdtRecord& record) {
    const auto text = [](const auto& field) {
        return '|' + MakeTextField({field, sizeof field}, sizeof field);
    };
    const bool isIndex = record.stream == kMktdtIndex;
    std::string line = common::Format("MD%03d", record.stream) + text(record.code) + text(record.symbol);
    line += common::Format("|%16.0f|%16.2f", record.volume, record.amount);
    for (const double price :
         {record.prevClose, record.open, record.high, record.low, record.last, record.close})
        line += common::Format("|%11.*f", isIndex ? 4 : 3, price);
    for (int level = 0; !isIndex && level < 5; ++level)
        for (const MktdtLevel& side : {record.bids[level], record.asks[level]})
            line += common::Format("|%11.3f|%12.0f", side.price, side.volume);
    if (record.stream == kMktdtFund) line += common::Format("|%11.3f|%11.3f", record.prevIopv, record.iopv);
    return line + text(record.tradingPhase) + '|' + MakeMktdtTime(record.time);
}

// The date is YYYYMMDD, the time HHMMSS. The header counts the lines.
inline std::string MakeMktdtFile(int date, int time, const std::vector<std::string>& lines) {
    std::string body;
    for (const std::string& line : lines) body += line + "\r\n";
    return common::Format("HEADER|MTP1.00 |%10zu|%5zu|%8d|XSHG01|%08d-%s|0|T100    \r\n", body.size(),
                          lines.size(), 1, date, MakeMktdtTime(time).c_str()) +
           body + "TRAILER|000\r\n";
}

// The other fields are blank.
inline std::string MakeRefDataLine(std::string_view code, std::string_view name, double tradePrice) {
    std::string line = "R0001|" + MakeTextField(code, 6) + '|' + MakeTextField(name, 8);
    for (const int width : {6, 8, 2, 8, 8, 12, 12, 12}) line += '|' + std::string(width, ' ');
    line += common::Format("|%13.5f", tradePrice);
    for (const int width : {16, 1, 8, 8, 8, 11, 11, 11, 8, 8, 11, 16, 13, 13, 50})
        line += '|' + std::string(width, ' ');
    return line;
}

}  // namespace transcoder
