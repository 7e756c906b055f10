#pragma once

#include <unordered_map>
#include <vector>

#include "annotations/section/section_part.h"
#include "platform/host/geometry/box_tree.h"

/// The new parts of a section by what they show. A block that is inserted twice gives each of its
/// objects two parts.
using SectionPartsBySource = std::unordered_map<AcDbObjectId, std::vector<ZIRNSectionPart*>>;

/// A duct or pipe that has been cut or joined since the last update may show under another handle.
/// This finds what an old part's run has become, among the runs that a section shows now.
class ContinuedRuns {
public:
    explicit ContinuedRuns(const SectionPartsBySource& newParts);

    /// The runs of that drawing and of the old one's system that lie on its line and share a piece
    /// of it, whatever their size; the nearest to the eye first. When `source`, which is that run
    /// itself, has been moved, its present line counts. None when it is as long as it was.
    std::vector<AcDbObjectId> of(const ZIRNSectionPart& old, AcDbObjectId source,
                                 const AcDbDatabase* drawing) const;

private:
    struct Run {
        AcDbObjectId id;
        SectionPartRun now;
        AcDbHandle firstPart;
    };

    static std::vector<Run> runsAmong(const SectionPartsBySource& newParts);
    static std::vector<BoxTree::Entry> boxesOf(const std::vector<Run>& runs);

    std::vector<Run> runs_;
    BoxTree tree_;
};
