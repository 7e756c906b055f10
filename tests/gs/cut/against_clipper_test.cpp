// The face breaker, judged by an independent polygon clipper. All is compared in the face's plane.

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <polyclipping/clipper.hpp>
#include <random>

#include "gs/cut/face_breaker.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/geometry/line.h"
#include "platform/host/geometry/matrix.h"
#include "tests/gs/cut/shapes.h"

namespace {

using ClipperLib::Path;
using ClipperLib::Paths;
using Plan = std::vector<AcGePoint2d>;

// Clipper works on integers: 1.2345 becomes 12345, and rounding moves a coordinate by at most
// 0.00005, well below the tolerances of the checks.
constexpr double kIntegersPerUnit = 1e4;
constexpr double kFar = 1e6;

Path pathOf(const Plan& plan) {
    Path path;
    for (const AcGePoint2d& place : plan) {
        path.emplace_back(std::llround(place.x * kIntegersPerUnit),
                          std::llround(place.y * kIntegersPerUnit));
    }
    return path;
}

Path band(double left, double low, double right, double high) {
    return pathOf({{left, low}, {right, low}, {right, high}, {left, high}});
}

// All paths are closed. Execute fills by the even-odd rule unless told otherwise, so the direction
// of an outline does not matter, and what two outlines of the same set both cover counts as empty.
Paths clip(ClipperLib::ClipType operation, const Paths& subject, const Paths& other) {
    ClipperLib::Clipper clipper;
    clipper.AddPaths(subject, ClipperLib::ptSubject, true);
    clipper.AddPaths(other, ClipperLib::ptClip, true);
    Paths result;
    clipper.Execute(operation, result);
    return result;
}

// Clipper's areas are signed and holes run against the outline round them, so the sum takes them
// off. Lengths are scaled by 1e4, hence areas by 1e8.
double areaOf(const Paths& paths) {
    double area = 0;
    for (const Path& path : paths) {
        area += ClipperLib::Area(path);
    }
    return area / (kIntegersPerUnit * kIntegersPerUnit);
}

double outlineLength(const Paths& paths) {
    double length = 0;
    for (const Path& path : paths) {
        for (size_t from = path.size() - 1, to = 0; to < path.size(); from = to++) {
            length += std::hypot(path[to].X - path[from].X, path[to].Y - path[from].Y);
        }
    }
    return length / kIntegersPerUnit;
}

/// The prism's cross-section in a plane whose X axis is level and whose Y axis does not fall.
Paths crossSection(const AcGePoint3dArray& boundary, const AcGeMatrix3d& frame) {
    const AcGeVector2d along = frame.xAxis().convert2d();
    const double run = frame.yAxis().convert2d().dotProduct(along.perpVector());
    const double rise = frame.yAxis().z;
    const bool isUpright = run == 0;

    Plan corners;
    for (const AcGePoint3d& corner : boundary) {
        // The prism is vertical, so each corner moves straight up or down into the plane. Measured
        // along the slope, the distance across grows by 1 / run: at 60° a corner 1000 away lies at
        // Y 2000.
        const AcGeVector2d offset = (corner - frame.origin()).convert2d();
        corners.emplace_back(offset.dotProduct(along),
                             offset.dotProduct(along.perpVector()) / (isUpright ? 1 : run));
    }
    Paths section{pathOf(corners)};
    // Seen from above, an upright plane is a line. A band one integer step to either side of it
    // cuts a sliver from the boundary wherever the line runs inside, and the extent of each sliver
    // in X becomes a strip of practically unlimited height.
    if (isUpright) {
        const Paths stretches =
            clip(ClipperLib::ctIntersection, section, {band(-kFar, -1e-4, kFar, 1e-4)});
        section.clear();
        for (const Path& stretch : stretches) {
            const auto [left, right] = std::minmax_element(
                stretch.begin(), stretch.end(), [](auto a, auto b) { return a.X < b.X; });
            section.push_back(
                band(left->X / kIntegersPerUnit, -kFar, right->X / kIntegersPerUnit, kFar));
        }
    }
    const double height = frame.origin().z;
    if (rise == 0) {
        return height >= kBottom && height <= kTop ? section : Paths();
    }
    // Y climbs by rise per unit. With the origin at 1000, a rise of 0.5 and heights from 0 to
    // 3000, the band runs from -2000 to 4000.
    return clip(ClipperLib::ctIntersection, section,
                {band(-kFar, (kBottom - height) / rise, kFar, (kTop - height) / rise)});
}

class AgainstClipper : public testing::Test {
protected:
    // The engine yields 32 bits, so the fraction stays below 1. Equal limits give exactly that
    // value, on which the convex stars rely.
    double between(double low, double high) { return low + (high - low) * (random_() / 0x1p32); }
    int oneOf(int count) { return static_cast<int>(random_() % count); }

    /// Convex when the two radii are equal.
    Plan star(int corners, double innerRadius, double outerRadius) {
        Plan plan;
        for (int index = 0; index < corners; ++index) {
            // The shift stays below 0.45 of a sector, so the angles rise and the outline cannot
            // cross itself. Even with three corners, neighbours are less than 1.45 * 120 = 174°
            // apart, which keeps the origin inside.
            const double angle = AcGe::kTwoPi * (index + between(0, 0.45)) / corners;
            const double radius = between(innerRadius, outerRadius);
            plan.emplace_back(radius * std::cos(angle), radius * std::sin(angle));
        }
        return plan;
    }

    /// Columns of any height on a common back, with all corners on a grid around the origin.
    Plan comb(int columns, double grid) {
        const int half = columns / 2;
        Plan plan{{(columns - half) * grid, -half * grid}, {-half * grid, -half * grid}};
        for (int column = 0; column < columns; ++column) {
            // With five columns half is 2, and the tips lie from -1 to 3 grid steps, always above
            // the back at -2. Neighbours with equal tips repeat a point, so edges of zero length
            // are tried too.
            const double tip = (1 + oneOf(columns) - half) * grid;
            plan.emplace_back((column - half) * grid, tip);
            plan.emplace_back((column + 1 - half) * grid, tip);
        }
        return plan;
    }

    Plan anyShape(double size) {
        const int kind = oneOf(3);
        const int columns = 3 + oneOf(12);
        return anyWay(kind == 0   ? star(3 + oneOf(6), size, size)
                      : kind == 1 ? star(5 + oneOf(25), size / 5, size)
                                  : comb(columns, 2 * size / columns));
    }

    /// Its edges run along the grid of 1000, or at 45° through its points.
    Plan gridShape() {
        Plan plan = comb(1 + oneOf(10), 1000);
        const bool isDiagonal = oneOf(3) == 0;
        const int turns = oneOf(4);
        for (AcGePoint2d& place : plan) {
            // Turns by 45° and stretches by the root of 2: (1000, 0) becomes (1000, 1000), so the
            // corners stay on the grid without rounding.
            place = isDiagonal ? AcGePoint2d(place.x - place.y, place.x + place.y) : place;
            for (int turn = 0; turn < turns; ++turn) {
                place = {-place.y, place.x};
            }
        }
        return anyWay(plan);
    }

    Plan anyWay(Plan plan) {
        std::rotate(plan.begin(), plan.begin() + oneOf(static_cast<int>(plan.size())), plan.end());
        if (oneOf(2)) {
            std::reverse(plan.begin(), plan.end());
        }
        return plan;
    }

    static AcGeMatrix3d frameAt(const AcGePoint3d& origin, const AcGeVector3d& x, double slope) {
        const AcGeVector3d z = AcGeVector3d::kZAxis;
        // The cosine of kHalfPi comes out near 6e-17 instead of 0, and crossSection, which
        // compares its run with exactly 0, would divide by it. So an upright plane gets the Z axis
        // itself.
        const AcGeVector3d y =
            slope == AcGe::kHalfPi ? z : z.crossProduct(x) * std::cos(slope) + z * std::sin(slope);
        return AcGeMatrix3d::coordSystem(origin, x, y, x.crossProduct(y));
    }

    void expectSameCut(const AcGePoint3dArray& boundary, const Plan& shape,
                       const AcGeMatrix3d& frame) {
        AcGePoint3dArray face;
        EdgeFlagMap flags;
        for (const AcGePoint2d& place : shape) {
            // append returns the index of the new corner, which is also the number of the edge
            // that starts there.
            flags[face.append(frame * AcGePoint3d(place.x, place.y, 0))] = oneOf(2);
        }
        std::vector<PolyPiece> pieces;
        FaceBreaker(boundary, kBottom, kTop).breakFace(face, &flags, pieces);

        Paths cut;
        for (const PolyPiece& piece : pieces) {
            Plan plan;
            for (const AcGePoint3d& point : piece.points) {
                const AcGePoint3d inPlane = frame.inverse() * point;
                EXPECT_NEAR(inPlane.z, 0, 0.01);
                plan.push_back(inPlane.convert2d());
            }
            cut.push_back(pathOf(plan));
            EXPECT_GT(areaVector(piece.points).dotProduct(areaVector(face)), 0);
            expectFlags(piece, face, flags, boundary);
        }

        const Paths expected =
            clip(ClipperLib::ctIntersection, {pathOf(shape)}, crossSection(boundary, frame));
        const double outline = outlineLength(expected);
        // Allows a strip 0.01 wide along the outline, which is 400 of 1e8 for a square of 10000.
        // Two pieces that overlap cancel out in the fill and so show up as a difference. Where
        // nothing is expected, the limit is 0.
        EXPECT_LE(areaOf(clip(ClipperLib::ctXor, cut, expected)), 0.01 * outline);
        // Edges that enclose nothing have no area, but they would be drawn.
        EXPECT_LE(outlineLength(cut), outline + 1);
        withPieces += !pieces.empty();
    }

    static void expectFlags(const PolyPiece& piece, const AcGePoint3dArray& face,
                            const EdgeFlagMap& flags, const AcGePoint3dArray& boundary) {
        const auto edgeAt = [](const AcGePoint3dArray& outline, const AcGePoint3d& point) {
            for (int edge = 0; edge < outline.length(); ++edge) {
                const AcGeLineSeg3d line(outline[edge], outline[(edge + 1) % outline.length()]);
                if (line.length() > 0 && line.distanceTo(point) < 0.001) {
                    return edge;
                }
            }
            return -1;
        };
        for (int index = 1; index < piece.points.length(); ++index) {
            // Not the middle, where a corner of the grid could touch.
            const AcGePoint3d& from = piece.points[index - 1];
            const AcGePoint3d point = from + (piece.points[index] - from) * 0.4321;
            const bool isOnSkin = edgeAt(boundary, {point.x, point.y, 0}) >= 0 ||
                                  point.z < kBottom + 0.001 || point.z > kTop - 0.001;
            const int given = edgeAt(face, point);
            const bool visible = piece.edgeFlags[index - 1];
            // An edge that the face did not have comes from the cut, so it must lie on the skin
            // and be drawn. A face edge inside keeps its flag; for one along the skin either
            // answer is accepted.
            if (given < 0) {
                EXPECT_TRUE(isOnSkin && visible);
            } else if (!isOnSkin) {
                EXPECT_EQ(visible, flags.at(given));
            }
        }
    }

    // Counts the faces of which something was left, so that a test cannot pass on empty cuts
    // alone.
    int withPieces = 0;

private:
    // The fixed seed and a fresh fixture for each test repeat the same shapes, so the traced
    // number leads back to a failing face.
    std::mt19937 random_{20080500};
};

TEST_F(AgainstClipper, FacesOfAnyShapeAndSlope) {
    constexpr int kFaces = 3000;
    for (int number = 0; number < kFaces && !HasFailure(); ++number) {
        SCOPED_TRACE(number);
        const double heading = between(0, AcGe::kTwoPi);
        // The inclined slopes keep off both ends, where run or rise nears 0 and the division
        // stretches the section: at 1.55 it is already 48 times as long.
        const double slopes[] = {0, between(0.01, 1.55), AcGe::kHalfPi};
        const AcGePoint3d origin(between(-6000, 6000), between(-6000, 6000), between(-500, 3500));
        const AcGePoint3dArray boundary = atHeight(0, anyShape(5000));
        const Plan shape = anyShape(number % 5 == 0 ? 25000 : between(500, 8000));
        expectSameCut(
            boundary, shape,
            frameAt(origin, {std::cos(heading), std::sin(heading), 0}, slopes[number % 3]));
    }
    EXPECT_GT(withPieces, kFaces / 2);
}

TEST_F(AgainstClipper, FacesWhoseCornersAndEdgesCoincideWithThePrisms) {
    constexpr int kFaces = 3000;
    for (int number = 0; number < kFaces && !HasFailure(); ++number) {
        SCOPED_TRACE(number);
        // Origins on the grid, at heights from 0 to 3000, put level faces right into the bottom or
        // the top and let their edges run along the sides.
        const AcGePoint3d origin{1000.0 * (oneOf(7) - 3), 1000.0 * (oneOf(7) - 3),
                                 1000.0 * oneOf(4)};
        const AcGePoint3dArray boundary = atHeight(0, gridShape());
        const double slope = number % 4 == 0 ? AcGe::kPi / 4 : 0;
        expectSameCut(boundary, gridShape(), frameAt(origin, AcGeVector3d::kXAxis, slope));
    }
    EXPECT_GT(withPieces, kFaces / 2);
}

}  // namespace
