// For tests: an operator, and an engine without threads for a page to show.
#pragma once

#include <gmock/gmock.h>

#include "platform/dialog/test_operator.h"
#include "transcoder/app/engine/test_engine.h"

namespace transcoder {

using Answer = platform::TestOperator::Answer;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// The texts come in the order of the numbers given, not in that of the form, so ElementsAre can
// list them alike.
inline std::vector<std::string> Texts(const platform::Dialog& page, std::initializer_list<int> numbers) {
    std::vector<std::string> texts;
    for (const int number : numbers) texts.push_back(page.GetText(number));
    return texts;
}

// The order of the members matters: the page is built from the engine and must come after it, and
// is destroyed before it.
template <class Page>
class PageTest : public testing::Test {
protected:
    // A fixture that needs other settings or sources passes them here, because the engine is built
    // before a test's body runs.
    explicit PageTest(std::string_view settings = "", Factories factories = MadeFactories())
        : test(settings, std::move(factories)) {}

    void Click(int number) { person.Click(page, number); }
    void Type(int number, std::string_view text) { person.Type(page, number, text); }

    platform::TestOperator person;
    TestEngine test;
    Page page{*test.engine};
};

}  // namespace transcoder
