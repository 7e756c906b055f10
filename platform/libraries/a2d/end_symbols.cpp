/*
 * Marks a run seen end-on with an invisible cap the size of the cut and one or two diagonals
 * through its centre, aimed at points of its rim.
 */
#include "platform/libraries/a2d/end_symbols.h"

#include "platform/records/system_types.h"

void za2_drawEndSymbol(gm_model& model, const CrossSection& cut, EndOrientation orientation,
                       int systemType) {
    const double share = orientation == EndOrientation::kNearCut ? 1 : 0.5;
    const std::vector<AcGePoint3d> eighths = cut.rim(8);
    const auto addDiagonalTo = [&](const AcGePoint3d& corner) {
        // Half a diagonal: the whole way to the rim at share 1, midway at 0.5.
        const AcGeVector3d half = (corner - cut.centre) * share;
        gm_addLine(model, LineKind::kDetail, cut.centre + half, cut.centre - half);
    };
    gm_addCap(model, LineKind::kInvisible, cut);
    addDiagonalTo(eighths[1]);
    if (systemType == SystemType::kSupplyAir) {
        addDiagonalTo(eighths[3]);
    }
}
