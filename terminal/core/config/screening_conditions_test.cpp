#include "terminal/core/config/screening_conditions.h"

#include "terminal/core/config/test_config_files.h"

namespace terminal {
namespace {

using ScreeningConditionsTest = ConfigFilesTest;

TEST_F(ScreeningConditionsTest, AreThoseOfOneSectionThatHaveANumber) {
    EXPECT_THAT(LoadScreeningSet("行情"), IsEmpty());
    PutFile(OwnConfigPath("SELSTK.INI"), "[多]\r\n" + Repeated("1,0,甲,1\r\n", 21) +
                                             "[行情]\r\n1, 2,换手率 大于#%, 3.5\r\n0,0,无效,0\r\n1799,05, "
                                             "上市晚于#,20240304\r\n[后]\r\n2,0,乙,1\r\n");
    EXPECT_THAT(LoadScreeningSet("行情"), ElementsAre(FieldsAre(1, 2, "换手率 大于#%", 3.5),
                                                      FieldsAre(17, 0, " 上市晚于#", 20240304)));
    EXPECT_THAT(LoadScreeningSet("多"), SizeIs(20));
    EXPECT_THAT(LoadScreeningSet("无"), IsEmpty());
}

}  // namespace
}  // namespace terminal
