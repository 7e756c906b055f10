/*
 * Projects a curve onto a plane by asking the derived class for a copy transformed with a
 * projection matrix.
 */
#include "platform/host/database/entities/curve.h"

#include "platform/host/geometry/plane.h"

ACRX_DEFINE_ABSTRACT_HOST_CLASS(AcDbCurve, AcDbEntity);

std::unique_ptr<AcDbCurve> AcDbCurve::getOrthoProjectedCurve(const AcGePlane& plane) const {
    std::unique_ptr<AcDbEntity> shadow;
    if (plane.normal().isZeroLength() ||
        getTransformedCopy(AcGeMatrix3d::projection(plane, plane.normal()), shadow) != Acad::eOk) {
        return nullptr;
    }
    // The cast is unchecked: an override of getTransformedCopy must produce an AcDbCurve whenever
    // it returns eOk.
    return std::unique_ptr<AcDbCurve>(static_cast<AcDbCurve*>(shadow.release()));
}
