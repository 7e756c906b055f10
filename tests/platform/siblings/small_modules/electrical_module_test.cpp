/*
 * Checks the electrical module through the functions it exports, as another module would use them.
 * The first test lets a command load the module; the others load it in SetUp and build simple
 * boxes with add. These are then tested for contact and for surviving a save and a read into a
 * second database.
 */
#include "platform/siblings/electrical/electrical_module.h"

#include "platform/host/database/block_record.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/host/geometry/bound_block.h"
#include "platform/libraries/qgeom/model.h"
#include "platform/windows/modules.h"
#include "tests/support/host/host_fixture.h"

// Takes the function's type from its declaration but its address from the loaded module. The
// module must therefore be loaded before the macro is used.
#define ELECTRICAL(name) win::findExport<decltype(name)>(win::moduleByName("Rod16.ude"), #name)

namespace {

// All boxes have the same 300 by 60 cross-section, so only their ends along x decide whether they
// touch.
AcGeBoundBlock3d alongX(double from, double to) {
    return AcGeBoundBlock3d(AcDbExtents({from, 0, 0}, {to, 300, 60}));
}

using ElectricalLoading = HostFixture;

TEST_F(ElectricalLoading, TheLoadCommandBringsTheModuleWithAllItsExports) {
    ASSERT_FALSE(win::moduleByName("Rod16.ude"));
    acedCommand("_.NEW");
    acedCommand("_.ZIRNLOADE");

    for (const std::string_view name : kElectricalModuleExports) {
        EXPECT_TRUE(win::procAddress(win::moduleByName("Rod16.ude"), name.data())) << name;
    }
}

class ElectricalModule : public DatabaseFixture {
protected:
    void SetUp() override { ASSERT_TRUE(acrxDynamicLinker()->loadModule("Qme17.arx")); }

    AcDbObjectId add(int type, double from, double to) {
        AcDbObjectId id;
        ELECTRICAL(qme_add_box)(database, type, alongX(from, to), id);
        return id;
    }
};

TEST_F(ElectricalModule, OnlyTraysThatTouchAreConnected) {
    // The tray ends at 1000. A bend from 1000 touches it; trays from 1001 or 999 leave a gap or
    // overlap by 1 and do not count. A device is no tray, and the model space is no box.
    const AcDbObjectId tray = add(QmeType::kCableTray, 0, 1000);
    const auto connected = ELECTRICAL(qme_ctrays_are_connected);

    EXPECT_TRUE(connected(tray, add(QmeType::kCableTrayBend, 1000, 1300)));
    EXPECT_FALSE(connected(tray, add(QmeType::kCableTray, 1001, 2000)));
    EXPECT_FALSE(connected(tray, add(QmeType::kCableTray, 999, 2000)));
    EXPECT_FALSE(connected(tray, add(QmeType::kDevice, 900, 1100)));
    EXPECT_FALSE(connected(database.modelSpaceId(), tray));
}

TEST_F(ElectricalModule, ABoxComesBackFromItsDrawingWithTypeAndBody) {
    const AcDbHandle handle = add(QmeType::kConduit, 100, 900).handle();
    ASSERT_EQ(database.saveAs("C:\\trays.dwg"), Acad::eOk);
    // Without a default drawing of its own, as readDwgFile requires.
    AcDbDatabase read(false, true);
    ASSERT_EQ(read.readDwgFile("C:\\trays.dwg"), Acad::eOk);
    AcDbObjectId id;
    // Object ids belong to one database, while the handle is saved with the drawing and finds the
    // box again.
    ASSERT_EQ(read.getAcDbObjectId(id, handle), Acad::eOk);

    EXPECT_EQ(ELECTRICAL(qme_get_entity_type)(id), QmeType::kConduit);
    EXPECT_EQ(ELECTRICAL(qme_get_entity_type)(openForRead(id).get()), QmeType::kConduit);
    // The range ends at 99, just short of the body that begins at 100.
    EXPECT_FALSE(ELECTRICAL(qme_entity_inside)(id, alongX(0, 99)));
    GeometryModel body;
    ASSERT_EQ(ELECTRICAL(qme_get_collision_model)(id, body), 0);
    EXPECT_EQ(gm_extents(body)->minPoint(), AcGePoint3d(100, 0, 0));
    EXPECT_EQ(gm_extents(body)->maxPoint(), AcGePoint3d(900, 300, 60));
}

}  // namespace
