#pragma once

#include <cstddef>
#include <unordered_map>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/error_status.h"

namespace AcDb {

/// Why objects are being cloned.
enum DeepCloneType : int {
    kDcCopy = 0,
    kDcExplode = 1,
    kDcBlock = 2,
    kDcXrefBind = 3,
    kDcSymTableMerge = 4,
    kDcXrefInsert = 5,
    kDcInsert = 6,
    kDcWblock = 7,
    kDcObjects = 8,
};

}  // namespace AcDb

/// A source object and what stands for it in the destination.
class AcDbIdPair {
public:
    AcDbIdPair() = default;
    AcDbIdPair(AcDbObjectId key, AcDbObjectId value, bool isCloned, bool isPrimary = false,
               bool isOwnerXlated = true)
        : key_(key),
          value_(value),
          isCloned_(isCloned),
          isPrimary_(isPrimary),
          isOwnerXlated_(isOwnerXlated) {}

    AcDbObjectId key() const { return key_; }
    AcDbObjectId value() const { return value_; }
    /// False when the value is an object that the destination had before, such as its own layer.
    bool isCloned() const { return isCloned_; }
    /// Asked for by the caller, as against taken along by another object.
    bool isPrimary() const { return isPrimary_; }
    bool isOwnerXlated() const { return isOwnerXlated_; }

private:
    AcDbObjectId key_;
    AcDbObjectId value_;
    bool isCloned_ = false;
    bool isPrimary_ = false;
    bool isOwnerXlated_ = false;
};

/// The pairs of one deep clone, in the order in which they were entered.
class AcDbIdMapping {
public:
    explicit AcDbIdMapping(AcDb::DeepCloneType context = AcDb::kDcObjects,
                           AcDbDatabase* source = nullptr, AcDbDatabase* destination = nullptr)
        : context_(context), source_(source), destination_(destination) {}

    AcDb::DeepCloneType deepCloneContext() const { return context_; }

    /// Both answer `eNoDatabase`, and null, while the database is not known.
    Acad::ErrorStatus origDb(AcDbDatabase*& source) const;
    Acad::ErrorStatus destDb(AcDbDatabase*& destination) const;
    void setDatabases(AcDbDatabase* source, AcDbDatabase* destination);

    /// Enters a pair, in place of one with the same key. False for a null key.
    bool assign(const AcDbIdPair& pair);

    bool contains(AcDbObjectId key) const { return positions_.contains(key); }
    /// Null when the mapping does not hold the key.
    AcDbObjectId valueOf(AcDbObjectId key) const;
    /// The values of the primary pairs: the copies of what the caller asked for.
    std::vector<AcDbObjectId> primaryClones() const;

    std::size_t size() const { return pairs_.size(); }
    AcDbIdPair operator[](std::size_t index) const { return pairs_[index]; }
    /// For loops that assign nothing meanwhile; the others use `AcDbIdMappingIter`.
    auto begin() const { return pairs_.begin(); }
    auto end() const { return pairs_.end(); }

private:
    AcDb::DeepCloneType context_;
    AcDbDatabase* source_;
    AcDbDatabase* destination_;
    std::vector<AcDbIdPair> pairs_;
    std::unordered_map<AcDbObjectId, std::size_t> positions_;
};

/// Walks a mapping, and goes on into the pairs that are entered during the walk.
class AcDbIdMappingIter {
public:
    explicit AcDbIdMappingIter(const AcDbIdMapping& mapping) : mapping_(mapping) {}

    void start() { position_ = 0; }
    bool done() const { return position_ >= mapping_.size(); }
    void next() { ++position_; }
    /// Only while the walk is not done.
    AcDbIdPair pair() const { return mapping_[position_]; }

private:
    const AcDbIdMapping& mapping_;
    std::size_t position_ = 0;
};
