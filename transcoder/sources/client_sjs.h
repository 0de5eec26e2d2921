// Shenzhen's quotes from the exchange's tables SJSHQ and SJSXX, and where they are configured those of the
// B-to-H shares and the open funds.
#pragma once

#include "transcoder/sources/file_source.h"
#include "transcoder/sources/readers/dbf_reader.h"
#include "transcoder/sources/shenzhen_tables.h"

namespace transcoder {

class CClientSjs final : public CFileSource {
public:
    explicit CClientSjs(MarketHost& host) : CFileSource(host, kShenzhen, "SzSjs") {}
    ~CClientSjs() override { End(); }

    std::vector<std::string> GetFlofCodes() const override;

private:
    static constexpr Origin kQuoteFile{0, kShenzhenQuoteMark};
    static constexpr Origin kInformationFile{0, kShenzhenInfoMark};
    static constexpr Origin kOpenFundFile{1, kOpenFundMark};
    static constexpr Origin kBtohFiles{2, kBtohMark};

    void ReadSettings() override;
    void ReadBtohSettings();
    const FileWatch& QuoteFile() const override { return quoteFile_; }
    void LoadQuoteFile() override;
    void LoadSideFiles() override;

    void TakeValuations(const ShenzhenQuotes& quotes);
    void StoreInformation(const CRecordCursor& table, Origin origin);
    void StoreOpenFunds();
    void StoreBtohQuotes();

    static constexpr const char* kNotOpened = "[深圳库]打开文件[%s]错误,代码[%d]";
    WatchedFile<CDbfFile> quoteFile_{kNotOpened};
    WatchedFile<CDbfReader> information_{kNotOpened};
    WatchedFile<CDbfReader> openFunds_{kNotOpened};
    WatchedFile<CDbfFile> btohQuotes_{"[深圳库]打开B转H股行情文件[%s]错误,代码[%d]"};
    WatchedFile<CDbfReader> btohInformation_{"[深圳库]打开B转H股信息文件[%s]错误,代码[%d]"};
    VolumeRates btohRates_;
    bool hasSpecialTransfer_ = true;
};

}  // namespace transcoder
