// What the records of upstream servers become in the quote of their security, whose own unit its prices get.
// A price or quantity below 0, infinite or no number is 0.
#pragma once

#include "common/wire/upstream_messages.h"
#include "common/wire/upstream_records.h"
#include "transcoder/market/source/quote_record.h"

namespace transcoder {

void TakeRecord(const common::UpstreamIndexL1& record, QuoteRecord& quote);
void TakeRecord(const common::UpstreamIndexL2& record, QuoteRecord& quote);
void TakeRecord(const common::UpstreamSnapshotL1& record, QuoteRecord& quote);
void TakeRecord(const common::UpstreamSnapshotL2& record, QuoteRecord& quote);
void TakeRecord(const common::UpstreamStockL2& record, QuoteRecord& quote);
void TakeRecord(const common::UpstreamSinglePrice& record, QuoteRecord& quote);
void TakeRecord(const common::UpstreamClosePrice& record, QuoteRecord& quote);
void TakeRecord(const common::UpstreamPrefix& record, QuoteRecord& quote);
void TakeRecord(const common::UpstreamPrefixText& record, QuoteRecord& quote);
void TakeRecord(const common::UpstreamStatus& record, QuoteRecord& quote);

}  // namespace transcoder
