/*
 * Builds from an XML file the field lists by which FAST messages are read. Load lets FindTemplates
 * pick the element for the session's version, then turns its template children into FastTemplates.
 * ReadTemplate and ReadField call each other, since a sequence holds a template of its own.
 * Presence bits are dealt out in file order, so a change to which fields take a bit moves the bits
 * of those behind them.
 */
#include "v5source/decode/template_reader.h"

#include <cstdlib>
#include <utility>

#include "common/text_converter.h"
#include "v5source/parameters/xml_document.h"

namespace v5 {

using engine::Result;

namespace {

template <class Value>
using NamedValue = std::pair<std::string_view, Value>;

constexpr NamedValue<FastType> kTypes[] = {
    {"string", FastType::kText},       {"length", FastType::kInt32},     {"int32", FastType::kInt32},
    {"uInt32", FastType::kUint32},     {"int64", FastType::kInt64},      {"uInt64", FastType::kUint64},
    {"sequence", FastType::kSequence}, {"byteVector", FastType::kBytes},
};

constexpr NamedValue<FastOperator> kOperators[] = {
    {"constant", FastOperator::kConstant}, {"default", FastOperator::kDefault},
    {"copy", FastOperator::kCopy},         {"increment", FastOperator::kIncrement},
    {"delta", FastOperator::kDelta},
};

// The first value of the type for an unknown name.
template <class Value, size_t kCount>
Value FindNamed(const NamedValue<Value> (&values)[kCount], std::string_view name) {
    for (const auto& [known, value] : values)
        if (common::EqualNoCase(known, name)) return value;
    return {};
}

int ReadNumber(const XmlElement& element, std::string_view attribute) {
    return common::ParseInt(element.GetAttribute(attribute));
}

bool IsAttribute(const XmlElement& element, std::string_view attribute, std::string_view value) {
    return common::EqualNoCase(element.GetAttribute(attribute), value);
}

void ReadInitialValue(const XmlElement& element, FastField& field) {
    const std::string text = element.GetAttribute("value");
    // A field of unknown type keeps its value as text too, so a decimal with an empty operator
    // starts with an empty text.
    if (field.type == FastType::kText || field.type == FastType::kUnknown)
        return field.dictionary.SetText(common::ToGbk(text));
    // Reading stops at the first character that can't belong to the number, so 6x gives 6 and an
    // empty text gives 0.
    const int64_t number = std::strtoll(text.c_str(), nullptr, 10);
    // An increment field whose value is missing or 0 starts at 1.
    const bool isUnset = number == 0 && field.operation == FastOperator::kIncrement;
    field.dictionary.SetNumber(isUnset ? 1 : number);
}

FastTemplate ReadTemplate(XmlElement element, int firstBit);

FastField ReadField(XmlElement element) {
    FastField field;
    field.id = static_cast<uint32_t>(ReadNumber(element, "id"));
    field.type = FindNamed(kTypes, element.GetName());
    if (field.type == FastType::kSequence) {
        // The presence map of an element has no bit for a template number, so its fields count
        // from 0. Returning here leaves the sequence itself without an operator, a presence bit or
        // a first value.
        field.element = std::make_unique<FastTemplate>(ReadTemplate(element, 0));
        return field;
    }
    field.isOptional = IsAttribute(element, "presence", "optional");
    field.isUnicode = IsAttribute(element, "charset", "unicode");
    field.precision = ReadNumber(element, "precision");
    const std::optional<XmlElement> operation = element.NextChild();
    // The operator of a byte vector is passed over: it stays kNone, and the field takes no
    // presence bit.
    if (!operation || field.type == FastType::kBytes) return field;
    field.operation = FindNamed(kOperators, operation->GetName());
    ReadInitialValue(*operation, field);
    return field;
}

// A bit is needed where the operator can supply a value that the message leaves out. A mandatory
// constant is known without one; an optional constant needs it to tell whether the field is there.
bool HasPresenceBit(const FastField& field) {
    switch (field.operation) {
        case FastOperator::kNone:
        case FastOperator::kDelta:
            return false;
        case FastOperator::kConstant:
            return field.isOptional;
        default:
            return true;
    }
}

// The length of an announcement's text, which on the wire is a part of the text's field.
bool IsInNextField(uint32_t templateId, const FastField& field) {
    return templateId == kAnnouncementTemplate && field.id == 95;
}

FastTemplate ReadTemplate(XmlElement element, int firstBit) {
    FastTemplate made{
        .id = static_cast<uint32_t>(ReadNumber(element, "id")), .presenceBits = firstBit, .fields = {}};
    while (const std::optional<XmlElement> child = element.NextChild()) {
        FastField field = ReadField(*child);
        // This has to come before a bit is dealt out. The skipped field takes none, and those
        // behind it keep the places they have on the wire.
        if (IsInNextField(made.id, field)) continue;
        if (HasPresenceBit(field)) field.presenceBit = made.presenceBits++;
        made.fields.push_back(std::move(field));
    }
    return made;
}

// The element with the templates of the session's version; a file without versions has one for all.
Result FindTemplates(const XmlDocument& file, const std::string& version, const driverdata::DriverHost& host,
                     std::optional<XmlElement>& found) {
    // Load gives the same -1 for a file that it can't load.
    constexpr Result kNoVersion = -1, kNoTemplates = -3;
    XmlElement top = file.GetTop();
    // The session's version has to begin with that of the element: 1.001 takes the templates of
    // 1.00, but 1.0 doesn't. The first match in the file wins.
    if ((found = top.NextChild("templates"))) {
        while (found && !version.starts_with(found->GetAttribute("ver"))) found = top.NextChild("templates");
        host.Log(found ? common::kDriverInfo : common::kDriverError, kDriverName,
                 found ? "加载版本号为:%s对应的模板。" : "没有找到版本号为:%s对应的模板。", version.c_str());
        return found ? engine::kSuccess : kNoVersion;
    }
    // One step down for each name. A missing step empties found, and the remaining names are then
    // passed over.
    found = top;
    for (const char* name : {"protocol_list", "protocol_suite", "protocol"})
        if (found) found = found->FindChild(name);
    return found ? engine::kSuccess : kNoTemplates;
}

}  // namespace

Result TemplateReader::Load(const MOptionIO& options, const driverdata::DriverHost& host) {
    constexpr Result kNoFile = -1;
    // Emptied before anything can fail, so that a failed load or the binary protocol leaves no
    // earlier templates. Pointers that Find gave out are invalid from here on.
    templates_.clear();
    if (!options.isStep) return engine::kSuccess;
    XmlDocument file;
    if (!file.LoadFile(options.templateFile)) return kNoFile;
    std::optional<XmlElement> templates;
    const Result result = FindTemplates(file, options.version, host, templates);
    while (templates) {
        const std::optional<XmlElement> element = templates->NextChild("template");
        if (!element) break;
        // Bit 0 belongs to the template's number, so the fields of a message start at 1.
        templates_.push_back(ReadTemplate(*element, 1));
    }
    return result;
}

// The first of several templates with the same number is found. The pointer isn't const, so the
// caller can change the values kept in the fields; it holds until the next Load.
FastTemplate* TemplateReader::Find(uint32_t id) {
    const auto found = std::ranges::find(templates_, id, &FastTemplate::id);
    return found == templates_.end() ? nullptr : &*found;
}

}  // namespace v5
