// Decodes blocks of FAST messages: each field is told to a handler as it is read. Only Unicode texts, which
// quotes don't have, are allocated.
#pragma once

#include "common/bytes.h"
#include "v5source/decode/template_reader.h"

namespace v5 {

// Does nothing with what a derived class doesn't take. The calls for a message that turns out to be damaged
// end without an OnEnd.
class FastHandler {
public:
    virtual ~FastHandler() = default;
    virtual void OnBegin(uint32_t /*templateId*/) {}
    // A field, present or absent. Of a sequence the template's number and the count of its elements, whose
    // fields follow. The value holds during the call.
    virtual void OnValue(uint32_t fieldId, const FastValue& value, int precision) = 0;
    // A field of bytes, in place.
    virtual void OnBytes(common::Bytes /*content*/) {}
    virtual void OnEnd() {}
};

// Used by the thread that uses the templates.
class FastDecoder {
public:
    // The templates must outlive it.
    explicit FastDecoder(TemplateReader& templates) : templates_(templates) {}

    // The messages of a block may be of several templates; those of the expected one refer to nothing from
    // earlier blocks. Gives the bytes up to the end of the last whole message: less than the block's when one
    // is damaged or of an unknown template, none when the expected template is unknown.
    size_t Decode(common::Bytes block, uint32_t expectedTemplate, FastHandler& handler);

private:
    TemplateReader& templates_;
};

}  // namespace v5
