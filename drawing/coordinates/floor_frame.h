#pragma once

// Floor coordinates, in which users and libraries see levels. The first floor origin in a
// drawing's model space gives their origin and X axis; Z is the world's. Without one they are
// world coordinates. A null database is the working one.

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/matrix.h"

/// False, with the world's origin and X axis, when the drawing has none. Only the first call for a
/// drawing walks its model space.
bool findFloorOrigin(AcGePoint3d& origin, AcGeVector3d& xDirection,
                     const AcDbDatabase* database = nullptr);
/// The world Z of that drawing's floor: 0 without a floor origin.
double floorElevationOf(const AcDbDatabase* database);

/// That floor origin itself; null when there is none.
AcDbObjectId floorOriginId(const AcDbDatabase* database = nullptr);

/// Drops what is remembered of all drawings. For the module's start and end.
void forgetFloorOrigins();

void toFloorCoordinates(const AcGePoint3d& world, AcGePoint3d& floor,
                        const AcDbDatabase* database = nullptr);
void toFloorVector(const AcGeVector3d& world, AcGeVector3d& floor,
                   const AcDbDatabase* database = nullptr);
void fromFloorCoordinates(const AcGePoint3d& floor, AcGePoint3d& world);
void fromFloorVector(const AcGeVector3d& floor, AcGeVector3d& world);

// The same by value, for the working database.
AcGePoint3d toFloorPoint(const AcGePoint3d& world);
AcGeVector3d toFloorVector(const AcGeVector3d& world);
AcGePoint3d fromFloorPoint(const AcGePoint3d& floor);
AcGeVector3d fromFloorVector(const AcGeVector3d& floor);
/// The world's height of a level above the floor.
double worldLevelOf(double floorLevel);

/// Into the coordinates that a floor origin at `origin` would give.
void toFrameCoordinates(const AcGePoint3d& world, AcGePoint3d& local, const AcGePoint3d& origin,
                        const AcGeVector3d& xDirection);

/// A floor's coordinate system, fixed once for many conversions.
class FloorFrame {
public:
    static constexpr int kNoFloor = -1;
    /// What the operations answer.
    static constexpr int kOk = 0;
    static constexpr int kNotSet = -1;

    void set(const AcGePoint3d& origin, const AcGeVector3d& xAxis, const AcGeVector3d& yAxis,
             const AcGeVector3d& zAxis);
    void setFromDirection(const AcGePoint3d& origin, const AcGeVector3d& xDirection);
    /// From the drawing's floor origin, with its floor id. `kNotSet`, and the frame stays, when it
    /// has none or is null.
    int setFromModelSpace(const AcDbDatabase* database);

    bool isSet() const { return set_; }
    int floorId() const { return floorId_; }
    void setFloorId(int floorId) { floorId_ = floorId; }
    AcGePoint3d origin() const { return floorToWorld_.origin(); }
    /// Both are the identity until the frame is set.
    const AcGeMatrix3d& worldToFloor() const { return worldToFloor_; }
    const AcGeMatrix3d& floorToWorld() const { return floorToWorld_; }

    // Until the frame is set these leave their result alone.
    int toFloorPoint(const AcGePoint3d& world, AcGePoint3d& floor) const;
    int toWorldPoint(const AcGePoint3d& floor, AcGePoint3d& world) const;
    int toFloorVector(const AcGeVector3d& world, AcGeVector3d& floor) const;
    int toWorldVector(const AcGeVector3d& floor, AcGeVector3d& world) const;
    void convertPointXYZ(double xyz[3], bool toWorld) const;
    void convertVectorXYZ(double xyz[3], bool toWorld) const;

private:
    template <class Value>
    int convert(const AcGeMatrix3d& matrix, const Value& value, Value& result) const;

    bool set_ = false;
    int floorId_ = kNoFloor;
    AcGeMatrix3d worldToFloor_;
    AcGeMatrix3d floorToWorld_;
};
