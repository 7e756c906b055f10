#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/error_status.h"
#include "platform/host/geometry/point.h"

namespace AcDb {

/// The group codes that modules use. The host's own classes file many more, by number.
enum DxfCode : int {
    kDxfText = 1,
    kDxfName = 2,
    kDxfXCoord = 10,
    kDxfReal = 40,
    kDxfAngle = 50,
    kDxfInt16 = 70,
    kDxfInt32 = 90,
    kDxfSubclass = 100,
    kDxfNormalX = 210,
    kDxfSoftPointerId = 330,
    kDxfHardPointerId = 340,
};

}  // namespace AcDb

/// One group of DXF data. A point is one group, under the code of its X.
struct DxfGroup {
    enum class Kind { Text, Integer, Real, Point2d, Point3d, Id };

    int code = 0;
    Kind kind = Kind::Text;
    std::string text;
    std::int32_t integer = 0;
    double real = 0;
    AcGePoint3d point;
    AcDbObjectId id;

    AcGeVector3d vector() const { return {point.x, point.y, point.z}; }
};

/// The DXF groups of one object. A class writes them in `dxfOutFields`, behind those of its base,
/// and reads them in `dxfInFields`. Reading starts at the first group written.
class AcDbDxfFiler {
public:
    /// Sticky. Running out of groups is no failure of the filer: only that read reports it.
    Acad::ErrorStatus filerStatus() const { return status_; }
    void setFilerStatus(Acad::ErrorStatus status);

    /// Group 100, which begins the data of one class.
    Acad::ErrorStatus writeSubclassMarker(std::string_view className);
    Acad::ErrorStatus writeString(int code, std::string_view text);
    Acad::ErrorStatus writeInt16(int code, std::int16_t value) { return writeInt32(code, value); }
    Acad::ErrorStatus writeInt32(int code, std::int32_t value);
    Acad::ErrorStatus writeBool(int code, bool value) { return writeInt32(code, value); }
    /// Written with as many digits as it takes to read the same number back.
    Acad::ErrorStatus writeDouble(int code, double value);
    /// Takes radians; DXF holds degrees.
    Acad::ErrorStatus writeAngle(int code, double radians);
    Acad::ErrorStatus writePoint2d(int code, const AcGePoint2d& point);
    Acad::ErrorStatus writePoint3d(int code, const AcGePoint3d& point);
    Acad::ErrorStatus writeVector3d(int code, const AcGeVector3d& vector);
    /// Written as the handle of the object.
    Acad::ErrorStatus writeObjectId(int code, AcDbObjectId id);

    /// True when the next group is the marker of this class, which is then passed.
    bool atSubclassData(std::string_view className);
    /// `eEndOfFile` behind the last group.
    Acad::ErrorStatus readItem(DxfGroup& group);
    /// Leaves the group that was just read to the next reader.
    Acad::ErrorStatus pushBackItem();
    bool atEndOfObject() const { return next_ == groups_.size(); }

    std::span<const DxfGroup> groups() const { return groups_; }
    void rewind() { next_ = 0; }

private:
    Acad::ErrorStatus add(DxfGroup group);

    std::vector<DxfGroup> groups_;
    std::size_t next_ = 0;
    Acad::ErrorStatus status_ = Acad::eOk;
};
