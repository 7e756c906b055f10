/*
 * Puts a primitive into one line of text and checks that its counts and indices fit its points.
 * The line joins the viewport, the handles, the shape, the look and the world points, with every
 * measure converted from model to world on the way.
 */
#include "platform/host/graphics/primitive.h"

#include <cstdlib>
#include <ostream>

#include "platform/host/database/database.h"
#include "platform/host/database/symbol_table.h"
#include "platform/host/geometry/angle.h"
#include "platform/host/graphics/internal/decimal.h"

namespace {

std::string number(double value) {
    constexpr int kPlaces = 4;
    return decimal(value, kPlaces);
}

std::string coordinates(const AcGeVector3d& v) {
    return number(v.x) + ',' + number(v.y) + ',' + number(v.z);
}

std::string handlesOf(const std::vector<AcDbObjectId>& path) {
    std::string text;
    for (const AcDbObjectId id : path) {
        // An entity without a valid id still holds its place in the path: handles 2A and 1F around
        // such a one give "2A/-/1F".
        text += (text.empty() ? "" : "/") + (id.isValid() ? id.handle().ascii() : "-");
    }
    return text;
}

std::string lookOf(const DrawnTraits& traits) {
    std::string text = "layer=" + acdbSymbolName(traits.layer) + " colour=" + number(traits.color);
    // Validity comes first because an invalid id has no database to ask. Linetype, lineweight and
    // thickness appear only where they differ from the plain case, which keeps ordinary lines
    // short.
    if (traits.linetype.isValid() &&
        traits.linetype != traits.linetype.database()->continuousLinetype()) {
        text += " linetype=" + acdbSymbolName(traits.linetype);
    }
    if (traits.lineWeight != AcDb::kLnWtByLwDefault) {
        text += " lineweight=" + number(traits.lineWeight);
    }
    if (traits.thickness != 0) {
        text += " thickness=" + number(traits.thickness);
    }
    return traits.filled ? text + " filled" : text;
}

/// The kind, and what the points do not tell.
std::string shapeOf(const DrawnPrimitive& primitive) {
    const AcGeMatrix3d& toWorld = primitive.modelToWorld;
    // Two unit vectors in the plane of the shape, carried into the world: their lengths there are
    // the scales along and across. With a scale of 2, radius 3 is reported as 6. The normal comes
    // from their cross product, so a mirroring transform turns it over and the sweep keeps its
    // sense.
    const AcGeVector3d along = toWorld * primitive.direction.normal();
    const AcGeVector3d across =
        toWorld * primitive.normal.crossProduct(primitive.direction).normal();
    const auto round = [&] {
        return "radius=" + number(primitive.radius * along.length()) +
               " normal=" + coordinates(along.crossProduct(across).normal());
    };
    switch (primitive.kind) {
        case PrimitiveKind::kPolyline:
            return "polyline";
        case PrimitiveKind::kPolygon:
            return "polygon";
        case PrimitiveKind::kCircle:
            return "circle " + round();
        case PrimitiveKind::kArc:
            return "arc " + round() + " start=" + coordinates(along.normal()) +
                   " sweep=" + number(AcGe::toDegrees(primitive.sweep));
        case PrimitiveKind::kMesh:
            return "mesh " + number(primitive.rows) + 'x' + number(primitive.columns);
        case PrimitiveKind::kShell:
            return "shell";
        case PrimitiveKind::kText:
            // Letters rise across the base line, so the height takes that scale and not the one
            // along the text.
            return "text \"" + primitive.text +
                   "\" height=" + number(primitive.textHeight * across.length()) +
                   " direction=" + coordinates(along.normal());
        case PrimitiveKind::kXline:
            return "xline";
        case PrimitiveKind::kRay:
            return "ray";
    }
    return {};
}

/// Every loop is complete and names only vertices that exist.
bool isSoundFaceList(std::span<const std::int32_t> faceList, std::size_t vertexCount) {
    while (!faceList.empty()) {
        // Each loop is a corner count, whose sign does not matter here, followed by that many
        // indices: 4,0,1,2,3,-3,4,5,6 is two loops and needs seven vertices. Widening before
        // taking the absolute value keeps the lowest 32-bit number from overflowing.
        const auto corners = static_cast<std::size_t>(std::llabs(faceList.front()));
        if (corners >= faceList.size()) {
            return false;
        }
        for (const std::int32_t index : faceList.subspan(1, corners)) {
            if (index < 0 || static_cast<std::size_t>(index) >= vertexCount) {
                return false;
            }
        }
        faceList = faceList.subspan(corners + 1);
    }
    return true;
}

}  // namespace

bool DrawnPrimitive::isSound() const {
    if (kind == PrimitiveKind::kMesh) {
        // Multiplied in 64 bits, since 65536 by 65536 would overflow an int.
        return rows > 1 && columns > 1 && std::int64_t{rows} * columns == std::ssize(modelPoints);
    }
    return !modelPoints.empty() && isSoundFaceList(faceList, modelPoints.size());
}

std::string describe(const DrawnPrimitive& primitive) {
    std::string line = number(primitive.viewport) + ' ' + handlesOf(primitive.path) + ' ' +
                       shapeOf(primitive) + ' ' + lookOf(primitive.traits) + " at";
    for (const AcGePoint3d& point : primitive.points) {
        line += ' ' + coordinates(point.asVector());
    }
    return line;
}

std::ostream& operator<<(std::ostream& out, const DrawnPrimitive& primitive) {
    return out << describe(primitive);
}
