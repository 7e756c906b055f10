#pragma once

#include <cstdint>

#include "platform/host/database/object_id.h"
#include "platform/libraries/util/strings.h"
#include "platform/records/size_records.h"

class AcDbEntity;
struct ExchangeRecord;

/// The line of sight along which an object was found.
struct ReferenceLine {
    AcGePoint3d point;
    AcGeVector3d direction{0, 0, 1};
};

/// What any object of a drawing is, for one who wants to connect to it, label it or choose it from
/// a list. It lives for the span of one operation.
class ConnectionInfoEx {
public:
    ConnectionInfoEx() = default;
    /// Describes the object. Throws a `ProductError` when the id names no entity, or one that
    /// cannot describe itself. `reference` may be null, and must outlive the description.
    ConnectionInfoEx(AcDbObjectId id, int index, const ReferenceLine* reference, bool valid = true);
    virtual ~ConnectionInfoEx() = default;

    virtual bool isValid() const { return valid_; }
    AcDbObjectId objectId() const { return id_; }
    /// The port or item that the caller asked about.
    int index() const { return index_; }
    const ReferenceLine* referenceData() const { return reference_; }

    /// The kind of object, as the user reads it.
    const ustr& name() const { return name_; }
    void setName(ustr name) { name_ = std::move(name); }
    /// Both setters pass over null. The long text keeps 260 characters.
    const ustr& text() const { return text_; }
    void setText(const char16_t* text);
    const ustr& longText() const { return longText_; }
    void setLongText(const char16_t* text);

    char partType() const { return partType_; }
    void setPartType(char type) { partType_ = type; }
    int systemId() const { return systemId_; }
    void setSystemId(int id) { systemId_ = static_cast<std::int16_t>(id); }
    int systemType() const { return systemType_; }
    void setSystemType(int type) { systemType_ = static_cast<std::int16_t>(type); }
    /// The subsystem type of a labelled entity.
    int extraCode() const { return extraCode_; }
    SizeTriple ductSize() const { return size_; }
    void setDuctSize(SizeTriple size) { size_ = size; }
    std::int32_t value() const { return value_; }
    void setValue(std::int32_t value) { value_ = value; }

    AcGePoint3d position() const { return position_; }
    void setPosition(const AcGePoint3d& position) { position_ = position; }

    /// For linear objects, met at `point`. Only one that runs along the reference line has end
    /// points, ordered in that line's direction; of any other both are the point.
    void setEndPoints(const AcGePoint3d& point, const AcGePoint3d& start, const AcGePoint3d& end);
    bool hasEndPoints() const { return hasEndPoints_; }
    AcGePoint3d firstEndPoint() const { return firstEndPoint_; }
    AcGePoint3d secondEndPoint() const { return secondEndPoint_; }

    /// A row for the dialog library, with its points in floor coordinates.
    bool toRecord(ExchangeRecord& record) const;

private:
    bool describe(const AcDbEntity& entity);
    bool describeLabelled(const AcDbEntity& entity);

    AcDbObjectId id_;
    int index_ = 0;
    const ReferenceLine* reference_ = nullptr;
    bool valid_ = true;

    ustr name_;
    ustr text_;
    ustr longText_;
    char partType_ = 0;
    std::int16_t systemId_ = 0;
    std::int16_t systemType_ = 0;
    std::int16_t extraCode_ = 0;
    SizeTriple size_;
    std::int32_t value_ = 0;

    AcGePoint3d position_;
    AcGePoint3d firstEndPoint_;
    AcGePoint3d secondEndPoint_;
    bool endPointsSet_ = false;
    bool hasEndPoints_ = false;
};
