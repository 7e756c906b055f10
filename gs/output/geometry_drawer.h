#pragma once

#include "gs/output/drawer.h"
#include "gs/output/flattener.h"
#include "platform/host/geometry/arrays.h"

class IPrimitiveGeometry;

/// Collects primitives, each with its `LineKind`, and draws them in the order they came.
class GeometryDrawer : public IDrawer {
public:
    explicit GeometryDrawer(IFlattener& flattener);
    ~GeometryDrawer() override;

    void addCircle(std::int16_t kind, const AcGePoint3d& centre, double radius,
                   const AcGeVector3d& normal);
    void addCircle(std::int16_t kind, const AcGePoint3d& first, const AcGePoint3d& second,
                   const AcGePoint3d& third);
    void addPolyline(std::int16_t kind, AcGePoint3dArray points);
    /// Polygons and shells are filled. A shell has one face, which names every point.
    void addPolygon(std::int16_t kind, AcGePoint3dArray points);
    void addShell(std::int16_t kind, AcGePoint3dArray points, FaceList faces);
    /// Drawn in the style of the record `styleId`, at the text size of `sizeSource`.
    void addText(std::int16_t kind, const AcGePoint3d& position, const AcGeVector3d& normal,
                 const AcGeVector3d& direction, std::string_view text, int length,
                 AcDbObjectId styleId, const AcGiTextStyle& sizeSource, bool raw);

    void draw() override;

private:
    IFlattener& flattener_;
    std::vector<std::unique_ptr<IPrimitiveGeometry>> primitives_;
};
