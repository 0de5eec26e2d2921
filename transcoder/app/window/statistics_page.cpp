#include "transcoder/app/window/statistics_page.h"

#include "common/text.h"
#include "transcoder/app/engine/data_engine.h"

namespace transcoder {

namespace {

enum Number {
    kFirstStateText = 1001,
    kNotices = 1005,
    kInfoRecords,
    kPackets,
    kPacketErrors,
    kErrorRate,
    kPacketRate,
    kWrites,
    kBytes,
    kWriteErrors,
};

platform::Form StatisticsForm() {
    using enum platform::ControlKind;
    using platform::kNoNumber;
    using platform::kReadOnly;
    return PageForm({
        {kGroup, kNoNumber, "", {4, 4, 299, 76}},
        {kEdit, kFirstStateText, "L2数据", {64, 11, 232, 12}, kReadOnly},
        {kEdit, kFirstStateText + 1, "上海市场数据", {64, 28, 232, 12}, kReadOnly},
        {kEdit, kFirstStateText + 2, "深圳市场数据", {64, 45, 232, 12}, kReadOnly},
        {kEdit, kFirstStateText + 3, "港股市场数据", {64, 62, 232, 12}, kReadOnly},
        {kGroup, kNoNumber, "", {4, 84, 299, 25}},
        {kEdit, kNotices, "公告资讯", {64, 91, 80, 12}, kReadOnly},
        {kEdit, kInfoRecords, "信息记录数", {216, 91, 80, 12}, kReadOnly},
        {kGroup, kNoNumber, "", {4, 113, 147, 74}},
        {kEdit, kPackets, "发包数量", {64, 119, 80, 12}, kReadOnly},
        {kEdit, kPacketErrors, "错误包数量", {64, 136, 80, 12}, kReadOnly},
        {kEdit, kErrorRate, "出错率", {64, 153, 80, 12}, kReadOnly},
        {kEdit, kPacketRate, "每分钟发包数", {64, 170, 80, 12}, kReadOnly},
        {kGroup, kNoNumber, "", {156, 113, 147, 74}},
        {kEdit, kWrites, "写文件次数", {216, 119, 80, 12}, kReadOnly},
        {kEdit, kBytes, "写文件字节", {216, 136, 80, 12}, kReadOnly},
        {kEdit, kWriteErrors, "写出错次数", {216, 153, 80, 12}, kReadOnly},
    });
}

std::string RatioText(double part, int whole) {
    return whole == 0 ? kNoFigure : common::Format("%.2f", part / whole);
}

}  // namespace

std::string BytesText(int64_t bytes) {
    constexpr double kKilo = 1024;
    const auto amount = static_cast<double>(bytes);
    if (amount < kKilo) return common::Format("%.0f Bytes", amount);
    if (amount < kKilo * kKilo) return common::Format("%.2f KB", amount / kKilo);
    return common::Format("%.4f MB", amount / kKilo / kKilo);
}

CStatisticsPage::CStatisticsPage(const CDataEngine& engine) : Dialog(StatisticsForm()), engine_(engine) {}

void CStatisticsPage::Refresh() {
    for (int item = 0; item < StateTexts::kCount; ++item)
        SetText(kFirstStateText + item, engine_.stateTexts.Get(item));

    const TrafficStats& stats = engine_.state.g_TrafficStats;
    const std::pair<Number, int> counts[] = {
        {kNotices, stats.notices},     {kInfoRecords, stats.infoRecords},
        {kPackets, stats.packetsSent}, {kPacketErrors, stats.packetErrors},
        {kWrites, stats.fileWrites},   {kWriteErrors, stats.fileWriteErrors},
    };
    for (const auto& [number, count] : counts) SetText(number, std::to_string(count));
    SetText(kErrorRate, RatioText(stats.packetErrors * 100.0, stats.packetsSent));
    SetText(kPacketRate, RatioText(stats.packetsSent, stats.minutes));
    SetText(kBytes, BytesText(stats.bytesWritten));
}

}  // namespace transcoder
