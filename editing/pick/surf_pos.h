#pragma once

#include <optional>

#include "editing/draw_operation.h"
#include "editing/pick/database_searchers.h"

struct Levels {
    double top = 0;
    double centre = 0;
    double bottom = 0;
    double connection = 0;
};

/// Lets the user pick an object and measures its levels: a part, an object of the electrical module
/// or an entity of the host. One in an external reference has the levels of its own drawing.
class ZIRNSurfPos : public ZIRNDraw {
public:
    ZIRNSurfPos();

    /// False after a cancel, and for what has no levels, such as an accessory.
    bool run();

    /// Both are nothing unless the last run has succeeded.
    std::optional<Levels> getWorldLevels() const { return levels_; }
    /// Above the floor of the working drawing.
    std::optional<Levels> getFloorLevels() const;

private:
    bool pick();
    bool pickInReferences();
    bool pickHostEntity(bool inReferences);
    bool take(const std::optional<SearchHit>& hit);
    std::optional<Levels> measure() const;

    AcDbObjectId object_;
    /// In the coordinates of the object's drawing, through the place at which it is measured.
    LineOfSight sight_;
    std::optional<Levels> levels_;
};
