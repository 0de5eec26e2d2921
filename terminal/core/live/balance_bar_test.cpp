#include "terminal/core/live/balance_bar.h"

#include "terminal/core/test_terminal.h"

namespace terminal {
namespace {

class BalanceBarTest : public TerminalTest {
protected:
    BalanceBarTest() {
        config.colours[static_cast<int>(Colour::kFrame)] = platform::kBlue;
        bar.DrawBox(terminal.paint);
    }

    void Receive(const common::IndexMembers& members) {
        Quote& index = *tables.ChangeQuote({kShenzhen, 0, 0});
        index.record.index.members = members;
        index.changed = kAllChanged;
        bar.Update(terminal.paint, tables);
    }
    // Across the box and a pixel beyond, a hexadecimal digit for each colour.
    std::string Row() {
        std::string row;
        for (int x = 379; x <= 449; ++x) row += common::Format("%X", screen.GetPicture().GetPixel({x, 465}));
        return row;
    }

    BalanceBar bar{kShenzhen};
};

TEST_F(BalanceBarTest, DrawsEachSideByItsShareOfTheMembers) {
    common::IndexMembers members{};
    members.upTicks = 20;
    members.onlyBids = 6;
    members.unchanged = 8;
    members.downTicks = 4;
    members.onlyAsks = 2;
    members.count = 68;
    Receive(members);
    EXPECT_EQ(Row(), "01000000000000000010CCC44444444444412222A000000000001000000000000000010");

    // Counts that can't be.
    members.upTicks = 30000;
    members.downTicks = -500;
    Receive(members);
    EXPECT_EQ(Row(), "01444444444444444444444444444444444100000000000000001000000000000000010");
}

TEST_F(BalanceBarTest, MarksTheLastSevenChangesOfStrength) {
    for (const int16_t rise : {0, 100, 60, 60, 70, 40, 30, 45, 50}) {
        common::IndexMembers members{};
        members.riseStrength = rise;
        members.fallStrength = 50;
        Receive(members);
    }
    std::string marks;
    for (const platform::ShownText& shown : screen.GetPicture().ReadTexts())
        marks += common::Format("%d,%d %s %s;", shown.at.x, shown.at.y, shown.text.c_str(),
                                shown.colour == terminal.paint.ColourOf(Colour::kRise) ? "rise" : "fall");
    EXPECT_EQ(marks, "388,471 ↓=↑ rise;412,471 ↓↓↑ fall;436,471 ↑ rise;");
}

}  // namespace
}  // namespace terminal
