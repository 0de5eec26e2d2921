// Small trend pictures of several indexes, each under a line with its quote.
#pragma once

#include <span>

#include "terminal/quotes/trend/trend_picture.h"

namespace terminal {

// A picture for each index; that of an absent one stays empty. Up to four also tell their amounts.
void DrawIndexStrip(Terminal& terminal, const PanelCommand& command, std::span<TrendPicture> pictures,
                    std::span<const StockRef> indexes);

}  // namespace terminal
