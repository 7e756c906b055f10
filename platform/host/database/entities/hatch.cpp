/*
 * Fills areas bounded by loops of vertices with bulges, which are kept in the coordinates of the
 * hatch's plane together with one elevation. To draw, worldDraw turns the loops into polygons,
 * drops those that enclose nothing, counts how deeply the rest are nested and sends one shell in
 * which filled rings are followed by their holes. Transforming works on the loops themselves, so
 * arcs stay arcs.
 */
#include "platform/host/database/entities/hatch.h"

#include <algorithm>

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/graphics/draw.h"

ACRX_DEFINE_HOST_CLASS(AcDbHatch, AcDbEntity, "HATCH");

namespace {

using Ring = std::vector<AcGePoint3d>;

// The flags of group 92.
constexpr int kExternalLoop = 1;
constexpr int kPolylineLoop = 2;

/// The loop as a polygon in the coordinates of its plane, without repeated corners.
Ring ringOf(const AcDbHatch::Loop& loop, double elevation, double deviation) {
    Ring ring;
    // Each vertex is joined to the next, and the last to the first by the modulo. If the last
    // vertex repeats the first, that closing segment has no length and a straight one adds no
    // corner.
    for (std::size_t index = 0; index < loop.size(); ++index) {
        const AcGePoint3d start = atHeight(loop[index].point, elevation);
        const AcGePoint3d end = atHeight(loop[(index + 1) % loop.size()].point, elevation);
        if (const auto arc =
                AcGeCircArc3d::fromBulge(start, end, loop[index].bulge, AcGeVector3d::kZAxis)) {
            const Ring points = Conic::of(*arc).outline(deviation);
            // The end of the arc is left out because the next segment adds it as its own start.
            ring.insert(ring.end(), points.begin(), points.end() - 1);
        } else if (start != end) {
            ring.push_back(start);
        }
    }
    return ring;
}

bool enclosesSomething(const Ring& ring) {
    // Looks for a corner off the line through the first two. (0, 0), (4, 0), (8, 0) encloses
    // nothing; a further corner (8, 3) gives a cross product of 12 and passes. The size test must
    // come first, as ring[1] is read.
    return ring.size() >= 3 && std::ranges::any_of(ring, [&](const AcGePoint3d& corner) {
               return !(ring[1] - ring[0]).crossProduct(corner - ring[0]).isZeroLength();
           });
}

bool surrounds(const Ring& ring, const AcGePoint3d& point) {
    // Counts the edges crossed by a ray from the point towards larger x; an odd count means
    // inside. For the square from (0, 0) to (4, 4) and the point (1, 2), only the edge at x = 4
    // lies ahead, so it is inside. Comparing both ends with the same strict test skips level
    // edges, which would divide by zero, and counts a shared corner once. The ring must not be
    // empty.
    bool inside = false;
    AcGePoint3d from = ring.back();
    for (const AcGePoint3d& to : ring) {
        if ((from.y > point.y) != (to.y > point.y) &&
            point.x < from.x + (to.x - from.x) * (point.y - from.y) / (to.y - from.y)) {
            inside = !inside;
        }
        from = to;
    }
    return inside;
}

/// For each ring, how many of the others lie around it.
std::vector<int> depthsOf(const std::vector<Ring>& rings) {
    std::vector<int> depths;
    for (const Ring& ring : rings) {
        // The first corner stands for the whole ring, which holds as long as loops do not cross.
        depths.push_back(static_cast<int>(std::ranges::count_if(rings, [&](const Ring& other) {
            return &other != &ring && surrounds(other, ring.front());
        })));
    }
    return depths;
}

}  // namespace

Acad::ErrorStatus AcDbHatch::evaluateHatch() const {
    // One bad loop fails the whole hatch here, whereas worldDraw merely leaves it out. The
    // elevation does not affect the answer, so 0 will do.
    const bool sound = !loops().empty() && std::ranges::all_of(loops_, [](const Loop& loop) {
        return enclosesSomething(ringOf(loop, 0, 0));
    });
    return sound ? Acad::eOk : Acad::eDegenerateGeometry;
}

bool AcDbHatch::worldDraw(AcGiWorldDraw& draw) {
    const double deviation = draw.deviation(DeviationType::kBoundary, box().center());
    std::vector<Ring> rings;
    for (const Loop& loop : loops()) {
        if (Ring ring = ringOf(loop, elevation_, deviation); enclosesSomething(ring)) {
            rings.push_back(std::move(ring));
        }
    }
    if (rings.empty()) {
        return true;
    }

    const AcGeMatrix3d toWorld = planeToWorld();
    Points vertices;
    std::vector<std::int32_t> faceList;
    const auto addLoop = [&](const Ring& ring, bool isHole) {
        const auto count = static_cast<std::int32_t>(ring.size());
        // A negative count marks a hole in the ring before it. A square with a triangular hole
        // becomes 4, 0, 1, 2, 3, -3, 4, 5, 6.
        faceList.push_back(isHole ? -count : count);
        for (const AcGePoint3d& corner : ring) {
            faceList.push_back(static_cast<std::int32_t>(vertices.size()));
            vertices.push_back(toWorld * corner);
        }
    };
    const std::vector<int> depths = depthsOf(rings);
    for (std::size_t outer = 0; outer < rings.size(); ++outer) {
        // Rings at odd depth are holes and are added along with the ring around them.
        if (depths[outer] % 2 != 0) {
            continue;
        }
        addLoop(rings[outer], false);
        for (std::size_t hole = 0; hole < rings.size(); ++hole) {
            // Of three nested squares with depths 0, 1 and 2, the first takes the second as its
            // hole and the third starts a new filled area. The surrounds test keeps a hole away
            // from a neighbouring ring of the same depth.
            if (depths[hole] == depths[outer] + 1 && surrounds(rings[outer], rings[hole].front())) {
                addLoop(rings[hole], true);
            }
        }
    }

    AcGiSubEntityTraits& traits = draw.subEntityTraits();
    // The traits belong to the caller's drawing, so the fill type is put back after the shell.
    const FillType before = traits.fillType();
    traits.setFillType(FillType::kAlways);
    draw.geometry().shell(vertices, faceList);
    traits.setFillType(before);
    return true;
}

Acad::ErrorStatus AcDbHatch::transform(const AcGeMatrix3d& matrix) {
    const auto image = PlaneImage::of(normal(), matrix);
    if (!image) {
        return Acad::eDegenerateGeometry;
    }
    // A bulge can describe only a circular arc. Like the test above, this comes before any change,
    // so a failure leaves the hatch intact.
    if (!image->keepsCircles && std::ranges::any_of(loops_, hasArcs)) {
        return Acad::eCannotScaleNonUniformly;
    }
    // Leads from old plane coordinates to the world, through the matrix and into the new plane. It
    // has to be built before transformExtrusion replaces the normal that planeToWorld depends on.
    const AcGeMatrix3d betweenPlanes =
        AcGeMatrix3d::worldToPlane(image->normal) * matrix * planeToWorld();
    for (Loop& loop : loops_) {
        transformOutline(loop, elevation_, betweenPlanes, image->mirrored);
    }
    // Must follow the loops, which are transformed at the old elevation.
    elevation_ = (betweenPlanes * AcGePoint3d(0, 0, elevation_)).z;
    transformExtrusion(matrix, image->normal);
    return Acad::eOk;
}

AcDbHatch::Points AcDbHatch::snaps(AcDb::OsnapMode mode, const AcGeLine3d&) const {
    Points corners;
    if (mode == AcDb::kOsModeEnd) {
        for (const Loop& loop : loops_) {
            for (const PolylineVertex& vertex : loop) {
                corners.push_back(planeToWorld() * atHeight(vertex.point, elevation_));
            }
        }
    }
    return corners;
}

AcDbHatch::Points AcDbHatch::grips() const {
    const AcDbExtents around = box();
    return around.isEmpty() ? Points{} : Points{around.center()};
}

AcDbExtents AcDbHatch::box() const {
    AcDbExtents around;
    for (const Loop& loop : loops_) {
        // A temporary closed polyline measures each loop, so the bulge of an arc is included and
        // not just its vertices. Loops without extents are skipped.
        AcDbPolyline rim(loop, true);
        rim.setNormal(normal());
        rim.setElevation(elevation_);
        if (AcDbExtents own; rim.getGeomExtents(own) == Acad::eOk) {
            around.addExt(own);
        }
    }
    return around;
}

void AcDbHatch::file(FieldFiler& fields) {
    fields(loops_, elevation_);
    fileExtrusion(fields);
}

void AcDbHatch::writeDxf(AcDbDxfFiler& filer) const {
    if (loops_.empty()) {
        filer.setFilerStatus(Acad::eInvalidResBuf);
        return;
    }
    filer.writeSubclassMarker("AcDbHatch");
    // Only the elevation matters in this point; x and y are zero.
    filer.writePoint3d(10, {0, 0, elevation_});
    filer.writeVector3d(AcDb::kDxfNormalX, normal());
    filer.writeString(2, kSolidPattern);
    filer.writeBool(70, true);   // Solid.
    filer.writeBool(71, false);  // Not associative.
    filer.writeInt32(91, static_cast<std::int32_t>(loops_.size()));
    for (const Loop& loop : loops_) {
        // The first loop gets 3, the later ones 2.
        filer.writeInt32(92, kPolylineLoop | (&loop == &loops_.front() ? kExternalLoop : 0));
        filer.writeBool(72, true);  // With bulges.
        filer.writeBool(73, true);  // Closed.
        filer.writeInt32(93, static_cast<std::int32_t>(loop.size()));
        for (const PolylineVertex& vertex : loop) {
            filer.writePoint2d(10, vertex.point);
            // Written even when it is zero, because group 72 has announced bulges.
            filer.writeDouble(42, vertex.bulge);
        }
        filer.writeInt32(97, 0);  // Made from no entities.
    }
    filer.writeInt16(75, 0);  // Islands alternate.
    filer.writeInt16(76, 1);  // A predefined pattern.
    filer.writeInt32(98, 0);  // No seed points.
}
