#include "api/attributes/part_attributes.h"

#include "api/attributes/attribute_owner.h"

namespace {

using enum AttributeId;

constexpr AttributeOwner range(AttributeId first, AttributeId last, AttributeHandler get,
                               AttributeHandler set = nullptr) {
    return {static_cast<std::int32_t>(first), static_cast<std::int32_t>(last), get, set};
}

constexpr AttributeOwner single(AttributeId id, AttributeHandler get,
                                AttributeHandler set = nullptr) {
    return range(id, id, get, set);
}

template <void (*set)(AttributeAccessContext&, bool)>
void withRedraw(AttributeAccessContext& context) {
    set(context, true);
}

/// A forced write reaches every setter here, whatever the path table says.
constexpr AttributeOwner kOwners[] = {
    range(kPositionInFloor, kPosition, getPositionAttribute, withRedraw<setPositionAttribute>),
    range(kDirectionInFloor, kDirection, getDirectionAttribute, withRedraw<setDirectionAttribute>),
    range(kNormalInFloor, kNormal, getNormalAttribute, withRedraw<setNormalAttribute>),

    range(kClassName, kClassId, getClassAttribute),
    single(kTypeName, getTypeAttribute),
    range(kTypeId, kTypeDefine, getTypeAttribute, setTypeAttribute),
    range(kOwner, kProductClassName, getTypeAttribute),

    single(kProductKey, getProductAttribute),
    single(kShownProductCode, getProductAttribute, setProductCodeAttribute),
    single(kUserCode, getProductAttribute),
    single(kProductCode, getProductAttribute),
    single(kSerieId, getProductAttribute),

    range(kManufacturer, kProductNationalCode, getPartTextAttribute),
    range(kDescription, kUserVariable4, getPartTextAttribute, setPartTextAttribute),
    range(kConsecutiveIndex, kUniqueId, getPartTextAttribute),
    range(kCustom, kPropertySet, getUserAttribute, setUserAttribute),

    single(kStatusId, getStatusAttribute, setStatusAttribute),
    range(kStatusName, kStatusLocksSizes, getStatusAttribute),

    single(kSystemName, getSystemAttribute),
    single(kSystemId, getSystemAttribute, setSystemIdAttribute),
    single(kSystemUserCode, getSystemAttribute),
    range(kSystemTypeName, kSystemTypeId, getSystemTypeAttribute, setSystemTypeAttribute),

    range(kPortCount, kReductionLength, getConnectionAttribute),
    range(kStartPoint, kShapeId, getPathwayGeometryAttribute),
    range(kInsulationThickness, kInsulationMaterial, getInsulationAttribute),

    single(kMaterial, getPathwayPropertyAttribute),
    single(kProductVariable1, getPathwayPropertyAttribute),
    single(kCollarDiameter, getPathwayPropertyAttribute),
    range(kTypeLocked, kSizeLocked, getPathwayPropertyAttribute),
    single(kDamperPosition, getPathwayPropertyAttribute),
    single(kNationalCode, getPathwayPropertyAttribute, setPathwayPropertyAttribute),
    single(kOwnProductVariable1, getPathwayPropertyAttribute, setPathwayPropertyAttribute),
    range(kCollarLength, kGrilleAngle, getPathwayPropertyAttribute, setPathwayPropertyAttribute),
    range(kIfcClassType, kCustomPropertiesModule, getPathwayPropertyAttribute,
          setPathwayPropertyAttribute),
    range(kIsAutoZoneValve, kIsPartnerToAutoZoneValve, getPathwayPropertyAttribute,
          setPathwayPropertyAttribute),
};

}  // namespace

void getPartAttribute(AttributeAccessContext& context) {
    routeGet(kOwners, context);
}

void setPartAttribute(AttributeAccessContext& context) {
    routeSet(kOwners, context);
}
