#pragma once

#include "annotations/section/section_part.h"

/// What is left of one object in a section's volume, in world coordinates.
struct SectionCutRecord {
    AcDbObjectId sourceId;
    GeometryModel model;
    SectionPartCut cut;
    /// The origin, unless the source is a part of the product that is not drawn as a run's outline.
    AcGePoint3d dimLinePosition;
};
