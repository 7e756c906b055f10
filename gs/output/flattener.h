/*
 * Declares the stage between primitives and a DrawTarget, so that the same drawing code can run
 * with or without projection onto a plane. Drawers hold only an IFlattener reference;
 * DummyFlattener implements the operations by forwarding, and Flattener overrides just those it
 * has to project. The line kind calls travel the same route as the geometry, because whether a
 * start marker is due depends on state kept in the target.
 */
#pragma once

#include <memory>
#include <vector>

#include "platform/host/geometry/plane.h"
#include "platform/host/graphics/geometry.h"

class DrawTarget;

/// The faces of a shell in the host's form: a vertex count, then as many indices.
using FaceList = std::vector<std::int32_t>;

/// The stage between a drawer and its draw target, which tells what each operation means.
class IFlattener {
public:
    using Points = AcGiGeometry::Points;

    // createFlattener hands out its objects through this base, so deleting them needs a virtual
    // destructor.
    virtual ~IFlattener() = default;

    virtual void polyline(Points points) = 0;
    virtual void circle(const AcGePoint3d& first, const AcGePoint3d& second,
                        const AcGePoint3d& third) = 0;
    virtual void circle(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal) = 0;
    // The sweep is in radians and starts at startVector.
    virtual void arc(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal,
                     const AcGeVector3d& startVector, double sweep) = 0;
    // Takes rows times columns points, with both counts at least 2; the target throws otherwise.
    virtual void mesh(int rows, int columns, Points points, const AcGiEdgeData* edges) = 0;
    virtual void shell(Points points, const FaceList& faces) = 0;
    virtual void polygon(Points points) = 0;
    virtual void text(const AcGePoint3d& position, const AcGeVector3d& normal,
                      const AcGeVector3d& direction, const char* text, int length, bool raw,
                      const AcGiTextStyle& style) = 0;
    // Valid only after applyLineKind has returned false; the target throws when no marker is due.
    virtual void bugPoint(const AcGePoint3d& start, const AcGePoint3d& end) = 0;
    // On false the layer has not been switched yet, and bugPoint finishes that.
    virtual bool applyLineKind(std::int16_t kind) = 0;
    // Stays in force for later primitives, which is why FilledScope sets it back.
    virtual void setFillType(FillType fill) = 0;
    // Has an effect only while the target has drawn nothing.
    virtual void point(const AcGePoint3d& position) = 0;
    // Sets no traits itself; that is left to applyLineKind.
    virtual bool selectLineKind(std::int16_t kind) = 0;
};

/// Passes everything on as it is.
class DummyFlattener : public IFlattener {
public:
    explicit DummyFlattener(DrawTarget& target) : target_(target) {}

    void polyline(Points points) override;
    void circle(const AcGePoint3d& first, const AcGePoint3d& second,
                const AcGePoint3d& third) override;
    void circle(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal) override;
    void arc(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal,
             const AcGeVector3d& startVector, double sweep) override;
    void mesh(int rows, int columns, Points points, const AcGiEdgeData* edges) override;
    void shell(Points points, const FaceList& faces) override;
    void polygon(Points points) override;
    void text(const AcGePoint3d& position, const AcGeVector3d& normal,
              const AcGeVector3d& direction, const char* text, int length, bool raw,
              const AcGiTextStyle& style) override;
    void bugPoint(const AcGePoint3d& start, const AcGePoint3d& end) override;
    bool applyLineKind(std::int16_t kind) override;
    void setFillType(FillType fill) override;
    void point(const AcGePoint3d& position) override;
    bool selectLineKind(std::int16_t kind) override;

protected:
    // Not owned, so the target must outlive the flattener.
    DrawTarget& target_;
};

/// Projects lines and curves onto a plane; curves that are tilted against it become polylines.
/// Surfaces, texts and circles by three points stay where they are.
class Flattener : public DummyFlattener {
public:
    // Keeps its own copy of the plane, so the argument may be a temporary.
    Flattener(DrawTarget& target, const AcGePlane& plane) : DummyFlattener(target), plane_(plane) {}

    using DummyFlattener::circle;
    void polyline(Points points) override;
    // Without the using declaration above, this overload would hide the one that takes three
    // points.
    void circle(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal) override;
    void arc(const AcGePoint3d& centre, double radius, const AcGeVector3d& normal,
             const AcGeVector3d& startVector, double sweep) override;
    void point(const AcGePoint3d& position) override;

private:
    // True within a tolerance of 0.01, so a very slightly tilted curve is still passed on as a
    // true curve.
    bool facesPlane(const AcGeVector3d& normal) const;

    AcGePlane plane_;
};

std::unique_ptr<IFlattener> createFlattener(DrawTarget& target, bool usePlane,
                                            const AcGePlane& plane);
