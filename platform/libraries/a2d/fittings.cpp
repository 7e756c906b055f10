// Fittings have no shapes of their own: ends, bends, reductions and junctions follow from ports.

#include <cmath>

#include "platform/host/geometry/angle.h"
#include "platform/libraries/a2d/internal/sketch.h"
#include "platform/libraries/a2d/zirn_a2d.h"
#include "platform/records/external_function.h"
#include "platform/records/part_types.h"

namespace {

/// Arms further apart than this are one main.
constexpr double kOppositeAngle = AcGe::toRadians(175);
/// A bend of less than this is a straight joint.
constexpr double kLeastBend = AcGe::toRadians(0.05);
/// A port's axis that passes the fitting's centre by less than this runs through it.
constexpr double kOnAxis = 1;
/// Behind each port a run goes on.
constexpr double kRunLength = 1e7;

constexpr double kCrossLineLength = 80;
constexpr double kLeastArrowLength = 150;
constexpr double kSleeveLength = 70;
constexpr double kSleeveThickness = 2;

/// A port with the straight way to it from the fitting's centre.
struct Arm {
    Mouth mouth;
    AcGePoint3d root;  ///< The point of the port's axis that is nearest to the centre.
    double length = 0;

    const AcGeVector3d& direction() const { return mouth.section.axis; }
    CrossSection rootIn(const Skin& skin) const { return mouth.in(skin).movedTo(root); }
};

bool areOpposite(const Arm& a, const Arm& b) {
    return a.direction().angleTo(b.direction()) > kOppositeAngle;
}

bool areSameSize(const Arm& first, const Arm& second) {
    const CrossSection& a = first.mouth.section;
    const CrossSection& b = second.mouth.section;
    return a.isRound == b.isRound &&
           std::minmax(a.width, a.height) == std::minmax(b.width, b.height);
}

/// A branch stub stands at its first port. Its arms meet on that port's axis, amid all ports.
AcGePoint3d centreOf(const FittingGeometryRecord& fitting) {
    const int count = std::min<int>(fitting.portCount, kMaxRecordPorts);
    if (fitting.typeCode != PartType::kBranchStub || count < 1) {
        return fitting.position;
    }
    AcGePoint3d middle = fitting.position;
    for (const PortEntry& port : std::span(fitting.ports).first(count)) {
        middle += port.offset.get() / count;
    }
    return gm_projectOntoLine(middle, fitting.position, fitting.ports[0].direction);
}

class FittingDrawer {
public:
    FittingDrawer(const Sketch& sketch, const FittingGeometryRecord& fitting, const dwptype& part)
        : sketch_(sketch),
          fitting_(fitting),
          part_(part),
          centre_(centreOf(fitting)),
          clearance_(sketch.options().bodyEnlargement),
          skins_(sketch.skins(fitting.serieKey.thickness)) {
        const int count = std::clamp<int>(fitting.portCount, 0, kMaxRecordPorts);
        for (const PortEntry& port : std::span(fitting.ports).first(count)) {
            arms_.push_back(armOf(port));
        }
    }

    void draw() const {
        if (const auto manifold = Manifold::fromShape(part_.shape.first(part_.shapeCount));
            manifold && fitting_.typeCode == PartType::kManifold) {
            drawManifold(*manifold);
        } else if (arms_.size() < 2) {
            drawEnd();
        } else if (arms_.size() == 2 && fitting_.typeCode != PartType::kCollar) {
            drawTwoWay(arms_[0], arms_[1]);
        } else {
            drawJunction();
        }
        drawReductions();
    }

private:
    Arm armOf(const PortEntry& port) const {
        const AcGeVector3d up = gm_rotationVectorAboutAxis(port.direction, port.rotation);
        CrossSection section =
            sectionOfSize(port.size, fitting_.position.get() + port.offset, port.direction, up)
                .grown(clearance_);
        if ((section.centre - centre_).dotProduct(section.axis) < -kNoLength) {
            section = section.reversed();
        }
        // An arm of another size continues the insulation of its run, which may be thinner. A
        // branch stays bare with its run; a reduction carries its insulation to the end.
        const bool followsRun =
            port.size != part_.size && (port.insulation > 0 || fitting_.portCount > 2);
        const double insulation = followsRun ? port.insulation : fitting_.serieKey.thickness;
        const AcGePoint3d root = gm_projectOntoLine(centre_, section.centre, section.axis);
        return {{section, fitting_.serieKey.isInsulated() ? insulation : 0},
                root,
                root.distanceTo(section.centre)};
    }

    bool isRadial(const Arm& arm) const { return arm.root.distanceTo(centre_) < kOnAxis; }

    void drawCentreLine(const Arm& arm, const AcGePoint3d& from) const {
        if (sketch_.hasCentreLine(arm.mouth.section, fitting_.systemType)) {
            sketch_.centreLine(from, arm.mouth.section.centre);
        }
    }

    void drawCrossLine(const CrossSection& section) const {
        const AcGeVector3d half =
            sketch_.across(section.axis) * (kCrossLineLength * sketch_.symbolScale() / 2);
        if (sketch_.isSingleLine()) {
            sketch_.lines(LineKind::kOutline, {section.centre - half, section.centre + half});
        }
    }

    /// A collar without its branch is nothing: the run that it is seated on draws itself.
    void drawEnd() const {
        if (fitting_.typeCode == PartType::kCollar) {
            return;
        }
        Mouth mouth =
            arms_.empty()
                ? Mouth{sectionOfSize(fitting_.size, centre_, part_.xDirection, fitting_.direction)}
                : arms_[0].mouth;
        if (fitting_.typeCode == PartType::kLabel) {
            // Its port reaches to the run's end, but the label stays where it is.
            mouth.section.centre = centre_;
            const CrossSection sleeve = mouth.in(skins_.back()).grown(kSleeveThickness);
            sketch_.outlined().closedTube(LineKind::kOutline, sleeve.advanced(-kSleeveLength / 2),
                                          sleeve.advanced(kSleeveLength / 2));
            return;
        }
        for (const Skin& skin : skins_) {
            sketch_.rim(skin.kind, mouth.in(skin));
        }
        drawCrossLine(mouth.section);
        // A fan and a pump have the letter of an open end.
        const bool isOpen = fitting_.typeCode == PartType::kOpenEnd &&
                            part_.externalFunction == ExternalFunction::kNone;
        if (isOpen && sketch_.options().openEndArrows != 0 && sketch_.hasSymbols()) {
            drawOpenEndArrow(mouth.section);
        }
    }

    void drawOpenEndArrow(const CrossSection& end) const {
        const double size = sketch_.isSingleLine() ? 0 : end.width;
        const double length = std::max(kLeastArrowLength, size) * sketch_.symbolScale();
        const AcGePoint3d near = end.advanced(-0.2 * length).centre;
        const AcGePoint3d far = end.advanced(-1.2 * length).centre;
        if (flowsOutwards(fitting_.systemType)) {
            sketch_.arrow(near, far);
        } else {
            sketch_.arrow(far, near);
        }
    }

    void drawTwoWay(const Arm& first, const Arm& second) const {
        const bool turns = first.direction().angleTo(second.direction()) < AcGe::kPi - kLeastBend;
        if (turns && areSameSize(first, second) && isRadial(first) && isRadial(second)) {
            drawBend(first, second);
        } else if (areOpposite(first, second)) {
            drawTaper(first, second);
        } else {
            drawJunction();
        }
    }

    /// A reduction, or the joint of two equal runs.
    void drawTaper(const Arm& first, const Arm& second) const {
        const bool isFlat = first.length + second.length <= kNoLength;
        for (const Skin& skin : skins_) {
            sketch_.tube(skin.kind, first.mouth.in(skin).reversed(), second.mouth.in(skin));
            sketch_.rim(skin.kind, first.mouth.in(skin));
            if (!isFlat || !areSameSize(first, second)) {
                sketch_.rim(skin.kind, second.mouth.in(skin));
            }
        }
        drawCentreLine(second, first.mouth.section.centre);
        if (isFlat) {
            drawCrossLine(first.mouth.section);
        }
    }

    /// The shorter arm sets the radius; the rest of the longer one is straight.
    void drawBend(const Arm& first, const Arm& second) const {
        const double leg = std::min(first.length, second.length);
        const AcGePoint3d start = centre_ + first.direction() * leg;
        for (const Skin& skin : skins_) {
            const CrossSection entry = first.mouth.in(skin).reversed();
            sketch_.tube(skin.kind, entry, entry.movedTo(start));
            const CrossSection last =
                sketch_.bend(skin.kind, entry.movedTo(start), centre_, second.mouth.in(skin));
            sketch_.tube(skin.kind, last, second.mouth.in(skin));
            sketch_.rim(skin.kind, entry);
            sketch_.rim(skin.kind, second.mouth.in(skin));
        }
        if (sketch_.hasCentreLine(first.mouth.section, fitting_.systemType)) {
            sketch_.centreLineOfBend(first.mouth.section.reversed().movedTo(start), centre_,
                                     second.direction());
            drawCentreLine(first, start);
            drawCentreLine(second, centre_ + second.direction() * leg);
        }
    }

    /// The first two arms that form one straight main, or two nulls.
    std::pair<const Arm*, const Arm*> findMain() const {
        for (auto a = arms_.begin(); a != arms_.end(); ++a) {
            for (auto b = a + 1; b != arms_.end(); ++b) {
                if (areOpposite(*a, *b) && areSameSize(*a, *b) && isRadial(*a) && isRadial(*b)) {
                    return {&*a, &*b};
                }
            }
        }
        return {};
    }

    /// The run that a collar is seated on passes through it and draws itself.
    bool isHost(const Arm& arm) const {
        return fitting_.typeCode == PartType::kCollar && &arm == &arms_.front();
    }

    std::vector<Prism> obstaclesFor(const Arm& arm, const Arm* partner, const Skin& skin) const {
        std::vector<Prism> obstacles;
        for (const Arm& other : arms_) {
            if (&other != &arm && &other != partner && !sketch_.isSingleLine()) {
                // A little behind the centre, so that two halves of a main leave no slit.
                const double behind = isHost(other) ? kRunLength : kNoLength / 10;
                obstacles.push_back({other.rootIn(skin).advanced(-behind), behind + kRunLength});
            }
        }
        return obstacles;
    }

    void drawJunction() const {
        const auto [mainStart, mainEnd] = findMain();
        for (const Arm& arm : arms_) {
            const Arm* partner = &arm == mainStart ? mainEnd
                                 : &arm == mainEnd ? mainStart
                                                   : nullptr;
            // An arm of the main that has no length is a run that stays whole under its collar.
            if (isHost(arm) || (partner != nullptr && arm.length <= kNoLength)) {
                continue;
            }
            for (const Skin& skin : sketch_.skins(arm.mouth.insulation)) {
                drawArm(arm, partner, skin);
            }
            drawCentreLine(arm, arm.root);
        }
    }

    void drawArm(const Arm& arm, const Arm* partner, const Skin& skin) const {
        const Sketch visible = sketch_.outside(obstaclesFor(arm, partner, skin));
        const CrossSection root = arm.rootIn(skin);
        if (partner != nullptr) {
            // The two halves of a main that is not quite straight meet in one mitre.
            CrossSection mitre = root;
            mitre.axis = (arm.direction() - partner->direction()).normal();
            mitre.up = gm_perpendicular(mitre.axis, root.up);
            visible.tube(skin.kind, mitre, arm.mouth.in(skin));
        } else {
            visible.branch(skin.kind, {root, arm.length});
        }
        sketch_.rim(skin.kind, arm.mouth.in(skin));

        if (!isRadial(arm) || sketch_.isSingleLine()) {
            const CrossSection link =
                CrossSection::round(centre_, arm.root - centre_, std::min(root.width, root.height));
            sketch_.tube(skin.kind, link, link.movedTo(arm.root));
        }
    }

    void drawManifold(const Manifold& manifold) const {
        const Sketch sketch = sketch_.outlined();
        const Mouth start{
            CrossSection::round(centre_, part_.xDirection, manifold.diameter).grown(clearance_),
            static_cast<double>(fitting_.serieKey.thickness)};
        for (const Skin& skin : skins_) {
            const Prism pipe{start.in(skin), static_cast<double>(manifold.length)};
            sketch.closedTube(skin.kind, pipe.start, pipe.start.advanced(pipe.length));
            for (const Arm& arm : arms_) {
                if (!gm_isParallel(arm.direction(), pipe.start.axis, kLeastBend)) {
                    sketch_.outside({pipe}).branch(skin.kind, {arm.rootIn(skin), arm.length});
                }
                sketch_.rim(skin.kind, arm.mouth.in(skin));
            }
        }
    }

    void drawReductions() const {
        const int count = std::clamp<int>(fitting_.reductionCount, 0, kMaxRecordPorts);
        for (const PortReduction& reduction : std::span(fitting_.reductions).first(count)) {
            if (reduction.portIndex >= 0 && reduction.portIndex < std::ssize(arms_)) {
                drawReduction(sketch_, arms_[reduction.portIndex].mouth, reduction,
                              fitting_.systemType, clearance_);
            }
        }
    }

    Sketch sketch_;
    const FittingGeometryRecord& fitting_;
    const dwptype& part_;
    AcGePoint3d centre_;
    double clearance_;
    std::vector<Skin> skins_;
    std::vector<Arm> arms_;
};

}  // namespace

void za2_drawFitting(gm_model& model, const ModelView& view, const FittingGeometryRecord& fitting,
                     const za2optionstype& options, const dwptype& part) {
    FittingDrawer(Sketch::picture(model, view, options), fitting, part).draw();
}

void za2_coverFitting(gm_model& model, const ModelView& view, const FittingGeometryRecord& fitting,
                      const za2optionstype& options, const dwptype& part) {
    FittingDrawer(Sketch::cover(model, view, options), fitting, part).draw();
}
