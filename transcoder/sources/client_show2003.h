// Shanghai's quotes from the exchange's older file, the SHOW2003 table.
#pragma once

#include "transcoder/readers/dbf_reader.h"
#include "transcoder/sources/shanghai_source.h"

namespace transcoder {

class CClientShow2003 final : public CShanghaiSource {
public:
    explicit CClientShow2003(MarketHost& host) : CShanghaiSource(host, "ShShow2003") {}
    ~CClientShow2003() override { End(); }

private:
    void ReadSettings() override;
    const FileWatch& QuoteFile() const override { return table_; }
    void LoadQuoteFile() override;

    WatchedQuotes<CDbfReader> table_{"[上海库]打开文件[%s]错误,代码[%d]"};
};

}  // namespace transcoder
