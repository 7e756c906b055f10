/*
 * Checks that an accessory survives filing, fits itself to the duct that carries it and finds its
 * system through its hosts, then tries symbol letters, the chooser among search hits and the
 * nearness of lines to ducts. The accessory tests hang a label on a duct and work by ids, opening
 * a part for a statement or a scope. A rough position and direction go in, and updateFromHost
 * turns them into fitted ones.
 */
#include "pathway/accessory/accessory.h"

#include "pathway/classification.h"
#include "pathway/segment/proximity.h"
#include "pathway/walks/search_hit.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/records/identity_records.h"
#include "tests/pathway/base/loose_parts.h"
#include "tests/support/draw_list.h"
#include "tests/support/product/stream.h"

using namespace testing;

namespace {

// The default position lies on the axis of the default duct, 400 along it. The label is open for
// write until this returns, after which callers can open it by id.
AcDbObjectId addedLabel(AcDbObjectId host, std::vector<std::int32_t> shape = {6024, 100},
                        const AcGePoint3d& position = {400, 0, 2500}) {
    const AcDbObjectId id = added<ZIRNAccessory>();
    const auto label = edited<ZIRNAccessory>(id);
    label->setPartType(PartType::kLabel);
    label->setPosition(position);
    label->setDirection(AcGeVector3d::kZAxis);
    label->setShape(std::move(shape));
    label->setHostId(host);
    return id;
}

using Accessory = ProductFixture;

TEST_F(Accessory, ComesBackFromAFileWithItsHostAndAWholeDeviceId) {
    const AcDbObjectId duct = addedDuct();
    const AcDbObjectId id = addedLabel(duct);
    deviceIdFormatType format;
    format.deviceId = ustr(1024, u'x');
    edited<ZIRNAccessory>(id)->setDeviceIdFormat(format);
    ASSERT_TRUE(edited<ZIRNAccessory>(id)->invalidateCaches());
    // Ids do not outlive the drawing that is closed here; handles do, and find both objects after
    // the restart.
    const AcDbHandle ductHandle = duct.handle(), labelHandle = id.handle();

    saveAndRestart();

    const auto label = opened<ZIRNAccessory>(idOf(labelHandle));
    ASSERT_TRUE(label);
    label->getDeviceIdFormat(format);
    EXPECT_EQ(format.deviceId.str().size(), 1024u);
    EXPECT_EQ(label->hostId(), idOf(ductHandle));
    EXPECT_THAT(recordEntity(label->objectId()), Not(IsEmpty()));

    const std::string filed = filedFields(*label);
    ZIRNAccessory cut;
    EXPECT_NE(Stream().raw(filed.substr(0, filed.size() - 1)).readInto(cut), Acad::eOk);
}

TEST_F(Accessory, SleeveFollowsItsRoundRun) {
    const auto label = edited<ZIRNAccessory>(
        addedLabel(addedDuct({0, 0, 0}, {0, 1000, 0}), {6024, 100}, {30, 400, 5}));
    // Mostly across the run, but its part along the run is -0.1, so the sleeve ends up pointing to
    // -Y. The offsets of 30 and 5 drop onto the axis, and the 100 in the shape gives way to the
    // duct's diameter of 250.
    label->setXDirection({1, -0.1, 0});
    label->updateFromHost();

    EXPECT_THAT(label->shape(), ElementsAre(6024, 250));
    EXPECT_THAT(label->position(), IsAt(0, 400, 0));
    EXPECT_TRUE(label->getXDirection().isEqualTo({0, -1, 0}));
}

TEST_F(Accessory, PlateGoesOntoTheWallThatItFaces) {
    const AcDbObjectId duct =
        addedDuct({0, 0, 0}, {1000, 0, 0}, {SizeShape::kRectangular, 600, 300});
    // The duct is 600 wide, so the direction, leaning most to -Y, picks the side wall at y = -300.
    // Along the run 1200 is held back to the duct's end at 1000, and z stays at 40.
    const auto label = edited<ZIRNAccessory>(addedLabel(duct, {6041, 100}, {1200, -20, 40}));
    label->setDirection({0, -1, 0.5});
    label->updateFromHost();

    EXPECT_THAT(label->position(), IsAt(1000, -300, 40));
    EXPECT_TRUE(label->direction().isEqualTo({0, -1, 0}));
}

TEST_F(Accessory, KeepsItsOwnVariablesBesideThoseOfItsHost) {
    QVar2 store;
    ASSERT_TRUE(opened<ZIRNAccessory>(addedLabel(addedDuct()))->writeVariables(store));

    EXPECT_EQ(store.get(Var::kClassCode), PartClassCode::kAccessory);
    EXPECT_EQ(store.get(Var::kExchangedSystemId), kSupply);
    const ZIRNAccessory rebuilt(store);
    EXPECT_EQ(rebuilt.partType(), PartType::kLabel);
    EXPECT_THAT(rebuilt.position(), IsAt(400, 0, 2500));
    EXPECT_FALSE(rebuilt.writeVariables(store));
}

TEST_F(Accessory, BelongsToTheSystemOfWhatCarriesIt) {
    const AcDbObjectId lower = addedLabel(addedDuct());
    const AcDbObjectId upper = addedLabel(lower);
    EXPECT_EQ(partSystemId(upper), kSupply);
    EXPECT_FALSE(isSystemUndefined(kSupply));
    EXPECT_TRUE(isSystemUndefined(77));

    // This closes a ring of two labels with no duct in it. The walk from host to host has to end
    // there and answer no system.
    edited<ZIRNAccessory>(lower)->setHostId(upper);
    EXPECT_EQ(partSystemId(upper), kNoSystem);
    EXPECT_EQ(partSystemType({}), kNoSystem);
}

TEST_F(Accessory, TakesByLayerOnlyForTheLayerThatItHas) {
    const auto label = edited<ZIRNAccessory>(addedLabel(addedDuct()));
    EXPECT_TRUE(checkByLayerColour(3, 1, label.get()));
    EXPECT_FALSE(checkByLayerColour(3, 2, label.get()));
    EXPECT_FALSE(checkByLayerColour(256, 1, label.get()));
    EXPECT_FALSE(checkByLayerLinetype(u"BYLAYER", 1, label.get()));
}

TEST(PartSymbolLetter, IsThatOfTheTradesDimensionLines) {
    const std::tuple<char, int, char> cases[] = {{'I', -1, 'I'}, {'I', 1, 'I'},  {'I', 121, 'g'},
                                                 {'I', 60, '$'}, {'I', 50, 'D'}, {'L', 20, 'L'},
                                                 {'O', 40, '1'}, {'r', 20, 'D'}, {'X', 999, 'D'}};
    for (const auto& [partType, systemType, letter] : cases) {
        EXPECT_EQ(partSymbolLetter(partType, systemType), letter) << partType << systemType;
    }
}

using HitChooser = ProductFixture;

TEST_F(HitChooser, AsksOnlyWhenThereIsAChoice) {
    std::vector<SearchHit> hits;
    SearchHitChooser chooser;
    chooser.setHits(&hits);
    AcDbObjectId chosen;
    EXPECT_EQ(chooser.choose(chosen), 1);

    // The chooser holds a pointer to the vector, so hits added later count without another
    // setHits. A single hit is taken without a dialog.
    hits.push_back({.id = addedDuct()});
    EXPECT_EQ(chooser.choose(chosen), 0);
    EXPECT_EQ(chosen, hits[0].id);

    hits.push_back({.id = addedLabel(hits[0].id)});
    // Two hits need an answer from the dialog, and without one the chooser answers 1. Rows count
    // from zero, so the scripted row 1 is hits[1].
    EXPECT_EQ(chooser.choose(chosen), 1);
    LibraryDialogScript::push({{{"row", "1"}}, 1});
    EXPECT_EQ(chooser.choose(chosen), 0);
    EXPECT_EQ(chosen, hits[1].id);
}

TEST(Proximity, SquareDuctReachesItsCornersAlongBothDiagonals) {
    const AcGeLineSeg3d axis(AcGePoint3d(0, 0, 0), AcGePoint3d(1000, 0, 0));
    const auto isNear = [&](const AcGePoint3d& point, const AcGeVector3d& direction) {
        return curveNearSegment(axis, AcGeLine3d(point, direction), 1,
                                {SizeShape::kRectangular, 400, 400}, AcGeVector3d::kZAxis);
    };
    EXPECT_TRUE(isNear({500, 199, 199}, {0, 1, -1}));
    EXPECT_TRUE(isNear({500, -199, 199}, {0, 1, 1}));
    // Along this line z - y is 404, against 400 at the corner. That leaves 2.8 between them, more
    // than the tolerance of 1, while the 398 of the line before cuts just inside.
    EXPECT_FALSE(isNear({500, -202, 202}, {0, 1, 1}));
    EXPECT_FALSE(isNear({1002, 50, 0}, {0, 0, 1}));
    EXPECT_TRUE(
        curveNearCircularSegment(axis, AcGeLine3d({500, 125, 0}, AcGeVector3d::kZAxis), 1, 250));
}

}  // namespace
