#pragma once

// Hidden lines: which stretches of one model's lines lie behind the surfaces of others.
//
// All of it happens in the *picture* of a view: X and Y lie across the line of sight, and Z is the
// depth, which grows away from the eye. Lengths are those of the picture, without the depth.

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "platform/libraries/qgeom/views.h"

/// The surfaces of a model as one view shows them, prepared once for any number of tests. They
/// cover whatever their line kind.
class ModelCover {
public:
    /// Covers nothing.
    ModelCover() = default;
    ModelCover(const gm_model& model, const ModelView& view);

    /// In the picture; empty when no facet has an area there.
    const AcDbExtents& box() const { return box_; }

    std::size_t triangleCount() const { return triangles_.size(); }
    /// In the picture.
    std::array<AcGePoint3d, 3> triangle(std::size_t index) const;

private:
    void addMesh(std::span<const AcGePoint3d> points, std::size_t columns);
    void addFace(std::span<const AcGePoint3d> corners);
    void addFan(std::span<const AcGePoint3d> corners);
    void addTriangle(std::size_t first, std::size_t second, std::size_t third);

    std::vector<AcGePoint3d> points_;
    std::vector<std::array<std::uint32_t, 3>> triangles_;
    AcDbExtents box_;
};

enum class HideLevel {
    kUntouched = 0,  ///< Nothing is newly covered.
    kPartly = 1,
    kWholly = 2,  ///< No open line is left. Hidden and invisible lines, and dots, are not open.
};

/// What a cover is to the body that is tested.
enum class CoverBond {
    kNone,
    /// The body's lines may begin inside the cover, as those of a branch do inside its main. What
    /// lies between two facets of the cover is inside, and not behind.
    kJoined,
};

/// Tests the polylines, arcs and circles of a body against covers, in any order.
///
/// A stretch is covered when one cover hides it with a little to spare on both sides, so that a
/// line along a cover's outline stays, such as the seam between two parts.
class HideTest {
public:
    /// `body` must outlive the test, and not change before `finish`.
    HideTest(gm_model& body, const ModelView& view, const HiddenLineBlock& settings);
    ~HideTest();

    /// In the picture, around the open lines. A cover that does not meet it in X and Y changes
    /// nothing.
    const AcDbExtents& box() const { return box_; }

    /// The cover must be of the same view. False when nothing more can change.
    bool feed(const ModelCover& cover, CoverBond bond = CoverBond::kNone);

    /// Cuts the body, once. Covered pieces become hidden lines, or go when the settings say
    /// invisible. The open line loses the gap next to each, and a piece that is cut shorter than
    /// the shortest line goes. What is not covered keeps its bytes.
    HideLevel finish();

private:
    class Track;

    gm_model& body_;
    HiddenLineBlock settings_;
    std::vector<Track> tracks_;  ///< One for each element.
    std::size_t openChords_ = 0;
    AcDbExtents box_;
};

/// Removes the elements that have no other line kind than this.
void gm_removeLineKind(gm_model& model, int16_t kind);
