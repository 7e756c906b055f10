#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "api/attributes/attribute_paths.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"

/// In characters; a value must be shorter.
constexpr std::size_t kAttributeValueLimit = 800;

/// Reads and writes attributes of one entity, or of project and drawing, which need none.
///
///     AttributeAccessContext context;
///     context.bindEntity(&part);
///     context.setPath(u"/part/description");
///     context.setValue(u"Riser");
///     context.setAttribute();
///
/// Failures go to the last error, which nothing here clears; each operation that can fail answers
/// its code. Making a context may ask for the project (`selectProjectOnce`). One can serve a whole
/// request: it can be bound again and again.
class AttributeAccessContext {
public:
    AttributeAccessContext();

    /// A handle that names no object is no failure: the context then has no entity.
    std::int32_t openByHandle(std::u16string_view handle, AcDb::OpenMode mode);
    std::int32_t openById(AcDbObjectId id, AcDb::OpenMode mode);
    /// For an entity that the caller keeps open, or null.
    void bindEntity(AcDbEntity* entity);
    /// Forgets the entity, and closes it if the context has opened it.
    void release();

    std::int32_t setPath(std::u16string_view path);
    /// For a path that was resolved before. It has no indexes.
    void setResolvedPath(AttributeId id, std::u16string_view path);
    void setValue(std::u16string_view value) { value_ = value; }

    /// Replaces the value.
    std::int32_t getAttribute();
    /// With `force`, also what the path table calls read-only.
    std::int32_t setAttribute(bool force = false);
    /// Reads what the dialog library computes under an "ATT_" name.
    std::int32_t getNamedAttributeByName(std::string_view name);

    const ustr& path() const { return path_; }
    AttributeId id() const { return id_; }
    const std::vector<ustr>& indexes() const { return indexes_; }
    /// Empty where the path has no such index.
    ustr index(std::size_t place = 0) const {
        return place < indexes_.size() ? indexes_[place] : ustr();
    }
    const ustr& value() const { return value_; }
    AcDbObjectId objectId() const { return objectId_; }
    AcDbEntity* entity() const { return entity_; }

    /// The entity, when it is of that class.
    template <class Class>
    Class* as() const {
        return Class::cast(entity_);
    }
    /// The same, for an attribute that only this class has: null sets the last error.
    template <class Class>
    Class* require() const {
        Class* entity = as<Class>();
        if (!entity) {
            refuseClass(narrowToUstr(Class::desc()->name()));
        }
        return entity;
    }
    /// Records an error that is about this attribute of this entity.
    void refuse(std::int32_t code) const;
    /// Records that the attribute needs an entity of another class.
    void refuseClass(std::u16string_view expected) const;
    /// Records that nobody serves the attribute.
    void refuseAttribute() const;
    /// Records that the value has `limit` characters or more; false when it is shorter.
    bool refusesLength(std::size_t limit) const;

private:
    ustr path_;
    AttributeId id_ = AttributeId::kNone;
    std::vector<ustr> indexes_;
    ustr value_;
    AcDbObjectId objectId_;
    AcDbEntity* entity_ = nullptr;
    AcDbObjectPointer<AcDbEntity> opened_;
};
