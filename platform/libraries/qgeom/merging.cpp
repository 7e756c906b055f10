/*
 * Breaks the lines of a host model where an attached body stands in front of them along the view.
 * The body's facets are turned into shadows first; each host element is then taken apart into
 * straight lines, and one cutter writes covered pieces in the hidden line kind and open pieces in
 * their own. An element with newly covered lines is replaced by its pieces, any other keeps its
 * records. The attached model just casts shadows: its records are not added to the host.
 */
#include <cmath>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/qgeom/internal/shadow.h"
#include "platform/libraries/qgeom/views.h"

namespace {

/// A line on a surface is not behind it.
constexpr double kDepthMargin = 0.01;
constexpr double kCurveStep = AcGe::toRadians(7.5);

/// The facets of bodies are convex, so that a fan of triangles fills each.
std::vector<Shadow> shadowsOf(const gm_model& body, const AcGeVector3d& sight) {
    std::vector<Shadow> shadows;
    for (const ModelElement& element : gm_elements(body)) {
        for (const std::vector<AcGePoint3d>& ring : element.rings()) {
            for (size_t index = 2; index < ring.size(); ++index) {
                if (const auto shadow = Shadow::behind({ring[0], ring[index - 1], ring[index]},
                                                       sight, kDepthMargin)) {
                    shadows.push_back(*shadow);
                }
            }
        }
    }
    return shadows;
}

std::vector<ModelEdge> linesOf(const ModelElement& element) {
    if (!element.isCurve()) {
        // Surfaces give no lines, so ModelMerge::add() finds nothing covered in them and keeps
        // their records.
        return element.isSurface() ? std::vector<ModelEdge>() : element.edges();
    }
    const std::vector<AcGePoint3d> points = gm_ellipsePoints(element.curve(), kCurveStep);
    std::vector<ModelEdge> chords;
    for (size_t index = 1; index < points.size(); ++index) {
        chords.push_back({points[index - 1], points[index], element.lineKind()});
    }
    return chords;
}

/// Cuts lines into their open and their covered pieces.
class LineCutter {
public:
    LineCutter(std::vector<Shadow> shadows, const HiddenLineBlock& settings)
        : shadows_(std::move(shadows)),
          hiddenKind_(static_cast<int16_t>(settings.lineKind)),
          gap_(settings.gap),
          shortest_(settings.shortestLine) {}

    bool hasOpenLines() const { return hasOpenLines_; }

    /// Appends the pieces, and answers whether any is newly covered.
    bool cut(const ModelEdge& line, gm_model& pieces) {
        // Lines that are hidden already pass through unchanged and do not count as open.
        if (line.lineKind == hiddenKind_ || line.lineKind == LineKind::kInvisible) {
            gm_addLine(pieces, line.lineKind, line.start, line.end);
            return false;
        }
        const Stretch whole{0, line.start.distanceTo(line.end)};
        const AcGeVector3d along = (line.end - line.start).normal();
        const auto add = [&](int16_t kind, const Stretch& piece) {
            gm_addLine(pieces, kind, line.start + along * piece.from,
                       line.start + along * piece.to);
        };

        std::vector<Stretch> covered = coveredStretches(line.start, along, whole);
        // The hidden piece is written before its stretch is widened, so that the gap comes out of
        // the open pieces. With a gap of 2, a line of 100 covered from 40 to 60 is hidden there
        // and open from 0 to 38 and from 62 to 100.
        for (Stretch& stretch : covered) {
            add(hiddenKind_, stretch);
            stretch = {stretch.from - gap_, stretch.to + gap_};
        }
        for (const Stretch& open : gm_subtract(whole, covered)) {
            // A remnant shorter than the limit is dropped, but a line that nothing covers stays,
            // however short.
            if (covered.empty() || open.length() >= shortest_) {
                add(line.lineKind, open);
                hasOpenLines_ = true;
            }
        }
        return !covered.empty();
    }

private:
    std::vector<Stretch> coveredStretches(const AcGePoint3d& start, const AcGeVector3d& along,
                                          const Stretch& whole) const {
        std::vector<Stretch> shaded;
        for (const Shadow& shadow : shadows_) {
            if (const Stretch stretch = shadow.on(start, along, whole); stretch.length() > 0) {
                shaded.push_back(stretch);
            }
        }
        // Stretches are joined before they are measured: neighbouring triangles that shade 3 each
        // count as 6.
        std::vector<Stretch> joined = gm_unite(whole, std::move(shaded));
        std::erase_if(joined, [&](const Stretch& stretch) {
            // The line's own length caps the limit, so that a short line covered from end to end
            // is still hidden.
            return stretch.length() < std::min(shortest_, whole.length());
        });
        return joined;
    }

    std::vector<Shadow> shadows_;
    int16_t hiddenKind_;
    double gap_;
    double shortest_;
    bool hasOpenLines_ = false;
};

}  // namespace

bool ModelMerge::add(const gm_model& attached) {
    LineCutter cutter(shadowsOf(attached, view_.direction), settings_);
    GeometryModel merged;
    for (const ModelElement& element : gm_elements(host_)) {
        GeometryModel pieces;
        bool isCovered = false;
        for (const ModelEdge& line : linesOf(element)) {
            // Every line has to be cut, even after one is found covered, because the pieces
            // replace the whole element.
            isCovered |= cutter.cut(line, pieces);
        }
        gm_append(merged, isCovered ? pieces.records() : element.records);
    }
    merged.swap(host_);
    return cutter.hasOpenLines();
}
