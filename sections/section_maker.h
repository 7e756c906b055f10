#pragma once

#include <map>
#include <vector>

#include "annotations/section/section_mark.h"
#include "gs/filters/section_draw_item.h"
#include "platform/host/database/open_object.h"
#include "sections/section_cut_record.h"
#include "sections/section_outcome.h"

class SectionProgress;

/// The layers of a section's parts, by whose objects they show.
struct SectionPartLayers {
    ustr plain;
    ustr electrical;
    ustr design;
    std::uint16_t colour = 0;  ///< Of the plain ones.

    /// Unless all three are named, parts go to the project's layers.
    bool areNamed() const { return !plain.empty() && !electrical.empty() && !design.empty(); }
};

/// Turns what reaches into a mark's volume into section parts, one for each object, in the working
/// drawing's model space. They lie as `worldToView` has them, but with the outline's first point on
/// the origin, and belong to no section yet. A maker runs once.
class SectionMaker {
public:
    struct Settings {
        /// The drawing that is cut.
        AcDbDatabase* database = nullptr;
        /// `GS::FilterFlag`s.
        std::uint32_t filterFlags = 0;
        double drawingAngle = 0;
        SectionPartLayers layers;
    };

    /// Throws "Invalid bounds" for an outline of fewer than three points.
    SectionMaker(SectionMarkData mark, Settings settings);
    /// Destroys the `TransformStack`, which its line filter has filled.
    ~SectionMaker() { TransformStack::destroy(); }

    /// Appends the ids of the new parts. Unless it is done, it has made none.
    SectionOutcome make(AcDbObjectIdArray& partIds);

    /// Where a point of the model comes to lie among the parts, at the level of their origin.
    AcGePoint3d amongParts(const AcGePoint3d& point) const;

private:
    using Items = std::vector<SectionDrawItem>;

    // These throw `SectionProgressException` when the user cancels.

    SectionOutcome cutVolume();
    void buildRecords(const Items& items);
    void buildEntityRecords(const Items& items, SectionProgress& progress);
    void buildPartRecords(const Items& items, SectionProgress& progress);
    /// Takes one in world coordinates.
    void addRecord(SectionCutRecord record);

    SectionOutcome appendParts(AcDbObjectIdArray& partIds);
    AcDbObjectPointer<ZIRNSectionPart> newPart(const SectionCutRecord& record);
    const ustr& sourceFileOf(const AcDbDatabase* database);

    SectionMarkData mark_;
    Settings settings_;
    AcGeMatrix3d toView_;
    std::vector<SectionCutRecord> records_;  ///< As `worldToView` has them.
    std::map<const AcDbDatabase*, ustr> sourceFiles_;
};

/// Gives a maker's parts to a section, and brings them to its place. Within a transaction; throws
/// `CannotChange` when the section or one of them lies on a locked layer.
void adoptParts(AcDbObjectId sectionId, const AcDbObjectIdArray& partIds);
