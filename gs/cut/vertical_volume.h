#pragma once

#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "platform/host/geometry/arrays.h"
#include "platform/host/geometry/curve.h"

class AcGePolyline3d;

/// The prism that a section cuts out of the model: a boundary in plan, of any shape and winding,
/// between two levels. Its skin belongs to it.
///
/// Side faces are met in plan, so levels as far off as 1e99 cost no precision.
class VerticalVolume {
public:
    /// What is nearer than this to a side face lies on it.
    static constexpr double kSkin = 0.01;
    /// Lines and faces that miss a level by no more than this were meant to lie on it.
    static constexpr double kRounding = 1e-4;

    /// A side face, as its edge in plan.
    struct SideFace {
        AcGePoint2d start;
        AcGePoint2d end;

        /// Of unit length, pointing to either side.
        AcGeVector3d normal() const;
        bool isNear(const AcGePoint2d& place) const;
        /// How far along the way from `a` to `b`, from 0 to 1, the side is met; ends count.
        /// Nothing for a way that is parallel to it.
        std::optional<double> crossing(const AcGePoint2d& a, const AcGePoint2d& b) const;
        /// Likewise, where the way comes onto the side's skin, and leaves it.
        std::pair<double, double> passageOfSkin(const AcGePoint2d& a, const AcGePoint2d& b) const;
    };

    enum class Stretch { kInside, kBesideIt, kBeyondTheLevels, kNone };

    /// A place on a segment, and where the segment lies from there to the next such place.
    struct Cut {
        double share;  ///< Of the segment, from 0 to 1.
        std::optional<size_t> face;
        Stretch ahead = Stretch::kNone;
    };

    /// The boundary's heights are ignored; it may repeat its first point. With fewer than three
    /// points there are no sides, and all between the levels is inside.
    VerticalVolume(const AcGePoint3dArray& boundary, double bottom, double top);
    virtual ~VerticalVolume() = default;

    double bottom() const { return bottom_; }
    double top() const { return top_; }
    /// Side face i starts at corner i.
    std::span<const AcGePoint2d> corners() const { return corners_; }
    std::span<const SideFace> sideFaces() const { return sideFaces_; }
    /// Levels that are equal or in the wrong order leave no room between the sides.
    bool isEmpty() const { return sideFaces_.empty() ? top_ < bottom_ : top_ <= bottom_; }

    /// `onBoundary` tells whether the point lies on a side face. It is left as it was for a point
    /// beyond the levels.
    bool isInside(const AcGePoint3d& point, bool& onBoundary) const;
    /// For a point on a side face: whether `direction` leads inside.
    bool isInsideToward(const AcGePoint3d& point, const AcGeVector3d& direction) const;
    /// As `isInside`, but forgives rounding at the levels.
    bool holds(const AcGePoint3d& point) const;
    /// The first side face on which the place lies.
    std::optional<size_t> sideFaceAt(const AcGePoint2d& place) const;

    /// Both ends, and between them in order the places where the segment meets a side face. Filter
    /// and breakers all go by this. It does not cut at the levels: a stretch lies where its middle
    /// does.
    std::vector<Cut> cutsAlong(const AcGePoint3d& a, const AcGePoint3d& b) const;

    /// Whether some of it lies in the prism or on its skin. A curve is judged by its chords.
    bool touchesCurve(const AcGeCurve3d& curve) const;
    bool touchesPolyline(std::span<const AcGePoint3d> points) const;
    /// Also true for a face so large that its outline stays clear of the prism.
    bool touchesFace(std::span<const AcGePoint3d> points) const;

private:
    int countCrossings(const AcGePoint3d& point, bool& onBoundary) const;
    bool isBetweenLevels(double height) const;
    std::vector<Cut> meetingsWithSides(const AcGePoint2d& a, const AcGePoint2d& b) const;
    std::optional<Cut> cutAtCorner(size_t corner, const AcGePoint2d& a, const AcGePoint2d& b) const;
    std::optional<Cut> endOfGrazing(const AcGePoint2d& a, const AcGePoint2d& b, double from,
                                    double to) const;
    bool touchesSegment(const AcGePoint3d& a, const AcGePoint3d& b) const;
    bool piercesFace(std::span<const AcGePoint3d> points) const;

    std::vector<AcGePoint2d> corners_;
    std::vector<SideFace> sideFaces_;
    double bottom_;
    double top_;
};

/// The ends of the chords that stand for a curve in the cut: 16 chords, or on a long curve chords
/// of about 100 units.
AcGePoint3dArray chordPoints(const AcGeCurve3d& curve);
