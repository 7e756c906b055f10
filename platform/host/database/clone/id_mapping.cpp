/*
 * Keeps the pairs in a vector and, beside it, a hash map from key to position. assign() keeps the
 * two in step, so walks follow the order of entry while lookups go by key.
 */
#include "platform/host/database/clone/id_mapping.h"

Acad::ErrorStatus AcDbIdMapping::origDb(AcDbDatabase*& source) const {
    source = source_;
    return source ? Acad::eOk : Acad::eNoDatabase;
}

Acad::ErrorStatus AcDbIdMapping::destDb(AcDbDatabase*& destination) const {
    destination = destination_;
    return destination ? Acad::eOk : Acad::eNoDatabase;
}

void AcDbIdMapping::setDatabases(AcDbDatabase* source, AcDbDatabase* destination) {
    source_ = source;
    destination_ = destination;
}

bool AcDbIdMapping::assign(const AcDbIdPair& pair) {
    if (pair.key().isNull()) {
        return false;
    }
    // The position offered is the next free one: with 3 pairs a new key gets 3. A known key keeps
    // its old position and its pair is replaced there, so indexes held by a running walk stay
    // valid.
    const auto [entry, isNew] = positions_.try_emplace(pair.key(), pairs_.size());
    if (isNew) {
        pairs_.push_back(pair);
    } else {
        pairs_[entry->second] = pair;
    }
    return true;
}

AcDbObjectId AcDbIdMapping::valueOf(AcDbObjectId key) const {
    const auto entry = positions_.find(key);
    return entry == positions_.end() ? AcDbObjectId() : pairs_[entry->second].value();
}

std::vector<AcDbObjectId> AcDbIdMapping::primaryClones() const {
    std::vector<AcDbObjectId> clones;
    for (const AcDbIdPair& pair : pairs_) {
        if (pair.isPrimary() && pair.isCloned() && !pair.value().isNull()) {
            clones.push_back(pair.value());
        }
    }
    return clones;
}
