/*
 * Finds the point where a fitting goes from the axes of its arms, and tells which arms are
 * parallel or opposite. fittingPosition tries the cases from the most bound to the freest: a
 * single arm, nothing moved, a seat on a carrier, a fixed port, and last the meeting of runs. The
 * freer cases slide a point along a line, or solve for one in space, to come nearest to the axes.
 * Outward vectors must have unit length throughout.
 */
#include <algorithm>
#include <array>
#include <functional>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/duc/internal/fitting_arms.h"

namespace fitting {
namespace {

constexpr double kParallelAngle = AcGe::toRadians(5);
/// They come first among a fitting's connections.
constexpr int kPiecesOfMain = 2;

AcGePoint3d footOnAxis(const Arm& arm, const AcGePoint3d& point) {
    return arm.axisPoint + arm.outward * (point - arm.axisPoint).dotProduct(arm.outward);
}

/// How far to go from `start` along a unit direction for the least sum of squared distances to the
/// axes. An axis parallel to the way has no say.
double slideTowardsAxes(const AcGePoint3d& start, const AcGeVector3d& way, Arms arms) {
    double pull = 0.0;
    double weight = 0.0;
    for (const Arm& arm : arms) {
        if (!nearlyParallel(way, arm.outward)) {
            // Only the part of the way that is square to an axis changes the distance to it. From
            // the origin along x, an axis along y through (300, 40, 0) gives a pull of 300 and a
            // weight of 1, so the slide is 300.
            const AcGeVector3d across = way.orthoProject(arm.outward);
            pull += (arm.axisPoint - start).dotProduct(across);
            weight += across.lengthSqrd();
        }
    }
    return weight > 0.0 ? pull / weight : 0.0;
}

AcGePoint3d slid(const AcGePoint3d& start, const AcGeVector3d& way, Arms arms) {
    return start + way * slideTowardsAxes(start, way, arms);
}

/// The point with the least sum of squared distances to axes that are not all parallel.
/// `origin` is any point nearby; working from it keeps the digits in large coordinates.
AcGePoint3d nearestToAllAxes(Arms arms, const AcGePoint3d& origin) {
    constexpr std::array kAxes{AcGeVector3d::kXAxis, AcGeVector3d::kYAxis, AcGeVector3d::kZAxis};
    std::array<AcGeVector3d, 3> rows;
    AcGeVector3d pull;
    for (const Arm& arm : arms) {
        for (size_t row = 0; row < rows.size(); ++row) {
            rows[row] += kAxes[row].orthoProject(arm.outward);
        }
        pull += (arm.axisPoint - origin).orthoProject(arm.outward);
    }
    // Cramer's rule; the divisor is the determinant, which is zero when all axes are parallel. An
    // x axis through (0, 5, 0) and a y axis through (7, 0, 0) give the rows (1, 0, 0), (0, 1, 0),
    // (0, 0, 2) and the pull (7, 5, 0), hence the point (7, 5, 0).
    const auto& [a, b, c] = rows;
    const AcGeVector3d solved =
        b.crossProduct(c) * pull.x + c.crossProduct(a) * pull.y + a.crossProduct(b) * pull.z;
    return origin + solved / a.dotProduct(b.crossProduct(c));
}

bool leavesEveryRun(Arms arms, const AcGePoint3d& position) {
    return std::all_of(arms.begin(), arms.end(), [&](const Arm& arm) {
        return arm.isFixed() || arm.lengthAtHand(position) >= kShortestRun;
    });
}

/// A run follows its end piece along its own axis.
AcGePoint3d endPosition(const Arm& arm, const AcGePoint3d& current) {
    if (arm.isFixed()) {
        return arm.ends.nearEnd;
    }
    const AcGePoint3d foot = footOnAxis(arm, current);
    // A foot that would leave the run shorter than 1, or lie past its far end, is given up for the
    // near end.
    return leavesEveryRun({&arm, 1}, foot) ? foot : arm.ends.nearEnd;
}

AcGePoint3d seatOnCarrier(const Arm& carrier, Arms branches, const AcGePoint3d& current) {
    const AcGePoint3d start = carrier.ends.nearEnd;
    const AcGeVector3d span = carrier.ends.farEnd - start;
    const AcGeVector3d along = span.normal();
    const double foot = (current - start).dotProduct(along);
    // The start at the foot of the old position matters when no branch has a say: the fitting then
    // stays beside where it was.
    const double nearest = foot + slideTowardsAxes(start + along * foot, along, branches);
    // Keeps the seat on the carrier: a branch that meets a carrier of 2000 at 2300 is seated at
    // 2000.
    return start + along * std::clamp(nearest, 0.0, span.length());
}

AcGePoint3d inFrontOfPort(const Arm& fixed, Arms arms) {
    // A fixed arm's outward points into the neighbour, so its reverse leads out of the port. The
    // slide stops at 0, never behind the port.
    const AcGeVector3d ahead = -fixed.outward;
    return fixed.axisPoint + ahead * std::max(0.0, slideTowardsAxes(fixed.axisPoint, ahead, arms));
}

/// Along the axis of a piece of a main to its branches. Beside a kink the other piece leans, and
/// has no say.
AcGePoint3d slidToBranches(const AcGePoint3d& start, const AcGeVector3d& way, Arms arms) {
    const auto leadsOn = [&](const Arm& arm) {
        const double angle = way.angleTo(arm.outward);
        return std::min(angle, AcGe::kPi - angle) <= kLargestKinkOfMain;
    };
    if (std::all_of(arms.begin(), arms.end(), leadsOn)) {
        return slid(start, way, arms);  // A bend or a fork.
    }
    std::vector<Arm> branches;
    // Drops only the pieces of the main that lead on. A later connection counts even when it
    // leaves at a flat angle.
    std::copy_if(arms.begin(), arms.end(), std::back_inserter(branches),
                 [&](const Arm& arm) { return arm.connection >= kPiecesOfMain || !leadsOn(arm); });
    return slid(start, way, branches);
}

AcGePoint3d meetingOfRuns(Arms arms, const AcGePoint3d& current) {
    std::vector<Arm> seated;
    std::copy_if(arms.begin(), arms.end(), std::back_inserter(seated),
                 [](const Arm& arm) { return arm.ends.isRun && arm.ends.seated; });
    if (!seated.empty()) {
        // Seated runs at an angle to each other pin the centre. Parallel ones let it slide along
        // their axis to a branch that was moved.
        return allParallel(seated) ? slidToBranches(current, seated.front().outward, arms)
                                   : current;
    }
    if (const auto main = oppositePair(arms)) {
        // Pieces whose axes lie 20 apart meet halfway, 10 from each; the slide then goes along
        // their mean direction.
        const AcGePoint3d between =
            midpoint(footOnAxis(*main->first, current), footOnAxis(*main->second, current));
        return slid(between, (main->first->outward - main->second->outward).normal(), arms);
    }
    return allParallel(arms) ? current : nearestToAllAxes(arms, current);
}

bool hasMainOfRuns(Arms arms) {
    const auto main = oppositePair(arms);
    return main && main->first->ends.isRun && main->second->ends.isRun;
}

}  // namespace

bool nearlyParallel(const AcGeVector3d& a, const AcGeVector3d& b) {
    const double angle = a.angleTo(b);
    return std::min(angle, AcGe::kPi - angle) <= kParallelAngle;
}

bool allParallel(Arms arms) {
    // True for no arms, where front is never reached. Each arm is compared with the first only, so
    // two others may differ by up to 10 degrees.
    return std::all_of(arms.begin(), arms.end(), [&](const Arm& arm) {
        return nearlyParallel(arm.outward, arms.front().outward);
    });
}

std::optional<OppositePair> oppositePair(Arms arms) {
    for (size_t first = 0; first < arms.size(); ++first) {
        for (size_t second = first + 1; second < arms.size(); ++second) {
            if (arms[first].outward.angleTo(arms[second].outward) > AcGe::kPi - kParallelAngle) {
                // Points into the caller's arms, which must outlive the pair.
                return OppositePair{&arms[first], &arms[second]};
            }
        }
    }
    return std::nullopt;
}

AcGePoint3d fittingPosition(Arms arms, const AcGePoint3d& current, bool sitsOnFirst) {
    if (arms.size() == 1) {
        return endPosition(arms.front(), current);
    }
    // Also catches an empty list, so the cases below have arms to work with.
    if (std::all_of(arms.begin(), arms.end(), [](const Arm& arm) { return arm.ends.seated; })) {
        return current;
    }
    if (sitsOnFirst) {
        return seatOnCarrier(arms.front(), arms.subspan(1), current);
    }
    const auto fixed = std::find_if(arms.begin(), arms.end(), std::mem_fn(&Arm::isFixed));
    // When two runs form the main, the fixed neighbour is a mere branch and does not hold the
    // fitting in front of its port.
    if (fixed != arms.end() && !hasMainOfRuns(arms)) {
        return inFrontOfPort(*fixed, arms);
    }
    const AcGePoint3d meeting = meetingOfRuns(arms, current);
    return leavesEveryRun(arms, meeting) ? meeting : current;
}

}  // namespace fitting
