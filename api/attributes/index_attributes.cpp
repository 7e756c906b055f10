// How a part is numbered: its running index, field by field, and its device id.

#include <algorithm>

#include "annotations/dim_line/dim_line_refresh.h"
#include "annotations/section/section_part.h"
#include "api/attributes/attribute_context.h"
#include "api/attributes/part_attributes.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "drawing/extended_data.h"
#include "pathway/accessory/accessory.h"
#include "pathway/base/pathway_object.h"
#include "pathway/component_type.h"
#include "platform/records/identity_records.h"

using enum AttributeId;

namespace {

// Reads and writes a part's running index, field by field, and its device id. A table ties each
// index attribute to a variable number and an extended data key, and readField and writeField
// choose between the two stores by the class of the entity. A write is checked for entity and
// value before anything is stored, and the dimension lines that refer to the object are refreshed
// last. Device ids do not use the table: they pass through the part's own format record.
constexpr std::size_t kLongestText = 30;
constexpr std::size_t kLongestDescription = 50;
// As a device id format, this number asks to drop the format and keep the present id as entered
// text; see enteredDeviceId.
constexpr int kEnteredByHand = -1;

/// Parts keep it in a variable, labelled entities under a key of their extended data.
struct IndexField {
    AttributeId id;
    std::int32_t variable;
    const char* key;
    std::size_t longestText = 0;  ///< 0 for a number.

    bool isText() const { return longestText > 0; }
};

// Rows that leave out the last value hold numbers. Texts are limited to 30 characters and
// descriptions to 50.
constexpr IndexField kIndexFields[] = {
    {kIndexFormatId, Var::kRunningIndexFormatId, XDataKey::kIndexFormatId},
    {kIndexNumber, Var::kRunningIndexNumber, XDataKey::kIndexNumber},
    {kIndexText, Var::kRunningIndexText, XDataKey::kIndexText, kLongestText},
    {kIndexDigits, Var::kRunningIndexDigits, XDataKey::kIndexDigits},
    {kIndexGroupId, Var::kRunningIndexGroupId, XDataKey::kIndexGroupId},
    {kIndexGroupText, Var::kRunningIndexGroupText, XDataKey::kIndexGroupText, kLongestText},
    {kIndexGroupDescription, Var::kRunningIndexGroupDescription, XDataKey::kIndexGroupDescription,
     kLongestDescription},
    {kIndexDescription, Var::kRunningIndexDescription, XDataKey::kIndexDescription,
     kLongestDescription},
    {kIndexStart, Var::kRunningIndexStart, XDataKey::kIndexStart},
};

// The result of the search is used without a test, so each id that is sent to the running index
// functions needs a row in the table.
const IndexField& fieldOf(const AttributeAccessContext& context) {
    return *std::ranges::find(kIndexFields, context.id(), &IndexField::id);
}

/// False, with the last error set, for what cannot have a running index.
bool requireComponentType(const AttributeAccessContext& context) {
    int type = 0;
    // A result of 0 means that the entity could be classified. Only this matters here; the type
    // number itself is not used.
    if (context.entity() && classifyComponentType(*context.entity(), type) == 0) {
        return true;
    }
    context.refuse(ApiError::kNoRunningIndexType);
    return false;
}

std::optional<ustr> readVariable(const QVar2& store, std::int32_t variable) {
    // The caller does not know how a variable is stored, so text, byte and 32-bit number are tried
    // in turn. Numbers come back as text: a byte of 3 gives "3".
    if (ustr text; store.getString(variable, text)) {
        return text;
    }
    if (std::uint8_t byte = 0; store.getByte(variable, byte)) {
        return api::integerText(byte);
    }
    if (std::int32_t number = 0; store.getInt32(variable, number)) {
        return api::integerText(number);
    }
    return std::nullopt;
}

std::optional<ustr> readField(const AttributeAccessContext& context, const IndexField& field) {
    // A section part answers with the variables of its source, where the digits have a variable
    // number of their own and the other fields keep theirs.
    if (const auto* sectionPart = context.as<ZIRNSectionPart>()) {
        return readVariable(sectionPart->getSourceVariables(), field.id == kIndexDigits
                                                                   ? Var::kSourceRunningIndexDigits
                                                                   : field.variable);
    }
    // A part without a variable store is not a dead end: the search goes on in the extended data.
    if (const auto* part = context.as<ZIRNPart>(); part && part->variableStore()) {
        return readVariable(*part->variableStore(), field.variable);
    }
    if (ustr text; field.isText() && getXDataText(context.entity(), field.key, text) >= 0) {
        return text;
    }
    // The two readers signal success differently: text counts as found from 0 upwards, a number
    // only above 0. A text field without text is also tried here as a number.
    if (std::int32_t number = 0; getXDataInt(context.entity(), field.key, number) > 0) {
        return api::integerText(number);
    }
    return std::nullopt;
}

/// False, with the last error set, for a value that the field cannot take.
bool acceptsValue(const AttributeAccessContext& context, const IndexField& field) {
    // The limit itself is allowed: for the index text, 30 characters pass and 31 are refused.
    if (field.isText() && context.value().size() > field.longestText) {
        setLastErrorText(ApiError::kValueTooLong, formatText("max len = %d", field.longestText));
        return false;
    }
    // An empty value passes, because writeField takes it as a request to erase. Text that is no
    // integer becomes -1 and is refused together with negative numbers, while 0 is accepted.
    if (!field.isText() && !context.value().empty() &&
        api::scanInteger(context.value()).value_or(-1) < 0) {
        setLastErrorText(ApiError::kIllegalValue, context.path());
        return false;
    }
    return true;
}

// The pointer leads into the object itself and is not owned by the caller. Null is no error but
// sends writeField to the extended data.
QVar2* writableStoreOf(const AttributeAccessContext& context) {
    if (auto* object = context.as<ZIRNPathwayObject>()) {
        return &object->writableVariables();
    }
    auto* accessory = context.as<ZIRNAccessory>();
    return accessory ? &accessory->writableVariables() : nullptr;
}

bool writeField(const AttributeAccessContext& context, const IndexField& field) {
    const ustr& value = context.value();
    const std::int32_t number = api::toInteger(value);
    QVar2* store = writableStoreOf(context);
    if (!store) {
        // These setters return 0 on success. An empty value is written here like any other; only
        // the variable store erases.
        return (field.isText() ? setXDataText(context.entity(), field.key, value.c_str())
                               : setXDataInt(context.entity(), field.key, number)) == 0;
    }
    if (value.empty()) {
        // Once the variable is gone from the store, it no longer supplies a value when the field
        // is read.
        store->erase(field.variable);
        return true;
    }
    // The variable takes only its own kind.
    return store->setString(field.variable, value) || store->setInt32(field.variable, number) ||
           store->setByte(field.variable, static_cast<std::uint8_t>(number));
}

void redrawLabels(const AttributeAccessContext& context) {
    refreshReferencingDimLines(context.objectId(), /*applyFormat=*/false);
}

void getProductsDeviceIdFormat(AttributeAccessContext& context, const ZIRNPart& part) {
    deviceIdFormatType format;
    // The format may be missing, in which case nothing in the record is used and the request is
    // refused.
    if (!part.findDeviceIdFormat(format)) {
        context.refuse(ApiError::kPartLacksAttribute);
    } else if (context.id() == kProductDeviceIdFormatId) {
        context.setValue(api::integerText(format.formatId));
    } else {
        context.setValue(context.id() == kProductDeviceIdFormatName ? format.formatName.str()
                                                                    : format.format.str());
    }
}

/// The id that the part is to have from now on, as if entered by hand. Nothing for a write that
/// does not suit the id that it has.
std::optional<ustr> enteredDeviceId(const AttributeAccessContext& context, const ZIRNPart& part) {
    if (context.id() == kDeviceId) {
        // A new id can be entered only where the present one is already manual; an id made by a
        // format has to drop that format first.
        return part.isDeviceIdManual() ? std::optional(context.value()) : std::nullopt;
    }
    // Valid only while a format is in force and the value is -1. The present id is then kept as
    // the entered one, so a part showing "A-12" still shows it afterwards and can be given another
    // id by a second write.
    const bool dropsFormat =
        !part.isDeviceIdManual() && api::toInteger(context.value()) == kEnteredByHand;
    return dropsFormat ? std::optional(part.deviceId()) : std::nullopt;
}

}  // namespace

void getRunningIndexAttribute(AttributeAccessContext& context) {
    // A section part skips the component type check, since it answers for its source.
    if (!context.as<ZIRNSectionPart>() && !requireComponentType(context)) {
        return;
    }
    if (const std::optional<ustr> value = readField(context, fieldOf(context))) {
        context.setValue(*value);
    } else {
        context.refuse(ApiError::kPartLacksAttribute);
    }
}

void setRunningIndexAttribute(AttributeAccessContext& context) {
    if (context.as<ZIRNSectionPart>()) {
        return context.refuse(ApiError::kReadOnlyForPart);
    }
    const IndexField& field = fieldOf(context);
    // Both checks set their own error, so there is nothing to add here, and the stored field is
    // still unchanged.
    if (!requireComponentType(context) || !acceptsValue(context, field)) {
        return;
    }
    if (!writeField(context, field)) {
        return context.refuse(ApiError::kNotSupportedForPart);
    }
    // Comes after the write so that the lines pick up the new value; a refused write returns
    // earlier and redraws nothing.
    redrawLabels(context);
}

void getDeviceIdAttribute(AttributeAccessContext& context) {
    const ZIRNPart* part = context.as<ZIRNPart>();
    if (!part) {
        return context.refuse(ApiError::kNotSupportedForPart);
    }
    switch (context.id()) {
        case kDeviceId:
            return context.setValue(part->deviceId());
        case kDeviceIdFormatId: {
            deviceIdFormatType format;
            part->getDeviceIdFormat(format);
            return context.setValue(api::integerText(format.formatId));
        }
        case kDeviceIdIsManual:
            return context.setValue(api::integerText(part->isDeviceIdManual()));
        default:
            return getProductsDeviceIdFormat(context, *part);
    }
}

void setDeviceIdAttribute(AttributeAccessContext& context) {
    ZIRNPart* part = context.as<ZIRNPart>();
    // An entity that is no part and a write that does not suit the part both leave this empty and
    // share one error.
    const std::optional<ustr> entered = part ? enteredDeviceId(context, *part) : std::nullopt;
    if (!entered) {
        return context.refuse(ApiError::kNotSupportedForPart);
    }
    // Only the id is filled in. The other members stay as constructed, so nothing of the part's
    // earlier format is carried over.
    deviceIdFormatType format;
    format.deviceId = *entered;
    part->setDeviceIdFormat(format);
    redrawLabels(context);
}
