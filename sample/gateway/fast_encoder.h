// Packs messages in FAST, by the templates of a file that their receiver has too.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "sample/gateway/snapshots.h"

namespace sample {

using FastValue = std::variant<int64_t, std::string>;

struct FastMessage {
    // By the numbers of their fields. What isn't here is told to have no value.
    std::map<int, FastValue> values{};
    // Of its sequence.
    std::vector<FastMessage> elements{};
};

struct FastField {
    std::string type;
    int number;
    bool isOptional;
    bool isUnicode;
    // By which the receiver knows a value that isn't sent.
    std::string rule{};
    FastValue initial{};
    // Of a sequence.
    std::vector<FastField> elements{};
    // In the block that is being made.
    std::optional<FastValue> previous{};
};

class FastEncoder {
public:
    // A failure to read the file is thrown.
    explicit FastEncoder(const std::string& path);

    // Of a template's messages, each of which builds upon those before it.
    GatewayBytes MakeBlock(int number, const std::vector<FastMessage>& messages);

private:
    std::map<int, std::vector<FastField>> templates_;
};

}  // namespace sample
