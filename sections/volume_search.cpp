#include "sections/volume_search.h"

#include <algorithm>

#include "gs/filters/line_filter.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/xref/xref.h"
#include "platform/host/editor/documents.h"

namespace {

constexpr double kFar = 1e99;

/// The box around all that an entity draws in a section.
class BoxAround : private GS::IPrimitive {
public:
    BoxAround(AcDbEntity& entity, AcDbDatabase* database, const AcGeMatrix3d& toWorld) {
        GS::DrawChain chain(*this);
        chain.setModelMatrix(toWorld);
        if (chain.sectionDraw(entity, database)) {
            return;
        }
        // The filter asks what else the plan shows, and for its height only then.
        chain.viewportDraw(entity, database, AcGeVector3d::kZAxis);
        if (!box_.isEmpty()) {
            box_.addPoint({box_.minPoint().x, box_.minPoint().y, -kFar});
            box_.addPoint({box_.minPoint().x, box_.minPoint().y, kFar});
        }
    }
    const AcDbExtents& box() const { return box_; }

private:
    void polyline(const AcGePoint3dArray& points) override {
        for (const AcGePoint3d& point : points) {
            box_.addPoint(point);
        }
    }
    void arc(const AcGeCircArc3d& arc) override {
        const AcGeVector3d radius = AcGeVector3d(1, 1, 1) * arc.radius();
        box_.addExt({arc.center() - radius, arc.center() + radius});
    }
    void circle(const AcGeCircArc3d& circle) override { arc(circle); }
    void face(const AcGePoint3dArray& points, const EdgeFlagMap*) override { polyline(points); }

    AcDbExtents box_;
};

AcDbExtents boxOfVolume(const SectionVolume& volume) {
    const AcGeVector3d skin = AcGeVector3d(1, 1, 1) * VerticalVolume::kSkin;
    AcDbExtents box;
    for (const AcGePoint3d& corner : volume.outline) {
        box.addPoint({corner.x, corner.y, volume.lowerLevel});
        box.addPoint({corner.x, corner.y, volume.upperLevel});
    }
    return {box.minPoint() - skin, box.maxPoint() + skin};
}

}  // namespace

VolumeSearch::VolumeSearch(AcDbDatabase& drawing, std::uint32_t filterFlags)
    : drawing_(drawing), filterFlags_(filterFlags) {}

bool VolumeSearch::finds(const SectionVolume& volume) {
    if (!entities_) {
        listEntities(volume);
    }
    GS::LineFilter filter(volume.outline, volume.lowerLevel, volume.upperLevel, &drawing_,
                          filterFlags_, /*testVolume=*/true);
    return std::ranges::any_of(*entities_, [&, box = boxOfVolume(volume)](Entity& entity) {
        return boxOf(entity).intersects(box) &&
               filter.reaches(entity.id, entity.database, entity.toWorld);
    });
}

void VolumeSearch::listEntities(const SectionVolume& anyVolume) {
    if ((filterFlags_ & GS::FilterFlag::kExternalReferences) &&
        !acDocManager()->document(&drawing_)) {
        resolveXrefs(drawing_);  // INSERT reads a file without its references.
    }
    entities_.emplace();
    GS::LineFilter filter(anyVolume.outline, anyVolume.lowerLevel, anyVolume.upperLevel, &drawing_,
                          filterFlags_, /*testVolume=*/false);
    for (const SectionDrawItem& item : filter.listQuietly()) {
        entities_->push_back(
            {item.objectId, item.database, item.transformEntry->inverse(), std::nullopt});
    }
    TransformStack::destroy();
}

const AcDbExtents& VolumeSearch::boxOf(Entity& entity) {
    if (!entity.box) {
        const AcDbObjectPointer<AcDbEntity> open(entity.id);
        entity.box = open ? BoxAround(*open, entity.database, entity.toWorld).box() : AcDbExtents();
    }
    return *entity.box;
}
