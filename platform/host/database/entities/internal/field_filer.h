#pragma once

#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "platform/host/database/dwg_filer.h"

/// Writes fields to a filer or reads them from it, so that a class names them once and its two
/// directions cannot drift apart. A field is filed as its bytes and must have no padding.
class FieldFiler {
public:
    enum class Direction { kWriting, kReading };

    FieldFiler(AcDbDwgFiler& filer, Direction direction) : filer_(filer), direction_(direction) {}

    bool isReading() const { return direction_ == Direction::kReading; }
    AcDbDwgFiler& filer() const { return filer_; }

    template <class... Fields>
    void operator()(Fields&... fields) {
        (one(fields), ...);
    }

    void hardPointer(AcDbObjectId& id) { pointer(AcDb::kHardPointerRef, id); }
    void softPointer(AcDbObjectId& id) { pointer(AcDb::kSoftPointerRef, id); }

    /// The length of a list, which a reader then has; its items are the caller's to file. Each
    /// takes at least `itemSize` bytes.
    template <class Item>
    void length(std::vector<Item>& list, std::size_t itemSize) {
        auto count = static_cast<std::uint32_t>(list.size());
        one(count);
        if (isReading()) {
            list.clear();
            list.resize(filer_.checkCount(count, itemSize) ? count : 0);
        }
    }

    /// What has just been read is damaged unless the condition holds.
    void require(bool condition) {
        if (isReading() && !condition) {
            filer_.setFilerStatus(Acad::eDamagedData);
        }
    }

private:
    template <class Value>
    void one(Value& value) {
        static_assert(std::is_trivially_copyable_v<Value> && !std::is_same_v<Value, AcDbObjectId>);
        isReading() ? filer_.readBytes(&value, sizeof value)
                    : filer_.writeBytes(&value, sizeof value);
    }
    void one(bool& value) { isReading() ? filer_.readBool(value) : filer_.writeBool(value); }
    void one(std::string& text) {
        isReading() ? filer_.readString(text) : filer_.writeString(text);
    }

    template <class Value>
    void one(std::optional<Value>& optional) {
        bool present = optional.has_value();
        Value value = optional.value_or(Value{});
        (*this)(present, value);
        if (isReading()) {
            optional = present ? std::optional(value) : std::nullopt;
        }
    }

    template <class Item>
    void one(std::vector<Item>& list) {
        length(list, std::is_trivially_copyable_v<Item> ? sizeof(Item) : sizeof(std::uint32_t));
        for (Item& item : list) {
            one(item);
        }
    }

    void pointer(AcDb::ReferenceType type, AcDbObjectId& id) {
        isReading() ? filer_.readId(type, id) : filer_.writeId(type, id);
    }

    AcDbDwgFiler& filer_;
    Direction direction_;
};
