// For tests, benchmarks and the sample: the Shanghai exchange's text files, as it writes them. A line ends
// with LF alone; MakeMktdtLine and MakeRefDataLine leave that to their callers. Texts are filled up with
// blanks, and a number that doesn't fit its field is all nines.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "common/bytes.h"
#include "common/text.h"
#include "transcoder/readers/mktdt_reader.h"
#include "transcoder/readers/ref_data_reader.h"

namespace transcoder {

inline std::string MakeTextField(std::string_view text, size_t width) {
    std::string field(common::FieldText(text));
    field.resize(width, ' ');
    return field;
}

inline std::string MakeNumberField(double number, int width, int decimals = 0) {
    std::string field = common::Format("%*.*f", width, decimals, number);
    if (std::ssize(field) <= width) return field;
    field.assign(width, '9');
    if (decimals > 0) field[width - decimals - 1] = '.';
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
    const auto number = [](double value, int width, int decimals = 0) {
        return '|' + MakeNumberField(value, width, decimals);
    };
    const bool isIndex = record.stream == kMktdtIndex;
    const int decimals = isIndex ? 4 : 3;
    std::string line = common::Format("MD%03d", record.stream) + text(record.code) + text(record.symbol);
    line += number(record.volume, 16) + number(record.amount, 16, 2);
    for (const double price : {record.prevClose, record.open, record.high, record.low, record.last})
        line += number(price, 11, decimals);
    // An index has none until it is known.
    constexpr double kLowestIndex = 0.001;
    line += isIndex && record.close < kLowestIndex ? '|' + std::string(11, ' ')
                                                   : number(record.close, 11, decimals);
    for (int level = 0; !isIndex && level < 5; ++level)
        for (const MktdtLevel& side : {record.bids[level], record.asks[level]})
            line += number(side.price, 11, 3) + number(side.volume, 12);
    if (record.stream == kMktdtFund) line += number(record.prevIopv, 11, 3) + number(record.iopv, 11, 3);
    return line + text(record.tradingPhase) + '|' + MakeMktdtTime(record.time);
}

struct MktdtHead {
    // YYYYMMDD and HHMMSS.
    int date;
    int time;
    std::string_view status = "T100";
    // The bonds' file has one of its own.
    std::string_view version = "MTP1.00";
};

// Ends a file with the check sum of all that stands before it.
inline std::string MakeMktdtTrailer(std::string_view before) {
    const std::string tag = "TRAILER|";
    uint8_t sum = 0;
    for (const std::string_view part : {before, std::string_view(tag)})
        for (const char byte : part) sum += byte;
    return common::Format("%s%03d\n", tag.c_str(), sum);
}

// Before so many lines that are so long with their ends. Its length doesn't depend on what it tells.
inline std::string MakeMktdtHeadLine(const MktdtHead& head, size_t lineCount, size_t linesLength) {
    const std::string rest =
        common::Format("%5zu|        |XSHG01|%08d-%s|0|%s\n", lineCount, head.date,
                       MakeMktdtTime(head.time).c_str(), MakeTextField(head.status, 8).c_str());
    // The exchange counts all behind the field with the length.
    const size_t length = rest.size() + linesLength + MakeMktdtTrailer("").size();
    return common::Format("HEADER|%s|%10zu|", MakeTextField(head.version, 8).c_str(), length) + rest;
}

inline std::string MakeMktdtFile(const MktdtHead& head, const std::vector<std::string>& lines) {
    std::string body;
    for (const std::string& line : lines) body += line + '\n';
    const std::string file = MakeMktdtHeadLine(head, lines.size(), body.size()) + body;
    return file + MakeMktdtTrailer(file);
}
inline std::string MakeMktdtFile(int date, int time, const std::vector<std::string>& lines) {
    return MakeMktdtFile({date, time}, lines);
}

inline std::string MakeRefDataLine(const RefDataRecord& record) {
    const auto texts = [](const auto&... fields) {
        return ((MakeTextField({fields, sizeof fields}, sizeof fields) + '|') + ...);
    };
    const auto number = [](double value, int width, int decimals = 0) {
        return MakeNumberField(value, width, decimals) + '|';
    };
    std::string line = texts(record.refId, record.code, record.name, record.productCode, record.productName,
                             record.businessType, record.startDate, record.stopDate);
    line += number(record.orderLot, 12) + number(record.orderMin, 12) + number(record.orderMax, 12);
    line += number(record.tradePrice, 13, 5) + number(record.ipoTotal, 16);
    line += texts(record.ipoMethod, record.ipoAssignDate, record.ipoConfirmDate, record.ipoLotteryDate);
    for (const double figure : {record.ipoPriceFloor, record.ipoPriceCeiling, record.ipoRatio})
        line += number(figure, 11, 3);
    line += texts(record.rationRegisterDate, record.rationExDate);
    line += number(record.rationScale, 11, 6) + number(record.rationTotal, 16);
    line += number(record.fundNetT2, 13, 5) + number(record.fundNetT1, 13, 5);
    // Two fields: the first one has three characters.
    std::string remark = MakeTextField({record.remark, sizeof record.remark}, sizeof record.remark);
    remark[3] = '|';
    return line + remark;
}

// Without what such a product need not have.
inline std::string MakeRefDataLine(std::string_view code, std::string_view name, double tradePrice) {
    RefDataRecord record{};
    common::SetText(record.refId, "R0001");
    common::SetText(record.code, code);
    common::SetText(record.name, name);
    record.tradePrice = tradePrice;
    return MakeRefDataLine(record);
}

}  // namespace transcoder
