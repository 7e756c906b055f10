#pragma once

#include <optional>
#include <span>
#include <vector>

#include "platform/libraries/duc/fitting_calculation.h"

namespace fitting {

/// No run is made shorter than this, and nearer points give no direction.
constexpr double kShortestRun = 1.0;

/// One neighbour of the fitting that is being calculated.
struct Arm {
    int connection = 0;
    RunEnds ends;
    SizeTriple size;
    int16_t insulation = 0;
    AcGeVector3d up;
    double fitOnLength = 0.0;

    AcGePoint3d axisPoint;
    /// Away from the fitting: at first along the neighbour as it stands, and once the fitting has
    /// its position, as it is going to stand.
    AcGeVector3d outward;

    bool isFixed() const { return !ends.isRun; }
    /// How far the neighbour reaches from the fitting's position.
    double lengthAtHand(const AcGePoint3d& position) const {
        return (ends.farEnd - position).dotProduct(outward);
    }
};

using Arms = std::span<const Arm>;

/// Two arms that continue each other.
struct OppositePair {
    const Arm* first;
    const Arm* second;

    bool holds(const Arm& arm) const { return &arm == first || &arm == second; }
};

/// Within 5 degrees of one line, in either sense.
bool nearlyParallel(const AcGeVector3d& a, const AcGeVector3d& b);
bool allParallel(Arms arms);
/// The first two arms that lie more than 175 degrees apart.
std::optional<OppositePair> oppositePair(Arms arms);

/// Where the fitting goes. A run that was moved stays where it was put, a fitting at which nothing
/// was moved keeps its place, and curved mains are not straightened.
/// With `sitsOnFirst` the first arm is a run that passes through and carries the fitting.
AcGePoint3d fittingPosition(Arms arms, const AcGePoint3d& current, bool sitsOnFirst);

/// What the legs of a fitting depend on, besides its arms.
struct LegRules {
    AcGeVector3d normal;  ///< the fitting's direction
    bool isPipe = false;
};

/// From the corner to where the arc of a bend begins. `widest` is the arm that gives the size.
double bendLeg(const Arm& a, const Arm& b, const Arm& widest, double radiusPerWidth,
               const LegRules& rules);

/// From the centre of a branch to where `arm` is clear of all the other arms.
double branchLeg(const Arm& arm, Arms all, const LegRules& rules);

/// `wanted` when that is 0 or more, else what the two sizes need.
double reductionLength(int wanted, SizeTriple a, SizeTriple b, bool isPipe);

}  // namespace fitting
