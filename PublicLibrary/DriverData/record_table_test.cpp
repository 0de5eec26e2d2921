#include "PublicLibrary/DriverData/record_table.h"

#include <gtest/gtest.h>

#include <random>

#include "common/text.h"
#include "common/wire/driver_records.h"

namespace driverdata {
namespace {

using common::FundNavRecord;

FundNavRecord Fund(int code, uint32_t value) {
    FundNavRecord record{};
    // Number 0 has no code.
    if (code != 0) common::SetText(record.code, common::Format("%06d", code));
    record.netValue = value;
    return record;
}

class FundTable : public testing::Test {
protected:
    // "code=value", in the order of the table.
    std::string Contents() const {
        std::string text;
        for (const FundNavRecord& fund : table_.CopyRange(0, SIZE_MAX))
            text += std::string(common::FieldText(CodeOf(fund))) + common::Format("=%u ", fund.netValue);
        return text;
    }

    MRecordTable<FundNavRecord> table_{2};
};

TEST_F(FundTable, TellsWhatAnUpdateChanged) {
    ASSERT_TRUE(table_.Append(std::array{Fund(1, 10), Fund(2, 20), Fund(1, 30)}));
    EXPECT_EQ(table_.UpdateByCode(Fund(1, 11)), Change::kChanged);
    EXPECT_EQ(table_.UpdateByCode(Fund(1, 11)), Change::kNone);
    EXPECT_EQ(table_.UpdateByCode(Fund(3, 11)), Change::kAbsent);
    EXPECT_EQ(table_.UpdateAt(3, Fund(3, 11)), Change::kAbsent);
    EXPECT_TRUE(table_.AppendIfAbsent(Fund(2, 21)));
    EXPECT_TRUE(table_.AppendIfAbsent(Fund(4, 40)));
    EXPECT_TRUE(table_.AppendOrUpdate(Fund(4, 41)));
    EXPECT_TRUE(table_.AppendOrUpdate(Fund(5, 50)));
    EXPECT_EQ(Contents(), "000001=11 000002=20 000001=30 000004=41 000005=50 ");
}

TEST_F(FundTable, LeavesEmptyPlacesForRecordsThatComeLater) {
    ASSERT_TRUE(table_.Append(Fund(1, 10)));
    ASSERT_TRUE(table_.GrowTo(4));
    EXPECT_EQ(table_.UpdateAt(3, Fund(4, 40)), Change::kChanged);
    EXPECT_EQ(Contents(), "000001=10 =0 =0 000004=40 ");
    EXPECT_EQ(table_.GetByCode({}), std::nullopt);
    EXPECT_EQ(uint32_t{table_.GetByCode("000004")->netValue}, 40u);
}

TEST_F(FundTable, EndsWhereFramesCannotCount) {
    ASSERT_TRUE(table_.GrowTo(UINT16_MAX - 1));
    EXPECT_FALSE(table_.Append(std::array{Fund(1, 10), Fund(2, 20)}));
    EXPECT_TRUE(table_.Append(Fund(1, 10)));
    EXPECT_FALSE(table_.AppendIfAbsent(Fund(2, 20)));
    EXPECT_EQ(table_.GetCount(), UINT16_MAX);
}

TEST(NameTable, ChangesTheStatusOfACode) {
    MRecordTable<common::NameCodeRecord> names{10};
    common::NameCodeRecord name{};
    common::SetText(name.code, "000001");
    names.Append(name);
    const auto setStatus = [&](std::string_view code) {
        return names.EditByCode(code, [](auto& record) { common::SetText(record.status, "T1"); });
    };
    EXPECT_EQ(setStatus("000001"), Change::kChanged);
    EXPECT_EQ(setStatus("000001"), Change::kNone);
    EXPECT_EQ(setStatus("000002"), Change::kAbsent);
    EXPECT_EQ(common::FieldText({names.GetAt(0)->status, 4}), "T1");
}

// The table's search gives what a search through all records does.
TEST_F(FundTable, FindsTheFirstRecordOfACodeAfterAnyChanges) {
    constexpr int kCodes = 40;
    std::mt19937 random(1);
    std::vector<int> codes;
    for (int step = 0; step < 3000; ++step) {
        const int code = static_cast<int>(random() % kCodes);
        if (random() % 500 == 0) {
            table_.Clear();
            codes.clear();
        } else if (codes.empty() || random() % 4 == 0) {
            table_.Append(Fund(code, 0));
            codes.push_back(code);
        } else {
            const size_t position = random() % codes.size();
            table_.UpdateAt(position, Fund(code, 0));
            codes[position] = code;
        }
        const int wanted = static_cast<int>(1 + random() % (kCodes - 1));
        const auto first = std::ranges::find(codes, wanted);
        ASSERT_EQ(table_.FindCodePosition(CodeOf(Fund(wanted, 0))),
                  first == codes.end() ? CodeIndex::kAbsent : first - codes.begin());
    }
}

}  // namespace
}  // namespace driverdata
