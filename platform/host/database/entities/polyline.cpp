/*
 * Keeps a planar outline as 2D vertices with bulges, an elevation and a closed flag, and derives
 * everything else on demand. pointAt() lifts a vertex into the world, chordAt() joins two
 * neighbours, and arcSegAt() bends the chord when the bulge of its first vertex is not 0. Drawing,
 * exploding, snapping and the extents walk the segments below numSegments() and treat arcs and
 * chords apart. A transform rewrites the vertices in the coordinates of the new plane, so the
 * outline stays flat.
 */
#include "platform/host/database/entities/polyline.h"

#include <algorithm>

#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/entities/arc.h"
#include "platform/host/database/entities/internal/field_filer.h"
#include "platform/host/database/entities/internal/listing.h"
#include "platform/host/database/entities/internal/pieces.h"
#include "platform/host/database/entities/internal/shapes.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/graphics/draw.h"

ACRX_DEFINE_HOST_CLASS(AcDbPolyline, AcDbCurve, "LWPOLYLINE");

AcGePoint3d AcDbPolyline::pointAt(unsigned index) const {
    return planeToWorld() * atHeight(vertices()[index].point, elevation_);
}

// The closing segment counts as one more: four vertices make 3 segments when open and 4 when
// closed. Two closed vertices make 2, there and back.
unsigned AcDbPolyline::numSegments() const {
    const unsigned count = numVerts();
    if (count < 2) {
        return 0;
    }
    return closed_ ? count : count - 1;
}

AcGeLineSeg3d AcDbPolyline::chordAt(unsigned index) const {
    // The remainder wraps the closing segment to the start: of four vertices, index 3 joins vertex
    // 3 to vertex 0. There must be at least one vertex, which an index below numSegments()
    // ensures.
    return {pointAt(index), pointAt((index + 1) % numVerts())};
}

std::optional<AcGeLineSeg3d> AcDbPolyline::lineSegAt(unsigned index) const {
    if (index >= numSegments() || arcSegAt(index)) {
        return std::nullopt;
    }
    return chordAt(index);
}

std::optional<AcGeCircArc3d> AcDbPolyline::arcSegAt(unsigned index) const {
    // The range is tested first, since the last vertex of an open polyline may hold a bulge that
    // belongs to no segment.
    if (index >= numSegments() || vertices_[index].bulge == 0) {
        return std::nullopt;
    }
    const AcGeLineSeg3d chord = chordAt(index);
    return AcGeCircArc3d::fromBulge(chord.startPoint(), chord.endPoint(), vertices_[index].bulge,
                                    normal());
}

AcGePoint3d AcDbPolyline::startPoint() const {
    return vertices().empty() ? AcGePoint3d::kOrigin : pointAt(0);
}

AcGePoint3d AcDbPolyline::endPoint() const {
    return vertices().empty() || closed_ ? startPoint() : pointAt(numVerts() - 1);
}

void AcDbPolyline::drawSegments(AcGiGeometry& geometry, unsigned first, unsigned count) const {
    const AcGeVector3d extrusion = normal();
    // A start beyond the last segment leaves nothing available, so the loop does not run. Of 5
    // segments, first 3 with count 0 or 9 draws segments 3 and 4.
    const unsigned available = numSegments() - std::min(first, numSegments());
    const unsigned end = first + (count == 0 ? available : std::min(count, available));

    Points straightRun;
    // Neighbouring straight segments share one polyline. It has to be sent before each arc and
    // once more after the loop, or the last run would be lost.
    const auto drawStraightRun = [&] {
        if (!straightRun.empty()) {
            geometry.polyline(straightRun, &extrusion);
            straightRun.clear();
        }
    };
    for (unsigned index = first; index < end; ++index) {
        if (const auto arc = arcSegAt(index)) {
            drawStraightRun();
            // About the polyline's own normal, so that a thickness goes the same way everywhere.
            const AcGePoint3d start =
                vertices_[index].bulge > 0 ? arc->startPoint() : arc->endPoint();
            // A clockwise arc has the opposite normal. About the polyline's normal the same curve
            // runs counter-clockwise from its end point, through the same sweep.
            geometry.circularArc(arc->center(), arc->radius(), extrusion,
                                 (start - arc->center()).normal(), arc->sweep());
            continue;
        }
        // Only the first segment of a run adds its start; the later ones begin where the one
        // before ended.
        if (straightRun.empty()) {
            straightRun.push_back(pointAt(index));
        }
        straightRun.push_back(chordAt(index).endPoint());
    }
    drawStraightRun();
}

bool AcDbPolyline::worldDraw(AcGiWorldDraw& draw) {
    drawSegments(draw.geometry());
    return true;
}

Acad::ErrorStatus AcDbPolyline::explode(AcDbEntitySet& pieces) const {
    if (numSegments() == 0) {
        return Acad::eNotApplicable;
    }
    for (unsigned index = 0; index < numSegments(); ++index) {
        const AcGeLineSeg3d chord = chordAt(index);
        const double bulge = vertices_[index].bulge;
        // The pieces are built counter-clockwise about the polyline's normal. A half circle from A
        // to B with bulge -1 therefore becomes one from B to A with bulge 1, which covers the same
        // points. With a bulge of 0 arcSegAt() gives nothing, and the segment becomes a line.
        const auto counterClockwise =
            bulge < 0
                ? AcGeCircArc3d::fromBulge(chord.endPoint(), chord.startPoint(), -bulge, normal())
                : arcSegAt(index);
        if (counterClockwise) {
            auto arc = pieceOf<AcDbArc>(*this, *counterClockwise);
            arc->setThickness(thickness());
            pieces.push_back(std::move(arc));
        } else {
            auto line = pieceOf<AcDbLine>(*this, chord.startPoint(), chord.endPoint());
            // Two end points do not fix a normal, so the line needs the polyline's for its
            // thickness to go the same way.
            line->setNormal(normal());
            line->setThickness(thickness());
            pieces.push_back(std::move(line));
        }
    }
    return Acad::eOk;
}

void AcDbPolyline::list() const {
    AcDbEntity::list();
    listValue("Closed", closed_ ? "yes" : "no");
    for (unsigned index = 0; index < numVerts(); ++index) {
        listValue("Vertex", pointAt(index));
        if (vertices_[index].bulge != 0) {
            listValue("Bulge", vertices_[index].bulge);
        }
    }
}

Acad::ErrorStatus AcDbPolyline::transform(const AcGeMatrix3d& matrix) {
    const auto image = PlaneImage::of(normal(), matrix);
    if (!image) {
        return Acad::eDegenerateGeometry;
    }
    // An uneven scale would turn arcs into ellipses, which a bulge cannot express. Both refusals
    // come before the first change, so a failed transform leaves the polyline as it was.
    if (!image->keepsCircles && hasArcs(vertices_)) {
        return Acad::eCannotScaleNonUniformly;
    }
    // Read from right to left: from the old plane to the world, through the matrix, and into the
    // new plane. It must be built while normal() is still the old one.
    const AcGeMatrix3d betweenPlanes =
        AcGeMatrix3d::worldToPlane(image->normal) * matrix * planeToWorld();
    // This needs the old elevation, so the elevation is replaced only afterwards. A move by 5
    // along the normal takes it from 2 to 7.
    transformOutline(vertices_, elevation_, betweenPlanes, image->mirrored);
    elevation_ = (betweenPlanes * AcGePoint3d(0, 0, elevation_)).z;
    transformExtrusion(matrix, image->normal);
    return Acad::eOk;
}

AcDbPolyline::Points AcDbPolyline::snaps(AcDb::OsnapMode mode, const AcGeLine3d& sight) const {
    if (mode == AcDb::kOsModeEnd) {
        // Taken from the vertices rather than the segments, so a lone vertex can be snapped to as
        // well.
        return grips();
    }
    Points points;
    for (unsigned index = 0; index < numSegments(); ++index) {
        if (const auto arc = arcSegAt(index)) {
            Conic conic = Conic::of(*arc);
            // Quadrants count from the plane's X axis, not from where the segment starts.
            const double turn = directionAt(0).angleTo(arc->refVec(), arc->normal());
            // The axes turn back by the angle and the start moves on by it, so the curve stays put
            // while its zero lies on the X axis. With the reference vector at 90 degrees, a start
            // of 0 becomes 90.
            conic = {conic.center, conic.at(-turn) - conic.center,
                     conic.at(AcGe::kHalfPi - turn) - conic.center, conic.start + turn,
                     conic.sweep};
            const Points own = conic.snaps(mode, sight);
            points.insert(points.end(), own.begin(), own.end());
        } else if (mode == AcDb::kOsModeMid) {
            points.push_back(chordAt(index).midPoint());
        } else if (mode == AcDb::kOsModeNear) {
            points.push_back(chordAt(index).closestPointsTo(sight).onThis);
        }
    }
    // Each segment offered its own nearest point, and these still have to compete with one
    // another.
    return mode == AcDb::kOsModeNear ? nearestTo(sight, points) : points;
}

AcDbPolyline::Points AcDbPolyline::grips() const {
    Points points;
    for (unsigned index = 0; index < numVerts(); ++index) {
        points.push_back(pointAt(index));
    }
    return points;
}

Acad::ErrorStatus AcDbPolyline::moveGrips(const AcDbIntArray& indices, const AcGeVector3d& offset) {
    // The part of the offset along the normal is dropped, so the vertices stay in their plane.
    // Bulges are kept, so an arc beside a moved vertex keeps its angle but changes its radius with
    // the chord.
    const AcGeVector2d inPlane = (worldToPlane() * offset).convert2d();
    for (const int index : indices) {
        vertices_[index].point += inPlane;
    }
    return Acad::eOk;
}

AcDbExtents AcDbPolyline::box() const {
    // The vertices alone are not enough, since an arc can reach beyond its chord. The thickness is
    // added last, to the box of the whole outline.
    AcDbExtents box = boxAround(grips());
    for (unsigned index = 0; index < numSegments(); ++index) {
        if (const auto arc = arcSegAt(index)) {
            box.addExt(Conic::of(*arc).box());
        }
    }
    return extruded(box);
}

void AcDbPolyline::file(FieldFiler& fields) {
    fields(vertices_, elevation_, closed_);
    fileExtrusion(fields);
}

void AcDbPolyline::writeDxf(AcDbDxfFiler& filer) const {
    // Without vertices nothing is written at all, and the filer's status reports it.
    if (vertices_.empty()) {
        filer.setFilerStatus(Acad::eInvalidResBuf);
        return;
    }
    filer.writeSubclassMarker("AcDbPolyline");
    filer.writeInt32(90, static_cast<std::int32_t>(vertices_.size()));
    filer.writeBool(70, closed_);
    filer.writeDouble(38, elevation_);
    for (const PolylineVertex& vertex : vertices_) {
        filer.writePoint2d(10, vertex.point);
        // A bulge belongs to the vertex written just before it, and a missing group means a
        // straight segment.
        if (vertex.bulge != 0) {
            filer.writeDouble(42, vertex.bulge);
        }
    }
    writeExtrusion(filer);
}
