#include "PublicLibrary/DriverData/console.h"

#include <algorithm>
#include <cstdarg>

#include "common/text.h"

namespace driverdata {

namespace {

bool IsNumber(std::string_view word) {
    return std::ranges::all_of(word, [](char digit) { return digit >= '0' && digit <= '9'; });
}

}  // namespace

void ConsoleAnswer::Add(const std::string& lines) {
    constexpr size_t kMostBytes = 4096;
    if (!text_.empty() && text_.size() + lines.size() > kMostBytes) Send();
    text_ += lines;
}

void ConsoleAnswer::Add(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string lines = common::FormatList(format, arguments);
    va_end(arguments);
    // An unset character would end the answer.
    std::ranges::replace(lines, '\0', ' ');
    Add(lines);
}

void ConsoleAnswer::Send() {
    if (host_.consolePart) host_.consolePart(command_, text_.c_str());
    text_.clear();
}

void ConsoleAnswer::End() {
    if (host_.consoleAnswer) host_.consoleAnswer(command_, text_.c_str());
    text_.clear();
}

void AddMarket(ConsoleAnswer& answer, const MMarketInfo& market, const ConsoleWords& words) {
    if (!words.empty() && IsNumber(words[0])) {
        if (const auto type = market.GetCategory(common::ParseInt(words[0]))) {
            answer.Add("类别名称:%s\n放大级数:%u\n每手比率:%u\n类别数量:%u\n",
                       FieldString(type->name).c_str(), type->decimals, type->lot, type->codeCount);
            return;
        }
    }
    const common::DriverMarketInfo info = market.GetBlock();
    answer.Add(
        "市场编号:%d\n市场状态:%d\n商品总数:%u\n类别总数:%u\n所在时区:%d\n市场日期:%u\n市场时间:%u\n"
        "延迟时间:%d\n交易时段:%d\n",
        info.market, info.state, info.codeCount, info.typeCount, info.timeZone, info.date, info.time,
        info.delay, info.periodCount);
    for (int i = 0; i < info.periodCount; ++i)
        answer.Add("交易段%2d:%d -- %d\n", i, common::MinutesToHhmm(info.periods[i].start),
                   common::MinutesToHhmm(info.periods[i].end));
    answer.Add("Md5校验 :0x%s", common::ToLower(common::ToHex(common::RecordBytes(info.checkCode))).c_str());
}

void AddWarrant(ConsoleAnswer& answer, const common::WarrantRecord& warrant) {
    answer.Add(
        "商品代码:%s\n行权代码:%s\n标的代码:%s\n权证类型:%c\n流通股数:%ld\n发行总量:%ld\n结算方式:%c\n"
        "行权方式:%c\n结算价格:%u\n行权价格:%u\n行权比例:%u\n上市日期:%u\n到期日期:%u\n起始日期:%u\n"
        "截止日期:%u\n",
        FieldString(warrant.code).c_str(), FieldString(warrant.exerciseCode).c_str(),
        FieldString(warrant.underlyingCode).c_str(), warrant.kind, warrant.tradable, warrant.issued,
        warrant.settlement, warrant.exercise, warrant.settlementPrice, warrant.exercisePrice, warrant.ratio,
        warrant.listingDate, warrant.maturityDate, warrant.firstExerciseDate, warrant.lastExerciseDate);
}

void AddCdrs(ConsoleAnswer& answer, std::span<const common::CdrRecord> cdrs) {
    answer.Add(std::string("商品代码\t商品类别\t盈利\t投票权差异\n"));
    answer.Send();
    for (const common::CdrRecord& cdr : cdrs)
        answer.Add("%-8s\t%-8c\t%-8c\t%-8c\n", FieldString(cdr.code).c_str(), cdr.kind, cdr.profitFlag,
                   cdr.votingFlag);
}

void AddPeriods(ConsoleAnswer& answer, const MTypePeriodTable& periods) {
    const std::vector<common::TradingPeriodRecord> all = periods.CopyAll();
    if (all.empty()) answer.Add(std::string("交易时段不存在!"));
    for (const common::TradingPeriodRecord& record : all) {
        answer.Add("\n类别的名称: %s\n该商品类别: %d\n交易变更起始日期: %d\n交易时间段: %d\n",
                   FieldString(record.typeName).c_str(), record.type, record.changeDate, record.periodCount);
        for (int i = 0; i < record.periodCount; ++i) {
            const common::TradingPeriod period = record.periods[i];
            if (period.start != 0 && period.end != 0)
                answer.Add("%02d:%02d -- %02d:%02d\n", period.start / 60, period.start % 60, period.end / 60,
                           period.end % 60);
        }
    }
}

}  // namespace driverdata
