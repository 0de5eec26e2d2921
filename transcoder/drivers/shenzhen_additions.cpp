/*
 * Adds securities from table files to the quotes of a Shenzhen market that is fed by drivers: open
 * funds, and B shares turned H shares. Both go through AddSecurity, which leaves codes that are
 * already listed alone. For the shares, AddTo must come before Update, since it notes where their
 * rows begin. Update then carries what has changed in the files into the quote table. The two
 * share the files and their readers, so both hold reading_.
 */
#include "transcoder/drivers/shenzhen_additions.h"

#include "common/text.h"
#include "platform/clock.h"
#include "transcoder/base/log.h"
#include "transcoder/market/day/market_day.h"
#include "transcoder/sources/listed_securities.h"

namespace transcoder {

namespace {

constexpr int kBtohLot = 100;
// A file that is being written is whole again after the first of these pauses.
constexpr int kTries = 5;
// Five tries have four pauses between them, so a load waits 0.8 seconds at most before it gives
// up.
constexpr int kRetryMillis = 200;
constexpr int kPauseMillis = 50;
constexpr int kReportMillis = 150'000;

// What the watchdog's messages say of the second thread.
enum Progress { kReadingQuotes = 1, kReadingInformation = 2, kTakingIn = 3 };

bool IsFedByDrivers(const EngineSettings& settings) { return settings.DrvMode(kShenzhen) == 0; }

// The fill gets a new record with its code.
template <class Fill>
void AddSecurity(QuoteList& quotes, std::string_view field, int32_t mark, Fill fill) {
    const std::string_view code = CodeOfField(field);
    // What is already listed wins over the file, and a full list takes no more.
    if (code.empty() || quotes.Find(code) >= 0 || quotes.Count() == kMaximumStocks) return;
    QuoteRecord quote{};
    quote.changed = mark;
    quote.market = kShenzhen;
    code.copy(quote.code, sizeof(quote.code));
    fill(quote);
    quotes.Add(quote);
}

// Reads it whether it has changed or not.
template <class Reader>
bool LoadAnew(WatchedFile<Reader>& file) {
    if (file.Path().empty()) return false;
    file.Forget();
    bool isLoaded = file.Load();
    // Sleep can end the tries early by returning false.
    for (int tries = 1; !isLoaded && tries < kTries && platform::Sleep(kRetryMillis); ++tries)
        isLoaded = file.Load();
    return isLoaded;
}

}  // namespace

OpenFundFile::OpenFundFile(const EngineSettings& settings) {
    const std::string path = FindOpenFundFile(settings);
    // In any other case path_ stays empty, which makes AddTo do nothing.
    if (IsFedByDrivers(settings) && !path.empty() && MayExist(path)) path_ = path;
}

void OpenFundFile::AddTo(QuoteList& quotes) const {
    if (path_.empty()) return;
    CDbfReader table;
    if (const Result opened = table.Open(path_); opened <= 0) {
        WriteLog(kLogError,
                 common::Format(kShenzhenFileNotOpened, path_.c_str(), opened) + "," + ReasonOf(opened));
        return;
    }
    const OpenFunds funds(table);
    // The log counts what was really added: rows with an empty or listed code don't show in the
    // difference.
    const int before = quotes.Count();
    ForEachRow(table, 0, [&](const TableRow& row) {
        AddSecurity(quotes, funds.Code(row), kOpenFundMark,
                    [&](QuoteRecord& quote) { funds.Fill(row, quote); });
    });
    WriteLogFormat(kLogSystem, "[深圳库]打开文件[%s], 加载开放基金[%d]个", path_.c_str(),
                   quotes.Count() - before);
}

BtohShares::BtohShares(const EngineSettings& settings)
    : settings_(settings), reportedMillis_(platform::PacedMillis()) {
    if (!IsFedByDrivers(settings)) return;
    files_.ReadSettings();
    const std::string path = files_.quotes.Path();
    if (path.empty()) {
        WriteLog(kLogWarning, "[深圳库]B转H股行情库文件未配置,不扫描B转H股行情文件");
    } else if (!MayExist(path)) {
        WriteLogFormat(kLogWarning, "[深圳库]B转H股行情文件[%s]不存在,不扫描B转H股行情文件", path.c_str());
        files_.quotes.Watch("");
    }
}

// True also when there is nothing to add; false means that a file couldn't be loaded. If that is
// the information file, the shares are already in the list.
bool BtohShares::AddTo(QuoteList& quotes) {
    if (!IsOn()) return true;
    const std::scoped_lock hold(reading_);
    // From here on the rows are this class's own. Change and the loop over the information leave
    // earlier positions alone.
    first_ = quotes.Count();
    // Forgets the dates, so that IsOfToday logs its finding anew.
    logged_ = {};
    if (!LoadAnew(files_.quotes)) return false;
    const ShenzhenQuotes table(files_.quotes.reader, files_.rates);
    const bool isToday = IsOfToday(table);
    ForEachRow(files_.quotes.reader, 1, [&](const TableRow& row) {
        AddSecurity(quotes, table.Code(row), kBtohMark, [&](QuoteRecord& quote) {
            quote.category = kBtohCategory;
            quote.priceUnit = kFilePriceUnit;
            quote.unitSize = kBtohLot;
            table.Fill(row, isToday, quote);
        });
    });

    if (!LoadAnew(files_.information)) return false;
    const ShenzhenInformation information(files_.information.reader);
    ForEachRow(files_.information.reader, 1, [&](const TableRow& row) {
        // Covers unknown codes as well: their position is negative, and first_ is at least 0.
        const int position = quotes.Find(information.Code(row));
        if (position >= first_) information.Fill(row, quotes[position]);
    });
    return true;
}

bool BtohShares::IsOfToday(const ShenzhenQuotes& table) {
    const std::pair dates(table.Date(), platform::WallTime().Date8());
    const bool isToday = dates.first == dates.second;
    // The exchange stores the new pair and gives back the old one, so the same two dates are
    // logged once. A change of either, such as midnight or a new file, brings the next message.
    if (std::exchange(logged_, dates) == dates) return isToday;
    if (isToday)
        WriteLogFormat(kLogSystem, "[深圳库]B转H股行情已就绪,行情类型[%d] 行情库日期[%d],行情库时间[%d]",
                       files_.quotes.reader.GetFieldInt("HQCJSL"), table.Date(), table.Time());
    else
        WriteLogFormat(kLogWarning, "[深圳库]B转H股行情未就绪,行情库日期[%d],系统日期[%d]", dates.first,
                       dates.second);
    return isToday;
}

void BtohShares::ReportProgress(const ShenzhenQuotes& table) {
    const uint64_t now = platform::PacedMillis();
    // The time starts at construction, so the first report comes after 150 seconds at the
    // earliest.
    if (!settings_.EnableLog || now - reportedMillis_ <= kReportMillis) return;
    reportedMillis_ = now;
    const MDateTime written = files_.quotes.reader.GetFileTime();
    WriteLogFormat(kLogSystem, "[深圳库]B转H行情库[%s],文件最后更新日期[%d %d] 行情时间[%d %d]",
                   files_.quotes.Path().c_str(), written.GetDate8(), written.GetTime6(), table.Date(),
                   table.Time());
}

void BtohShares::Update(QuoteTable& quotes, Pacing& pacing) {
    const std::scoped_lock hold(reading_);
    if (!pacing.Step(kReadingQuotes)) return;
    if (files_.quotes.Load()) {
        const ShenzhenQuotes table(files_.quotes.reader, files_.rates);
        // A file of another day changes nothing here, whereas AddTo takes its rows and passes on
        // that they aren't of today.
        if (IsOfToday(table)) {
            ReportProgress(table);
            UpdateFrom(files_.quotes, table, quotes, pacing,
                       [&](const TableRow& row, QuoteRecord& quote) { table.Fill(row, true, quote); });
        }
    }
    // The information is looked at even when the quotes had nothing new.
    if (!pacing.Step(kReadingInformation)) return;
    if (files_.information.Load()) {
        const ShenzhenInformation table(files_.information.reader);
        UpdateFrom(files_.information, table, quotes, pacing,
                   [&](const TableRow& row, QuoteRecord& quote) { table.Fill(row, quote); });
    }
}

template <class File, class Table, class Fill>
void BtohShares::UpdateFrom(File& file, const Table& table, QuoteTable& quotes, Pacing& pacing, Fill fill) {
    int changes = 0;
    for (int i = 1; i < file.reader.GetRecordCount(); ++i) {
        // When stopped halfway the file is forgotten, so that the next Update reads it again and
        // the remaining rows aren't missed.
        if (!pacing.Step(kTakingIn)) return file.Forget();
        const TableRow row = file.reader.GetRow(i);
        // Just the changed quotes count: with RecordsOnce at 100 there is a pause of 50 ms after
        // the 100th change, the 200th and so on. Rows without a change cost no pause.
        if (Change(quotes, table.Code(row), [&](QuoteRecord& quote) { fill(row, quote); }) &&
            ++changes % settings_.RecordsOnce == 0)
            pacing.Pause(kPauseMillis);
    }
}

template <class Fill>
bool BtohShares::Change(QuoteTable& quotes, std::string_view code, Fill fill) const {
    // Rewrite looks the code up itself, so the position is known only inside the fill. That is
    // where quotes from before first_ are kept from being filled.
    const auto fillShare = [&](QuoteRecord& quote) {
        if (quote.position >= first_) fill(quote);
    };
    return quotes.Rewrite(code, kBtohMark, fillShare) == Rewritten::kChanged;
}

}  // namespace transcoder
