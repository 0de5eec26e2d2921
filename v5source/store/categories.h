// The market's categories of securities, as the kind file has them. Their places in it are their numbers.
#pragma once

#include <map>
#include <vector>

#include "common/wire/driver_interface.h"
#include "v5source/driver/settings/options.h"

namespace v5 {

class Categories {
public:
    // A kind file that can't be read leaves the market without categories. Those refused are logged.
    static Categories Read(const MOptionIO& options, const driverdata::DriverHost& host);

    const std::vector<common::DriverMarketType>& GetList() const { return list_; }
    // Negative when absent.
    int Find(std::string_view name) const;
    // The other category for a type that none lists.
    int OfSecurityType(int type) const;
    // Prices of a category's securities count in 1/factor yuan. 1 without such a category.
    double PriceFactor(int category) const;

    // As found by their names, else as set.
    CategoryNumbers numbers;
    int bToH = 255;

private:
    std::vector<common::DriverMarketType> list_;
    std::map<int, int> securityTypes_;
};

}  // namespace v5
