// What a relay driver asks its server for, step by step: the login, the market's information, its tables one
// after the other, and the pushes. For the work thread.
#pragma once

#include "Korvel/Base/RealTime/comm_io.h"
#include "Korvel/Base/RealTime/driver_kind.h"

namespace relay {

// What the work thread has to do after an answer.
enum class Outcome : uint8_t {
    kGoOn,
    // The server hasn't got the market's codes yet: begin again with the market's information, after a
    // moment.
    kAskAgain,
    kLeaveServer,
    // Pushes begin.
    kRegistered,
    // All tables have come again after the close.
    kCloseDone,
};

class CTrade {
public:
    CTrade(const DriverKind& kind, const driverdata::DriverHost& host, CBaseCommIO& comm, CDataCenter& center)
        : kind_(kind), host_(host), comm_(comm), center_(center), pushes_(host, kind.closePushes, center) {}

    void SendLogin(uint32_t link, const CBaseConfig& config);
    void RequestMarketInfo();
    void RequestAfterClose();
    // The next market information counts as new.
    void ForgetStaticTables() { loaded_.reset(); }

    Outcome OnResponse(const common::PackedFrame& head, common::Bytes body);
    // Whether the server owes an answer for too long.
    bool IsAnswerLate() const;

private:
    // By which the server says that the static tables have not changed.
    struct Version {
        uint32_t date = 0;
        uint16_t codeCount = 0;
        std::array<uint8_t, sizeof(common::DriverMarketInfo::checkCode)> checkCode{};

        bool operator==(const Version&) const = default;
    };

    void Send(uint8_t request, common::Bytes body);

    Outcome OnRefusal(common::Bytes body, int16_t tag);
    Outcome OnMarketInfo(common::Bytes body);
    Outcome OnTable(common::Bytes body, uint16_t tag);
    // A side table that can't be had, or can't be read, is done without.
    Outcome OnFaultyTable(const std::string& reason);
    // Puts the records in their table. What is wrong with the block, empty when nothing is.
    std::string Store(common::Bytes body);
    void CheckOrder(common::Bytes records) const;
    Outcome OnLastBlock(uint16_t tag);
    Outcome RetryCodeTable();

    const TableKind& Table() const;
    void RequestTable(size_t number);
    void RequestRest();
    Outcome CompleteTable();
    Outcome GoOnWithNextTable();
    Outcome Finish();
    void LogTableFailure(const std::string& reason);
    void LogFailure(const std::string& text, ErrorCode code = ErrorCode::kNone);

    const DriverKind& kind_;
    const driverdata::DriverHost& host_;
    CBaseCommIO& comm_;
    CDataCenter& center_;
    ClosePushes pushes_;

    uint32_t link_ = 0;
    // Of the last request, while its answer isn't whole.
    bool isWaiting_ = false;
    uint8_t request_ = 0;
    engine::Result sequence_ = 0;
    // The last request whose answer was given up before its end.
    std::optional<engine::Result> droppedSequence_;
    Age answerAge_;

    std::optional<Version> offered_;
    // The version whose static tables the driver has.
    std::optional<Version> loaded_;
    int retries_ = 0;
    bool isAfterClose_ = false;
    // The place in the order of the table that is being loaded, its records that have come, and where the
    // last request began.
    size_t table_ = kCodeTable;
    uint16_t received_ = 0;
    uint16_t asked_ = 0;

    // The latest failure in the log.
    std::optional<uint8_t> failedRequest_;
    Age failureAge_;
};

}  // namespace relay
