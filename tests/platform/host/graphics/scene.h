/*
 * Gives each graphics test its own drawing and an entity whose picture comes from callbacks. A
 * test derives from Scene, fills the drawing through the static helpers and changes objects
 * through edit(), whose pointer closes the object when it goes out of scope. Sketch hands the draw
 * calls to the test's functions, so a test can count or provoke what happens during drawing.
 */
#pragma once

#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/documents.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/host_fixture.h"

using Point = AcGePoint3d;
using Points = std::vector<AcGePoint3d>;

constexpr AcGeVector3d kX = AcGeVector3d::kXAxis;
constexpr AcGeVector3d kZ = AcGeVector3d::kZAxis;

/// An entity that draws what the test tells it to.
class Sketch : public AcDbEntity {
public:
    using InWorld = std::function<void(AcGiWorldDraw&)>;
    using InViewport = std::function<void(AcGiViewportDraw&)>;

    explicit Sketch(InWorld inWorld, InViewport inViewport = {})
        : inWorld_(std::move(inWorld)), inViewport_(std::move(inViewport)) {}

    bool worldDraw(AcGiWorldDraw& draw) override {
        if (inWorld_) {
            inWorld_(draw);
        }
        // False asks the host for a viewportDraw call as well. A Sketch without a viewport
        // function returns true, because calling an empty std::function throws.
        return !inViewport_;
    }
    void viewportDraw(AcGiViewportDraw& draw) override { inViewport_(draw); }

private:
    InWorld inWorld_;
    InViewport inViewport_;
};

/// A new drawing, and short ways to fill it.
class Scene : public HostFixture {
protected:
    template <class Record>
    static AcDbObjectId addRecord(AcDbObjectId table, std::string_view name) {
        const auto record = acdbNewObject<Record>();
        // The name is set before the table receives the record, since symbol tables find records
        // by name.
        record->setName(name);
        EXPECT_EQ(edit<AcDbSymbolTable>(table)->add(record.get()), Acad::eOk);
        return record->objectId();
    }

    static AcDbObjectId addLayer(std::string_view name, std::uint16_t color) {
        const AcDbObjectId id = makeLayer(name);
        edit<AcDbLayerTableRecord>(id)->setColor(AcCmColor(color));
        return id;
    }

    /// Takes over a new entity; by default for model space.
    static AcDbObjectId add(AcDbEntity* made, AcDbObjectId block = {}) {
        return appendEntity(std::unique_ptr<AcDbEntity>(made), block);
    }

    template <class T = AcDbEntity>
    static AcDbObjectPointer<T> edit(AcDbObjectId id) {
        // The last argument opens erased objects too, so a test can bring one back with
        // erase(false).
        return AcDbObjectPointer<T>(id, AcDb::kForWrite, true);
    }

    // Base members are built first, so fixtures derived from Scene can use the drawing in their
    // own initialisers.
    AcDbDatabase& drawing = *acDocManager()->newDocument()->database();
};
