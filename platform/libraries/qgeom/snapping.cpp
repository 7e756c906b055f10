/*
 * Answers an object snap by going through a model's elements and offering candidate points to one
 * PickLine, which keeps the best so far. gm_snapPoint passes over lines that cannot be snapped,
 * then offerCurve and offerEdge turn the snap mode into candidates. Nearness is measured across
 * the line of sight, so depth decides only between points that look equally near. The answer keeps
 * its own depth and is not moved into the view plane.
 */
#include <cmath>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/qgeom/building.h"
#include "platform/libraries/qgeom/views.h"

namespace {

/// Points whose distances from the pick line differ by less are equally near.
constexpr double kEquallyNear = 1e-6;

/// Keeps the best of the points offered: the nearest to the pick line, and of several on one line
/// of sight the one nearest to the pick point.
class PickLine {
public:
    PickLine(const AcGePoint3d& pick, const ModelView& view)
        : pick_(pick), sight_(view.direction.normal()) {}

    const std::optional<AcGePoint3d>& best() const { return best_; }

    void offer(const AcGePoint3d& point) {
        // A NaN kept as the best would make each later gain NaN, and no point could then replace
        // it.
        if (!std::isfinite(missOf(point))) {
            return;
        }
        // The first point gets a gain of 1, which is above the tolerance, so the second half of
        // the condition never reads an empty best_.
        const double gain = best_ ? missOf(*best_) - missOf(point) : 1;
        if (gain > kEquallyNear ||
            (gain > -kEquallyNear && point.distanceTo(pick_) < best_->distanceTo(pick_))) {
            best_ = point;
        }
    }

    AcGePoint3d nearestOn(const ModelEdge& edge) const {
        const AcGeVector3d along = edge.end - edge.start;
        // The edge is measured as it is seen, but the result is taken along the edge in space.
        // Looking down z from a pick at (1.5, 0, 0), an edge from (0, 0, 0) to (3, 0, 4) gives 4.5
        // / 9 = 0.5 and so (1.5, 0, 2). An edge seen end-on has no seen length to divide by, so
        // its true direction is used.
        const AcGeVector3d gauge = seen(along).length() > kEquallyNear ? seen(along) : along;
        if (gauge.isZeroLength()) {
            return edge.start;
        }
        const double at = (pick_ - edge.start).dotProduct(gauge) / gauge.lengthSqrd();
        return edge.start + along * std::clamp(at, 0.0, 1.0);
    }

    /// In a slanting view a circle is an ellipse, so the angle is searched for: among even steps,
    /// then again and again between the neighbours of the best.
    AcGePoint3d nearestOn(const ModelCurve& curve) const {
        constexpr int kSteps = 24;
        constexpr int kRounds = 10;
        double low = 0;
        double high = curve.sweep();
        double bestTurn = 0;
        const auto missAt = [&](double turn) {
            return missOf(curve.pointAt(curve.startAngle + turn));
        };
        // Each round keeps two of 24 steps, a twelfth of the range: a sweep of 360 degrees is
        // tried every 15 degrees, then every 1.25. The new range may reach beyond the arc's ends,
        // which is why covers is asked for each angle.
        for (int round = 0; round < kRounds; ++round) {
            const double step = (high - low) / kSteps;
            for (int index = 0; index <= kSteps; ++index) {
                const double turn = low + step * index;
                if (curve.covers(curve.startAngle + turn) && missAt(turn) < missAt(bestTurn)) {
                    bestTurn = turn;
                }
            }
            low = bestTurn - step;
            high = bestTurn + step;
        }
        return curve.pointAt(curve.startAngle + bestTurn);
    }

private:
    // Taking away the part along the sight this way works only with a unit vector, hence the
    // normal() in the constructor.
    AcGeVector3d seen(const AcGeVector3d& v) const { return v - sight_ * v.dotProduct(sight_); }
    double missOf(const AcGePoint3d& point) const { return seen(point - pick_).length(); }

    AcGePoint3d pick_;
    AcGeVector3d sight_;
    std::optional<AcGePoint3d> best_;
};

bool canBeSnapped(int16_t kind) {
    return kind != LineKind::kHidden && kind != LineKind::kInvisible;
}

void offerCurve(PickLine& pick, ModelSnap mode, const ModelElement& element) {
    const ModelCurve curve = element.curve();
    switch (mode) {
        case ModelSnap::kEnd:
            if (element.form == ElementForm::kArc) {
                pick.offer(curve.pointAt(curve.startAngle));
                pick.offer(curve.pointAt(curve.endAngle));
            }
            break;
        case ModelSnap::kCentre:
            pick.offer(curve.centre);
            break;
        case ModelSnap::kQuadrant: {
            // Counted from a direction that depends on the normal alone, so turning an arc within
            // its plane does not move its quadrants.
            const double first = curve.majorAxis.angleTo(curve.normal.perpVector(), curve.normal);
            for (int quarter = 0; quarter < 4; ++quarter) {
                if (const double angle = first + quarter * AcGe::kHalfPi; curve.covers(angle)) {
                    pick.offer(curve.pointAt(angle));
                }
            }
            break;
        }
        case ModelSnap::kNearest:
            pick.offer(pick.nearestOn(curve));
            break;
    }
}

// Centre and quadrant snaps get nothing from a straight edge.
void offerEdge(PickLine& pick, ModelSnap mode, const ModelEdge& edge) {
    if (mode == ModelSnap::kEnd) {
        pick.offer(edge.start);
        pick.offer(edge.end);
    } else if (mode == ModelSnap::kNearest) {
        pick.offer(pick.nearestOn(edge));
    }
}

}  // namespace

std::optional<AcGePoint3d> gm_snapPoint(const gm_model& model, ModelSnap mode,
                                        const AcGePoint3d& pick, const ModelView& view) {
    PickLine line(pick, view);
    for (const ModelElement& element : gm_elements(model)) {
        if (element.isCurve() && canBeSnapped(element.lineKind())) {
            offerCurve(line, mode, element);
        }
        // Edges are tested by their own line kind, whatever the element's was.
        for (const ModelEdge& edge : element.edges()) {
            if (canBeSnapped(edge.lineKind)) {
                offerEdge(line, mode, edge);
            }
        }
    }
    return line.best();
}
