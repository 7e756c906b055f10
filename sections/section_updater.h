#pragma once

#include <unordered_map>
#include <vector>

#include "platform/libraries/ser/section_choices.h"
#include "sections/model_drawing.h"
#include "sections/section_maker.h"
#include "sections/section_volume.h"

/// One update of one section of the working drawing. The section keeps its handle and its place,
/// and labels stay on the objects that they name. An updater runs once.
class SectionUpdater {
public:
    SectionUpdater(AcDbObjectId sectionId, const SectionUpdateOptions& options,
                   SectionPartLayers layers);

    /// Throws `CannotChange` at a locked layer, with everything as it was.
    SectionOutcome run();

    /// After the run: the section's parts whose sources exist.
    const AcDbObjectIdArray& partIds() const { return partIds_; }
    bool isPolygon() const { return mark_.isPolygon; }

private:
    struct PartAndSource {
        const ZIRNSectionPart* part;
        AcDbObjectId source;  ///< Null when it is gone.
    };
    /// A block that is inserted twice gives each of its objects two parts.
    using PartsBySource = std::unordered_map<AcDbObjectId, std::vector<ZIRNSectionPart*>>;

    std::vector<PartAndSource> findParts(ModelDrawing& model) const;

    SectionOutcome rebuild(ZIRNSection& section, ModelDrawing& model);
    PartsBySource newPartsBySource(ModelDrawing& model) const;
    static void keepSourceData(const std::vector<PartAndSource>& oldParts, PartsBySource newParts);
    void retire(const PartAndSource& old, const std::vector<ZIRNSectionPart*>& successors) const;

    void refresh(ModelDrawing& model);

    /// From the world to where the section shows it.
    AcGeMatrix3d worldToPlace(const ZIRNSection& section) const;
    void holdInPlace(ZIRNSection& section) const;

    AcDbObjectId sectionId_;
    SectionUpdateOptions options_;
    SectionPartLayers layers_;
    SectionVolume mark_;
    AcDbObjectIdArray partIds_;
};
