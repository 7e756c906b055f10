#pragma once

// How applications get at the bodies of a drawing.

#include <utility>

#include "platform/architecture/entity.h"

/// The framework's objects of one drawing, as a model in space. Every drawing has one. It is not
/// filed, so asking for it changes nothing; it must not outlive its drawing.
class AecModelSet {
public:
    explicit AecModelSet(const AcDbDatabase& database) : database_(&database) {}

    bool holds(const AecEntity& entity) const { return entity.database() == database_; }

private:
    const AcDbDatabase* database_;
};

/// Turns the objects of a model set into bodies.
class AecBodyStream {
public:
    explicit AecBodyStream(const AecModelSet& modelSet) : modelSet_(modelSet) {}

    /// Empty for an object of another drawing, and for one that has no body.
    AModeler::Body bodyOf(const AecEntity& entity) const {
        return modelSet_.holds(entity) ? entity.body() : AModeler::Body();
    }

private:
    AecModelSet modelSet_;
};

/// A convex space against which objects are held. It belongs to no drawing.
class AecReferenceVolume {
public:
    explicit AecReferenceVolume(AModeler::Hull hull) : hull_(std::move(hull)) {}

    bool interferesWith(const AecEntity& entity, const AecBodyStream& stream) const {
        return stream.bodyOf(entity).interferesWith(hull_);
    }

private:
    AModeler::Hull hull_;
};
