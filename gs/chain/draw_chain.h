#pragma once

#include "gs/chain/section_geometry.h"
#include "gs/chain/section_traits.h"
#include "gs/chain/thickness_handler.h"

namespace GS {

/// Makes entities draw themselves into a sink:
///
///     entity → draw context → section geometry → thickness handler → sink
///
/// One chain serves any number of entities, which must be open. `database` is what the draw context
/// tells them.
class DrawChain {
public:
    explicit DrawChain(IPrimitive& sink) : handler_(sink, traits_) {}

    DrawChain(const DrawChain&) = delete;
    DrawChain& operator=(const DrawChain&) = delete;

    /// From the block of the entities that follow to the world.
    void setModelMatrix(const AcGeMatrix3d& matrix);

    /// False when the entity asks for `viewportDraw`.
    bool worldDraw(AcDbEntity& entity, AcDbDatabase* database);
    /// The same, but architectural and electrical objects are drawn as their modules want it for a
    /// section.
    bool sectionDraw(AcDbEntity& entity, AcDbDatabase* database);
    void viewportDraw(AcDbEntity& entity, AcDbDatabase* database,
                      const AcGeVector3d& viewDirection);

private:
    void takeTraitsOf(AcDbEntity& entity);
    template <class WorldDraw>
    bool drawInto(IGeometry& geometry, AcDbEntity& entity, AcDbDatabase* database);

    SectionTraits traits_;
    ThicknessHandler handler_;
    SectionGeometry geometry_{handler_};
    QmeSectionGeometry electricalGeometry_{handler_};
};

}  // namespace GS
