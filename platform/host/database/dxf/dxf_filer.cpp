/*
 * Keeps the DXF groups of one object in a vector, to which the writers append and through which
 * the readers move an index. Writers reduce their values to a few kinds of group, and reading
 * hands out copies of the groups in the order of writing.
 */
#include "platform/host/database/dxf/dxf_filer.h"

#include <numbers>
#include <utility>

using Kind = DxfGroup::Kind;

void AcDbDxfFiler::setFilerStatus(Acad::ErrorStatus status) {
    if (status_ == Acad::eOk) {
        status_ = status;
    }
}

// Appends even after a failure, so whoever uses the groups has to look at the status first.
Acad::ErrorStatus AcDbDxfFiler::add(DxfGroup group) {
    groups_.push_back(std::move(group));
    return status_;
}

Acad::ErrorStatus AcDbDxfFiler::writeSubclassMarker(std::string_view className) {
    return writeString(AcDb::kDxfSubclass, className);
}

Acad::ErrorStatus AcDbDxfFiler::writeString(int code, std::string_view text) {
    return add({.code = code, .kind = Kind::Text, .text = std::string(text)});
}

Acad::ErrorStatus AcDbDxfFiler::writeInt32(int code, std::int32_t value) {
    return add({.code = code, .kind = Kind::Integer, .integer = value});
}

Acad::ErrorStatus AcDbDxfFiler::writeDouble(int code, double value) {
    return add({.code = code, .kind = Kind::Real, .real = value});
}

// A right angle, pi / 2, is filed as 90.
Acad::ErrorStatus AcDbDxfFiler::writeAngle(int code, double radians) {
    return writeDouble(code, radians * 180 / std::numbers::pi);
}

Acad::ErrorStatus AcDbDxfFiler::writePoint2d(int code, const AcGePoint2d& point) {
    return add({.code = code, .kind = Kind::Point2d, .point = {point.x, point.y, 0}});
}

Acad::ErrorStatus AcDbDxfFiler::writePoint3d(int code, const AcGePoint3d& point) {
    return add({.code = code, .kind = Kind::Point3d, .point = point});
}

// Filed with the kind Point3d; a reader gets the vector back from DxfGroup::vector.
Acad::ErrorStatus AcDbDxfFiler::writeVector3d(int code, const AcGeVector3d& vector) {
    return writePoint3d(code, {vector.x, vector.y, vector.z});
}

Acad::ErrorStatus AcDbDxfFiler::writeObjectId(int code, AcDbObjectId id) {
    return add({.code = code, .kind = Kind::Id, .id = id});
}

// A group that does not match stays unread, so the caller can try another class name on it.
bool AcDbDxfFiler::atSubclassData(std::string_view className) {
    if (atEndOfObject() || groups_[next_].code != AcDb::kDxfSubclass ||
        groups_[next_].text != className) {
        return false;
    }
    ++next_;
    return true;
}

Acad::ErrorStatus AcDbDxfFiler::readItem(DxfGroup& group) {
    if (status_ != Acad::eOk) {
        return status_;
    }
    // Answered without being stored, so filerStatus stays eOk and the reader can end its loop
    // here.
    if (atEndOfObject()) {
        return Acad::eEndOfFile;
    }
    group = groups_[next_++];
    return Acad::eOk;
}

Acad::ErrorStatus AcDbDxfFiler::pushBackItem() {
    // At the start there is no group to give back, and the index would wrap around.
    if (next_ == 0) {
        return Acad::eNotApplicable;
    }
    --next_;
    return status_;
}
