/*
 * Answers the commands typed at the driver's console: it shows versions and the day's tables,
 * pushes data again and asks for a new initialisation. Execute finds the command in kCommands,
 * checks the words behind it and runs its function with a Call. The functions put their text into
 * the shared ConsoleAnswer and finish it with End, or with SendMissing where the answer is to stay
 * without an end. What they return becomes the result of Execute.
 */
#include "v5source/driver/console.h"

#include <algorithm>

#include "PublicLibrary/DriverData/console.h"
#include "PublicLibrary/DriverData/feed_driver.h"
#include "common/datatree/markets.h"

namespace v5 {

using common::QuoteItem;
using driverdata::ConsoleAnswer;
using driverdata::ConsoleWords;
using driverdata::FieldString;
using driverdata::IsIndexCode;

namespace {

// What a command works with. The words are those behind it.
struct Call {
    // These are references to what Execute holds, so a Call must not outlive the command.
    DriverWork& work;
    const DayTables& day;
    const ConsoleWords& words;
    ConsoleAnswer& answer;
};

constexpr int32_t kDone = 1;
constexpr int32_t kNoCode = 3;

// A code fills the whole code field of a record and has digits alone, so a shorter or longer word
// is refused.
bool IsValidCode(std::string_view code) {
    return code.size() == sizeof(common::IndexRecord::code) &&
           std::ranges::all_of(code, [](char digit) { return digit >= '0' && digit <= '9'; });
}

// Finishes the answer, so it belongs at the end of a command. The result lets a command return it
// directly.
int32_t End(ConsoleAnswer& answer, const std::string& text = {}) {
    answer.Add(text);
    answer.End();
    return kDone;
}

// Without an end behind it.
int32_t SendMissing(ConsoleAnswer& answer, const std::string& text) {
    answer.Add(text);
    answer.Send();
    return kDone;
}

int32_t ShowVersion(const Call& call) {
    return End(call.answer, "vertion: " + driverdata::VersionText(kDriverVersion));
}

int32_t ShowSubBuild(const Call& call) {
    return End(call.answer, common::Format("subbuild no: B%04u", kSubBuildNumber));
}

int32_t ShowHelp(const Call& call) {
    return End(call.answer,
               "Ver\nsubbuildno\nPrint [ marketinfo|nametable|cdrinn|data(XXXXXX)|hgweight(XXXXXX) ]\n"
               "Print period\npushdata [ index(XXXXXX)|stock(XXXXXX)]\nreinstance\nHelp");
}

int32_t Reinstance(const Call& call) {
    // This just files the request with the link; the answer doesn't wait for its outcome.
    call.work.link.RequestReinit();
    return End(call.answer, "执行重新初始化命令完毕。");
}

// Sends one security again. The code itself decides whether it is looked for among the indexes or
// the stocks.
int32_t PushCode(const Call& call, std::string_view code) {
    if (!IsValidCode(code)) return End(call.answer, "无效的股票代码。");
    const bool isIndex = IsIndexCode(code);
    const bool isKnown = call.work.store.PushAgain(isIndex ? QuoteItem::kIndex : QuoteItem::kStock, code);
    call.work.store.FlushPushPools();
    if (isKnown) return End(call.answer, "执行推送完毕。");
    return SendMissing(call.answer, isIndex ? "未找到该指数的数据。\n" : "未找到该股票的数据。\n");
}

// Without a word both kinds are pushed, with index or stock just that one, and another word is
// taken as a code. The store has to be ready in each case.
int32_t PushData(const Call& call) {
    constexpr const char* kNotServing = "驱动无法对外服务";
    const std::string_view what = call.words.empty() ? "" : call.words[0];
    const bool isIndex = common::EqualNoCase(what, "index"), isStock = common::EqualNoCase(what, "stock");
    MProcessIO& store = call.work.store;
    if (!store.IsReady()) return End(call.answer, kNotServing);
    if (!what.empty() && !isIndex && !isStock) return PushCode(call, what);
    // The word for one kind skips the push of the other: stock makes the first half true without a
    // call. Without a word indexes go first, and stocks follow only if that succeeded.
    const bool isDone =
        (isStock || store.PushAgain(QuoteItem::kIndex)) && (isIndex || store.PushAgain(QuoteItem::kStock));
    if (!isDone) return End(call.answer, kNotServing);
    // Reached only when the wanted pushes succeeded; a failure returns before the pools are
    // flushed.
    store.FlushPushPools();
    return End(call.answer, "执行推送完毕。");
}

int32_t PrintMarket(const Call& call) {
    driverdata::AddMarket(call.answer, call.day.market, call.words);
    return End(call.answer);
}

// Reads two words without checking for them. The table entries of its callers ask for exactly two,
// which Execute makes sure of.
template <class Table>
auto RangeOf(const Table& table, const ConsoleWords& words) {
    return table.CopyRange(static_cast<size_t>(common::ParseInt(words[0])),
                           static_cast<size_t>(common::ParseInt(words[1])));
}

int32_t PrintNames(const Call& call) {
    call.answer.Add(std::string("商品类别\t商品序号\t商品代码\t商品名称\t商品前缀\n"));
    call.answer.Send();
    for (const common::NameCodeRecord& name : RangeOf(call.day.names, call.words)) {
        // The type of a name may have no category in the market; its column then stays empty.
        const auto type = call.day.market.GetCategory(name.type);
        call.answer.Add("%-10s\t%-10d\t%-8s\t%-8s\t%-8s\n", type ? FieldString(type->name).c_str() : "",
                        name.position, FieldString(name.code).c_str(), FieldString(name.name).c_str(),
                        FieldString(name.status).c_str());
    }
    return End(call.answer);
}

int32_t PrintCdrs(const Call& call) {
    driverdata::AddCdrs(call.answer, RangeOf(call.day.cdrs, call.words));
    return End(call.answer);
}

int32_t PrintRepo(const Call& call) {
    const std::string_view code = call.words[0];
    if (IsIndexCode(code)) SendMissing(call.answer, "指数不能打印质押式回购行情增加发布加权平均利率等信息\n");
    const auto repo = call.day.repos.GetByCode(code);
    if (!repo) return End(call.answer, "质押式回购行情增加发布加权平均利率数据中未找到该代码的数据。\n");
    call.answer.Add(
        "\n商品代码:%s\n实时加权平均利率:%d\n加权平均利率涨跌BP:%ld\n昨收盘加权平均利率:%d\n最近价涨跌BP:%"
        "ld\n",
        FieldString(repo->code).c_str(), repo->rate, repo->rateChange, repo->prevRate, repo->lastChange);
    return End(call.answer);
}

// PrintData hands over here for index codes, so the stock tables aren't searched for them.
int32_t PrintIndex(const Call& call, std::string_view code) {
    const auto index = call.day.indexes.GetByCode(code);
    if (!index) return SendMissing(call.answer, "未找到该指数的数据。\n");
    call.answer.Add(
        "商品代码:%s\n今日开盘:%u\n最高指数:%u\n最低指数:%u\n最新指数:%u\n昨收指数:%u\n成交金额:%f\n"
        "成交总量:%ld\n",
        FieldString(index->code).c_str(), index->open, index->high, index->low, index->last, index->prevClose,
        index->amount, index->volume);
    return End(call.answer);
}

// Sends its part without ending the answer, because PrintData goes on to the stock snapshot of the
// same code. A missing bond gives a message and doesn't stop the command.
void SendBond(const Call& call, std::string_view code) {
    const auto bond = call.day.bondInterests.GetByCode(code);
    if (bond)
        call.answer.Add("商品代码:%s\n计息日期:%u\t到期日期:%u\t应计利息:%u\t票面利息:%u\n",
                        FieldString(bond->code).c_str(), bond->firstDate, bond->maturityDate, bond->interest,
                        bond->couponRate);
    else
        call.answer.Add(std::string("国债集中未找到该国债的数据。\n"));
    call.answer.Send();
}

// Like SendBond, one part of a longer answer that PrintData finishes.
void SendWarrant(const Call& call, std::string_view code) {
    if (const auto warrant = call.day.warrants.GetByCode(code))
        driverdata::AddWarrant(call.answer, *warrant);
    else
        call.answer.Add(std::string("权证集中未找到该权证的数据。\n"));
    call.answer.Send();
}

// Adds text but neither sends nor ends it, so that PrintData can put the fund's value behind it.
void AddStock(ConsoleAnswer& answer, const common::StockSnapshotL1Record& stock) {
    constexpr const char* kLevels[] = {"一", "二", "三", "四", "五"};
    const common::IndexRecord& day = stock.day;
    answer.Add(
        "\n商品代码:%s\n最低:%u\t今开:%u\t最高:%u\t最新:%u\t昨收:%u\n成交金额:%f\n总成交量:%ld\n成交笔数:%"
        "u\n",
        FieldString(day.code).c_str(), day.low, day.open, day.high, day.last, day.prevClose, day.amount,
        day.volume, stock.tradeCount);
    // One line for each of the five price levels, with the bid in front of the ask. The names in
    // kLevels set how many are read from bids and asks.
    for (size_t i = 0; i < std::size(kLevels); ++i)
        answer.Add("买%s价:%u\t买%s量:%ld\t卖%s价:%u\t卖%s量:%ld\n", kLevels[i], stock.bids[i].price,
                   kLevels[i], stock.bids[i].volume, kLevels[i], stock.asks[i].price, kLevels[i],
                   stock.asks[i].volume);
    answer.Add("基金模净:%d\n涨停价格:%u\n跌停价格:%u\n", stock.refValue, stock.limitUp, stock.limitDown);
}

// An index code is answered by PrintIndex alone. For others, a bond or warrant part goes out first
// where the code calls for it, then the stock snapshot, without which the command ends.
int32_t PrintData(const Call& call) {
    const std::string_view code = call.words[0];
    if (IsIndexCode(code)) return PrintIndex(call, code);
    if (common::IsShenzhenValuedBond(code)) SendBond(call, code);
    if (driverdata::IsWarrantCode(code)) SendWarrant(call, code);
    const auto stock = call.day.stocks.GetByCode(code);
    if (!stock) return End(call.answer, "个股快照中未找到该代码的数据。\n");
    AddStock(call.answer, *stock);
    const auto fund = call.day.fundNavs.GetByCode(code);
    const auto limits = call.day.limitClasses.find(std::string(code));
    // The net value is shown just for a fund whose code also has a limit class above 0. The end of
    // the map is ruled out before the class is read.
    if (fund && limits != call.day.limitClasses.end() && limits->second > 0)
        call.answer.Add("基金净值:%u\n", fund->netValue);
    return End(call.answer);
}

int32_t PrintPeriods(const Call& call) {
    driverdata::AddPeriods(call.answer, call.day.typePeriods);
    return End(call.answer);
}

// One row of the command table. Execute goes by these fields before it calls run, so a function
// can rely on the words its row asks for.
struct Command {
    const char* group;
    const char* name;
    int32_t (*run)(const Call& call);
    // How many words it needs behind it, and what a wrong number gives. Without a usage any number will do.
    size_t words = 0;
    // Sent as the answer when the number of words is wrong, together with usageResult as the
    // result.
    const char* usage = nullptr;
    int32_t usageResult = 0;
    // The first word is then checked as a code. Such a row needs a usage and at least one word, or
    // Execute could read a word that isn't there.
    bool needsCode = false;
};

// Rows that leave out the last fields have no usage and accept any number of words, as pushdata
// does to sort out its own. The row for period asks for 0 words, so a further word gives its usage
// and 4.
constexpr Command kCommands[] = {
    {nullptr, "ver", ShowVersion},
    {nullptr, "subbuildno", ShowSubBuild},
    {nullptr, "help", ShowHelp},
    {nullptr, "reinstance", Reinstance},
    {nullptr, "pushdata", PushData},
    {"print", "marketinfo", PrintMarket},
    {"print", "nametable", PrintNames, 2, "USAGE:print nametable n [m]\n", 4},
    {"print", "cdrinn", PrintCdrs, 2, "USAGE:print cdrinn n [m]\n", 4},
    {"print", "hgweight", PrintRepo, 1, "USAGE: print data hgweight code\n", 2, true},
    {"print", "data", PrintData, 1, "USAGE: print data stockcode\n", 2, true},
    {"print", "period", PrintPeriods, 0, "USAGE:print period\n", 4},
};

// Ends the answer like a finished command, but gives the caller the row's or the code check's
// result in place of kDone.
int32_t Refuse(ConsoleAnswer& answer, const char* text, int32_t result) {
    End(answer, text);
    return result;
}

}  // namespace

// Runs one console command. An empty command counts as done, and without any work to act on the
// result is -1. The shared pointer keeps the work alive until the command has returned.
int32_t MDosCommandControl::Execute(int32_t command, const char* const* words, int32_t count) {
    if (!words || count <= 0) return kDone;
    const std::shared_ptr<DriverWork> work = getWork_();
    if (!work) return -1;
    ConsoleAnswer answer(host_.GetBlock(), command);
    // A copy of its own, because FindConsoleCommand leaves in it just the words behind the
    // command. The checks below count those.
    ConsoleWords all(words, words + count);
    const Command* const known = driverdata::FindConsoleCommand(kCommands, all, answer);
    if (!known) return kDone;
    // The count has to be checked before the code, since the next check reads the first word.
    if (known->usage && all.size() != known->words) return Refuse(answer, known->usage, known->usageResult);
    if (known->needsCode && !IsValidCode(all[0])) return Refuse(answer, "无效的股票代码\n", kNoCode);
    // Held for the whole command, so that its parts read from the same tables and these stay alive
    // until run returns.
    const std::shared_ptr<DayTables> day = work->store.GetDay();
    return known->run({*work, *day, all, answer});
}

}  // namespace v5
