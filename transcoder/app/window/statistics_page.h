// The page "数据统计": the state texts and the day's counters.
#pragma once

#include <cstdint>
#include <string>

#include "transcoder/app/window/page.h"

namespace transcoder {

// In the largest of bytes, KB and MB that it reaches.
std::string BytesText(int64_t bytes);

class CStatisticsPage : public platform::Dialog {
public:
    explicit CStatisticsPage(const CDataEngine& engine);

    void Refresh();

private:
    const CDataEngine& engine_;
};

}  // namespace transcoder
