#pragma once

#include <vector>

#include "platform/libraries/ser/section_choices.h"
#include "sections/continued_runs.h"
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
    /// How many labels it has erased with the objects that they named.
    int lostLabelCount() const { return lostLabelCount_; }
    /// After an update that has emptied the section, or has erased labels: the file that the
    /// section would show if its own mark were gone. Empty for none.
    const ustr& fileWithoutOwnMark() const { return fileWithoutOwnMark_; }

private:
    struct PartAndSource {
        const ZIRNSectionPart* part;
        AcDbObjectId source;          ///< Null when it is gone.
        const AcDbDatabase* drawing;  ///< In which it is or was; null when not loaded.
    };
    using Parts = std::vector<ZIRNSectionPart*>;
    using OldParts = std::vector<const ZIRNSectionPart*>;

    OldParts findParts() const;
    static std::vector<PartAndSource> withSources(const OldParts& parts, ModelDrawing& model);

    SectionOutcome rebuild(ZIRNSection& section, ModelDrawing& model);
    SectionPartsBySource newPartsBySource(ModelDrawing& model) const;
    void replace(const std::vector<PartAndSource>& oldParts, SectionPartsBySource newParts);
    void bequeath(const ZIRNSectionPart& old, const Parts& heirs) const;
    void retire(const ZIRNSectionPart& old, const Parts& successors, const Parts& pieces);

    void refresh(ModelDrawing& model);

    /// From the world to where the section shows it.
    AcGeMatrix3d worldToPlace(const ZIRNSection& section) const;
    bool turnBack(ZIRNSection& section) const;
    void holdInPlace(ZIRNSection& section) const;

    AcDbObjectId sectionId_;
    SectionUpdateOptions options_;
    SectionPartLayers layers_;
    SectionVolume mark_;
    AcDbObjectIdArray partIds_;
    int lostLabelCount_ = 0;
    ustr fileWithoutOwnMark_;
};
