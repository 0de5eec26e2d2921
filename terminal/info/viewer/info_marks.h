// The news about one security that the pictures and charts mark.
#pragma once

#include <string>
#include <vector>

#include "common/datatree/message_index.h"
#include "terminal/core/base/colours.h"
#include "terminal/core/base/session.h"
#include "terminal/core/config/info_menus.h"
#include "terminal/core/tables/quote_tables.h"

namespace terminal {

// Of the information service's own marks, and of the other providers'.
constexpr Colour kServiceMarkColour = Colour::kLevel;
constexpr Colour kProviderMarkColour = Colour::kMarkedDate;

// An open picture looks for new marks so often, and not with each quote: their files lie among thousands.
constexpr int kInfoMarksSeconds = 10;

// At most 800, in the order of their files. The recent ones have those of the data tree in front.
std::vector<common::MessageIndexItem> ReadInfoMarks(const Session& session, const QuoteTables& tables,
                                                    StockRef stock, InfoMarks kind);
// 0 for the information service's own.
int ProviderOf(const common::MessageIndexItem& mark);
// The information service's own has number 0, the entries of the data tree's menu count from 1. Empty for
// one that the menu lacks.
std::string ProviderName(const InfoMenus& menus, int provider);

}  // namespace terminal
