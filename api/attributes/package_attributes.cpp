// What goes with a part: the other members of its package, and its dimension texts.

#include <algorithm>
#include <span>

#include "annotations/dim_line/dim_line_refresh.h"
#include "annotations/void_provision/void_provision.h"
#include "api/attributes/attribute_context.h"
#include "api/attributes/part_attributes.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "pathway/base/pathway_object.h"
#include "platform/host/editor/documents.h"
#include "platform/windows/text.h"

using enum AttributeId;

namespace {

/// One of the choices that exclude each other in a package's behaviour.
struct Choice {
    std::u16string_view name;
    std::int32_t bit;  ///< 0 for what holds while no other bit is set.
};

// Of several bits, the first counts.
constexpr Choice kMoveChoices[] = {{u"All", PackageBehaviour::kMoveAll},
                                   {u"None", PackageBehaviour::kMoveNone},
                                   {u"Main", PackageBehaviour::kMoveMain},
                                   {u"Separately", PackageBehaviour::kMoveSeparately}};
constexpr Choice kBillChoices[] = {{u"All", PackageBehaviour::kBillAll},
                                   {u"Main", PackageBehaviour::kBillMain}};
constexpr Choice kSizeChoices[] = {{u"UnlockedSize", PackageBehaviour::kUnlockedSize},
                                   {u"LockedSize", 0}};
constexpr Choice kHidingChoices[] = {{u"Hide", PackageBehaviour::kHideWithMainPart}, {u"Show", 0}};

std::span<const Choice> choicesOf(AttributeId id) {
    switch (id) {
        case kPackageMove:
            return kMoveChoices;
        case kPackageBill:
            return kBillChoices;
        case kPackageSizes:
            return kSizeChoices;
        default:
            return kHidingChoices;
    }
}

std::u16string_view nameOfChoice(std::span<const Choice> choices, std::int32_t behaviour) {
    const auto made = std::ranges::find_if(
        choices, [&](const Choice& choice) { return choice.bit == 0 || (behaviour & choice.bit); });
    return made == choices.end() ? u"-" : made->name;
}

void setBehaviour(const AttributeAccessContext& context, ZIRNPathwayObject& object) {
    const std::span<const Choice> choices = choicesOf(context.id());
    const auto chosen = std::ranges::find_if(choices, [&](const Choice& choice) {
        return qm_wcsicmp(choice.name, context.value()) == 0;
    });
    if (chosen == choices.end()) {
        setLastErrorText(ApiError::kIllegalValue, context.value());
        return;
    }
    std::int32_t behaviour = object.packageBehaviour();
    for (const Choice& choice : choices) {
        behaviour &= ~choice.bit;
    }
    object.setPackageBehaviour(behaviour | chosen->bit);
}

ustr partListOf(const ZIRNPathwayObject& object) {
    AcDbObjectIdArray members;
    object.getPackageParts(members);
    ustr list;
    for (const AcDbObjectId member : members) {
        if (!member.isNull() && !member.isErased()) {
            list += api::handleTextOfId(member) + u' ';
        }
    }
    return list;
}

void setPartList(const AttributeAccessContext& context, ZIRNPathwayObject& object) {
    AcDbObjectIdArray members;
    for (const std::u16string_view handle : win::splitWords(context.value())) {
        const AcDbObjectId member = api::idOfHandleText(handle);
        if (member.isNull()) {
            setLastErrorText(ApiError::kPartNotFound, handle);
            return;
        }
        members.append(member);
    }
    const DocumentLock lock;
    if (object.setPackageParts(members) != 0) {
        setLastErrorText(ApiError::kPartNotFound, context.value());
    }
}

}  // namespace

void getPackageAttribute(AttributeAccessContext& context) {
    const ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    switch (context.id()) {
        case kPackageParts:
            return context.setValue(partListOf(*object));
        case kPackageMainPart:
            return context.setValue(api::handleTextOfId(object->livePackageMainPart()));
        default:
            return context.setValue(
                nameOfChoice(choicesOf(context.id()), object->packageBehaviour()));
    }
}

void setPackageAttribute(AttributeAccessContext& context) {
    ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    switch (context.id()) {
        case kPackageParts:
            return setPartList(context, *object);
        case kPackageMainPart:
            return context.refuseAttribute();
        default:
            return setBehaviour(context, *object);
    }
}

void setDimTextUpdateAttribute(AttributeAccessContext& context) {
    if (!context.as<ZIRNPathwayObject>() && !context.as<ZIRNVoidProvision>()) {
        return context.refuseClass(u"ZIRNPathwayObject, ZIRNVoidProvision");
    }
    const DocumentLock lock;
    refreshReferencingDimLines(context.objectId(), /*applyFormat=*/true);
}
