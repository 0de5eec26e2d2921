/*
 * Brings depositary receipts, bond valuations and warrants from a source's vectors to where a
 * market keeps them. Receipts become a side table and warrants refill a DBF table that is already
 * there. Valuations go into the extra records for Shanghai and into a file of raw records for
 * other markets. Hong Kong is turned away by each entry point, and failed writes go through
 * CheckWritten, which marks the market as owing files.
 */
#include "transcoder/market/reference/side_tables.h"

#include "transcoder/base/dbf_table.h"
#include "transcoder/base/log.h"
#include "transcoder/market/files/file_failures.h"
#include "transcoder/market/files/reference_files.h"

namespace transcoder {

namespace {

// Changes the extra records in memory and writes each at once. A repeated code simply overwrites,
// so the last valuation counts.
void StoreValuations(MarketContext& context, RealtimeWriter& writer,
                     const std::vector<common::BondValuation>& valuations) {
    MarketDay& day = *context.day;
    for (int i = 0; i < std::ssize(valuations) && context.pacing.Step(i); ++i) {
        const common::BondValuation& valuation = valuations[i];
        const int position = day.FindStock(common::FieldText({valuation.code, sizeof(valuation.code)}));
        // The position is tested first, as an unknown code gives a negative one that must not
        // reach Snapshot. A share that has a valuation under its code is left alone.
        if (position >= 0 && day.Snapshot(position).category == common::kBonds) {
            day.extras[position].bondValuation = static_cast<uint32_t>(valuation.value);
            writer.WriteExtraRecord(position);
        }
        context.pacing.Yield(20);
    }
}

void AppendWarrant(MMemoryDbfFile& table, const WarrantRecord& warrant) {
    // The size bounds the read, so a code that fills its array needs no terminator, and a single
    // character can be passed as a text of length 1.
    const auto setText = [&](const char* field, const char* text, size_t size) {
        table.SetFieldString(field, common::FieldText({text, size}));
    };
    const auto setNumber = [&](const char* field, double value) {
        table.SetFieldFloat(field, static_cast<float>(value));
    };
    // A zero means no date, and the field stays as AppendRecord left it instead of showing "0".
    const auto setDate = [&](const char* field, int date) {
        if (date != 0) table.SetFieldInt(field, date);
    };
    // The setters work on the current record, so it has to be appended before them.
    table.AppendRecord();
    setText("QZ_CODE", warrant.code, sizeof(warrant.code));
    setText("QZ_XQCODE", warrant.exerciseCode, sizeof(warrant.exerciseCode));
    setText("QZ_NAME", warrant.name, sizeof(warrant.name));
    setText("QZ_BDCODE", warrant.underlyingCode, sizeof(warrant.underlyingCode));
    setText("QZ_KIND", &warrant.kind, 1);
    setNumber("QZ_BALANCE", warrant.balance);
    setNumber("QZ_TOTAL", warrant.total);
    setText("QZ_JSMODE", &warrant.settlementMode, 1);
    setText("QZ_XQMODE", &warrant.exerciseMode, 1);
    setNumber("QZ_JSPRICE", warrant.settlementPrice);
    setNumber("QZ_XQPRICE", warrant.exercisePrice);
    setNumber("QZ_XQSCALE", warrant.ratio);
    setDate("QZ_ONDATE", warrant.dates[0]);
    setDate("QZ_DEDATE", warrant.dates[1]);
    setDate("QZ_QONDATE", warrant.dates[2]);
    setDate("QZ_QDEDATE", warrant.dates[3]);
}

}  // namespace

// An empty list does not wipe a file that is there. It only makes sure that one exists, if need be
// with no content, not even a head.
void WriteCdrList(const MarketContext& context, const std::vector<common::CdrItem>& items) {
    if (context.market == kHongKong) return;
    const std::string path = context.files.PathOf("cdrcx");
    if (!items.empty())
        WriteReferenceFile(context.host, context.market, path, MakeSideTable(context.clock.Date(), items));
    else if (!MFile::Exists(path))
        WriteReferenceFile(context.host, context.market, path, "");
}

// An empty list changes nothing in either branch: Shanghai's loop does not run, and elsewhere the
// file stays as it was.
void TakeBondValuations(MarketContext& context, RealtimeWriter& writer,
                        const std::vector<common::BondValuation>& valuations) {
    if (context.market == kHongKong) return;
    WriteLogFormat(kLogSystem, "[%s]市场处理债券估值", context.names.name);
    if (context.market == kShanghai)
        StoreValuations(context, writer, valuations);
    else if (!valuations.empty())
        WriteReferenceFile(context.host, context.market, context.files.Folder() + "\\szzqgz.dat",
                           common::TextOf(common::ArrayBytes(valuations)));
}

void WriteWarrantFile(const MarketContext& context, const std::vector<WarrantRecord>& warrants) {
    if (context.market == kHongKong || warrants.empty()) return;
    WriteLogFormat(kLogSystem, "[%s]市场开始处理权证信息", context.names.name);
    const std::string path = context.HistoryTablePath("qzxx");
    MMemoryDbfFile table;
    const Result opened = table.Open(path);
    // A market without the table goes without warrants; this is no failure, so nothing is logged
    // or owed.
    if (opened == platform::kNotFound) return;
    // A wrong record count is let through, because all records are deleted next. Other failures
    // leave the table untouched.
    if (opened != kDbfBadRecordCount && !CheckFile(context.market, "读", path, opened)) return;
    table.DeleteAllRecords();
    for (const WarrantRecord& warrant : warrants) AppendWarrant(table, warrant);
    // Only the result of closing tells whether the new rows reached the file, so it is the one
    // that is checked.
    CheckWritten(context.host, context.market, path, table.Close());
}

}  // namespace transcoder
