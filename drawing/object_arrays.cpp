#include "drawing/object_arrays.h"

#include "platform/host/database/object.h"

bool RecordedIds::getId(int index, AcDbObjectId& id) const {
    if (holds(index)) {
        id = ids_[index];
    }
    return holds(index);
}

bool RecordedIds::find(AcDbObjectId id, int& index, int start) const {
    const auto first = firstIndexes_.find(id);
    if (first == firstIndexes_.end()) {
        return false;
    }
    // Only a search for a later entry of a known id has more than one step to go.
    for (int candidate = std::max(first->second, start); candidate < count(); ++candidate) {
        if (ids_[candidate] == id) {
            index = candidate;
            return true;
        }
    }
    return false;
}

bool RecordedIds::contains(AcDbObjectId id, int start) const {
    int index = 0;
    return find(id, index, start);
}

bool RecordedIds::appendIdsTo(AcDbObjectIdArray& list) const {
    list.append(ids_);
    return true;
}

void RecordedIds::appendId(AcDbObjectId id) {
    firstIndexes_.try_emplace(id, ids_.append(id));
}

void RecordedIds::clearIds() {
    ids_.removeAll();
    firstIndexes_.clear();
}

void ZIRNObjRefArray::addObject(const AcDbObject* object) {
    const EntityKind kind = entityKindOf(object);
    if (isPartKind(kind) || kind == EntityKind::kSectionPart ||
        kind == EntityKind::kVoidProvision) {
        append(object->objectId(), ProductEntity::of(object)->pose());
    }
}

void ZIRNObjRefArray::addPart(const AcDbObject* part) {
    if (isPartKind(entityKindOf(part))) {
        addObject(part);
    }
}

void ZIRNObjRefArray::append(AcDbObjectId id, const EntityPose& pose) {
    poses_.push_back(pose);
    appendId(id);
}

template <class Value>
bool ZIRNObjRefArray::get(int index, Value EntityPose::*field, Value& value) const {
    if (holds(index)) {
        value = poses_[index].*field;
    }
    return holds(index);
}

bool ZIRNObjRefArray::getFirstPoint(int index, AcGePoint3d& point) const {
    return get(index, &EntityPose::firstPoint, point);
}

bool ZIRNObjRefArray::getSecondPoint(int index, AcGePoint3d& point) const {
    return get(index, &EntityPose::secondPoint, point);
}

bool ZIRNObjRefArray::getFirstVector(int index, AcGeVector3d& vector) const {
    return get(index, &EntityPose::firstVector, vector);
}

void ZIRNObjRefArray::clear() {
    poses_.clear();
    clearIds();
}

void ZIRNObjPosArray::add(AcDbObjectId id, const AcGePoint3d& point,
                          const AcGeVector3d& firstVector, const AcGeVector3d& secondVector) {
    entries_.push_back({point, firstVector, secondVector});
    appendId(id);
}

bool ZIRNObjPosArray::getPoint(int index, AcGePoint3d& point) const {
    if (holds(index)) {
        point = entries_[index].point;
    }
    return holds(index);
}

bool ZIRNObjPosArray::getEntry(int index, AcGePoint3d& point, AcGeVector3d& firstVector,
                               AcGeVector3d& secondVector) const {
    if (!getPoint(index, point)) {
        return false;
    }
    firstVector = entries_[index].firstVector;
    secondVector = entries_[index].secondVector;
    return true;
}

void ZIRNObjPosArray::clear() {
    entries_.clear();
    clearIds();
}
