// For tests: an empty data root to put settings texts into, and two small markets.
#pragma once

#include <gmock/gmock.h>

#include "terminal/core/base/test_root.h"
#include "terminal/core/tables/test_tables.h"

namespace terminal {

using ::testing::ElementsAre;
using ::testing::FieldsAre;
using ::testing::IsEmpty;
using ::testing::SizeIs;

class ConfigFilesTest : public ::testing::Test {
protected:
    ConfigFilesTest() { MakeMainland(tables); }

    static std::string Repeated(std::string_view text, int times) {
        std::string all;
        while (times-- > 0) all += text;
        return all;
    }

    const TestRoot root;
    QuoteTables tables;
};

}  // namespace terminal
