/*
 * Draws ducts, pipes and their fittings into a gm_model, as single lines, as flat contours or as
 * meshes. A Sketch is a small value that holds the target model, the options, the view, a cover
 * flag and a list of obstacles; its variants are copies that write into the same model. Shapes
 * such as tubes and bends become lists of cross sections that go to sweep, which picks the axis
 * line, the contours or a mesh. Most line work ends in polyline and line, where a cover drops it
 * and obstacles cut it. Circles and bend arcs go straight to the model, so obstacles do not cut
 * them.
 */
#include "platform/libraries/a2d/internal/sketch.h"

#include <cmath>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/system_types.h"

namespace {

/// Directions nearer to each other than this look the same.
constexpr double kSightTolerance = AcGe::toRadians(0.5);
// A smaller twist counts as none, so that rounding in the directions does not turn a plain bend
// into one that changes its form.
constexpr double kLeastTwist = AcGe::toRadians(0.01);
constexpr double kThreadDiameter = 1;
constexpr double kArrowHeadShare = 0.35;

// Keeps the centre and the axis but drops size and shape, so that sweep can build a thin mesh
// along the same path.
CrossSection threadOf(const CrossSection& section) {
    return CrossSection::round(section.centre, section.axis, kThreadDiameter);
}

// The cross product puts the normal at right angles to the start's axis. Turning about it leads
// from that axis towards the leaving one.
AcGeVector3d bendNormal(const CrossSection& start, const AcGeVector3d& leaving) {
    return start.axis.crossProduct(gm_perpendicular(start.axis, leaving));
}

/// The path of one point of a bend's first section.
void addBendArc(gm_model& model, int16_t kind, const AcGePoint3d& point, const CrossSection& start,
                const AcGePoint3d& corner, const AcGeVector3d& leaving) {
    const AcGeVector3d normal = bendNormal(start, leaving);
    // The centre is the foot of the point on the bend's own axis, so points at different heights
    // turn in parallel planes about one common line.
    const AcGePoint3d centre =
        gm_projectOntoLine(point, gm_bendPivot(start, corner, leaving), normal);
    // In a bend that is tighter than its duct is wide, the inner side has no room for an arc.
    if ((centre - point).dotProduct(normal.crossProduct(start.axis)) > kNoLength) {
        // The arc ends where the point lands when it is turned by the angle between the two axes,
        // for example a quarter turn for a bend of 90 degrees.
        gm_addArc(model, kind, centre, normal, point,
                  AcGeMatrix3d::rotation(start.axis.angleTo(leaving), normal, centre) * point);
    }
}

/// Turns and reshapes a bend's sections, each a little more, so that the last lies like `goal`.
/// False when it does so already.
bool easeInto(std::vector<CrossSection>& sections, const CrossSection& goal) {
    const CrossSection last = sections.back();
    const CrossSection wanted = goal.alignedWith(last);
    // The sine of the signed angle between the two up directions, taken about the axis. If the
    // wanted one is turned by 30 degrees, the product is 0.5 and the arcsine gives 30 degrees
    // back. It can tell angles from -90 to 90 degrees, so the goal is aligned with the last
    // section first.
    const double twist = std::asin(last.up.crossProduct(wanted.up).dotProduct(last.axis));
    const double widening = wanted.width - last.width;
    if (last.isRound || (std::abs(twist) < kLeastTwist && std::abs(widening) < kNoLength)) {
        return false;
    }
    // The first section is left alone because it has to fit the piece before the bend. With five
    // sections the others get shares of 0.25, 0.5, 0.75 and 1, so a twist of 20 degrees grows by 5
    // degrees a step. A lone section never enters the loop, which also keeps the division from
    // meeting zero.
    for (size_t index = 1; index < sections.size(); ++index) {
        const double share = static_cast<double>(index) / (sections.size() - 1);
        CrossSection& section = sections[index];
        section.up = AcGeMatrix3d::rotation(twist * share, section.axis, {}) * section.up;
        section.width += widening * share;
        section.height += (wanted.height - last.height) * share;
    }
    return true;
}

}  // namespace

// The sizes pass through a signed 16-bit number, so a stored 65516 comes out as -20 and not as a
// huge duct.
CrossSection sectionOfSize(const SizeTriple& size, const AcGePoint3d& centre,
                           const AcGeVector3d& axis, const AcGeVector3d& up) {
    // Callers that shrink a size for the sake of its insulation leave it negative.
    const double first = static_cast<int16_t>(size.first);
    const double second = static_cast<int16_t>(size.second);
    // A round size may stand in either place: the second wins unless it is zero. With 160 and 0
    // the diameter is 160, with 160 and 200 it is 200.
    return size.isRectangular() ? CrossSection::rectangular(centre, axis, up, first, second)
                                : CrossSection::round(centre, axis, second != 0 ? second : first);
}

// Keeps the addresses of the model and the options, not copies, so both have to outlive the sketch
// and its variants. The view is copied.
Sketch::Sketch(gm_model& model, const ModelView& view, const za2optionstype& options, bool isCover)
    : model_(&model),
      options_(&options),
      view_(view),
      presentation_(options.presentation),
      isCover_(isCover) {
    // Shading and measuring need real faces, so they override the presentation that was asked for.
    // The options keep the original choice, which hasCentreLine reads.
    if ((options.options & (DisplayOption::kShaded | DisplayOption::kMeasuringLevels)) != 0) {
        presentation_ = Presentation::kSolid;
    }
}

Sketch Sketch::picture(gm_model& model, const ModelView& view, const za2optionstype& options) {
    return {model, view, options, false};
}

// Differs from a picture in the flag alone. With it, lines, polylines and circles are left out,
// rims become caps, and an insulated part shows its insulation without its own skin.
Sketch Sketch::cover(gm_model& model, const ModelView& view, const za2optionstype& options) {
    return {model, view, options, true};
}

// A copy, so the sketch it is called on keeps its presentation. The obstacles go along.
Sketch Sketch::outlined() const {
    Sketch variant = *this;
    if (isSingleLine()) {
        variant.presentation_ = Presentation::kDoubleLine;
    }
    return variant;
}

// Replaces the obstacles and does not add to them, so outside({}) gives a sketch that cuts
// nothing.
Sketch Sketch::outside(std::vector<Prism> obstacles) const {
    Sketch variant = *this;
    variant.obstacles_ = std::move(obstacles);
    return variant;
}

// A symbol size of zero or less counts as not set and leaves the scale at 1, as does any
// presentation other than a single line.
double Sketch::symbolScale() const {
    return isSingleLine() && options_->symbolSize > 0 ? options_->symbolSize : 1;
}

bool Sketch::isSeenEndOn(const AcGeVector3d& axis) const {
    return gm_isParallel(axis, view_.direction, kSightTolerance);
}

// The direction that lies across the axis as the viewer sees it. Along the line of sight the cross
// product shrinks to nothing and gives no usable direction, so the view's up stands in. Reversing
// the axis reverses the side, which contours has to make up for.
AcGeVector3d Sketch::across(const AcGeVector3d& axis) const {
    return isSeenEndOn(axis) ? view_.up : axis.crossProduct(view_.direction).normal();
}

int16_t Sketch::insulationMode() const {
    // Who measures levels sets the stored preferences, both alike, and not the mode of the call.
    if ((options_->options & DisplayOption::kMeasuringLevels) != 0) {
        return options_->ductInsulation;
    }
    return options_->insulationMode;
}

// The result has at least one skin, so a caller that loops over it draws something for a part
// without insulation too.
std::vector<Skin> Sketch::skins(double insulation) const {
    const Skin own{LineKind::kOutline};
    const Skin insulated{LineKind::kInsulation};
    // Written as a negated comparison so that an insulation that is not a number counts as none.
    if (!(insulation > 0) || insulationMode() == InsulationMode::kNone || isSingleLine()) {
        return {own};
    }
    // With an insulation of 30 that is to be shown along with the part, a picture gets both skins
    // and a cover the insulation alone, since the part's own skin lies within it.
    if (insulationMode() == InsulationMode::kAlone || isCover_) {
        return {insulated};
    }
    return {own, insulated};
}

// Ends that coincide draw nothing.
void Sketch::tube(int16_t kind, const CrossSection& from, const CrossSection& to) const {
    if (from.centre.distanceTo(to.centre) > kNoLength) {
        // The two sections must agree on where their corners lie, or the surface between them
        // would be twisted. A rectangular start stays as given and the end is fitted to it. A
        // round start can turn about its axis without changing its shape, so it follows the end.
        const CrossSection last = to.alignedWith(from);
        sweep(kind, {from.isRound ? from.alignedWith(last) : from, last});
    }
}

// A single line has no width and so no rim. Covers and solids need the opening closed by a face,
// other pictures just its edge.
void Sketch::rim(int16_t kind, const CrossSection& section) const {
    if (isSingleLine()) {
        return;
    }
    if (isCover_ || isSolid()) {
        gm_addCap(*model_, kind, section);
    } else {
        outline(kind, section);
    }
}

// When both ends coincide the second rim would lie on the first, so one rim is all that is drawn.
void Sketch::closedTube(int16_t kind, const CrossSection& from, const CrossSection& to) const {
    tube(kind, from, to);
    rim(kind, from);
    if (from.centre.distanceTo(to.centre) > kNoLength) {
        rim(kind, to);
    }
}

// Draws a prism whose root may lie inside the obstacles, such as a branch that starts within a
// main duct. Flat presentations leave the cutting to line. A mesh is not cut there, so its inner
// end is moved out to the obstacles' surface, and closeRoot fills what they leave open.
void Sketch::branch(int16_t kind, const Prism& prism) const {
    const CrossSection& root = prism.start;
    const CrossSection end = root.advanced(prism.length);
    if (isSingleLine() || hasSymbols()) {
        tube(kind, root, end);
        if (!isSeenEndOn(root.axis)) {
            rim(kind, root);
        }
        return;
    }
    GeometryModel mesh;
    // The loop below relies on the mantle listing the root's vertices first: the first half is
    // moved and the half at the far end stays.
    gm_addMantle(mesh, kind, std::array{root, end});
    std::vector<AcGePoint3d> seam;
    for (GeometryRecord& vertex : gm_resize(mesh, mesh.size()).first(mesh.size() / 2)) {
        // How far along the axis this vertex leaves the last obstacle. Exits at 120 and 180 give
        // 180, and an exit at 600 on a prism of length 500 gives 500, so the root never passes the
        // end. Without an obstacle it stays 0 and the vertex keeps its place.
        double emerges = 0;
        for (const Stretch& inside : obstructed(vertex.point, root.axis, kNoLength)) {
            emerges = std::max(emerges, std::min(inside.to, prism.length));
        }
        vertex.point = vertex.point.get() + root.axis * emerges;
        seam.push_back(vertex.point);
    }
    surface(mesh);
    // Drawn without obstacles: a chord between two points on a round duct runs inside that duct
    // and would be cut away.
    outside({}).polyline(kind, seam);
    closeRoot(kind, root);
}

/// Closes what the obstacles leave open of a branch's inner end, from its rim inwards.
void Sketch::closeRoot(int16_t kind, const CrossSection& root) const {
    // The parts of the way between two points that lie outside the obstacles, as distances from
    // the first one.
    const auto openStretches = [this](const AcGePoint3d& from, const AcGePoint3d& to) {
        return gm_subtract({0, from.distanceTo(to)},
                           obstructed(from, (to - from).normal(), kNoLength));
    };
    // Follows the spoke from the rim to the centre up to the first obstacle. With a radius of 100
    // and an obstacle 30 in from the rim the result lies 30 inwards; with none it is the centre. A
    // rim point that is itself covered is returned as it is, so the face narrows to nothing there.
    const auto innerEdgeAt = [&](const AcGePoint3d& onRim) {
        const std::vector<Stretch> open = openStretches(onRim, root.centre);
        const bool startsOpen = !open.empty() && open.front().from < kNoLength;
        return startsOpen ? onRim + (root.centre - onRim).normal() * open.front().to : onRim;
    };
    const std::vector<AcGePoint3d> rim = root.rim(kRoundFacets);
    for (size_t index = 0; index < rim.size(); ++index) {
        const AcGePoint3d& from = rim[index];
        const AcGePoint3d& to = rim[(index + 1) % rim.size()];
        for (const Stretch& open : openStretches(from, to)) {
            if (open.length() > kNoLength) {
                const AcGePoint3d first = from + (to - from).normal() * open.from;
                const AcGePoint3d second = from + (to - from).normal() * open.to;
                // The outer and inner edges show, while those along the spokes stay invisible, or
                // the facets would appear as rays.
                gm_addFace(*model_,
                           std::array{first, second, innerEdgeAt(second), innerEdgeAt(first)},
                           std::array{kind, LineKind::kInvisible, kind, LineKind::kInvisible});
            }
        }
    }
}

// Returns the section in which the bend really ends, after easing, so that the next piece can
// start from the same shape.
CrossSection Sketch::bend(int16_t kind, const CrossSection& start, const AcGePoint3d& corner,
                          const CrossSection& goal) const {
    const AcGeVector3d& leaving = goal.axis;
    std::vector<CrossSection> sections = gm_bendSections(start, corner, leaving);
    const bool changesForm = easeInto(sections, goal);
    const AcGeVector3d normal = bendNormal(start, leaving);
    // Two straight legs that meet in the corner stand for the bend. Left to sweep it would be one
    // line from start to end that cuts the corner.
    if (isSingleLine()) {
        tube(kind, start, start.movedTo(corner));
        tube(kind, sections.back().movedTo(corner), sections.back());
    } else if (hasSymbols() && isSeenEndOn(normal) && !changesForm) {
        // Two true arcs suffice when the bend lies flat before the viewer and keeps its form. A
        // tilted, twisted or widening bend has no such simple edges and is swept through its
        // sections.
        const AcGeVector3d inwards = normal.crossProduct(start.axis);
        addBendArc(*model_, kind, start.outermost(inwards), start, corner, leaving);
        addBendArc(*model_, kind, start.outermost(-inwards), start, corner, leaving);
    } else {
        sweep(kind, sections);
    }
    return sections.back();
}

// For geometry that comes ready made. Flat presentations project it; otherwise its records are
// copied, for a cover the surfaces alone, for a picture everything but connection points.
void Sketch::body(const gm_model& geometry) const {
    if (hasSymbols()) {
        gm_project(*model_, geometry, view_);
        return;
    }
    GeometryModel shown;
    for (const ModelElement& element : gm_elements(geometry)) {
        if (element.isSurface() || (!isCover_ && element.form != ElementForm::kConnectionPoint)) {
            gm_append(shown, element.records);
        }
    }
    surface(shown);
}

// Asks the options and not presentation_, so a sketch from outlined() gets no centre lines when
// the caller had chosen single lines.
bool Sketch::hasCentreLine(const CrossSection& section, int systemType) const {
    if (options_->presentation != Presentation::kDoubleLine || !hasSymbols()) {
        return false;
    }
    const uint16_t wanted = options_->centreLines;
    if (!section.isRound) {
        return (wanted & CentreLines::kRectangularDucts) != 0;
    }
    if (Classify::systypeIsPipe(systemType)) {
        return (wanted & CentreLines::kPipes) != 0 &&
               section.width >= options_->centreLineMinDiameter;
    }
    return (wanted & CentreLines::kRoundDucts) != 0;
}

void Sketch::centreLine(const AcGePoint3d& from, const AcGePoint3d& to) const {
    line(LineKind::kEntity, from, to);
}

void Sketch::centreLineOfBend(const CrossSection& start, const AcGePoint3d& corner,
                              const AcGeVector3d& leaving) const {
    addBendArc(*model_, LineKind::kEntity, start.centre, start, corner, leaving);
}

// A whole polyline cannot be cut, so with obstacles it falls apart into segments that line trims
// one by one. Two points go that way as well, and fewer draw nothing.
void Sketch::polyline(int16_t kind, std::span<const AcGePoint3d> points) const {
    if (isCover_) {
        return;
    }
    if (points.size() > 2 && obstacles_.empty()) {
        gm_addPolyline(*model_, kind, points);
        return;
    }
    for (size_t index = 1; index < points.size(); ++index) {
        line(kind, points[index - 1], points[index]);
    }
}

void Sketch::lines(int16_t kind, std::initializer_list<AcGePoint3d> points) const {
    polyline(kind, points);
}

// Pays no heed to obstacles; outline calls it when there are none.
void Sketch::circle(int16_t kind, const AcGePoint3d& centre, const AcGeVector3d& normal,
                    double radius) const {
    if (!isCover_) {
        gm_addCircle(*model_, kind, centre, normal, radius);
    }
}

// The head takes 35 hundredths of the length and each barb stands out by half of that: an arrow of
// 100 has a head of 35 and barbs of 17.5 to either side.
void Sketch::arrow(const AcGePoint3d& tail, const AcGePoint3d& tip) const {
    const AcGeVector3d head = (tail - tip) * kArrowHeadShare;
    const AcGeVector3d barb = across(head) * (head.length() / 2);
    lines(LineKind::kDetail, {tail, tip});
    lines(LineKind::kDetail, {tip + head + barb, tip, tip + head - barb});
}

// Needs at least one section. Takes the list by value because the threads overwrite it.
void Sketch::sweep(int16_t kind, std::vector<CrossSection> sections) const {
    if (hasSymbols() && isSingleLine()) {
        // The sections in between are passed over, which is right for straight pieces; bend draws
        // its own legs.
        line(kind, sections.front().centre, sections.back().centre);
    } else if (hasSymbols()) {
        contours(kind, sections);
    } else {
        if (isSingleLine()) {
            std::transform(sections.begin(), sections.end(), sections.begin(), threadOf);
        }
        GeometryModel mesh;
        gm_addMantle(mesh, kind, sections);
        surface(mesh);
    }
}

void Sketch::contours(int16_t kind, std::span<const CrossSection> sections) const {
    const auto firstAslant =
        std::find_if(sections.begin(), sections.end(),
                     [&](const CrossSection& s) { return !isSeenEndOn(s.axis); });
    // Seen exactly along its axis the whole run has no sides to draw.
    if (firstAslant == sections.end()) {
        return;
    }
    // Where a bend turns towards the eye, its contours keep to the sides that they came along.
    AcGeVector3d side = across(firstAslant->axis);
    std::vector<AcGePoint3d> left;
    std::vector<AcGePoint3d> right;
    for (const CrossSection& section : sections) {
        if (!isSeenEndOn(section.axis)) {
            const AcGeVector3d here = across(section.axis);
            // The cross product changes sign when the axis turns past the line of sight. Without
            // the flip the left and right contours would swap there and cross each other. Sections
            // seen end on keep the side found last.
            side = here.dotProduct(side) < 0 ? -here : here;
        }
        left.push_back(section.outermost(side));
        right.push_back(section.outermost(-side));
    }
    polyline(kind, left);
    polyline(kind, right);
}

// Close to a right angle the cosine is about equal to the deviation in radians, so the tolerance
// for angles can be compared with the dot product.
void Sketch::outline(int16_t kind, const CrossSection& section) const {
    if (std::abs(section.axis.dotProduct(view_.direction)) < kSightTolerance) {
        // A line at the level of the axis, so that snaps in a plan find that level.
        const AcGeVector3d side = across(section.axis);
        line(kind, section.outermost(side), section.outermost(-side));
    } else if (section.isRound && obstacles_.empty()) {
        // A circle cannot be trimmed, so a round section among obstacles is drawn as a closed
        // polygon instead.
        circle(kind, section.centre, section.axis, section.width / 2);
    } else {
        std::vector<AcGePoint3d> points = section.rim();
        points.push_back(points.front());
        polyline(kind, points);
    }
}

/// Unless it is shaded, a smooth mesh shows nothing of itself and needs its silhouette.
void Sketch::surface(const gm_model& meshes) const {
    gm_append(*model_, meshes);
    if (isCover_ || (options_->options & DisplayOption::kShaded) != 0) {
        return;
    }
    // Collected in a model of their own first, so that they pass through polyline and the
    // obstacles can cut them.
    GeometryModel silhouettes;
    gm_addSilhouettes(silhouettes, meshes, view_);
    for (const ModelElement& silhouette : gm_elements(silhouettes)) {
        polyline(silhouette.lineKind(), silhouette.vertices());
    }
}

void Sketch::line(int16_t kind, const AcGePoint3d& from, const AcGePoint3d& to) const {
    const double length = from.distanceTo(to);
    // Also keeps the division below from a length of zero.
    if (isCover_ || !(length > kNoLength)) {
        return;
    }
    const AcGeVector3d along = (to - from) / length;
    // The small negative margin shrinks the obstacles a little, so a line that runs along a wall
    // stays visible.
    const std::vector<Stretch> inside = obstructed(from, along, -kNoLength / 100);
    if (inside.empty()) {
        gm_addLine(*model_, kind, from, to);
        return;
    }
    // A line of 100 with an obstacle from 30 to 50 becomes two, from 0 to 30 and from 50 to 100.
    // Slivers no longer than kNoLength are dropped.
    for (const Stretch& piece : gm_subtract({0, length}, inside)) {
        if (piece.length() > kNoLength) {
            gm_addLine(*model_, kind, from + along * piece.from, from + along * piece.to);
        }
    }
}

/// `margin` decides on which side a line counts that runs in an obstacle's very wall.
std::vector<Stretch> Sketch::obstructed(const AcGePoint3d& point, const AcGeVector3d& direction,
                                        double margin) const {
    std::vector<Stretch> stretches;
    for (const auto& [start, length] : obstacles_) {
        const auto inside = start.grown(margin).pierce(point, direction, length);
        if (inside && inside->length() > 0) {
            stretches.push_back(*inside);
        }
    }
    return stretches;
}

// Draws the step from a port to the size of the run that joins it. The clearance widens the run's
// end alone, and a reduction without a positive value of its own takes over the port's insulation.
void drawReduction(const Sketch& sketch, const Mouth& port, const PortReduction& reduction,
                   int systemType, double clearance) {
    const CrossSection& near = port.section;
    const Mouth run{
        sectionOfSize(reduction.reducedSize, near.centre + reduction.offset, near.axis, near.up)
            .grown(clearance),
        reduction.value > 0 ? reduction.value : port.insulation};
    // The port's insulation decides which skins there are, and both ends use the same skin, so
    // insulation meets insulation.
    for (const Skin& skin : sketch.skins(port.insulation)) {
        sketch.tube(skin.kind, port.in(skin), run.in(skin));
        sketch.rim(skin.kind, run.in(skin));
    }
    if (sketch.hasCentreLine(run.section, systemType)) {
        sketch.centreLine(near.centre, run.section.centre);
    }
}

bool flowsOutwards(int systemType) {
    switch (SystemType::withoutOffset(systemType)) {
        case SystemType::kExtractAir:
        case SystemType::kHeatingReturn:
        case SystemType::kCirculationWater:
        case SystemType::kSewer:
            return false;
        // Types that are not listed count as flowing outwards.
        default:
            return true;
    }
}
