#pragma once

// Objects with the places that they had when an edit began. A getter answers false for an index
// outside, and leaves its results alone.

#include "drawing/product_entity.h"
#include "platform/host/database/types.h"

#include <unordered_map>
#include <vector>

/// Ids in the order of recording, found in constant time. One may occur more than once.
class RecordedIds {
public:
    int count() const { return ids_.length(); }
    bool isEmpty() const { return ids_.isEmpty(); }
    const AcDbObjectIdArray& ids() const { return ids_; }

    /// Null for an index outside.
    AcDbObjectId idAt(int index) const { return holds(index) ? ids_[index] : AcDbObjectId(); }
    bool getId(int index, AcDbObjectId& id) const;

    /// The first entry of that id from `start` on.
    bool find(AcDbObjectId id, int& index, int start = 0) const;
    bool contains(AcDbObjectId id, int start = 0) const;

    bool appendIdsTo(AcDbObjectIdArray& list) const;

protected:
    bool holds(int index) const { return index >= 0 && index < count(); }
    void appendId(AcDbObjectId id);
    void clearIds();

private:
    AcDbObjectIdArray ids_;
    std::unordered_map<AcDbObjectId, int> firstIndexes_;
};

/// Objects with their poses.
class ZIRNObjRefArray : public RecordedIds {
public:
    /// Records an open part, section part or void provision, and passes over anything else.
    void addObject(const AcDbObject* object);
    /// Records an open part.
    void addPart(const AcDbObject* part);
    void append(AcDbObjectId id, const EntityPose& pose);

    /// Throws for an index outside.
    const EntityPose& poseAt(int index) const { return poses_.at(static_cast<std::size_t>(index)); }
    bool getFirstPoint(int index, AcGePoint3d& point) const;
    bool getSecondPoint(int index, AcGePoint3d& point) const;
    bool getFirstVector(int index, AcGeVector3d& vector) const;

    void swap(ZIRNObjRefArray& other) { std::swap(*this, other); }
    void clear();

private:
    template <class Value>
    bool get(int index, Value EntityPose::*field, Value& value) const;

    std::vector<EntityPose> poses_;
};

/// Objects with a point and two vectors of the caller's choice.
class ZIRNObjPosArray : public RecordedIds {
public:
    void add(AcDbObjectId id, const AcGePoint3d& point, const AcGeVector3d& firstVector = {},
             const AcGeVector3d& secondVector = {});

    bool getPoint(int index, AcGePoint3d& point) const;
    bool getEntry(int index, AcGePoint3d& point, AcGeVector3d& firstVector,
                  AcGeVector3d& secondVector) const;

    void clear();

private:
    struct Entry {
        AcGePoint3d point;
        AcGeVector3d firstVector;
        AcGeVector3d secondVector;
    };

    std::vector<Entry> entries_;
};
