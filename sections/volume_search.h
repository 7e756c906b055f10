#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/extents.h"
#include "platform/host/geometry/matrix.h"
#include "sections/section_volume.h"

class AcDbDatabase;

/// Tells whether anything in a drawing reaches into the volumes of its marks. It ends at the first,
/// and remembers how far all reaches that it has drawn. So hundreds of volumes cost hardly more
/// than one. For a moment in which the drawing does not change.
class VolumeSearch {
public:
    /// Takes the entities that `GS::FilterFlag`s choose, and loads references that are not.
    VolumeSearch(AcDbDatabase& drawing, std::uint32_t filterFlags);

    bool finds(const SectionVolume& volume);

private:
    struct Entity {
        AcDbObjectId id;
        AcDbDatabase* database;
        AcGeMatrix3d toWorld;
        std::optional<AcDbExtents> box;  ///< Once it was drawn.
    };

    void listEntities(const SectionVolume& anyVolume);
    static const AcDbExtents& boxOf(Entity& entity);

    AcDbDatabase& drawing_;
    std::uint32_t filterFlags_;
    std::optional<std::vector<Entity>> entities_;
};
