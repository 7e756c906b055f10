#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/libraries/qgeom/model.h"

class AcDbDatabase;
class AcDbObject;

/// The lines that the hide command left of one object, in one view.
struct HideModelRecord {
    int viewport = 0;  ///< The number of the project's viewport record.
    AcGeVector3d viewDirection;
    AcGeMatrix3d modelToWorld;  ///< Tells apart the references of a block.
    GeometryModel model;
};

/// The hide models of one drawing: of its own objects and of those in its external references.
/// Objects of other drawings, and those outside any, are ignored.
///
/// Objects are known by handle, so their models outlast a reload of their reference.
class HideModelStore {
public:
    /// `database` is the project's. A blob that is not sound gives an empty store.
    explicit HideModelStore(AcDbDatabase* database, std::span<const std::uint8_t> blob = {});

    /// The blob, without the models of erased objects and of references that are not loaded.
    std::vector<std::uint8_t> save() const;

    /// Null when there is none; else good until the store changes. Direction and matrix match
    /// within 0.01, and a zero direction matches any.
    const gm_model* findModel(const AcDbObject* object, int viewport,
                              const AcGeVector3d& viewDirection,
                              const AcGeMatrix3d& modelToWorld) const;
    /// Keeps a copy, in place of the model that would be found for the same view. Note that the
    /// matrix is the inverse of that by which the model is found.
    void storeModel(const AcDbObject* object, int viewport, const AcGeVector3d& viewDirection,
                    const gm_model& model, const AcGeMatrix3d& worldToModel);

    bool hasModelsIn(int viewport) const;

    // An edit may be taken back, in part or in full, and then nothing of the picture may be lost.

    /// For an object that is about to change.
    void noteBeforeChange(const AcDbObject& object);
    /// For the end of an edit: what `forgetObject` has taken from an object that was noted, and is
    /// by now as it was then, comes back.
    void restoreUnchanged();

    void forgetObject(const AcDbObject* object);
    void forgetObjectInViewport(const AcDbObject* object, int viewport);
    void forgetViewport(int viewport);
    /// Forgets all others.
    void keepViewports(const std::set<int>& viewports);
    void clear();

    /// Stays the same for as long as the models do, so that the project need not file them anew.
    std::uint64_t revision() const { return revision_; }
    /// The same, but for what single objects lose when they are edited.
    std::uint64_t passRevision() const { return passRevision_; }

private:
    /// Those of one object, oldest first.
    using Records = std::vector<HideModelRecord>;
    /// The objects of one database, by handle.
    using Group = std::unordered_map<std::uint64_t, Records>;
    struct NotedObject {
        std::string fields;
        Records forgotten;
    };

    bool load(std::span<const std::uint8_t> blob);
    /// The key of the group for a database's objects; nothing when it is none of this drawing's.
    std::optional<std::uint64_t> groupKeyOf(const AcDbDatabase* database) const;
    const Records* recordsOf(const AcDbObject* object) const;
    Records* recordsOf(const AcDbObject* object);
    template <class Predicate>
    void forgetIf(Predicate isStale);

    AcDbDatabase* database_;
    std::unordered_map<std::uint64_t, Group> groups_;
    std::unordered_map<AcDbObjectId, NotedObject> noted_;  ///< Since the last edit's end.
    std::uint64_t revision_ = 0;
    std::uint64_t passRevision_ = 0;
};
