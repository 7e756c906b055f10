#pragma once

#include <vector>

#include "editing/pick/line_of_sight.h"
#include "parts/connection_info.h"
#include "platform/host/database/types.h"

struct resbuf;

/// Where a pick looks, in world coordinates.
class ISearchArea {
public:
    virtual ~ISearchArea() = default;

    /// By the object's own test.
    virtual bool containsObject(AcDbObjectId id) const = 0;
    /// Appends what the host draws across the area and `filter`, which may be null, admits. False
    /// when there is none.
    virtual bool crossingPolygon(AcDbObjectIdArray& ids, const resbuf* filter) const = 0;
    /// Towards the viewer.
    virtual AcGeVector3d direction() const = 0;
    virtual AcGePoint3d centre() const = 0;

    /// Along which an object that was found describes itself.
    ReferenceLine referenceLine() const { return {centre(), direction()}; }
};

/// A circle around the picked point, seen along the direction that the view has now.
class CircleSearchArea final : public ISearchArea {
public:
    CircleSearchArea(const AcGePoint3d& centre, double radius);

    bool containsObject(AcDbObjectId id) const override;
    bool crossingPolygon(AcDbObjectIdArray& ids, const resbuf* filter) const override;
    AcGeVector3d direction() const override { return sight_.direction; }
    AcGePoint3d centre() const override { return sight_.point; }

private:
    /// In user coordinates.
    std::vector<AcGePoint3d> buildCirclePoints() const;

    LineOfSight sight_;
};

/// The object as it is seen along `line`, which must outlive the answer. Nothing for one that
/// cannot describe itself.
std::optional<ConnectionInfoEx> describeAlong(const ReferenceLine& line, AcDbObjectId id,
                                              int index = 0, bool valid = true);
