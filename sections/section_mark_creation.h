#pragma once

#include <optional>

#include "platform/libraries/util/strings.h"
#include "sections/boundary_mark.h"
#include "sections/section_outcome.h"

/// Collects the line and the view direction of a new section mark.
class ZIRNSectionMarkDrawEx : public IBoundaryDraw {
public:
    /// A section looks level, however high the direction was picked. False when that leaves none.
    bool boundary(const AcGePoint3dArray& points, AcGeVector3d direction) override;

    const AcGePoint3dArray& points() const { return points_; }
    /// A unit vector.
    const AcGeVector3d& direction() const { return direction_; }

    /// In world coordinates; nothing when the user gives none.
    static std::optional<AcGePoint3d> askReferencePoint();

private:
    AcGePoint3dArray points_;
    AcGeVector3d direction_;
};

/// Shows the dialog of a new mark, has its line picked and appends it to the working drawing's
/// model space. Without a layer name the mark takes the project's style, and linetype and colour do
/// not count. Unless it is done, `id` is null and nothing is added.
SectionOutcome makeNewSectionMark(AcDbObjectId& id, std::u16string_view layer = {},
                                  std::u16string_view linetype = {}, std::uint16_t colour = 0);
