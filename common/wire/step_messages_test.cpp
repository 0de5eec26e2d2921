#include "common/wire/step_messages.h"

#include <gtest/gtest.h>

#include "common/text.h"

namespace common {
namespace {

// With '|' for the end mark.
std::string Marked(std::string_view text) {
    std::string marked(text);
    std::ranges::replace(marked, '|', kStepEndMark);
    return marked;
}

struct TakenStep {
    StepResult result;
    std::string text;
    size_t left;
};

TakenStep TakeStep(std::string_view stream) {
    Bytes input = BytesOf(stream);
    StepMessageView message;
    const StepResult result = TakeStepMessage(input, message);
    std::string text = Format("%s %s %s", std::string(message.type).c_str(), ToHex(message.rawData).c_str(),
                              std::string(message.ownFields).c_str());
    std::ranges::replace(text, kStepEndMark, '|');
    return {result, text, input.size()};
}

TEST(StepMessages, HaveTheirLengthAndChecksum) {
    StepMessageWriter writer(kStepHeartbeat);
    writer.Put(kStepSequence, 7U);
    EXPECT_EQ(writer.Finish(), Marked("8=FIXT.1.1|9=10|35=0|34=7|10=249|"));
}

TEST(StepMessages, AreWholeOnlyWithTheirLastByte) {
    StepMessageWriter writer(kStepSnapshot);
    writer.Put(kStepSender, "VDE");
    writer.PutRawData(
        BytesOf("\x01"
                "10=\x01"));
    writer.Put(kStepVersion, "1.00");
    const std::string message = writer.Finish();
    for (size_t size = 0; size < message.size(); ++size)
        ASSERT_EQ(TakeStep(message.substr(0, size)).result, StepResult::kIncomplete) << size;
    const TakenStep taken = TakeStep(message + message);
    EXPECT_EQ(taken.result, StepResult::kTaken);
    EXPECT_EQ(taken.text, "W 0131303D01 1408=1.00|");
    EXPECT_EQ(taken.left, message.size());
}

TEST(StepMessages, AreRefusedWhenSomethingDoesNotFit) {
    const auto around = [](const std::string& body) {
        return Format("8=FIXT.1.1|9=%zu|", body.size()) + body + "10=000|";
    };
    const auto value = [](size_t size) { return "58=" + std::string(size, 'x') + "|"; };
    const std::pair<std::string, StepResult> cases[] = {
        {"XYZXYZ", StepResult::kDamaged},
        {"8" + std::string(254, '8'), StepResult::kDamaged},
        {"X=FIXT.1.1|", StepResult::kBadHead},
        {"8=FIXT.1.1|35=0|", StepResult::kBadHead},
        {"8=FIXT.1.1|9=-5|35=0|10=000|", StepResult::kBadLength},
        {"8=FIXT.1.1|9=819174|", StepResult::kBadLength},
        {"8=FIXT.1.1|9=4294967295|", StepResult::kBadLength},
        {"8=FIXT.1.1|9=819173|", StepResult::kIncomplete},
        {"8=FIXT.1.1|9=4|35=0|10=000|", StepResult::kBadHead},
        {around("35=0"), StepResult::kBadLength},
        {around("35=W|95=-1|96=ab|"), StepResult::kBadLength},
        {around("35=W|95=3|96=ab|"), StepResult::kBadLength},
        {around("35=W|95=1|96=ab|"), StepResult::kBadLength},
        {around("35=W|95=2|96=ab|"), StepResult::kTaken},
        {around(value(8189)), StepResult::kTaken},
        {around(value(8190)), StepResult::kDamaged},
    };
    for (const auto& [stream, result] : cases) {
        const TakenStep taken = TakeStep(Marked(stream));
        EXPECT_EQ(taken.result, result) << stream.substr(0, 60);
        EXPECT_EQ(taken.left, result == StepResult::kTaken ? 0 : stream.size());
    }
}

}  // namespace
}  // namespace common
