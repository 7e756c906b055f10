#pragma once

#include <iosfwd>
#include <string>
#include <vector>

#include "platform/host/graphics/draw.h"

enum class PrimitiveKind { kPolyline, kPolygon, kCircle, kArc, kMesh, kShell, kText, kXline, kRay };

/// The look of a primitive, with "by layer", "by block" and layer "0" resolved. Where there is no
/// layer to ask, as outside any database, "by layer" stays.
struct DrawnTraits {
    std::uint16_t color = 7;
    TrueColor trueColor;  ///< Holds over `color` when its method is "by colour".
    AcDbObjectId layer;
    AcDbObjectId linetype;
    int lineWeight = -3;
    double linetypeScale = 1;
    double thickness = 0;
    bool filled = false;
    int marker = kNoSelectionMarker;
};

/// One call that an entity made to its geometry, as it appears in one viewport. Circles and arcs
/// through three points come by their centre, and a polyline entity as its lines and arcs.
struct DrawnPrimitive {
    PrimitiveKind kind = PrimitiveKind::kPolyline;
    /// The entity of the space first, then the nested ones down to that which drew.
    std::vector<AcDbObjectId> path;
    int viewport = 0;
    RegenType regenType = RegenType::kDisplay;
    DrawnTraits traits;

    /// In world coordinates: the vertices, the centre of a circle or arc, the position of a text.
    std::vector<AcGePoint3d> points;

    // The rest is in model coordinates, as the entity gave it.
    std::vector<AcGePoint3d> modelPoints;
    AcGeMatrix3d modelToWorld;
    AcGeVector3d normal;     ///< Zero when there is none.
    AcGeVector3d direction;  ///< Towards the start of an arc; along the base line of a text.

    double radius = 0;
    double sweep = 0;
    ArcType arcType = ArcType::kSimple;

    int rows = 0;
    int columns = 0;
    std::vector<std::int32_t> faceList;
    std::vector<std::uint8_t> edgeVisibility;  ///< Empty: all are visible.

    std::string text;  ///< As shown: control codes are resolved.
    std::string styleName;
    double textHeight = 0;
    double widthFactor = 1;
    double oblique = 0;

    /// It has points, and its counts and indices agree with them. True of all that is recorded.
    bool isSound() const;
};

using DrawList = std::vector<DrawnPrimitive>;

/// One line of DRAWLIST: viewport, handles, kind, traits and world geometry.
std::string describe(const DrawnPrimitive& primitive);
std::ostream& operator<<(std::ostream& out, const DrawnPrimitive& primitive);
