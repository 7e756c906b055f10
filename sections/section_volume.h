#pragma once

// What making and updating a section both derive from its mark and its options.

#include <cstdint>
#include <optional>

#include "annotations/section/section_mark.h"

inline AcGeVector3d inPlan(const AcGeVector3d& vector) {
    return {vector.x, vector.y, 0};
}

struct SectionVolume : SectionMarkData {
    std::optional<AcGePoint3d> referencePoint;
};

/// Nothing for what is no live mark, and for one with too few points, no depth behind its section
/// line, no room between its levels or values that are not finite.
std::optional<SectionVolume> volumeOfMark(AcDbObjectId markId);

/// A unit vector from the eye into the model: level for a section line, downwards for a polygon.
AcGeVector3d viewDirectionOf(const SectionMarkData& mark);

/// Lays what is seen from a section line flat into the plan, with heights along Y turned by
/// `drawingAngle` and the eye above. The outline's first point stays where it is. A polygon section
/// is a plan already: the identity.
AcGeMatrix3d worldToView(const SectionMarkData& mark, double drawingAngle);

/// The section line, or a polygon's corners, at a level of the world.
AcGePoint3dArray sectionLineAt(const SectionMarkData& mark, double level,
                               const AcGeMatrix3d& transform);

/// The `GS::FilterFlag`s that choose what is cut.
std::uint32_t filterFlagsOf(const SectionOptions& options);
