#include "v5source/store/b_to_h_shares.h"

#include "common/text.h"
#include "common/volume.h"

namespace v5 {

using common::kDriverError;
using engine::Failed;
using engine::Result;

namespace {

constexpr char kSource[] = "深5版BTOH";
constexpr size_t kCodeLength = sizeof(common::IndexRecord::code);

engine::MString ErrorText(Result result) { return engine::MErrorCode::GetErrorText(result); }

// The current record's fields. The first failure stays.
class Fields {
public:
    explicit Fields(const engine::MRDbFile& table) : table_(table) {}

    std::string Text(const char* name) {
        char text[UINT8_MAX + 1] = {};
        Keep(table_.GetFieldText(name, text, sizeof(text)));
        return text;
    }
    std::string Code(const char* name) { return Text(name).substr(0, kCodeLength); }
    double Number(const std::string& name) {
        double number = 0;
        Keep(table_.GetFieldDouble(name.c_str(), number));
        return number;
    }
    Result GetResult() const { return result_; }

private:
    void Keep(Result result) {
        if (!Failed(result_)) result_ = result;
    }

    const engine::MRDbFile& table_;
    Result result_ = engine::kSuccess;
};

// The exchange fills a column with nines where there is no price or no limit.
uint32_t PriceOf(double yuan, double factor, uint32_t highest) {
    const uint32_t price = common::WholeUnits(yuan * factor + 0.5);
    return price > highest ? 0 : price;
}

int64_t VolumeOf(double volume) { return static_cast<int64_t>(std::clamp(volume, 0.0, 0x1p62)); }

}  // namespace

const std::vector<BToHShares::Share>& BToHShares::Load(const DayTables& day) {
    isLoaded_ = hasWarned_ = false;
    infos_.clear();
    shares_.clear();
    if (options_.bToHQuoteFile.empty()) {
        host_.Log(common::kDriverInfo, kDriverName, "深圳L1 配置不加载B股转H股");
        return shares_;
    }

    if (const Result info = OpenInfo(); Failed(info))
        host_.Log(kDriverError, kDriverName, "B股转H股信息初始化失败[Err:%d]", info);
    else if (const Result shares = OpenShares(day); Failed(shares))
        host_.Log(kDriverError, kDriverName, "B股转H股初始化失败[Err:%d]", shares);
    else
        isLoaded_ = true;
    return shares_;
}

Result BToHShares::OpenInfo() {
    const Result result = infoFile_.Open(options_.bToHInfoFile);
    if (!Failed(result)) return ReadInfo();
    host_.Log(kDriverError, kSource, "打开深圳B股转H信息库出错[Err:%d %s]", result,
              ErrorText(result).GetBuffer());
    return result;
}

Result BToHShares::OpenShares(const DayTables& day) {
    const Result result = shareFile_.Open(options_.bToHQuoteFile);
    if (!Failed(result)) return ReadShares(day);
    host_.Log(kDriverError, kSource, "BToH库(%s)打开错误:%d %s", options_.bToHQuoteFile.c_str(), result,
              ErrorText(result).GetBuffer());
    return result;
}

bool BToHShares::Scan(const DayTables& day) {
    if (!isLoaded_) return false;
    shares_.clear();
    if (const Result info = ReloadInfo(); Failed(info)) {
        host_.Log(kDriverError, kDriverName, "B股转H信息库扫描[Err:%d]", info);
        return false;
    }
    Result shares = shareFile_.Reload();
    if (!Failed(shares)) shares = ReadShares(day);
    const uint32_t today = day.market.GetBlock().date;
    if (Failed(shares)) {
        host_.Log(kDriverError, kDriverName, "B股转H库扫描[Err:%d]", shares);
    } else if (date_ != today) {
        shares_.clear();
        if (!std::exchange(hasWarned_, true))
            host_.Log(common::kDriverWarning, kSource, "BToH库日期(%u)与市场日期(%u)不一致", date_, today);
    }
    return true;
}

Result BToHShares::ReloadInfo() {
    const Result result = infoFile_.Reload();
    if (!Failed(result)) return ReadInfo();
    host_.Log(kDriverError, kSource, "深圳ReloadBToH信息库错误[Err:%d %s]", result,
              ErrorText(result).GetBuffer());
    return result;
}

void BToHShares::Update(MProcessIO& store) {
    for (auto& [code, info] : infos_)
        if (std::exchange(info.isNew, false)) store.OnStatus(code, info.status, info.mark);
    for (const Share& share : shares_) store.OnStockRecord(share.quote);
    store.FlushPushPools();
}

Result BToHShares::ReadInfo() {
    for (int i = 1; i < infoFile_.GetRecordCount(); ++i) {
        infoFile_.GoTo(i);
        Fields fields(infoFile_);
        const std::string code = fields.Code("XXZQDM");
        const std::string status = fields.Text("XXJCQZ");
        const char mark = fields.Text("XXTPBZ")[0];
        const double limitUp = fields.Number("XXZTJG");
        const double limitDown = fields.Number("XXDTJG");
        if (Failed(fields.GetResult())) return fields.GetResult();
        Info& info = infos_[code];
        const bool isNew = info.isNew || info.status != status || info.mark != mark;
        info = {limitUp, limitDown, status, mark, isNew};
    }
    return engine::kSuccess;
}

Result BToHShares::ReadShares(const DayTables& day) {
    constexpr Result kNoRecords = -1;
    if (Failed(shareFile_.GoTo(0))) {
        host_.Log(kDriverError, kSource, "BToH库还未装入");
        return kNoRecords;
    }
    if (const Result result = shareFile_.GetFieldUInt("HQZQJC", date_); Failed(result)) return result;
    std::vector<Share> shares;
    for (int i = 1; i < shareFile_.GetRecordCount(); ++i) {
        shareFile_.GoTo(i);
        const Result result = ReadShare(day, shares.emplace_back());
        if (Failed(result)) return result;
    }
    shares_ = std::move(shares);
    return engine::kSuccess;
}

Result BToHShares::ReadShare(const DayTables& day, Share& share) const {
    constexpr uint32_t kHighestPrice = 9'999'000, kHighestLimit = 99'999'989;
    Fields fields(shareFile_);
    const std::string code = fields.Code("HQZQDM");
    // The gateway may have the share too, in a category of its own.
    const auto known = day.names.GetByCode(code);
    const double priceFactor = day.categories.PriceFactor(known ? known->type : day.categories.bToH);
    const auto price = [&](const std::string& column) {
        return PriceOf(fields.Number(column), priceFactor, kHighestPrice);
    };
    share.name = common::TrimRight(fields.Text("HQZQJC"));
    common::StockSnapshotL1Record& quote = share.quote;
    common::SetText(quote.day.code, code);
    quote.day.prevClose = price("HQZRSP");
    if (const auto info = infos_.find(code); info != infos_.end()) {
        quote.limitUp = PriceOf(info->second.limitUp, priceFactor, kHighestLimit);
        quote.limitDown = PriceOf(info->second.limitDown, priceFactor, kHighestLimit);
    }
    if (date_ != day.market.GetBlock().date) return fields.GetResult();

    quote.day.open = price("HQJRKP");
    quote.day.high = price("HQZGCJ");
    quote.day.low = price("HQZDCJ");
    quote.day.last = price("HQZJCJ");
    quote.day.volume = VolumeOf(fields.Number("HQCJSL"));
    quote.day.amount = fields.Number("HQCJJE");
    quote.tradeCount = common::WholeUnits(fields.Number("HQCJBS"));
    for (size_t i = 0; i < std::size(quote.bids); ++i) {
        const std::string level = std::to_string(i + 1);
        quote.bids[i] = {price("HQBJW" + level), VolumeOf(fields.Number("HQBSL" + level))};
        quote.asks[i] = {price("HQSJW" + level), VolumeOf(fields.Number("HQSSL" + level))};
    }
    return fields.GetResult();
}

}  // namespace v5
