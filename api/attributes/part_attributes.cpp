#include "api/attributes/part_attributes.h"

#include "api/attributes/attribute_owner.h"

namespace {

using enum AttributeId;

template <void (*set)(AttributeAccessContext&, bool)>
void withRedraw(AttributeAccessContext& context) {
    set(context, true);
}

/// A forced write reaches every setter here, whatever the path table says.
constexpr AttributeOwner kOwners[] = {
    ownerOfRange(kPositionInFloor, kPosition, getPositionAttribute,
                 withRedraw<setPositionAttribute>),
    ownerOfRange(kDirectionInFloor, kDirection, getDirectionAttribute,
                 withRedraw<setDirectionAttribute>),
    ownerOfRange(kNormalInFloor, kNormal, getNormalAttribute, withRedraw<setNormalAttribute>),

    ownerOfRange(kClassName, kClassId, getClassAttribute),
    ownerOf(kTypeName, getTypeAttribute),
    ownerOfRange(kTypeId, kTypeDefine, getTypeAttribute, setTypeAttribute),
    ownerOfRange(kOwner, kProductClassName, getTypeAttribute),

    ownerOf(kProductKey, getProductAttribute),
    ownerOf(kShownProductCode, getProductAttribute, setProductCodeAttribute),
    ownerOf(kUserCode, getProductAttribute),
    ownerOf(kProductCode, getProductAttribute),
    ownerOf(kSerieId, getProductAttribute),

    ownerOfRange(kManufacturer, kProductNationalCode, getPartTextAttribute),
    ownerOfRange(kDescription, kUserVariable4, getPartTextAttribute, setPartTextAttribute),
    ownerOfRange(kConsecutiveIndex, kUniqueId, getPartTextAttribute),
    ownerOfRange(kCustom, kPropertySet, getUserAttribute, setUserAttribute),

    ownerOf(kStatusId, getStatusAttribute, setStatusAttribute),
    ownerOfRange(kStatusName, kStatusLocksSizes, getStatusAttribute),

    ownerOf(kSystemName, getSystemAttribute),
    ownerOf(kSystemId, getSystemAttribute, setSystemIdAttribute),
    ownerOf(kSystemUserCode, getSystemAttribute),
    ownerOfRange(kSystemTypeName, kSystemTypeId, getSystemTypeAttribute, setSystemTypeAttribute),

    ownerOfRange(kPortCount, kReductionLength, getConnectionAttribute),
    ownerOfRange(kStartPoint, kShapeId, getPathwayGeometryAttribute),
    ownerOfRange(kInsulationThickness, kInsulationMaterial, getInsulationAttribute),

    ownerOf(kMaterial, getPathwayPropertyAttribute),
    ownerOf(kProductVariable1, getPathwayPropertyAttribute),
    ownerOf(kCollarDiameter, getPathwayPropertyAttribute),
    ownerOfRange(kTypeLocked, kSizeLocked, getPathwayPropertyAttribute),
    ownerOf(kDamperPosition, getPathwayPropertyAttribute),
    ownerOf(kNationalCode, getPathwayPropertyAttribute, setPathwayPropertyAttribute),
    ownerOf(kOwnProductVariable1, getPathwayPropertyAttribute, setPathwayPropertyAttribute),
    ownerOfRange(kCollarLength, kGrilleAngle, getPathwayPropertyAttribute,
                 setPathwayPropertyAttribute),
    ownerOfRange(kIfcClassType, kCustomPropertiesModule, getPathwayPropertyAttribute,
                 setPathwayPropertyAttribute),
    ownerOfRange(kIsAutoZoneValve, kIsPartnerToAutoZoneValve, getPathwayPropertyAttribute,
                 setPathwayPropertyAttribute),

    ownerOfRange(kIndexFormatId, kIndexStart, getRunningIndexAttribute, setRunningIndexAttribute),
    ownerOfRange(kDeviceId, kDeviceIdFormatId, getDeviceIdAttribute, setDeviceIdAttribute),
    ownerOfRange(kDeviceIdIsManual, kProductDeviceIdFormat, getDeviceIdAttribute),

    ownerOfRange(kNodeDestination, kNodeId, getFlowNodeAttribute),
    ownerOfRange(kRoomName, kRoomGuid, getRoomAttribute),
    ownerOfRange(kPassedRoomLengths, kPassedRoomCode, getRoomSplitAttribute),

    ownerOfRange(kFireHydrantPressureDrop, kUserFlow, getFlowAttribute, setFlowAttribute),
    ownerOfRange(kUpperFlowLimit, kPressureDropLimitMessage, getFlowLimitAttribute,
                 setFlowLimitAttribute),
    ownerOfRange(kParentPart, kExternalFunction, getExternalPartAttribute,
                 setExternalPartAttribute),
    ownerOfRange(kSoundAttenuation, kSoundGeneration, getSoundAttribute, setSoundAttribute),

    ownerOfRange(kParametricModelBuffer, kSymbolScaling, getCustomGeometryAttribute,
                 setCustomGeometryAttribute),
    ownerOfRange(kPackageParts, kPackageHiding, getPackageAttribute, setPackageAttribute),
    ownerOf(kUpdateDimensionTexts, nullptr, setDimTextUpdateAttribute),
};

}  // namespace

void getPartAttribute(AttributeAccessContext& context) {
    routeGet(kOwners, context);
}

void setPartAttribute(AttributeAccessContext& context) {
    routeSet(kOwners, context);
}
