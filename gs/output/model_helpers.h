#pragma once

// What entities share in looking at, adding to and snapping on their geometry models.

#include "platform/host/database/types.h"
#include "platform/host/error_status.h"
#include "platform/host/geometry/arrays.h"
#include "platform/libraries/qgeom/views.h"

class AcGiViewportDraw;

// These set direction and up vector, and leave the view's settings alone.

void setPlanView(ModelView& view);
void setViewFromViewport(ModelView& view, AcGiViewportDraw& draw);
/// `direction` runs from the eye into the drawing.
void setViewDirection(ModelView& view, const AcGeVector3d& direction);
/// That of the current viewport; the plan when it cannot be read.
void setCurrentViewDirection(ModelView& view);

/// How what stands in a turned block is looked at, in the coordinates of that block.
ModelView viewInBlock(ModelView view, const AcGeMatrix3d& worldToBlock);

/// The view that the host hands to `getOsnapPoints`.
ModelView viewOf(const AcGeMatrix3d& worldToEye);

/// An axis line from `start` to `start + along`.
void addModelSegment(gm_model& model, const AcGePoint3d& start, const AcGeVector3d& along);
void addModelElement(gm_model& model, std::int16_t kind, const AcGePoint3d& start,
                     const AcGePoint3d& end);

/// Answers `getOsnapPoints` from the lines that the model shows in the view; hidden ones have no
/// snap points. Always `eOk`.
Acad::ErrorStatus osnapPointsOfModel(const gm_model& model, AcDb::OsnapMode mode, int marker,
                                     const AcGePoint3d& pickPoint, const AcGePoint3d& lastPoint,
                                     const AcGeMatrix3d& viewTransform,
                                     AcGePoint3dArray& snapPoints, AcDbIntArray& geometryIds);
