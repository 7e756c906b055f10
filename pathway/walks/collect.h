#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "pathway/walks/walk_state.h"
#include "platform/host/database/types.h"
#include "platform/host/geometry/plane.h"
#include "platform/libraries/util/strings.h"

class IViewTransformationHelper;
class ZIRNPathwayObject;

/// Gathers the objects that belong together, for a command that then acts on all of them.
///
/// A collector is made for one kind of question and answers it once. An object that does not open
/// ends a walk with false; what was collected until then stays in the result.
class ZIRNCollect {
public:
    /// The empty name is any layer, and system 0 any system. Leaves out mounted devices.
    static std::unique_ptr<ZIRNCollect> createForLayer(ustr layerName, int systemId = 0);
    static std::unique_ptr<ZIRNCollect> createForNetwork();
    /// For `collectBranch` and `collectPath`.
    static std::unique_ptr<ZIRNCollect> createBranch(AcDbObjectId from, AcDbObjectId start);
    /// With `flattened`, the run is what looks straight in the view; else what lies in its plane.
    static std::unique_ptr<ZIRNCollect> createForRun(AcDbObjectId segment, bool flattened);

    /// Whether the devices that are mounted on the collected runs follow at the end of the result,
    /// be they in it already or not.
    void setIncludeAttachedDevices(bool include) { includeAttachedDevices_ = include; }

    /// The parts and dimension lines of the working drawing's model space on exactly that layer.
    bool collectOnLayer();
    bool collectNetwork(AcDbObjectId start);
    /// `from`, its neighbour `start`, and all that lies beyond.
    bool collectBranch();
    /// The two, and in between the objects of one way from the first to the second within their
    /// system.
    bool collectPath();
    /// The run, with what is in line with it, up to boxes, which are left out, and devices.
    bool collectRunInView(const IViewTransformationHelper& view);
    bool collectRunInPlan();
    bool collectRunInCurrentView();

    /// Appends the ids in the order of collecting, and answers the success of that.
    bool result(AcDbObjectIdArray& ids) const;

private:
    ZIRNCollect() = default;

    bool isCollected(AcDbObjectId id) const { return collected_.contains(id); }
    void collect(AcDbObjectId id);
    bool finish(bool success);
    void addAttachedDevices();

    /// Hands `step` each id that is not collected yet, until it answers false.
    template <class Step>
    bool walk(AcDbObjectId start, Step step);
    bool visit(AcDbObjectId start);
    /// The objects between the two.
    std::optional<std::vector<AcDbObjectId>> findPath(const ZIRNPathwayObject& from) const;
    bool walkRun(const IViewTransformationHelper& view);
    bool continuesRun(const ZIRNPathwayObject& object, const IViewTransformationHelper& view);

    AcDbObjectId from_;
    AcDbObjectId start_;
    ustr layerName_;
    int systemId_ = 0;
    bool includeAttachedDevices_ = true;

    bool flattened_ = false;
    AcGeVector3d runDirection_;
    AcGePlane viewPlane_;

    bool success_ = false;
    std::vector<AcDbObjectId> inOrder_;
    VisitedIds collected_;
};
