// The templates by which FAST messages are written: which fields a message has, and what becomes of a field
// that isn't in it. They are read from a file, and keep the values that later messages of a block refer to.
// Used by one thread at a time.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "PublicLibrary/EngineLib/UnitCode/error_code.h"
#include "v5source/decode/fast_value.h"
#include "v5source/settings/options.h"

namespace v5 {

// The templates of the messages that the driver takes.
constexpr uint32_t kStatusTemplate = 4001;
constexpr uint32_t kAnnouncementTemplate = 4002;
constexpr uint32_t kSnapshotTemplate = 4101;

enum class FastOperator : uint8_t { kNone, kConstant, kDefault, kCopy, kIncrement, kDelta };

struct FastTemplate;

struct FastField {
    uint32_t id = 0;
    FastType type = FastType::kUnknown;
    FastOperator operation = FastOperator::kNone;
    bool isOptional = false;
    bool isUnicode = false;
    int precision = 0;
    // Place in the presence map; -1 for a field that has none.
    int presenceBit = -1;
    // The initial value from the file, later the one that the messages left here.
    FastValue dictionary;
    // What each element of a sequence holds.
    std::unique_ptr<FastTemplate> element;
};

struct FastTemplate {
    uint32_t id = 0;
    // The length of the presence map. The first bit of a message's map is that of the template's number.
    int presenceBits = 0;
    std::vector<FastField> fields;
};

class TemplateReader {
public:
    // Takes the templates of the session's version in place of those there were. Success, or a failure that
    // leaves none. The binary protocol needs no templates.
    engine::Result Load(const MOptionIO& options, const driverdata::DriverHost& host);

    // Null for an unknown number.
    FastTemplate* Find(uint32_t id);

private:
    std::vector<FastTemplate> templates_;
};

}  // namespace v5
