// The prices and volumes of one security minute by minute, for up to five days. A full draw reads the days;
// later passes follow the quote. It owns all that it shows.
#pragma once

#include <optional>

#include "common/datatree/message_index.h"
#include "terminal/quotes/panel_command.h"
#include "terminal/quotes/trend/trend_layout.h"

namespace terminal {

struct Terminal;

class TrendPicture {
public:
    TrendPicture(Terminal& terminal, const TrendLayout& layout);

    const TrendLayout& Layout() const;
    // Both take effect with the next full draw, which has to follow. Only an index can be overlaid.
    void SetLayout(const TrendLayout& layout);
    void SetOverlay(std::optional<StockRef> index);

    // With labels, cursor and marks. They leave the change bit to the panels, and may raise the level.
    void DrawIndexTrendPicture(PanelCommand& command, StockRef index, TrendDays days);
    void DrawStockTrendPicture(PanelCommand& command, StockRef stock, TrendDays days);
    // Today alone, without any of that. They clear the change bit.
    void DrawCompactIndexTrend(const PanelCommand& command, StockRef index);
    void DrawCompactStockTrend(const PanelCommand& command, StockRef stock);

    bool ShowsCursor() const;
    // While the cursor stands on a mark, its article has the place of the right-hand box. Else null.
    const common::MessageIndexItem* ShownMark() const;
};

}  // namespace terminal
