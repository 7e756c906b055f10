#pragma once

#include <optional>
#include <span>
#include <vector>

#include "platform/libraries/qgeom/building.h"

/// A stretch of a line, by the line's parameter.
struct Stretch {
    double from = 0;
    double to = 0;

    double length() const { return to - from; }
    /// Keeps the part where `value + slope * t` is not negative.
    void keepWhereNotNegative(double value, double slope);
};

/// What is left of `whole`, in order, without the stretches to be removed, which may overlap.
std::vector<Stretch> gm_subtract(const Stretch& whole, std::vector<Stretch> removed);
/// What the stretches take of `whole`, in order, with those that meet made one.
std::vector<Stretch> gm_unite(const Stretch& whole, std::vector<Stretch> stretches);

/// A round or rectangular cut through a duct, a pipe or a casing, somewhere in space. Tubes are
/// made by lining these up.
struct CrossSection {
    AcGePoint3d centre;
    AcGeVector3d axis{1, 0, 0};  ///< A unit vector.
    AcGeVector3d up{0, 0, 1};    ///< A unit vector across the axis; the height lies along it.
    double width = 0;
    double height = 0;  ///< Of a round one the diameter, as is the width.
    bool isRound = true;

    /// The vectors need not be unit vectors, nor square to each other.
    static CrossSection round(const AcGePoint3d& centre, const AcGeVector3d& axis, double diameter);
    static CrossSection rectangular(const AcGePoint3d& centre, const AcGeVector3d& axis,
                                    const AcGeVector3d& up, double width, double height);

    AcGeVector3d side() const { return up.crossProduct(axis); }

    CrossSection movedTo(const AcGePoint3d& point) const;
    CrossSection advanced(double distance) const { return movedTo(centre + axis * distance); }
    /// The same cut, facing the other way.
    CrossSection reversed() const;
    /// Larger by `margin` on every side, but never smaller than nothing.
    CrossSection grown(double margin) const;
    /// The matrix must be rigid.
    CrossSection transformed(const AcGeMatrix3d& matrix) const;
    /// The same cut, described so that a tube from `other` to it has the least twist.
    CrossSection alignedWith(const CrossSection& other) const;

    /// Points of the rim, right-handed about the axis. A round rim starts at the top. A rectangle
    /// gives its corners for a count of 4, else needs a multiple of 8 and starts at the top too.
    std::vector<AcGePoint3d> rim(int count) const;
    /// The corners, or kRoundFacets points.
    std::vector<AcGePoint3d> rim() const { return rim(isRound ? kRoundFacets : 4); }
    /// The point of the rim that lies furthest along `direction`; of a whole side, its middle.
    AcGePoint3d outermost(const AcGeVector3d& direction) const;

    /// Where the line `point + t * direction` is inside the tube that starts here and runs on for
    /// `length`.
    std::optional<Stretch> pierce(const AcGePoint3d& point, const AcGeVector3d& direction,
                                  double length) const;
};

/// The sections of a bend, at most 15 degrees apart. `start` faces `corner`, and the bend leaves
/// that along `leaving`, as far as it came.
std::vector<CrossSection> gm_bendSections(const CrossSection& start, const AcGePoint3d& corner,
                                          const AcGeVector3d& leaving);

/// The point about which that bend turns. It has none when it runs straight on.
AcGePoint3d gm_bendPivot(const CrossSection& start, const AcGePoint3d& corner,
                         const AcGeVector3d& leaving);

/// The mesh through two or more aligned sections. It draws the long edges of a rectangular tube
/// and no others: the rims belong to the caps.
void gm_addMantle(gm_model& model, int16_t kind, std::span<const CrossSection> sections,
                  int facets = kRoundFacets);
/// The face that closes a tube.
void gm_addCap(gm_model& model, int16_t kind, const CrossSection& section,
               int facets = kRoundFacets);
