/*
 * Carries one attribute access from a handle, id or bound entity to the function that answers for
 * the attribute. The caller supplies the object and a path, then gets or sets the value held here.
 * Entities that the electrical module owns go to that module; everything else is routed by the
 * number range of the attribute id. Outcomes are reported through the shared last error code,
 * which most methods return.
 */
#include "api/attributes/attribute_context.h"

#include "api/attributes/attribute_owner.h"
#include "api/attributes/part_attributes.h"
#include "api/attributes/project/project_attributes.h"
#include "api/electrical_api.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "project/working_drawing.h"

namespace {

// Stands apart from the table because setAttribute tests it by itself; it has no setter.
constexpr AttributeOwner kNamedAttributes{100000, 599999, getNamedAttribute};

// The ranges do not overlap, so an id has one owner at most. The last one can be set but not read.
constexpr AttributeOwner kOwners[] = {
    kNamedAttributes,
    {600000, 699999, getPartAttribute, setPartAttribute},
    {700000, 749999, getProjectAttribute, setProjectAttribute},
    {750000, 759999, getDrawingAttribute, setDrawingAttribute},
    {760000, 769999, nullptr, setSpecialAttribute},
};

std::int32_t passOn(std::int32_t electricalCode, const AttributeAccessContext& context) {
    if (electricalCode != ApiError::kNone) {
        context.refuse(electricalCode);
    }
    return lastErrorCode();
}

}  // namespace

AttributeAccessContext::AttributeAccessContext() {
    selectProjectOnce();
}

std::int32_t AttributeAccessContext::openByHandle(std::u16string_view handle, AcDb::OpenMode mode) {
    release();
    const AcDbObjectId id = api::idOfHandleText(handle);
    return id.isNull() ? lastErrorCode() : openById(id, mode);
}

std::int32_t AttributeAccessContext::openById(AcDbObjectId id, AcDb::OpenMode mode) {
    release();
    // Kept even if opening fails, so that a later refusal can still name the object; entity_ stays
    // null then.
    objectId_ = id;
    if (opened_.open(id, mode) != Acad::eOk) {
        return setLastErrorText(
            mode == AcDb::kForRead ? ApiError::kCannotOpenForRead : ApiError::kCannotOpenForWrite,
            api::handleTextOfId(id));
    }
    entity_ = opened_.get();
    return lastErrorCode();
}

// The entity is borrowed: opened_ stays closed, so release will not close what the caller opened.
// Null is accepted and gives a null id.
void AttributeAccessContext::bindEntity(AcDbEntity* entity) {
    release();
    entity_ = entity;
    objectId_ = entity ? entity->objectId() : AcDbObjectId();
}

// Path, id and value survive, so one path can serve several objects in turn.
void AttributeAccessContext::release() {
    opened_.close();
    entity_ = nullptr;
    objectId_.setNull();
}

std::int32_t AttributeAccessContext::setPath(std::u16string_view path) {
    path_ = path;
    id_ = attributeIdOfPath(path_, indexes_);
    return lastErrorCode();
}

void AttributeAccessContext::setResolvedPath(AttributeId id, std::u16string_view path) {
    path_ = path;
    id_ = id;
    // Indexes of an earlier path would otherwise be applied to this attribute.
    indexes_.clear();
}

std::int32_t AttributeAccessContext::getAttribute() {
    // A failed get must not leave the previous value behind.
    value_.clear();
    if (ElectricalApi electrical; entity_ && electrical.owns(*entity_)) {
        return passOn(electrical.getAttribute(*entity_, static_cast<std::int32_t>(id_), value_),
                      *this);
    }
    routeGet(kOwners, *this);
    return lastErrorCode();
}

std::int32_t AttributeAccessContext::setAttribute(bool force) {
    // The length limit comes first and holds for electrical entities and forced calls too.
    if (refusesLength(kAttributeValueLimit)) {
        return lastErrorCode();
    }
    if (ElectricalApi electrical; entity_ && electrical.owns(*entity_)) {
        return passOn(electrical.setAttribute(*entity_, static_cast<std::int32_t>(id_), value_),
                      *this);
    }
    // Force lifts the read-only mark of an attribute, but never opens the named range.
    if (kNamedAttributes.owns(id_) || (!force && attributeAccess(id_) == AttributeAccess::kRead)) {
        return setLastErrorText(ApiError::kReadOnly, path_);
    }
    routeSet(kOwners, *this);
    return lastErrorCode();
}

std::int32_t AttributeAccessContext::getNamedAttributeByName(std::string_view name) {
    id_ = AttributeId{duc_attributeId(name)};
    getNamedAttribute(*this);
    return lastErrorCode();
}

void AttributeAccessContext::refuse(std::int32_t code) const {
    setLastErrorObject(code, objectId_, path_);
}

void AttributeAccessContext::refuseClass(std::u16string_view expected) const {
    setWrongClassError(objectId_, expected);
}

void AttributeAccessContext::refuseAttribute() const {
    setUnhandledAttribute(path_);
}

bool AttributeAccessContext::refusesLength(std::size_t limit) const {
    // The limit itself is already too long: with a limit of 10, 9 characters pass and 10 are
    // refused.
    if (value_.size() < limit) {
        return false;
    }
    setLastErrorText(ApiError::kValueTooLong, formatText("max len = %d", limit));
    return true;
}
