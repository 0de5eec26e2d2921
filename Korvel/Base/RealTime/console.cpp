#include "Korvel/Base/RealTime/console.h"

#include "common/text.h"
#include "platform/libraries.h"

namespace relay {

using common::Format;
using driverdata::FieldString;
using driverdata::IsIndexCode;
using driverdata::IsWarrantCode;

namespace {

constexpr int32_t kDone = 1;
constexpr int32_t kFailed = -1;
constexpr size_t kCodeLength = 6;

// The next so many from a position on, as an operator gives both. Empty when one is missing or negative.
std::optional<std::pair<size_t, size_t>> RangeOf(const std::vector<std::string_view>& arguments) {
    if (arguments.size() < 2) return std::nullopt;
    const int start = common::ParseInt(arguments[0]), count = common::ParseInt(arguments[1]);
    if (start < 0 || count < 0) return std::nullopt;
    return std::pair<size_t, size_t>(start, count);
}

const char* StateName(ProcessState state) {
    constexpr const char* kNames[] = {"没有数据", "正常服务", "盘后请求", "收盘完毕", "正在初始化"};
    return kNames[static_cast<size_t>(state)];
}

}  // namespace

const CCommandConsole::Command CCommandConsole::kCommands[] = {
    {nullptr, "ver", &CCommandConsole::ShowVersion, "显示版本"},
    {nullptr, "help", &CCommandConsole::ShowHelp, "显示帮助"},
    {nullptr, "reinstance", &CCommandConsole::Reinstance, "重新初始化"},
    {nullptr, "whereami", &CCommandConsole::ShowPlace, "显示驱动所在位置"},
    {nullptr, "get", &CCommandConsole::ListCommands, "列出命令"},
    {"show", "config", &CCommandConsole::ShowConfig, "显示配置"},
    {"show", "turntime", &CCommandConsole::ShowLoadTime, "显示最近初始化时间"},
    {"show", "state", &CCommandConsole::ShowState, "显示驱动状态"},
    {"print", "marketinfo", &CCommandConsole::PrintMarketInfo, "显示市场信息"},
    {"print", "markettype", &CCommandConsole::PrintMarketTypes, "显示市场类别"},
    {"print", "nametable", &CCommandConsole::PrintNameTable, "<s> <n> 显示码表,s：起始位置,n：数量"},
    {"print", "data", &CCommandConsole::PrintData, "<c> 显示行情,c：商品代码"},
    {"print", "thread", &CCommandConsole::PrintThreads, "显示线程"},
    {"print", "memory", &CCommandConsole::PrintMemory, "显示内存"},
    {"print", "pushcount", &CCommandConsole::PrintPushCount, "显示推送流量"},
    {"print", "subbuildno", &CCommandConsole::PrintSubBuildNumber, "显示子编译号"},
    {"print", "holiday", &CCommandConsole::PrintHoliday, "显示节假日"},
    {"print", "fin", &CCommandConsole::PrintFinance, "<c> 显示的财经数据信息,c：商品代码"},
    {"print", "hqweight", &CCommandConsole::PrintRepo, "<c> 显示回购加权平均价,c：商品代码"},
    {"print", "cdrinn", &CCommandConsole::PrintCdr, "<n> <m> 显示Cdr创新股票信息,n：起始位置,m：数量"},
    {"print", "period", &CCommandConsole::PrintPeriods, "显示历史交易时段变更"},
};

void CCommandConsole::SetConfig(const CBaseConfig& config) {
    const std::scoped_lock hold(mutex_);
    config_ = config;
}

int32_t CCommandConsole::Execute(int32_t command, const char* const* words, int32_t count) {
    if (!words || count <= 0) return kDone;
    Words all(words, words + count);
    ConsoleAnswer answer(host_.GetBlock(), command);
    const Command* const known = driverdata::FindConsoleCommand(kCommands, all, answer);
    if (!known) return kFailed;
    const int32_t result = (this->*known->run)(answer, all);
    answer.End();
    return result;
}

int32_t CCommandConsole::ShowVersion(ConsoleAnswer& answer, const Words&) {
    answer.Add("vertion: " + VersionText(kDriverVersion));
    return kDone;
}

int32_t CCommandConsole::ShowHelp(ConsoleAnswer& answer, const Words&) {
    for (const Command& command : kCommands)
        answer.Add("%s%s%-12s %s\r\n", command.group ? command.group : "", command.group ? " " : "",
                   command.name, command.help);
    return kDone;
}

int32_t CCommandConsole::Reinstance(ConsoleAnswer& answer, const Words&) {
    process_.Reinstance();
    answer.Add(std::string("执行重新初始化命令完毕。"));
    return kDone;
}

int32_t CCommandConsole::ShowPlace(ConsoleAnswer& answer, const Words&) {
    answer.Add(platform::ModuleFile(kCommands) + "\n");
    return kDone;
}

int32_t CCommandConsole::ListCommands(ConsoleAnswer& answer, const Words&) {
    for (const Command& command : kCommands)
        if (command.group) answer.Add("%s|%s#%s\r\n", command.group, command.name, command.help);
    return kDone;
}

int32_t CCommandConsole::ShowConfig(ConsoleAnswer& answer, const Words&) {
    const std::scoped_lock hold(mutex_);
    answer.Add(config_.Describe());
    return kDone;
}

int32_t CCommandConsole::ShowLoadTime(ConsoleAnswer& answer, const Words&) {
    const engine::MDateTime time = process_.GetLoadTime();
    answer.Add("最近初始化时间:%s\n", time.IsEmpty() ? "无" : time.FormatDateTime().GetBuffer());
    return kDone;
}

int32_t CCommandConsole::ShowState(ConsoleAnswer& answer, const Words&) {
    const LinkStatus link = process_.GetLinkStatus();
    answer.Add("处理状态:%s\n驱动状态:%s\n服务器:%s\n连接状态:%s %u秒\n", StateName(process_.GetState()),
               process_.IsActive() ? "激活" : "挂起", link.server.c_str(),
               link.isConnected ? "已连接" : "未连接", link.seconds);
    return kDone;
}

int32_t CCommandConsole::PrintMarketInfo(ConsoleAnswer& answer, const Words& arguments) {
    driverdata::AddMarket(answer, center_.tables->market, arguments);
    return kDone;
}

int32_t CCommandConsole::PrintMarketTypes(ConsoleAnswer& answer, const Words&) {
    for (int i = 0; const auto type = center_.tables->market.GetCategory(i); ++i)
        answer.Add("%-4d%-10s%-4u%-6u%u\n", i, FieldString(type->name).c_str(), type->decimals, type->lot,
                   type->codeCount);
    return kDone;
}

int32_t CCommandConsole::PrintNameTable(ConsoleAnswer& answer, const Words& arguments) {
    const auto range = RangeOf(arguments);
    if (!range) {
        answer.Add("获取%s码表错误[%s]\r\n", kind_.marketName,
                   arguments.size() < 2 ? "参数个数错误" : "参数错误");
        return kFailed;
    }
    const std::string header =
        Format("%-10s%-20s%-20s%-20s%-10s\r\n", "|序号", "|代码", "|名称", "|类别", "|前缀");
    answer.Add(header + std::string(header.size(), '-') + "\r\n");
    for (const common::NameCodeRecord& name : center_.tables->names.CopyRange(range->first, range->second))
        answer.Add("|%-9d|%-19s|%-19s|%-19s|%-9s\r\n", name.position, FieldString(name.code).c_str(),
                   FieldString(name.name).c_str(), TypeName(name.type, "").c_str(),
                   FieldString(name.status).c_str());
    return kDone;
}

std::string CCommandConsole::TypeName(uint8_t type, const char* unknown) const {
    const auto known = center_.tables->market.GetCategory(type);
    return known ? FieldString(known->name) : unknown;
}

int32_t CCommandConsole::PrintIndex(ConsoleAnswer& answer, std::string_view code) const {
    const auto index = center_.tables->indexes.GetByCode(code);
    if (!index) {
        answer.Add("\n获取%s指数[%s]信息失败\n", kind_.marketName, std::string(code).c_str());
        return kFailed;
    }
    answer.Add("%-8s%-11u%-8s%-11u%-8s%-11u%-8s%-11u%-8s%-10u\n", "|最  新:", index->last,
               "|今  开:", index->open, "|最  高:", index->high, "|最  低:", index->low,
               "|昨  收:", index->prevClose);
    answer.Add("%-8s%-30.3f%-8s%-3ld\n\n", "|金  额:", index->amount, "|总  量:", index->volume);
    return kDone;
}

int32_t CCommandConsole::PrintData(ConsoleAnswer& answer, const Words& arguments) {
    constexpr const char* kLevels[] = {"一", "二", "三", "四", "五", "六", "七", "八", "九", "十"};
    const std::string_view code = arguments.empty() ? "" : arguments[0].substr(0, kCodeLength);
    if (IsIndexCode(code)) return PrintIndex(answer, code);
    const std::optional<StockView> stock = kind_.findStock(center_, code);
    if (!stock) {
        answer.Add("\n获取%s个股[%s]信息失败\n", kind_.marketName, std::string(code).c_str());
        return kFailed;
    }
    const auto name = center_.tables->names.GetByCode(code);
    const std::string type = name ? TypeName(name->type, "未知类型") : "未知类型";
    const common::IndexRecord& day = stock->day;
    answer.Add("%-8s%-11s%-8s%-11s\n", "|名  称:", name ? FieldString(name->name).c_str() : "未知商品",
               "|类  型:", type.c_str());
    answer.Add("%-8s%-11u%-8s%-11u%-8s%-11u%-8s%-10u\n", "|最  新:", day.last, "|今  开:", day.open,
               "|最  高:", day.high, "|最  低:", day.low);
    answer.Add("%-8s%-11u%-8s%-11u%-8s%-11u\n\n", "|昨  收:", day.prevClose, "|涨  停:", stock->limitUp,
               "|跌  停", stock->limitDown);
    for (size_t i = 0; i < stock->bids.size(); ++i) {
        const common::DriverLevel bid = stock->bids[i], ask = stock->asks[i];
        answer.Add("|买%s价:%-11u|买%s量:%-11ld|卖%s价:%-11u|卖%s量:%-10ld\n", kLevels[i], bid.price,
                   kLevels[i], bid.volume, kLevels[i], ask.price, kLevels[i], ask.volume);
    }
    answer.Add("%-8s%-30.3f%-8s%-31ld\n%-8s%-30u", "|金  额:", day.amount, "|总  量:", day.volume,
               "|笔  数:", stock->tradeCount);
    if (IsWarrantCode(code))
        answer.Add("%-8s%-31u\n", "|溢  价:", stock->refValue);
    else if (type == "深证ETF")
        answer.Add("%-8s%-31u\n", "|净  值:", stock->refValue);
    else
        answer.Add(std::string("\n"));
    return 0;
}

int32_t CCommandConsole::PrintThreads(ConsoleAnswer& answer, const Words&) {
    engine::MThread::PrintTable([&](const char* line) { answer.Add("%s\n", line); });
    return kDone;
}

int32_t CCommandConsole::PrintMemory(ConsoleAnswer& answer, const Words&) {
    if (engine::MMemoryStat* const memory = engine::MMemoryStat::GetInstance())
        memory->PrintAll([&](const char* line) { answer.Add("%s\n", line); });
    return kDone;
}

int32_t CCommandConsole::PrintPushCount(ConsoleAnswer& answer, const Words&) {
    constexpr const char* kNames[] = {"市场推送", "指数推送", "股票推送", "扩展名称", "回购加权"};
    static_assert(std::size(kNames) == kTrafficKinds);
    answer.Add(std::string("|名称      总个数      总字节          分钟个数    分钟字节    最大分钟\n"));
    for (size_t i = 0; i < kTrafficKinds; ++i) {
        engine::MTrafficStat& traffic = center_.traffic[i];
        uint32_t packets;
        uint16_t time;
        const uint32_t most = traffic.GetMaxMinute(packets, time);
        answer.Add("|%-10s%-12u%-16lu%-12u%-12u%u(%04d)\n", kNames[i], traffic.GetPacketCount(),
                   traffic.GetTotalBytes(), traffic.GetMinutePackets(), traffic.GetMinuteBytes(), most, time);
    }
    return kDone;
}

int32_t CCommandConsole::PrintSubBuildNumber(ConsoleAnswer& answer, const Words&) {
    answer.Add("subbuild no: B%04u", kSubBuildNumber);
    return kDone;
}

int32_t CCommandConsole::PrintHoliday(ConsoleAnswer& answer, const Words&) {
    answer.Add(std::string("当前市场不支持节假日通报功能"));
    return kDone;
}

int32_t CCommandConsole::PrintFinance(ConsoleAnswer& answer, const Words& arguments) {
    const std::string_view code = arguments.empty() ? "" : arguments[0].substr(0, kCodeLength);
    if (IsIndexCode(code)) return PrintIndex(answer, code);
    const auto warrant = center_.tables->warrants.GetByCode(code);
    if (!IsWarrantCode(code) || !warrant) {
        answer.Add(std::string("该商品没有财经数据\n"));
        return IsWarrantCode(code) ? kFailed : kDone;
    }
    driverdata::AddWarrant(answer, *warrant);
    return kDone;
}

int32_t CCommandConsole::PrintRepo(ConsoleAnswer& answer, const Words& arguments) {
    if (arguments.empty()) {
        answer.Add(std::string("命令输入错误[缺少参数]\n"));
        return kFailed;
    }
    const auto repo = center_.tables->repos.GetByCode(arguments[0].substr(0, kCodeLength));
    if (repo)
        answer.Add(
            "回购加权平均价信息：代码：%s\n实时加权平均利率：%u\n加权平均利率涨跌BP：%ld\n"
            "昨收盘加权平均利率：%u\n最近价涨跌BP：%ld\n",
            FieldString(repo->code).c_str(), repo->rate, repo->rateChange, repo->prevRate, repo->lastChange);
    else
        answer.Add(std::string("该商品没有加权平均价\n"));
    return kDone;
}

int32_t CCommandConsole::PrintCdr(ConsoleAnswer& answer, const Words& arguments) {
    const auto range = RangeOf(arguments);
    if (!range) {
        answer.Add(std::string("USAGE:print cdrinn n [m]\n"));
        return kFailed;
    }
    driverdata::AddCdrs(answer, center_.tables->cdrs.CopyRange(range->first, range->second));
    return kDone;
}

int32_t CCommandConsole::PrintPeriods(ConsoleAnswer& answer, const Words&) {
    driverdata::AddPeriods(answer, center_.tables->typePeriods);
    return kDone;
}

}  // namespace relay
