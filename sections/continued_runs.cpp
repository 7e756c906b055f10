/*
 * Finds the runs that now lie where the run of an old section part lay. The constructor takes one
 * run for each source that has one, sorts them from near to far and puts their boxes into a tree
 * whose entries are indices into that sorted list. A query first corrects the old axis if the run
 * itself has moved, then lets the tree propose candidates by their boxes. Exact tests of line,
 * overlap, drawing and system decide among those.
 */
#include "sections/continued_runs.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <tuple>

#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"

namespace {

/// Runs that lie no farther from one line lie on it, and shorter pieces are none.
constexpr double kSameLine = 1;

// The margin gives a run along an axis a box with some thickness. Without it, two runs half a unit
// apart would have flat boxes that do not meet, though they count as one line. The box only
// preselects.
AcDbExtents boxOf(const AcGeLineSeg3d& axis) {
    AcDbExtents box;
    box.addPoint(axis.startPoint());
    box.addPoint(axis.endPoint());
    const AcGeVector3d margin(kSameLine, kSameLine, kSameLine);
    box.set(box.minPoint() - margin, box.maxPoint() + margin);
    return box;
}

/// The longer one first: a short run tells too little of a long one's direction.
auto byLength(const AcGeLineSeg3d& first, const AcGeLineSeg3d& second) {
    // The tuples hold references to the arguments, so these must outlive the result. At equal
    // length the order stays as given.
    return first.length() < second.length() ? std::tie(second, first) : std::tie(first, second);
}

bool lieOnOneLine(const AcGeLineSeg3d& first, const AcGeLineSeg3d& second) {
    const auto& [longer, shorter] = byLength(first, second);
    // The line has no ends here, so two runs far apart along it pass as well. Whether they overlap
    // is the matter of shareAPiece.
    const AcGeLine3d line = longer.line();
    return line.distanceTo(shorter.startPoint()) <= kSameLine &&
           line.distanceTo(shorter.endPoint()) <= kSameLine;
}

bool shareAPiece(const AcGeLineSeg3d& first, const AcGeLineSeg3d& second) {
    const auto& [longer, shorter] = byLength(first, second);
    // A segment's parameter goes from 0 to 1, hence the factor of the length below. With a longer
    // run from 0 to 10 and a shorter from 4 to 7 it is 0.7 - 0.4 = 0.3, which makes 3 units and is
    // enough. Runs that only touch end to end share 0 and do not count.
    const double shared =
        std::abs(longer.paramOf(shorter.endPoint()) - longer.paramOf(shorter.startPoint()));
    return lieOnOneLine(first, second) && shared * longer.length() > kSameLine;
}

}  // namespace

// The tree is built from the finished list, so runs_ must stay declared before tree_ and must not
// be reordered later.
ContinuedRuns::ContinuedRuns(const SectionPartsBySource& newParts)
    : runs_(runsAmong(newParts)), tree_(boxesOf(runs_), BoxTree::Axes::kXYZ) {}

std::vector<ContinuedRuns::Run> ContinuedRuns::runsAmong(const SectionPartsBySource& newParts) {
    std::vector<Run> runs;
    for (const auto& [source, parts] : newParts) {
        // One part is enough, as the others of the same source show the same object. Each list
        // must have at least one.
        if (const std::optional<SectionPartRun> run = parts.front()->sourceRun()) {
            runs.push_back({source, *run, parts.front()->handle()});
        }
    }
    // Parts are made from far to near.
    std::ranges::sort(runs, std::greater(), &Run::firstPart);
    return runs;
}

std::vector<BoxTree::Entry> ContinuedRuns::boxesOf(const std::vector<Run>& runs) {
    std::vector<BoxTree::Entry> boxes;
    for (const Run& run : runs) {
        // The size before the insertion is the index that this run has in the list.
        boxes.push_back({boxOf(run.now.axis), static_cast<std::uint32_t>(boxes.size())});
    }
    return boxes;
}

std::vector<AcDbObjectId> ContinuedRuns::of(const ZIRNSectionPart& old, AcDbObjectId source,
                                            const AcDbDatabase* drawing) const {
    const std::optional<SectionPartRun> was = old.sourceRun();
    if (!was) {
        return {};
    }
    AcGeLineSeg3d axis = was->axis;
    if (const AcDbObjectPointer<ZIRNPathwaySegment> itself{source}) {
        const AcGeLineSeg3d now(itself->startPoint(), itself->endPoint());
        // A run that has kept its length was neither cut nor joined.
        if (std::abs(now.length() - axis.length()) <= kSameLine) {
            return {};  // What lies in its old place is another.
        }
        if (!lieOnOneLine(axis, now)) {
            // The pieces of a run are as a rule moved together.
            const AcGeVector3d aside = now.line().closestPointTo(axis.midPoint()) - axis.midPoint();
            // The shift is square to the present line and does not turn the axis. An old axis from
            // (0,0) to (10,0) and a present one from (0,5) to (6,5) give (0,5); the shifted axis
            // then shares 6 units with the run. One that was turned or pushed along too far fails
            // the test below.
            axis.transformBy(AcGeMatrix3d::translation(aside));
            if (!shareAPiece(axis, now)) {
                return {};
            }
        }
    }
    std::vector<std::uint32_t> near = tree_.meeting(boxOf(axis));
    // The indices follow the order of runs_, so sorting them puts the nearest first again,
    // whatever order the tree answers in.
    std::ranges::sort(near);
    std::vector<AcDbObjectId> ids;
    for (const std::uint32_t index : near) {
        const auto& [id, now, firstPart] = runs_[index];
        if (id.database() == drawing && now.systemId == was->systemId &&
            now.systemType == was->systemType && shareAPiece(axis, now.axis)) {
            // The source itself is not left out: a run that was shortened and still shows can be
            // among the answers.
            ids.push_back(id);
        }
    }
    return ids;
}
