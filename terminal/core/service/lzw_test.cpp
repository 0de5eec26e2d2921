#include "terminal/core/service/lzw.h"

#include <gmock/gmock.h>

#include <random>

namespace terminal {
namespace {

using Buffer = std::vector<uint8_t>;
using ::testing::ElementsAre;
using ::testing::Optional;

TEST(CLZW, HasTheServicesCodes) {
    EXPECT_THAT(CLZW::Compress(common::BytesOf("abc")),
                ElementsAre(0x06, 0x10, 0x62, 0x06, 0x3F, 0xFF, 0x00));
    EXPECT_THAT(CLZW::Compress(common::BytesOf("aaaa")),
                ElementsAre(0x06, 0x11, 0x00, 0x06, 0x1F, 0xFF, 0x00));
}

// With few different bytes the dictionary is full early, and its strings are long.
TEST(CLZW, GivesTheDataBackOrItsBeginning) {
    std::mt19937 random(1);
    for (const uint32_t values : {1, 2, 256}) {
        Buffer data(60000);
        for (uint8_t& byte : data) byte = static_cast<uint8_t>(random() % values);
        const Buffer stream = CLZW::Compress(data);
        EXPECT_THAT(CLZW::Expand(stream, data.size() + 1), Optional(data)) << values;
        data.resize(1234);
        EXPECT_THAT(CLZW::Expand(stream, data.size()), Optional(data)) << values;
    }
}

TEST(CLZW, RefusesDamagedStreams) {
    const Buffer streams[] = {{},
                              // The first code is a string already.
                              {0x10, 0x0F, 0xFF},
                              // 'a' and a string that comes later.
                              {0x06, 0x11, 0x01, 0xFF, 0xF0, 0x00},
                              // No end code.
                              {0x06, 0x10, 0x62}};
    for (const Buffer& stream : streams)
        EXPECT_FALSE(CLZW::Expand(stream, 100)) << testing::PrintToString(stream);
}

}  // namespace
}  // namespace terminal
