/*
 * Makes a wall with its openings into one closed body and keeps the openings inside the wall as it
 * changes. WallBuilder cuts the elevation into a grid at every jamb, sill and head, and then puts
 * faces only where wall borders on open space. hasRoomFor() is the rule for openings, applied when
 * one is added and, through isSound(), after reading and stretching. Openings are measured along
 * the wall from its start, so stretchTo() has to work out their distances again.
 */
#include "platform/architecture/wall.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/entities/internal/listing.h"

ACRX_DXF_DEFINE_MEMBERS(AecWall, AecEntity, "AECWALL", kAecApplicationName);

namespace {

using AModeler::Face;

/// Places nearer than this are one: an opening may end where its wall does, but for rounding.
constexpr double kSamePlace = 1e-6;

/// From the lowest to the highest, each place once.
std::vector<double> inOrder(std::vector<double> places) {
    // unique() compares neighbours only, so the places must be sorted first. Of 5 and 5.0000001
    // the lower stays, and no strip of almost no width arises.
    std::ranges::sort(places);
    const auto repeats = std::ranges::unique(
        places, [](double lower, double higher) { return higher - lower < kSamePlace; });
    places.erase(repeats.begin(), repeats.end());
    return places;
}

/// A wall seen from its side: upright strips between the jambs, and in them cells between the
/// sills and heads. A cell is wholly wall or wholly hole.
class WallBuilder {
public:
    // A wall 5 long and 3 high with an opening from 1 to 2 along it and from 0 to 2 in height gets
    // jambs 0, 1, 2, 5 and levels 0, 2, 3. That makes three strips of two rows, with one cell a
    // hole.
    WallBuilder(double length, double thickness, double height,
                const std::vector<AecOpening>& openings)
        : openings_(openings), half_(thickness / 2), jambs_{0, length}, levels_{0, height} {
        for (const AecOpening& opening : openings) {
            jambs_.insert(jambs_.end(), {opening.distance, opening.farJamb()});
            levels_.insert(levels_.end(), {opening.sill, opening.head()});
        }
        jambs_ = inOrder(jambs_);
        levels_ = inOrder(levels_);
    }

    AModeler::Body build() {
        for (int strip = 0; strip < stripCount(); ++strip) {
            forEachStack([&](int row) { return isWall(strip, row); },
                         [&](int low, int high) { addBlock(strip, low, high); });
            // Beyond either end isWall() is false, so the ends of the wall come out of the same
            // test as the reveals of its openings.
            forEachStack([&](int row) { return isWall(strip, row) && !isWall(strip + 1, row); },
                         [&](int low, int high) { body_.addFace(across(strip + 1, low, high)); });
            forEachStack(
                [&](int row) { return isWall(strip, row) && !isWall(strip - 1, row); },
                [&](int low, int high) { body_.addFace(reversed(across(strip, low, high))); });
        }
        // The body is moved out, so a builder serves for one call.
        return std::move(body_);
    }

private:
    int stripCount() const { return static_cast<int>(jambs_.size()) - 1; }
    int rowCount() const { return static_cast<int>(levels_.size()) - 1; }

    bool isWall(int strip, int row) const {
        // Cells outside the grid count as open. The outer faces and the end of each run in
        // forEachStack() depend on it.
        if (strip < 0 || strip >= stripCount() || row < 0 || row >= rowCount()) {
            return false;
        }
        // The middle of a cell is tested, well away from its borders, so places that inOrder()
        // merged cannot tip the answer. In the wall above, strip 1 and row 0 have their middle at
        // 1.5 and 1, inside the opening.
        const double x = (jambs_[strip] + jambs_[strip + 1]) / 2;
        const double z = (levels_[row] + levels_[row + 1]) / 2;
        return std::ranges::none_of(openings_, [&](const AecOpening& opening) {
            return x > opening.distance && x < opening.farJamb() && z > opening.sill &&
                   z < opening.head();
        });
    }

    /// Hands on the lowest and the highest level of each unbroken run of rows that belong.
    template <class Belongs, class Take>
    void forEachStack(Belongs belongs, Take take) const {
        for (int low = 0; low < rowCount(); ++low) {
            if (belongs(low)) {
                int high = low + 1;
                // Has no bound of its own: the test handed in must be false at rowCount(), as
                // every test built on isWall() is.
                while (belongs(high)) {
                    ++high;
                }
                take(low, high);
                // Row high is known not to belong, so the loop may step over it.
                low = high;
            }
        }
    }

    /// The two sides, the top and the underside of a piece of a strip.
    void addBlock(int strip, int low, int high) {
        body_.addFace(side(strip, low, high, -half_));
        body_.addFace(reversed(side(strip, low, high, half_)));
        // The rows below and above the level are named so that level() can tell whether the next
        // strip goes on in the same plane. For the underside the wall lies above and the open row
        // below.
        body_.addFace(level(strip, high, high - 1, high));
        body_.addFace(reversed(level(strip, low, low, low - 1)));
    }

    /// Facing -Y. An upright edge is a seam where the next strip is wall too.
    Face side(int strip, int low, int high, double y) const {
        // The loop starts at the lower left corner, goes along the foot, up the far edge, back
        // along the top and down the near edge.
        Face face{{{{jambs_[strip], y, levels_[low]}}}};
        for (int row = low; row < high; ++row) {
            // The upright edge is split where the next strip changes between wall and hole, since
            // one edge cannot be partly drawn. Beside the opening above, strip 0 gets a visible
            // edge from 0 to 2 and a seam from 2 to 3.
            if (row == low || isWall(strip + 1, row) != isWall(strip + 1, row - 1)) {
                face.edgeLoop.push_back(
                    {{jambs_[strip + 1], y, levels_[row]}, isWall(strip + 1, row)});
            }
        }
        face.edgeLoop.push_back({{jambs_[strip + 1], y, levels_[high]}});
        for (int row = high - 1; row >= low; --row) {
            // The same going down. The edge starts at the upper level of the row, hence row + 1.
            if (row == high - 1 || isWall(strip - 1, row) != isWall(strip - 1, row + 1)) {
                face.edgeLoop.push_back(
                    {{jambs_[strip], y, levels_[row + 1]}, isWall(strip - 1, row)});
            }
        }
        return face;
    }

    /// Facing +Z, between a row of wall and an open one.
    Face level(int strip, int at, int wallRow, int openRow) const {
        // The surface continues if the neighbour has wall and open space in the same two rows. The
        // top of the wall is thus drawn without cross lines, while the underside over an opening
        // keeps its edges where it meets the jambs.
        const auto goesOnIn = [&](int next) {
            return isWall(next, wallRow) && !isWall(next, openRow);
        };
        const double z = levels_[at];
        return {{{{jambs_[strip], -half_, z}},
                 {{jambs_[strip + 1], -half_, z}, goesOnIn(strip + 1)},
                 {{jambs_[strip + 1], half_, z}},
                 {{jambs_[strip], half_, z}, goesOnIn(strip - 1)}}};
    }

    /// Facing +X: an end of the wall, or a reveal.
    Face across(int jamb, int low, int high) const {
        const double x = jambs_[jamb];
        return {{{{x, -half_, levels_[low]}},
                 {{x, half_, levels_[low]}},
                 {{x, half_, levels_[high]}},
                 {{x, -half_, levels_[high]}}}};
    }

    // Refers to the caller's list, which must outlive the builder.
    const std::vector<AecOpening>& openings_;
    double half_;
    std::vector<double> jambs_;  ///< With the wall's ends.
    // With the wall's foot and top.
    std::vector<double> levels_;
    AModeler::Body body_;
};

bool meet(const AecOpening& first, const AecOpening& second) {
    // Touching counts as meeting: openings from 1 to 2 and from 2 to 3 at the same height are
    // refused, so some wall remains between any two.
    return first.distance <= second.farJamb() && second.distance <= first.farJamb() &&
           first.sill <= second.head() && second.sill <= first.head();
}

}  // namespace

Acad::ErrorStatus AecWall::addOpening(const AecOpening& opening) {
    assertReadEnabled();
    // Checked while open for reading, so a refused opening changes nothing.
    if (!hasRoomFor(opening, openings_)) {
        return Acad::eInvalidInput;
    }
    assertWriteEnabled();
    openings_.push_back(opening);
    return Acad::eOk;
}

bool AecWall::hasRoomFor(const AecOpening& opening, std::span<const AecOpening> others) const {
    // The far jamb and the head may pass the wall by less than kSamePlace, as rounding can bring
    // about, but the near sides may not fall below 0. NaN fails each of these comparisons.
    const bool liesInside = opening.distance >= 0 && opening.farJamb() < length_ + kSamePlace &&
                            opening.sill >= 0 && opening.head() < height_ + kSamePlace;
    return isSize(opening.width) && isSize(opening.height) && liesInside &&
           (opening.width < length_ || opening.height < height_) &&
           std::ranges::none_of(others, [&](const auto& other) { return meet(opening, other); });
}

bool AecWall::isSound() const {
    for (std::size_t index = 0; index < openings_.size(); ++index) {
        // Each opening is held against those before it, so every pair is tested once and none is
        // compared with itself.
        if (!hasRoomFor(openings_[index], std::span(openings_).first(index))) {
            return false;
        }
    }
    return isSize(length_) && isSize(thickness_) && isSize(height_);
}

void AecWall::list() const {
    AecEntity::list();
    listValue("Start", placement().origin());
    listValue("End", placement() * AcGePoint3d(length_, 0, 0));
    listValue("Thickness", thickness_);
    listValue("Height", height_);
    for (const AecOpening& opening : openings_) {
        listValue("Opening at", opening.distance);
        listValue("Width", opening.width);
        listValue("Sill", opening.sill);
        listValue("Height", opening.height);
    }
}

AModeler::Body AecWall::localBody() const {
    return WallBuilder(length_, thickness_, height_, openings_).build();
}

void AecWall::scaleSizes(const AcGeScale3d& factors) {
    length_ *= factors.sx;
    thickness_ *= factors.sy;
    height_ *= factors.sz;
    for (AecOpening& opening : openings_) {
        // What lies along the wall follows X and what stands up follows Z, so openings keep their
        // share of the wall.
        opening = {opening.distance * factors.sx, opening.width * factors.sx,
                   opening.sill * factors.sz, opening.height * factors.sz};
    }
}

void AecWall::writeSizes(AcDbDwgFiler& filer) const {
    filer.writeDouble(length_);
    filer.writeDouble(thickness_);
    filer.writeDouble(height_);
    filer.writeInt32(static_cast<std::int32_t>(openings_.size()));
    for (const AecOpening& opening : openings_) {
        filer.writeDouble(opening.distance);
        filer.writeDouble(opening.width);
        filer.writeDouble(opening.sill);
        filer.writeDouble(opening.height);
    }
}

void AecWall::readSizes(AcDbDwgFiler& filer) {
    filer.readDouble(length_);
    filer.readDouble(thickness_);
    filer.readDouble(height_);
    std::int32_t count = 0;
    filer.readInt32(count);
    openings_.resize(filer.checkCount(count, sizeof(AecOpening)) ? count : 0);
    for (AecOpening& opening : openings_) {
        filer.readDouble(opening.distance);
        filer.readDouble(opening.width);
        filer.readDouble(opening.sill);
        filer.readDouble(opening.height);
    }
}

std::vector<AcGePoint3d> AecWall::stretchPoints() const {
    // The two ends of the wall's axis at its foot. The thickness lies half to either side of it.
    return {{0, 0, 0}, {length_, 0, 0}};
}

bool AecWall::stretchTo(const std::vector<AcGePoint3d>& points) {
    const AcGePoint3d& start = points.front();
    // The points are in the wall's present axes, where the old start is the origin and the old end
    // lies on X.
    const AcGeVector3d line = points.back() - start;
    // The wall must stay upright, and two ends in one place give no direction to take.
    if (!areLevel(points) || !isSize(line.length())) {
        return false;
    }
    const AcGeVector3d along = line.normal();
    const double lengthBefore = std::exchange(length_, line.length());
    const std::vector<AecOpening> openingsBefore = openings_;
    for (AecOpening& opening : openings_) {
        const AcGePoint3d middle(opening.distance + opening.width / 2, 0, 0);
        // Moves the middle of the opening to its foot on the new line and leaves the width alone.
        // With an opening 1 wide at distance 1, the middle is 1.5; a start pulled to 1 along the
        // wall makes it 0.5, so the distance becomes 0 and the opening stays where it was in the
        // drawing.
        opening.distance += (middle - start).dotProduct(along) - middle.x;
    }
    // isSound() looks at the members, so the new values must be in place before it is asked, and
    // put back if it refuses. A start pulled to 1.5 would give that opening a distance of -0.5.
    if (!isSound()) {
        length_ = lengthBefore;
        openings_ = openingsBefore;
        return false;
    }
    // Comes last, because the points and the middles above are measured in the old axes. Y is
    // taken from Z and the new direction, so the turn itself does not mirror, and a wall that was
    // mirrored stays so.
    placeAnew(AcGeMatrix3d::coordSystem(start, along, AcGeVector3d::kZAxis.crossProduct(along),
                                        AcGeVector3d::kZAxis));
    return true;
}
