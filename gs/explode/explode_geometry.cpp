/*
 * Builds plain lines, curves, faces, hatches and texts from the primitives that reach it, and
 * keeps them in drawing order until `takePieces` hands them over. Each piece passes through `add`,
 * which gives it the traits of that moment, so a drawing must set its traits before the primitive
 * they are meant for. Flattening takes two routes: points get z 0 in `placed` before a piece is
 * built, while curves and copied entities are projected whole by `placedCopy`. Apart from `draw`,
 * the primitives answer true even when they leave no piece.
 */
#include "gs/explode/explode_geometry.h"

#include <cmath>

#include "drawing/product_entity.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/arc.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/entities/ellipse.h"
#include "platform/host/database/entities/face.h"
#include "platform/host/database/entities/hatch.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/entities/point.h"
#include "platform/host/database/entities/polyline.h"
#include "platform/host/database/entities/text.h"
#include "platform/host/database/symbol_table.h"
#include "platform/host/geometry/plane.h"
#include "platform/host/graphics/text_style.h"

namespace {

constexpr double kLevelWithin = 0.1;

// Only x and y count: a text drawn along (0, 5, 3) is turned as if along (0, 5), a quarter circle.
double rotationOf(const AcGeVector3d& direction) {
    return direction.convert2d().angle();
}

AcDbObjectId textStyleNamed(std::string_view name) {
    const AcDbDatabase* database = acdbWorkingDatabase();
    return database ? acdbSymbolId(database->textStyleTableId(), name) : AcDbObjectId::kNull;
}

}  // namespace

AcGePoint3d ZIRNExplodeGeometryImp::placed(const AcGePoint3d& point) const {
    return {point.x, point.y, flatten_ ? 0 : point.z};
}

// The one way into `pieces_`, which owns the piece from here on. The traits are read now and not
// when the pieces are taken, so later changes by the drawing leave earlier pieces alone.
void ZIRNExplodeGeometryImp::add(std::unique_ptr<AcDbEntity> piece) {
    piece->setLayer(traits_.layerId());
    piece->setLinetype(traits_.lineTypeId());
    piece->setColorIndex(traits_.color());
    piece->setLineWeight(static_cast<AcDb::LineWeight>(traits_.lineWeight()));
    pieces_.push_back(std::move(piece));
}

/// Null for what cannot be flattened.
std::unique_ptr<AcDbEntity> ZIRNExplodeGeometryImp::placedCopy(const AcDbEntity& entity) const {
    std::unique_ptr<AcDbEntity> copy;
    const Acad::ErrorStatus status = entity.getTransformedCopy(
        flatten_ ? AcGeMatrix3d::projection(AcGePlane::kXYPlane, AcGeVector3d::kZAxis)
                 : AcGeMatrix3d::kIdentity,
        copy);
    return status == Acad::eOk ? std::move(copy) : nullptr;
}

// Moving the centre is not enough to flatten a curve: a circle tilted by 60 degrees projects to an
// ellipse of half the height. The image may therefore be of another type than `curve`. If the
// projection fails, the curve is added as it was built.
void ZIRNExplodeGeometryImp::addCurve(std::unique_ptr<AcDbEntity> curve) {
    std::unique_ptr<AcDbEntity> image = flatten_ ? placedCopy(*curve) : nullptr;
    add(image ? std::move(image) : std::move(curve));
}

void ZIRNExplodeGeometryImp::addLine(const AcGePoint3d& start, const AcGePoint3d& end) {
    add(std::make_unique<AcDbLine>(placed(start), placed(end)));
}

void ZIRNExplodeGeometryImp::addLines(Points points) {
    for (size_t index = 1; index < points.size(); ++index) {
        addLine(points[index - 1], points[index]);
    }
}

void ZIRNExplodeGeometryImp::addTriangle(const AcGePoint3d& first, const AcGePoint3d& second,
                                         const AcGePoint3d& third) {
    const AcGePoint3d a = placed(first);
    const AcGePoint3d b = placed(second);
    const AcGePoint3d c = placed(third);
    add(std::make_unique<AcDbFace>(a, b, c));
    // Heights are compared after `placed`, so with flattening each triangle is level. Otherwise
    // corners at 10, 10.05 and 10.12 still pass, with steps of 0.05 and 0.07, and the hatch lies
    // at 10, the height of the first. A hatch has a single elevation, so a steeper triangle gets
    // the face alone.
    if (std::abs(a.z - b.z) < kLevelWithin && std::abs(b.z - c.z) < kLevelWithin) {
        auto hatch = std::make_unique<AcDbHatch>();
        hatch->setElevation(a.z);
        hatch->appendLoop({{a.convert2d()}, {b.convert2d()}, {c.convert2d()}, {a.convert2d()}});
        add(std::move(hatch));
    }
}

bool ZIRNExplodeGeometryImp::circle(const AcGePoint3d& center, double radius,
                                    const AcGeVector3d& normal) {
    addCurve(std::make_unique<AcDbCircle>(placed(center), normal, radius));
    return true;
}

bool ZIRNExplodeGeometryImp::circle(const AcGePoint3d& first, const AcGePoint3d& second,
                                    const AcGePoint3d& third) {
    if (const auto arc = AcGeCircArc3d::through(first, second, third)) {
        circle(arc->center(), arc->radius(), arc->normal());
    }
    return true;
}

bool ZIRNExplodeGeometryImp::circularArc(const AcGePoint3d& center, double radius,
                                         const AcGeVector3d& normal,
                                         const AcGeVector3d& startVector, double sweep, ArcType) {
    const AcGeVector3d majorAxis = startVector.normal() * radius;
    // Keeps the part of `normal` that is square to the major axis: (2, 0, 0) with normal (1, 0, 1)
    // gives (0, 0, 1). Angles start at the major axis, hence at the start vector. A sweep of -1.5
    // becomes a run from 0 to 1.5 about the opposite axis.
    const AcGeVector3d axis = majorAxis.crossProduct(normal).crossProduct(majorAxis).normal();
    // An ellipse only runs counter-clockwise.
    auto ellipse = std::make_unique<AcDbEllipse>(placed(center), sweep < 0 ? -axis : axis,
                                                 majorAxis, 1.0, 0.0, std::abs(sweep));
    if (ellipse->isNull()) {
        add(std::make_unique<AcDbPoint>(placed(center)));
    } else {
        addCurve(std::move(ellipse));
    }
    return true;
}

bool ZIRNExplodeGeometryImp::circularArc(const AcGePoint3d& start, const AcGePoint3d& via,
                                         const AcGePoint3d& end, ArcType) {
    std::optional<AcGeCircArc3d> arc = AcGeCircArc3d::through(start, via, end);
    // Exchanging the ends turns the normal round and keeps the curve, as `via` still lies between
    // them.
    if (arc && arc->normal().z < 0) {
        arc = AcGeCircArc3d::through(end, via, start);  // Seen from above, as draughtsmen expect.
    }
    if (arc) {
        addCurve(std::make_unique<AcDbArc>(*arc));
    }
    return true;
}

bool ZIRNExplodeGeometryImp::polyline(Points points, const AcGeVector3d*, int) {
    addLines(points);
    return true;
}

bool ZIRNExplodeGeometryImp::polygon(Points points) {
    // A repeated first point is dropped, so (0,0), (4,0), (4,3), (0,0) counts as a triangle. Only
    // the span shrinks; the caller's points stay.
    if (points.size() > 1 && points.back() == points.front()) {
        points = points.first(points.size() - 1);
    }
    if (points.size() == 3) {
        addTriangle(points[0], points[1], points[2]);
        return true;
    }
    addLines(points);
    // With two points the closing line would repeat the one just drawn.
    if (points.size() > 3) {
        addLine(points.back(), points.front());
    }
    return true;
}

bool ZIRNExplodeGeometryImp::shell(Points vertices, std::span<const std::int32_t> faceList,
                                   const AcGiEdgeData*, const AcGiFaceData*,
                                   const AcGiVertexData*) {
    // A face list puts the corner count before the indices, so {3, 0, 1, 2} is one triangle. An
    // index outside 0 to 2 leaves such a shell without a piece. Other shells are chained in vertex
    // order, without a look at the face list.
    const bool isTriangle = vertices.size() == 3 && faceList.size() == 4 && faceList[0] == 3;
    const auto isVertex = [](std::int32_t index) { return index >= 0 && index < 3; };
    if (!isTriangle) {
        addLines(vertices);
    } else if (std::all_of(faceList.begin() + 1, faceList.end(), isVertex)) {
        addTriangle(vertices[faceList[1]], vertices[faceList[2]], vertices[faceList[3]]);
    }
    return true;
}

bool ZIRNExplodeGeometryImp::mesh(int rows, int columns, Points vertices, const AcGiEdgeData*,
                                  const AcGiFaceData*, const AcGiVertexData*) {
    // The product is taken in 64 bits so that it cannot overflow. A mesh of 3 by 4 needs 12
    // vertices, row by row, and gives 2 * 3 = 6 faces.
    if (std::ssize(vertices) < std::int64_t{rows} * columns) {
        return true;
    }
    const auto at = [&](int row, int column) { return placed(vertices[row * columns + column]); };
    for (int column = 0; column + 1 < columns; ++column) {
        for (int row = 0; row + 1 < rows; ++row) {
            add(std::make_unique<AcDbFace>(at(row, column), at(row, column + 1),
                                           at(row + 1, column + 1), at(row + 1, column)));
        }
    }
    return true;
}

bool ZIRNExplodeGeometryImp::text(const AcGePoint3d& position, const AcGeVector3d&,
                                  const AcGeVector3d& direction, std::string_view message, int,
                                  bool, const AcGiTextStyle& style) {
    add(std::make_unique<AcDbText>(placed(position), message, textStyleNamed(style.styleName()),
                                   style.textSize(), rotationOf(direction)));
    return true;
}

bool ZIRNExplodeGeometryImp::text(const AcGePoint3d& position, const AcGeVector3d&,
                                  const AcGeVector3d& direction, double height, double widthFactor,
                                  double oblique, std::string_view message) {
    auto piece = std::make_unique<AcDbText>(placed(position), message, AcDbObjectId::kNull, height,
                                            rotationOf(direction));
    piece->setWidthFactor(widthFactor);
    piece->setOblique(oblique);
    add(std::move(piece));
    return true;
}

bool ZIRNExplodeGeometryImp::draw(AcDbEntity& nested) {
    std::unique_ptr<AcDbEntity> piece = ProductEntity::of(&nested) ? nullptr : placedCopy(nested);
    if (!piece) {
        return false;
    }
    add(std::move(piece));
    return true;
}

bool ZIRNExplodeGeometryImp::pline(const AcDbPolyline& polyline, unsigned fromIndex,
                                   unsigned segments) {
    // Zero `segments` means up to the end; from index 2, 3 segments are 2, 3 and 4. Comparing the
    // difference avoids a sum that could wrap round.
    for (unsigned index = fromIndex;
         index < polyline.numSegments() && (segments == 0 || index - fromIndex < segments);
         ++index) {
        if (const auto arc = polyline.arcSegAt(index)) {
            // The point halfway along the sweep tells which of the two arcs between the ends is
            // meant.
            circularArc(arc->startPoint(), arc->evalPoint(arc->startAng() + arc->sweep() / 2),
                        arc->endPoint(), ArcType::kSimple);
        } else if (const auto line = polyline.lineSegAt(index)) {
            addLine(line->startPoint(), line->endPoint());
        }
    }
    return true;
}
