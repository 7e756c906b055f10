#pragma once

#include <optional>
#include <set>
#include <span>
#include <utility>

#include "gs/cut/line_breaker.h"
#include "gs/filters/section_draw_item.h"
#include "parts/symbol_settings.h"
#include "platform/records/viewport_records.h"
#include "sections/run_outline.h"
#include "sections/section_cut_record.h"

class ZIRNPathwaySegment;
struct SectionMarkData;

/// Draws the product's own parts as a section shows them. Only runs are cut, and only along their
/// axis; every other part gives its whole symbol. The current viewport's options say how.
///
/// The axis also decides whether a run belongs to the section, and whatever stands in it or sits on
/// it. What does not belong is no neighbour either.
class PartCutter {
public:
    /// `items` are all the parts that reach into the volume.
    PartCutter(const SectionMarkData& mark, std::span<const SectionDrawItem> items);

    /// Nothing for a part that does not belong to the section, or is not shown.
    std::optional<SectionCutRecord> cut(const SectionDrawItem& item) const;

private:
    /// A part's block as it stands in the world.
    struct Placement {
        TransformStack::Handle fromWorld;
        AcGeMatrix3d toWorld;
        AcGeVector3d viewDirection;  ///< In the block's own coordinates.
    };
    /// A block may be inserted twice, and each time other parts of it belong to the section.
    using PlacedPart = std::pair<TransformStack::Handle, AcDbObjectId>;

    bool belongsToSection(const SectionDrawItem& item) const;

    std::int16_t displayModeOf(const ZIRNPart& part) const;
    za2optionstype drawOptionsFor(int systemType) const;

    GeometryModel buildSymbol(const ZIRNPart& part, const Placement& placement,
                              std::int16_t mode) const;
    void cutRun(const ZIRNPathwaySegment& run, const Placement& placement,
                SectionCutRecord& record) const;
    CutRun describeRun(const ZIRNPathwaySegment& run, const Placement& placement,
                       std::int16_t mode) const;

    // These two work in the run's own coordinates.
    bool hasCollarAt(const ZIRNPathwaySegment& run, const Placement& placement,
                     const AcGePoint3d& end, const AcGePoint3d& otherEnd) const;
    bool isOutlined(const ZIRNPathwaySegment& run, const Placement& placement) const;
    /// Null, so that it does not open, for what is not in the section.
    AcDbObjectId ifInSection(AcDbObjectId id, const Placement& placement) const;

    LineBreaker breaker_;
    AcGeVector3d viewDirection_;
    bool isPolygon_;
    za2optionstype options_;
    SymbolSettings symbolSettings_;
    std::set<PlacedPart> parts_;
};
