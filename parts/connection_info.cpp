#include "parts/connection_info.h"

#include "drawing/coordinates/floor_frame.h"
#include "drawing/database_queries.h"
#include "drawing/extended_data.h"
#include "drawing/modules/optional_modules.h"
#include "parts/connection_describer.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"
#include "platform/records/exchange_record.h"
#include "platform/records/part_types.h"
#include "store/product_error.h"

namespace {

constexpr double kParallelTolerance = 1e-6;
/// So far out on the line of sight that the nearer of two points is the one further along it.
constexpr double kFarAway = 1e8;

const char16_t* kindOfForeign(const AcDbEntity& entity) {
    if (qmeInterface().isCableTrayEntity(entity.objectId())) {
        return u"Cabletray";
    }
    if (qmeInterface().isModuleEntity(entity.objectId())) {
        return u"QME object";
    }
    return hasZirnXData(&entity) ? u"Korvex Block" : u"AutoCAD Object";
}

}  // namespace

ConnectionInfoEx::ConnectionInfoEx(AcDbObjectId id, int index, const ReferenceLine* reference,
                                   bool valid)
    : id_(id), index_(index), reference_(reference), valid_(valid) {
    const AcDbObjectPointer<AcDbEntity> entity(id);
    if (!entity || !describe(*entity)) {
        throw ProductError("Invalid part!");
    }
}

bool ConnectionInfoEx::describe(const AcDbEntity& entity) {
    if (const auto* describer = dynamic_cast<const ConnectionDescriber*>(&entity)) {
        const ReferenceLine line = reference_ ? *reference_ : ReferenceLine();
        return describer->getConnectionInfo(line.point, line.direction, *this);
    }
    if (!describeLabelled(entity)) {
        position_ = entityBasePoint(entity);
        name_ = kindOfForeign(entity);
    }
    return true;
}

bool ConnectionInfoEx::describeLabelled(const AcDbEntity& entity) {
    std::int32_t systemType = 0;
    std::int32_t systemId = 0;
    ustr userCode;
    if (getXDataInt(&entity, XDataKey::kSystemType, systemType) <= 0 ||
        getXDataInt(&entity, XDataKey::kSystemId, systemId) <= 0 ||
        getXDataText(&entity, XDataKey::kUserCode, userCode) < 0) {
        return false;
    }
    partType_ = PartType::kLabelledEntity;
    setSystemId(systemId);
    setSystemType(systemType);
    extraCode_ = static_cast<std::int16_t>(getXDataSystemType(&entity));

    AcGePoint3dArray stretchPoints;
    if (entity.getStretchPoints(stretchPoints) == Acad::eOk && !stretchPoints.isEmpty()) {
        position_ = firstEndPoint_ = secondEndPoint_ = stretchPoints[0];
    }
    return true;
}

void ConnectionInfoEx::setText(const char16_t* text) {
    if (text) {
        text_ = text;
    }
}

void ConnectionInfoEx::setLongText(const char16_t* text) {
    if (text) {
        longText_ = decltype(ExchangeRecord::longText)::cutToFit(text);
    }
}

void ConnectionInfoEx::setEndPoints(const AcGePoint3d& point, const AcGePoint3d& start,
                                    const AcGePoint3d& end) {
    endPointsSet_ = true;
    position_ = firstEndPoint_ = secondEndPoint_ = point;
    hasEndPoints_ = reference_ &&
                    (end - start).isParallelTo(reference_->direction, AcGeTol(kParallelTolerance));
    if (hasEndPoints_) {
        const AcGePoint3d far = AcGePoint3d() + reference_->direction * kFarAway;
        const bool endIsFurther = end.distanceTo(far) < start.distanceTo(far);
        firstEndPoint_ = endIsFurther ? start : end;
        secondEndPoint_ = endIsFurther ? end : start;
    }
}

bool ConnectionInfoEx::toRecord(ExchangeRecord& record) const {
    record.typeCode = partType_;
    record.systemId = systemId_;
    record.systemType = systemType_;
    record.size = size_;
    record.point1 = toFloorPoint(endPointsSet_ ? firstEndPoint_ : position_);
    record.point2 = toFloorPoint(endPointsSet_ ? secondEndPoint_ : position_);
    record.value = value_;
    record.longText = longText_;
    record.text = text_;
    return true;
}
