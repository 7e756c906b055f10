#pragma once

// A revision mark is a reference to an anonymous block of the host: an arrow around a short text.

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/point.h"
#include "platform/libraries/util/labels.h"
#include "platform/records/style_records.h"

class AcDbEntity;

/// The values of `CQmRevisionMark::markType`. They stand in drawings; any other draws nothing.
namespace RevisionMarkType {
inline constexpr int kTriangleWithCircle = 0;
inline constexpr int kBlockArrow = 1;
inline constexpr int kTriangle = 2;
inline constexpr int kArrowHead = 3;
}  // namespace RevisionMarkType

/// Builds revision marks in the working drawing.
class RevisionMarkMaker {
public:
    /// Appends a mark to the current space, with its tip at `position` and its body along
    /// `direction`; its text reads along the user's X axis. `id` is null after a failure, which
    /// leaves no block behind.
    void createMark(AcDbObjectId& id, const AcGePoint3d& position, const AcGeVector3d& direction,
                    const CQmRevisionMark& mark);

private:
    AcDbObjectId buildBlock() const;
    AcDbObjectId place(AcDbObjectId block, const AcGePoint3d& position, double rotation) const;
    void writeMarkData(AcDbObjectId reference);

    CQmRevisionMark mark_;
    vyllayerinfotype style_;
};

/// Builds a mark anew after its properties were edited. `entity` is open for write; on success it
/// is erased and closed, and the pointer leads to its successor, open for write. After a failure
/// the old mark is as it was.
bool replaceRevisionMark(AcDbEntity*& entity, const CQmRevisionMark& mark);
