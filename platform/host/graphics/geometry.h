#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "platform/host/geometry/matrix.h"
#include "platform/host/graphics/traits.h"

class AcDbPolyline;
class AcGiTextStyle;

/// An open arc, or one closed through its centre or by its chord.
enum class ArcType { kSimple, kSector, kChord };

/// One value for each edge. A mesh numbers first the edges along its rows, row by row, then those
/// along its columns, column by column; a shell numbers them in the order of its face list, holes
/// included.
struct AcGiEdgeData {
    static constexpr std::uint8_t kHidden = 0;
    static constexpr std::uint8_t kVisible = 1;

    /// Empty: all are visible.
    std::span<const std::uint8_t> visibility;
};

/// Normals for smooth shading, one for each face or vertex. The host's flat shading needs none.
struct AcGiFaceData {
    std::span<const AcGeVector3d> normals;
};
struct AcGiVertexData {
    std::span<const AcGeVector3d> normals;
};

/// Where an entity draws. Coordinates are those of the model: the block that the entity lies in,
/// and whatever it has pushed itself. Nobody needs to look at what a primitive answers.
class AcGiGeometry {
public:
    using Points = std::span<const AcGePoint3d>;

    virtual ~AcGiGeometry() = default;

    virtual void getModelToWorldTransform(AcGeMatrix3d& matrix) const = 0;
    virtual void getWorldToModelTransform(AcGeMatrix3d& matrix) const = 0;
    /// Applies to what follows, before the transforms pushed earlier. False: not supported.
    virtual bool pushModelTransform(const AcGeMatrix3d& matrix) = 0;
    /// Pushes the coordinate system of a planar entity with this normal.
    virtual bool pushModelTransform(const AcGeVector3d& normal) = 0;
    virtual bool popModelTransform() = 0;

    virtual bool circle(const AcGePoint3d& center, double radius, const AcGeVector3d& normal) = 0;
    virtual bool circle(const AcGePoint3d& first, const AcGePoint3d& second,
                        const AcGePoint3d& third) = 0;
    virtual bool circularArc(const AcGePoint3d& center, double radius, const AcGeVector3d& normal,
                             const AcGeVector3d& startVector, double sweep,
                             ArcType type = ArcType::kSimple) = 0;
    virtual bool circularArc(const AcGePoint3d& start, const AcGePoint3d& via,
                             const AcGePoint3d& end, ArcType type = ArcType::kSimple) = 0;
    /// A single point draws a dot. Without a normal the polyline has no thickness.
    virtual bool polyline(Points points, const AcGeVector3d* normal = nullptr,
                          int marker = kNoSelectionMarker) = 0;
    /// Closes itself.
    virtual bool polygon(Points points) = 0;
    /// `rows` × `columns` vertices, row by row.
    virtual bool mesh(int rows, int columns, Points vertices, const AcGiEdgeData* edges = nullptr,
                      const AcGiFaceData* faces = nullptr,
                      const AcGiVertexData* vertexData = nullptr) = 0;
    /// Each loop of `faceList` is a count and as many indices into `vertices`. A negative count
    /// makes it a hole in the face before it.
    virtual bool shell(Points vertices, std::span<const std::int32_t> faceList,
                       const AcGiEdgeData* edges = nullptr, const AcGiFaceData* faces = nullptr,
                       const AcGiVertexData* vertexData = nullptr) = 0;
    /// `position` is the left end of the base line. For `length` and `raw` see `shownText`.
    virtual bool text(const AcGePoint3d& position, const AcGeVector3d& normal,
                      const AcGeVector3d& direction, std::string_view message, int length, bool raw,
                      const AcGiTextStyle& style) = 0;
    virtual bool text(const AcGePoint3d& position, const AcGeVector3d& normal,
                      const AcGeVector3d& direction, double height, double widthFactor,
                      double oblique, std::string_view message) = 0;
    virtual bool xline(const AcGePoint3d& first, const AcGePoint3d& second) = 0;
    virtual bool ray(const AcGePoint3d& start, const AcGePoint3d& through) = 0;
    /// `segments` of a polyline entity from the vertex `fromIndex` on; 0 draws all of it.
    virtual bool pline(const AcDbPolyline& polyline, unsigned fromIndex = 0,
                       unsigned segments = 0) = 0;

    /// Draws another entity as a part of this one, in the current model coordinates; so a block
    /// reference draws its block. What is "by block" or on layer "0" in it follows the current
    /// traits. The host leaves out what is invisible, and a block that contains itself.
    virtual bool draw(AcDbEntity& nested) = 0;

    /// Asks to cut what follows at a polygon in the model's XY plane. False: nothing is cut, and
    /// nothing is to be popped.
    virtual bool pushClipBoundary(std::span<const AcGePoint2d> boundary) = 0;
    virtual void popClipBoundary() = 0;

    /// A line in world coordinates, drawn as a polyline of the model.
    virtual bool worldLine(const AcGePoint3d& start, const AcGePoint3d& end);
};

/// What is drawn here is the same in every viewport.
class AcGiWorldGeometry : public AcGiGeometry {
public:
    /// Hints for a display that caches; the host measures what is really drawn.
    virtual void setExtents(const AcGePoint3d& minPoint, const AcGePoint3d& maxPoint) = 0;
    virtual void startAttributesSegment() = 0;
};

/// What is drawn here appears in one viewport. Eye coordinates have the target as origin and Z
/// towards the viewer; display coordinates run from 0 to 1 across the viewport.
class AcGiViewportGeometry : public AcGiGeometry {
public:
    virtual bool polylineEye(Points points) = 0;
    virtual bool polygonEye(Points points) = 0;
    virtual bool polylineDc(Points points) = 0;
    virtual bool polygonDc(Points points) = 0;
    /// Pixels, and a rectangle that the entity paints itself. False: the display has no pixels.
    virtual bool rasterImageDc(const AcGePoint2d& origin, int width, int height,
                               std::span<const std::uint32_t> pixels) = 0;
    virtual bool ownerDrawDc(const AcGePoint2d& lowerLeft, const AcGePoint2d& upperRight) = 0;
};
