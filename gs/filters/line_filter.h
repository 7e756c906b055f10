#pragma once

#include <unordered_set>
#include <vector>

#include "gs/chain/draw_chain.h"
#include "gs/cut/vertical_volume.h"
#include "gs/filters/section_draw_item.h"
#include "gs/filters/section_progress.h"
#include "gs/walker/nesting_budget.h"

class AcDbBlockTableRecord;

namespace GS {

/// The bits that tell a line filter what to take.
namespace FilterFlag {
inline constexpr std::uint32_t kParts = 1;
inline constexpr std::uint32_t kArchitecture = 2;
inline constexpr std::uint32_t kExternalReferences = 4;
inline constexpr std::uint32_t kOtherEntities = 8;
/// Has the effect of `kExternalReferences`.
inline constexpr std::uint32_t kOtherEntitiesOfExternalReferences = 16;
inline constexpr std::uint32_t kCableRoutes = 32;
inline constexpr std::uint32_t kElectricalDevices = 64;
}  // namespace FilterFlag

/// Finds the entities of a drawing that draw something inside a prism: in model space, in the
/// blocks inserted there and, on request, in external references. Sections and annotations are
/// never taken, nor what lies on a layer that is off or frozen. A multiple insert is walked once,
/// and so is an external reference that is inserted twice.
///
/// A progress window is open for as long as the filter lives.
class LineFilterBase : private IPrimitive {
public:
    /// Replaces `items`, and answers whether there are any. Each run of any filter destroys the
    /// `TransformStack`, so the items must be used before the next.
    bool run(std::vector<SectionDrawItem>& items);
    /// Whether the run gave nothing because the user cancelled.
    bool wasCancelled() const { return cancelled_; }

protected:
    /// `toVolume` leads from the world to the coordinates of boundary and levels.
    LineFilterBase(const AcGePoint3dArray& boundary, double bottom, double top,
                   AcDbDatabase* database, std::uint32_t flags, const AcGeMatrix3d& toVolume,
                   bool testVolume);

    /// For an entity whose picture depends on the view: as seen along the sides of the volume.
    virtual bool touchesInViews(AcDbEntity& entity, AcDbDatabase* database);
    bool touchesInView(AcDbEntity& entity, AcDbDatabase* database, const AcGeVector3d& direction,
                       const VerticalVolume& volume);

private:
    /// A block, or a model space, as it stands in the world.
    struct Placement {
        AcDbDatabase* database;
        AcGeMatrix3d toWorld;
        AcDbObjectId referenceId;  ///< Null for a model space.
        std::int32_t group = SectionDrawItem::kNoGroup;
        AcDbObjectId outermostId = {};

        AcDbObjectId outermostVia(AcDbObjectId reference) const {
            return outermostId.isNull() ? reference : outermostId;
        }
    };

    void process();
    void walkModelSpace(const Placement& space);
    void walkBlockReference(AcDbObjectId referenceId, const Placement& parent, std::int32_t group);
    std::vector<AcDbObjectId> walkEntities(const AcDbBlockTableRecord& block,
                                           const Placement& placement);
    bool noteExternalReference(const AcDbEntity& entity, const Placement& space);
    bool acceptsEntity(AcDbEntity& entity);
    bool touchesVolume(AcDbEntity& entity, AcDbDatabase* database);

    void polyline(const AcGePoint3dArray& points) override;
    void arc(const AcGeCircArc3d& arc) override;
    void circle(const AcGeCircArc3d& circle) override { arc(circle); }
    void face(const AcGePoint3dArray& points, const EdgeFlagMap* flags) override;
    AcGePoint3dArray inVolume(AcGePoint3dArray points) const;

    AcDbDatabase* database_;
    std::uint32_t flags_;
    AcGeMatrix3d toVolume_;
    bool testVolume_;
    VerticalVolume sectionVolume_;
    VerticalVolume planVolume_;
    DrawChain chain_{*this};
    SectionProgress progress_;

    const VerticalVolume* currentVolume_ = &sectionVolume_;
    bool hit_ = false;

    std::vector<SectionDrawItem> items_;
    std::vector<Placement> externalReferences_;  ///< In the order met.
    std::unordered_set<AcDbObjectId> blocksOnPath_;
    NestingBudget budget_;  ///< Of the reference in model space that is being walked.
    std::int32_t lastGroup_ = 0;
    bool cancelled_ = false;
};

/// The filter of a section, with boundary and levels in world coordinates. It binds the optional
/// modules.
class LineFilter : public LineFilterBase {
public:
    /// `flags` are `FilterFlag`s. Without `testVolume` every entity that they choose is taken.
    /// Throws "Invalid bounds" for a boundary of fewer than two points.
    LineFilter(const AcGePoint3dArray& boundary, double bottom, double top, AcDbDatabase* database,
               std::uint32_t flags, bool testVolume);

private:
    bool touchesInViews(AcDbEntity& entity, AcDbDatabase* database) override;

    VerticalVolume levelSlab_;
    AcGeVector3d sideDirection_;
};

/// The filter of a view: `transformation` leads from the world to the coordinates of boundary and
/// levels. It takes the optional modules as they are.
class LineFilterEx : public LineFilterBase {
public:
    LineFilterEx(const AcGePoint3dArray& boundary, double bottom, double top,
                 AcDbDatabase* database, std::uint32_t flags, const AcGeMatrix3d& transformation,
                 bool testVolume)
        : LineFilterBase(boundary, bottom, top, database, flags, transformation, testVolume) {}
};

}  // namespace GS
