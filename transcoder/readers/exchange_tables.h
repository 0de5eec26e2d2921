// For tests, benchmarks and the sample: the columns of the exchanges' tables, in the order in which these
// write them.
#pragma once

#include <vector>

#include "transcoder/readers/table_writer.h"

namespace transcoder {

// Of names and forms: "NAME C8" is a text of 8 characters, "NAME N9.3" a number of 9 with 3 decimals.
inline std::vector<FieldLayout> ParseColumns(std::string_view text) {
    std::vector<FieldLayout> fields;
    const std::vector<std::string_view> parts = common::Split(text, ' ');
    for (size_t i = 0; i + 1 < parts.size(); i += 2) {
        const std::string_view form = parts[i + 1];
        const size_t point = std::min(form.find('.'), form.size());
        fields.push_back({.name = std::string(parts[i]),
                          .type = form[0],
                          .width = static_cast<uint32_t>(common::ParseInt(form.substr(1, point - 1))),
                          .decimals = static_cast<uint8_t>(
                              point < form.size() ? common::ParseInt(form.substr(point + 1)) : 0)});
    }
    return fields;
}

// "sjshq.dbf". Volumes are in shares or units, those of bonds and repos in 100 yuan. The first row has the
// date in HQZQJC, the time in HQCJBS, and 1 in HQCJSL behind the close.
inline std::vector<FieldLayout> SjshqColumns() {
    return ParseColumns(
        "HQZQDM C6 HQZQJC C8 HQZRSP N9.3 HQJRKP N9.3 HQZJCJ N9.3 HQCJSL N12 HQCJJE N17.3 HQCJBS N9 "
        "HQZGCJ N9.3 HQZDCJ N9.3 HQSYL1 N7.2 HQSYL2 N7.2 HQJSD1 N9.3 HQJSD2 N9.3 HQHYCC N12 "
        "HQSJW5 N9.3 HQSSL5 N12 HQSJW4 N9.3 HQSSL4 N12 HQSJW3 N9.3 HQSSL3 N12 HQSJW2 N9.3 HQSSL2 N12 "
        "HQSJW1 N9.3 HQSSL1 N12 HQBJW1 N9.3 HQBSL1 N12 HQBJW2 N9.3 HQBSL2 N12 HQBJW3 N9.3 HQBSL3 N12 "
        "HQBJW4 N9.3 HQBSL4 N12 HQBJW5 N9.3 HQBSL5 N12");
}

// "sjsxxn.dbf". The first row has the date in XXZQJC.
inline std::vector<FieldLayout> SjsxxnColumns() {
    return ParseColumns(
        "XXZQDM C6 XXZQJC C8 XXJCQZ C4 XXYWJC C20 XXJCZQ C6 XXISIN C12 XXHYZL C3 XXHBZL C2 XXMGMZ N7.2 "
        "XXZFXL N12 XXLTGS N12 XXSNLR N9.4 XXBNLR N9.4 XXLJJZ N9.4 XXJSFL N7.6 XXYHSL N7.6 XXGHFL N7.6 "
        "XXSSRQ D8 XXQXRQ D8 XXDJRQ D8 XXJYDW N4 XXBLDW N6 XXSLDW N6 XXMBXL N9 XXJGDW N5.3 XXJHCS N7.3 "
        "XXLXCS N7.3 XXXJXZ N1 XXZTJG N9.3 XXDTJG N9.3 XXJGSX N9.3 XXJGXX N9.3 XXZHBL N5.2 XXDBZSL N5.2 "
        "XXRZBD C1 XXRQBD C1 XXCFBZ C1 XXZSBZ C1 XXSCDM C2 XXZQLB C4 XXZQJB C1 XXZQZT C1 XXJYLX C1 "
        "XXJYJD C1 XXTPBZ C1 XXRZZT C1 XXRQZT C1 XXRQJX C1 XXWLTP C1 XXYWZT C8 XXGXSJ C6 XXMARK C12 XXBYBZ "
        "C1");
}

// "gzlx.MDD", Shanghai's interest of treasury bonds, in yuan for a face value of 100.
inline std::vector<FieldLayout> BondInterestColumns() {
    return ParseColumns("gzdm C6 jxrq C8 yjlx N15.8 lxts N6 pmll N8.5");
}

}  // namespace transcoder
