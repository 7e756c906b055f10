/*
 * Turns a primitive into strokes and faces in a given frame, and measures boxes around primitives
 * without building those outlines. The builder takes world points and model geometry into the
 * frame, then picks a way by kind: curves stay strokes or rise to walls by their thickness, while
 * areas, meshes and shells become faces. Boxes of arcs are computed from the arc itself, so they
 * need no deviation. Text is represented by the box of its characters in both cases.
 */
#include "platform/host/graphics/internal/outline.h"

#include <algorithm>
#include <cmath>

#include "platform/host/geometry/arc.h"
#include "platform/host/graphics/text_style.h"

namespace {

/// How far an endless line is followed.
constexpr double kEndless = 1e9;

Stroke transformed(Stroke stroke, const AcGeMatrix3d& matrix) {
    for (AcGePoint3d& point : stroke) {
        point.transformBy(matrix);
    }
    return stroke;
}

// The loop must not be empty. Four corners become five points, the last equal to the first.
Stroke closed(Stroke loop) {
    loop.push_back(AcGePoint3d(loop.front()));
    return loop;
}

bool isRound(const DrawnPrimitive& primitive) {
    return primitive.kind == PrimitiveKind::kCircle || primitive.kind == PrimitiveKind::kArc;
}

AcGeCircArc3d arcOf(const DrawnPrimitive& round) {
    return {round.modelPoints.front(), round.normal, round.direction, round.radius, 0, round.sweep};
}

/// Along the normal, in model coordinates.
AcGeVector3d extrusionOf(const DrawnPrimitive& primitive) {
    return primitive.kind == PrimitiveKind::kText ? AcGeVector3d()
                                                  : primitive.normal * primitive.traits.thickness;
}

Stroke textBoxOf(const DrawnPrimitive& text) {
    const double width = characterCount(text.text);
    // One unit is one character wide and one text height high. Three characters give corners from
    // (0, 0) to (3, 1), which textFrameOf then scales, slants and places.
    return transformed({{0, 0, 0}, {width, 0, 0}, {width, 1, 0}, {0, 1, 0}}, textFrameOf(text));
}

// Serves a single call of build, which moves the outline out. It keeps references to the primitive
// and the matrix, so both must outlive it.
class OutlineBuilder {
public:
    OutlineBuilder(const DrawnPrimitive& primitive, const AcGeMatrix3d& worldToFrame)
        : primitive_(primitive),
          worldToFrame_(worldToFrame),
          modelToFrame_(worldToFrame * primitive.modelToWorld),
          points_(transformed(primitive.points, worldToFrame)) {}

    Outline build(double deviation) {
        switch (primitive_.kind) {
            case PrimitiveKind::kPolyline:
                addCurve(points_);
                break;
            case PrimitiveKind::kPolygon:
                addArea(closed(points_));
                break;
            case PrimitiveKind::kCircle:
            case PrimitiveKind::kArc:
                addRound(deviation);
                break;
            case PrimitiveKind::kMesh:
                addMesh();
                break;
            case PrimitiveKind::kShell:
                addShell();
                break;
            case PrimitiveKind::kText:
                outline_.faces.push_back(
                    {{transformed(textBoxOf(primitive_), worldToFrame_)}, {}, true});
                break;
            case PrimitiveKind::kXline:
            case PrimitiveKind::kRay:
                addEndless();
                break;
        }
        return std::move(outline_);
    }

private:
    void addCurve(const Stroke& curve) {
        const AcGeVector3d up = modelToFrame_ * extrusionOf(primitive_);
        // Without thickness the curve stays flat. A single point has no segment that addWall could
        // raise, so with thickness it becomes a line.
        if (up.length() == 0) {
            outline_.strokes.push_back(curve);
        } else if (curve.size() == 1) {
            outline_.strokes.push_back({curve.front(), curve.front() + up});
        } else {
            addWall(curve, up);
        }
    }

    /// The joints between the pieces of an arc are no edges of the wall.
    void addWall(const Stroke& foot, const AcGeVector3d& up) {
        const bool open = primitive_.kind == PrimitiveKind::kArc;
        // A foot of four points gives three faces. On a polyline each has both uprights; on a
        // simple arc only the first has its left and the last its right one; on a circle there are
        // none.
        for (std::size_t i = 1; i < foot.size(); ++i) {
            const AcGePoint3d& a = foot[i - 1];
            const AcGePoint3d& b = foot[i];
            OutlineFace face{{{a, b, b + up, a + up}}, {{a, b}, {a + up, b + up}}};
            if (!isRound(primitive_) || (open && i == 1)) {
                face.edges.push_back({a, a + up});
            }
            if (!isRound(primitive_) || (open && i + 1 == foot.size())) {
                face.edges.push_back({b, b + up});
            }
            outline_.faces.push_back(std::move(face));
        }
    }

    void addArea(const Stroke& rim) {
        if (primitive_.traits.filled) {
            // The rim comes closed. The loop leaves out the repeated last point, but the edge
            // keeps it, so that the line runs all the way round.
            outline_.faces.push_back({{{rim.begin(), rim.end() - 1}}, {rim}, true});
        } else {
            addCurve(rim);
        }
    }

    void addRound(double deviation) {
        // The deviation is given in the frame, but the arc is divided in model units. With a
        // deviation of 0.5 and a scale of 10, the arc may stray by 0.05.
        Stroke rim = transformed(arcOf(primitive_).approximation(deviation / modelToFrame_.scale()),
                                 modelToFrame_);
        if (primitive_.kind == PrimitiveKind::kCircle) {
            addArea(rim);
        } else if (primitive_.arcType == ArcType::kSimple) {
            addCurve(rim);
        } else {
            // A sector runs from the end of the arc over its center, the first point, back to the
            // start. Any other closed arc goes straight back along the chord.
            if (primitive_.arcType == ArcType::kSector) {
                rim.push_back(points_.front());
            }
            addArea(closed(rim));
        }
    }

    void addEdge(OutlineFace& face, std::size_t number, std::size_t from, std::size_t to) const {
        const std::vector<std::uint8_t>& visibility = primitive_.edgeVisibility;
        // Edges beyond the end of the list are visible, so an empty list shows them all.
        if (number >= visibility.size() || visibility[number] != AcGiEdgeData::kHidden) {
            // Both faces of an edge draw it the same way round, so that their dashes coincide.
            face.edges.push_back({points_[std::min(from, to)], points_[std::max(from, to)]});
        }
    }

    void addMesh() {
        const std::size_t rows = primitive_.rows;
        const std::size_t columns = primitive_.columns;
        // Row edges are numbered first, row by row, then column edges, column by column. With 3
        // rows and 4 columns, row edges are 0 to 8 and column edges 9 to 16; the first edge of the
        // second column is 9 + 1 * 2 + 0 = 11.
        const auto rowEdge = [&](std::size_t row, std::size_t column) {
            return row * (columns - 1) + column;
        };
        const auto columnEdge = [&](std::size_t row, std::size_t column) {
            return rows * (columns - 1) + column * (rows - 1) + row;
        };
        // Adding 1 on the left instead of subtracting on the right keeps a mesh without rows from
        // wrapping around to a huge count.
        for (std::size_t row = 0; row + 1 < rows; ++row) {
            for (std::size_t column = 0; column + 1 < columns; ++column) {
                const std::size_t here = row * columns + column;
                const std::size_t below = here + columns;
                OutlineFace face{
                    {{points_[here], points_[here + 1], points_[below + 1], points_[below]}},
                    {},
                    primitive_.traits.filled};
                addEdge(face, rowEdge(row, column), here, here + 1);
                addEdge(face, columnEdge(row, column + 1), here + 1, below + 1);
                addEdge(face, rowEdge(row + 1, column), below, below + 1);
                addEdge(face, columnEdge(row, column), here, below);
                outline_.faces.push_back(std::move(face));
            }
        }
    }

    void addShell() {
        std::size_t edgeNumber = 0;
        for (std::span<const std::int32_t> rest = primitive_.faceList; !rest.empty();) {
            // Each count is followed by that many corner numbers, and a negative one adds a hole
            // to the last face. So 4, 0, 1, 2, 3, -3, 4, 5, 6 is one face with two loops. A
            // negative count before any face starts a face.
            const bool hole = rest.front() < 0 && !outline_.faces.empty();
            const auto corners = rest.subspan(1, std::abs(rest.front()));
            rest = rest.subspan(corners.size() + 1);
            if (corners.empty()) {
                continue;
            }
            if (!hole) {
                outline_.faces.push_back({.filled = primitive_.traits.filled});
            }
            OutlineFace& face = outline_.faces.back();
            face.loops.emplace_back();
            for (std::size_t i = 0; i < corners.size(); ++i) {
                face.loops.back().push_back(points_[corners[i]]);
                // Edge numbers run on through holes and faces. In the example above, the square
                // has edges 0 to 3 and the hole 4 to 6.
                addEdge(face, edgeNumber++, corners[i], corners[(i + 1) % corners.size()]);
            }
        }
    }

    void addEndless() {
        const AcGePoint3d& start = points_.front();
        const AcGeVector3d far = (points_.back() - start).normal() * kEndless;
        outline_.strokes.push_back(
            {primitive_.kind == PrimitiveKind::kRay ? start : start - far, start + far});
    }

    const DrawnPrimitive& primitive_;
    const AcGeMatrix3d& worldToFrame_;
    AcGeMatrix3d modelToFrame_;
    Stroke points_;
    Outline outline_;
};

/// The ends of the arc, and where it turns back along an axis of the frame.
void addExtremes(AcDbExtents& box, const AcGeCircArc3d& arc, const AcGeMatrix3d& toFrame) {
    box.addPoint(toFrame * arc.startPoint());
    box.addPoint(toFrame * arc.endPoint());
    const AcGeVector3d u = toFrame * arc.refVec();
    const AcGeVector3d v = toFrame * arc.normal().crossProduct(arc.refVec());
    for (int axis = 0; axis < 3; ++axis) {
        // Along one axis the arc moves as u cos t + v sin t, which is farthest at atan2(v, u) and
        // opposite that. As u and v are already in the frame, this also holds where a tilt or
        // uneven scale makes an ellipse of it.
        const double farthest = std::atan2(v[axis], u[axis]);
        for (const double angle : {farthest, farthest + AcGe::kPi}) {
            // Angles count from the start of the arc, so only those up to the sweep lie on it. A
            // half circle that starts on the x axis reaches its top at a quarter turn, which its
            // ends alone would miss.
            if (AcGe::normalizedAngle(angle) <= arc.sweep()) {
                box.addPoint(toFrame * arc.evalPoint(angle));
            }
        }
    }
}

AcDbExtents boxAround(const DrawnPrimitive& primitive, const AcGeMatrix3d& worldToFrame) {
    AcDbExtents box;
    const auto add = [&](const Stroke& points) {
        for (const AcGePoint3d& point : points) {
            box.addPoint(worldToFrame * point);
        }
    };
    if (isRound(primitive)) {
        addExtremes(box, arcOf(primitive), worldToFrame * primitive.modelToWorld);
    }
    if (primitive.kind == PrimitiveKind::kText) {
        // This box is already in world coordinates, like the points, while the arc above comes in
        // model coordinates and needs both matrices.
        add(textBoxOf(primitive));
    } else if (!isRound(primitive) || primitive.arcType == ArcType::kSector) {
        // For a round primitive the first point is the center, which only a sector touches.
        // Endless lines add just the points that define them, not their length.
        add(primitive.points);
    }
    box.expandBy(worldToFrame * (primitive.modelToWorld * extrusionOf(primitive)));
    return box;
}

}  // namespace

Outline outlineOf(const DrawnPrimitive& primitive, const AcGeMatrix3d& worldToFrame,
                  double deviation) {
    return OutlineBuilder(primitive, worldToFrame).build(deviation);
}

AcGeMatrix3d textFrameOf(const DrawnPrimitive& text) {
    // The slant shifts the top along the direction and leaves the height as it is. At an oblique
    // angle of 45 degrees the tangent is 1, so a text of height 2 leans over by 2.
    const AcGeVector3d up =
        text.normal.crossProduct(text.direction) + text.direction * std::tan(text.oblique);
    const double advance = AcGiTextStyle::kCharacterWidth * text.widthFactor * text.textHeight;
    return text.modelToWorld * AcGeMatrix3d::coordSystem(text.modelPoints.front(),
                                                         text.direction * advance,
                                                         up * text.textHeight, text.normal);
}

bool isEndless(const DrawnPrimitive& primitive) {
    return primitive.kind == PrimitiveKind::kXline || primitive.kind == PrimitiveKind::kRay;
}

AcDbExtents extentsOf(std::span<const DrawnPrimitive> primitives,
                      const AcGeMatrix3d& worldToFrame) {
    AcDbExtents box;
    for (const DrawnPrimitive& primitive : primitives) {
        box.addExt(boxAround(primitive, worldToFrame));
    }
    return box;
}
