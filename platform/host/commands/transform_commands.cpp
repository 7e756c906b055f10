#include <cmath>

#include "platform/host/commands/copy_option.h"
#include "platform/host/commands/entity_edits.h"
#include "platform/host/commands/selection_prompt.h"
#include "platform/host/commands/user_plane.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/host/geometry/angle.h"

// The commands that move, turn, scale, mirror and copy whole entities. They ask all their
// questions even when nothing is selected, so that a script keeps its place.

namespace {

/// More copies than this are a slip of the finger, which would keep the host busy for hours.
constexpr long long kMostArrayCells = 100'000;

AcGeMatrix3d displacement(const AcGePoint3d& base, const AcGePoint3d& target) {
    return AcGeMatrix3d::translation(target - base);
}

AcGeMatrix3d turning(const AcGePoint3d& base, double angle) {
    return AcGeMatrix3d::rotation(angle, userPlane().zAxis(), base);
}

AcGeMatrix3d turningTowards(const AcGePoint3d& base, const AcGePoint3d& target) {
    return turning(base, (userPlane().inverse() * (target - base)).convert2d().angle());
}

AcGeMatrix3d scaling(const AcGePoint3d& base, double factor) {
    if (!(factor > 0)) {
        failCommand("The scale factor must be positive.");
    }
    return AcGeMatrix3d::scaling(factor, base);
}

AcGeMatrix3d scalingByDistance(const AcGePoint3d& base, const AcGePoint3d& target) {
    return scaling(base, base.distanceTo(target));
}

AcGeMatrix3d mirroring(const AcGePoint3d& first, const AcGePoint3d& second) {
    const AcGeVector3d normal = (second - first).crossProduct(userPlane().zAxis());
    if (normal.isZeroLength()) {
        failCommand("The two points do not make a mirror line.");
    }
    return AcGeMatrix3d::mirroring(first, normal.normal());
}

template <AcGeMatrix3d (*matrixOf)(const AcGePoint3d&, const AcGePoint3d&)>
void transformByTwoPoints() {
    const auto selection = askSelection();
    const AcGePoint3d base = askPoint("Base point: ");
    CopyOption copy;
    const AcGeMatrix3d matrix = matrixOf(base, copy.askPoint("Target point", base));
    transformEach(copy.targets(selection), matrix);
}

void rotate() {
    const auto selection = askSelection();
    const AcGePoint3d base = askPoint("Base point: ");
    CopyOption copy;
    const AcGeMatrix3d matrix = turning(base, AcGe::toRadians(copy.askReal("Rotation angle")));
    transformEach(copy.targets(selection), matrix);
}

void scale() {
    const auto selection = askSelection();
    const AcGePoint3d base = askPoint("Base point: ");
    CopyOption copy;
    const AcGeMatrix3d matrix = scaling(base, copy.askReal("Scale factor"));
    transformEach(copy.targets(selection), matrix);
}

void mirror() {
    const auto selection = askSelection();
    const AcGePoint3d first = askPoint("First point of the mirror line: ");
    const AcGeMatrix3d matrix =
        mirroring(first, askPoint("Second point of the mirror line: ", &first));
    const bool erasesOriginals = askYesOrNo("Erase the originals? [Yes/No] <No>: ", false);
    transformEach(erasesOriginals ? selection : copyEntities(selection), matrix);
}

void copy() {
    const auto selection = askSelection();
    const AcGePoint3d base = askPoint("Base point: ");
    while (const auto target = askPointOrEnter("Target point or <end>: ", &base)) {
        transformEach(copyEntities(selection), displacement(base, *target));
    }
}

int askCount(std::string_view prompt) {
    const int count = askInteger(prompt);
    if (count < 1) {
        failCommand("The number must be at least 1.");
    }
    return count;
}

void requireFewCells(long long cells) {
    if (cells > kMostArrayCells) {
        failCommand("An array has at most " + std::to_string(kMostArrayCells) + " cells.");
    }
}

void arrayInRows(EntityIds selection) {
    const int rows = askCount("Number of rows: ");
    const int columns = askCount("Number of columns: ");
    const AcGeVector3d toNextRow = userPlane().yAxis() * askReal("Distance between rows: ");
    const AcGeVector3d toNextColumn = userPlane().xAxis() * askReal("Distance between columns: ");
    requireFewCells(1LL * rows * columns);
    for (int cell = 1; cell < rows * columns; ++cell) {
        const AcGeVector3d offset = toNextRow * (cell / columns) + toNextColumn * (cell % columns);
        transformEach(copyEntities(selection), AcGeMatrix3d::translation(offset));
    }
}

void arrayAround(EntityIds selection) {
    const AcGePoint3d centre = askPoint("Centre point: ");
    const int count = askCount("Number of items: ");
    const double angle = askAngle("Angle to fill <360>: ", AcGe::kTwoPi);
    requireFewCells(count);
    // On a full circle the last item must not fall on the first.
    const bool isFull = std::abs(angle) >= AcGe::kTwoPi - AcGeTol::kDefault;
    const int steps = isFull ? count : count - 1;
    for (int item = 1; item < count; ++item) {
        transformEach(copyEntities(selection), turning(centre, angle * item / steps));
    }
}

void array() {
    const auto selection = askSelection();
    const bool isPolar = askKeyword("Type of array [Rectangular/Polar] <R>: ", "Rectangular Polar",
                                    "Rectangular") == "Polar";
    isPolar ? arrayAround(selection) : arrayInRows(selection);
}

const BuiltInCommands kCommands{
    {"MOVE", transformByTwoPoints<displacement>},
    {"ROTATE", rotate},
    {"ROTATE3D", rotate},
    {"SCALE", scale},
    {"MOCORO", scale},
    {"MIRROR", mirror},
    {"GRIP_MOVE", transformByTwoPoints<displacement>},
    {"DROPGEOM", transformByTwoPoints<displacement>},
    {"GRIP_ROTATE", transformByTwoPoints<turningTowards>},
    {"GRIP_SCALE", transformByTwoPoints<scalingByDistance>},
    {"GRIP_MIRROR", transformByTwoPoints<mirroring>},
    {"COPY", copy},
    {"ARRAY", array},
};

}  // namespace
