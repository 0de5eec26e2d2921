/*
 * Describes each client by constants and hands them to UpstreamClient, which does the work. A kind
 * joins a market of this program with the server's number for it and the functions to ask, so the
 * shared session needs no cases for single clients. The base keeps a reference to the kind, which
 * therefore has to outlive the client, as these constants do.
 */
#include "transcoder/net/upstream/upstream_clients.h"

namespace transcoder {
namespace {

using enum common::UpstreamFunction;

// otherDate is a format with exactly one %d, for the date, while noCodes has none; a changed text
// has to keep to that. firstPush is 9:15:00 here, whereas the Level-1 kinds have 0, which no time
// of day falls below.
constexpr UpstreamKind kShanghaiL2{.market = kShanghai,
                                   .sourceCode = 12,
                                   .name = "上海Level2",
                                   .section = "SHL2",
                                   .receiveKey = "L2MAXAPPLYQUEUESIZE",
                                   .threadName = "ShLevel2",
                                   .upstreamMarket = common::kUpstreamShanghaiL2,
                                   .codes = kCodesL2,
                                   .indexes = kIndexesL2,
                                   .stocks = kStocksL2,
                                   .snapshots = kSnapshotsL2,
                                   .firstPush = 91500,
                                   .otherDate = "[上海Level2]当日数据未就绪,行情日期[%d]",
                                   .noCodes = "[上海Level2]请求码表数量为0，重新接收"};

// By market.
constexpr UpstreamKind kLevel1Kinds[] = {{.market = kShanghai,
                                          .sourceCode = 6,
                                          .name = "上海Level1",
                                          .section = "SHDRV",
                                          .receiveKey = "L1MAXAPPLYQUEUESIZE",
                                          .threadName = "ShLevel1",
                                          .upstreamMarket = common::kUpstreamShanghaiL1,
                                          .codes = kShanghaiCodesL1,
                                          .indexes = kIndexesL1,
                                          .stocks = kStocksL1,
                                          .snapshots = kSnapshotsL1,
                                          .firstPush = 0,
                                          .otherDate = "[上海Level1]当日数据未就绪[行情日期：%d]",
                                          .noCodes = "接收[上海Level1]码表数量为0，重新接收"},
                                         {.market = kShenzhen,
                                          .sourceCode = 3,
                                          .name = "深圳Level1",
                                          .section = "SZDRV",
                                          .receiveKey = "L1MAXAPPLYQUEUESIZE",
                                          .threadName = "SzLevel1",
                                          .upstreamMarket = common::kUpstreamShenzhenL1,
                                          .codes = kShenzhenCodesL1,
                                          .indexes = kIndexesL1,
                                          .stocks = kStocksL1,
                                          .snapshots = kSnapshotsL1,
                                          .firstPush = 0,
                                          .otherDate = "[深圳Level1]当日数据未就绪[行情日期：%d]",
                                          .noCodes = "接收[深圳Level1]码表数量为0，重新接收"}};

}  // namespace

// Passing the pushes on makes this a Level-2 client, with the level2_ that GetLevel2 and
// ScalePrice use without a check for null.
CShL2Client::CShL2Client(MarketHost& host, Level2Pushes& pushes, common::HttpInit httpInit)
    : UpstreamClient(host, kShanghaiL2, &pushes, httpInit) {}

// The market is an index here, so it has to be kShanghai or kShenzhen, and the list has to stay in
// the order of their values. Without pushes, level2_ is null.
CL1StreamClient::CL1StreamClient(MarketHost& host, int market, common::HttpInit httpInit)
    : UpstreamClient(host, kLevel1Kinds[market], nullptr, httpInit) {}

}  // namespace transcoder
