#pragma once

#include <initializer_list>

#include "platform/libraries/qgeom/cross_section.h"
#include "platform/libraries/qgeom/views.h"
#include "platform/records/port_records.h"

/// Shorter than this, in millimetres, is no length.
inline constexpr double kNoLength = 0.01;

/// A round size has its outer diameter last, whether it is a duct's or a pipe's.
CrossSection sectionOfSize(const SizeTriple& size, const AcGePoint3d& centre,
                           const AcGeVector3d& axis, const AcGeVector3d& up);

/// One of the outlines of a part: its own, or that of its insulation.
struct Skin {
    int16_t kind = LineKind::kOutline;

    double margin(double insulation) const {
        return kind == LineKind::kInsulation ? insulation : 0;
    }
};

/// A straight piece of tube that starts at a section.
struct Prism {
    CrossSection start;
    double length = 0;
};

/// Draws tubes into a model, as the presentation wants them: as their axes, as their contours in
/// the view, or as surfaces. What is made of tubes so needs one description for all three.
/// It is a cheap value, and its variants draw into the same model.
class Sketch {
public:
    static Sketch picture(gm_model& model, const ModelView& view, const za2optionstype& options);
    /// Only surfaces; around a single line, a thread.
    static Sketch cover(gm_model& model, const ModelView& view, const za2optionstype& options);

    /// For what has an outline even among single lines.
    Sketch outlined() const;
    /// Leaves out whatever lines lie inside the prisms.
    Sketch outside(std::vector<Prism> obstacles) const;

    bool isSingleLine() const { return presentation_ == Presentation::kSingleLine; }
    bool isDoubleLine() const { return presentation_ == Presentation::kDoubleLine; }
    bool isSolid() const { return !isSingleLine() && !isDoubleLine(); }
    bool isCover() const { return isCover_; }
    /// Whether symbols and marks are drawn.
    bool hasSymbols() const { return !isCover_ && !isSolid(); }
    const za2optionstype& options() const { return *options_; }
    const ModelView& view() const { return view_; }
    double symbolScale() const;

    bool isSeenEndOn(const AcGeVector3d& axis) const;
    /// The unit vector that the eye sees square to `axis`.
    AcGeVector3d across(const AcGeVector3d& axis) const;

    /// The outlines to be drawn of a part with this much insulation, the innermost first.
    std::vector<Skin> skins(double insulation) const;

    /// Without its ends.
    void tube(int16_t kind, const CrossSection& from, const CrossSection& to) const;
    /// The end of a tube.
    void rim(int16_t kind, const CrossSection& section) const;
    void closedTube(int16_t kind, const CrossSection& from, const CrossSection& to) const;
    /// A straight tube that grows out of the obstacles, with the seam where it leaves them.
    void branch(int16_t kind, const Prism& prism) const;
    /// See gm_bendSections. It leaves along the axis of `goal`, and on its way takes on that
    /// section's form. Answers the last section.
    CrossSection bend(int16_t kind, const CrossSection& start, const AcGePoint3d& corner,
                      const CrossSection& goal) const;
    /// A product's own geometry, in world coordinates.
    void body(const gm_model& geometry) const;

    /// Whether a run of this section shows its centre line.
    bool hasCentreLine(const CrossSection& section, int systemType) const;
    void centreLine(const AcGePoint3d& from, const AcGePoint3d& to) const;
    void centreLineOfBend(const CrossSection& start, const AcGePoint3d& corner,
                          const AcGeVector3d& leaving) const;

    // Plain lines, of which a cover has none.
    void polyline(int16_t kind, std::span<const AcGePoint3d> points) const;
    void lines(int16_t kind, std::initializer_list<AcGePoint3d> points) const;
    void circle(int16_t kind, const AcGePoint3d& centre, const AcGeVector3d& normal,
                double radius) const;
    /// Its head lies in the plane that faces the eye. The hide pass gets none.
    void arrow(const AcGePoint3d& tail, const AcGePoint3d& tip) const;

private:
    Sketch(gm_model& model, const ModelView& view, const za2optionstype& options, bool isCover);

    int16_t insulationMode() const;
    void closeRoot(int16_t kind, const CrossSection& root) const;
    void sweep(int16_t kind, std::vector<CrossSection> sections) const;
    void contours(int16_t kind, std::span<const CrossSection> sections) const;
    void outline(int16_t kind, const CrossSection& section) const;
    void surface(const gm_model& meshes) const;
    void line(int16_t kind, const AcGePoint3d& from, const AcGePoint3d& to) const;
    std::vector<Stretch> obstructed(const AcGePoint3d& point, const AcGeVector3d& direction,
                                    double margin) const;

    gm_model* model_;
    const za2optionstype* options_;
    ModelView view_;
    int16_t presentation_;
    bool isCover_;
    std::vector<Prism> obstacles_;
};

/// Where a part meets a run.
struct Mouth {
    CrossSection section;  ///< It faces out of the part.
    double insulation = 0;

    CrossSection in(const Skin& skin) const { return section.grown(skin.margin(insulation)); }
};

/// The taper from a port to a run of another size. `clearance` enlarges the run's end.
void drawReduction(const Sketch& sketch, const Mouth& port, const PortReduction& reduction,
                   int systemType, double clearance = 0);

/// Whether what flows in a system leaves the runs at their open ends.
bool flowsOutwards(int systemType);
