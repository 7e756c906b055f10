// PURGE and AUDIT.

#include <gmock/gmock.h>

#include <string>

#include "platform/host/classes/class_registry.h"
#include "platform/host/database/entities/annotations/dimension.h"
#include "platform/host/database/entities/annotations/mtext.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/graphics/draw.h"
#include "tests/support/host/editor_fixture.h"

namespace {

using namespace testing;

// The final No declines a question about each record; PurgeTakesOnlyWhatIsNamedAndAgreedTo answers
// Yes there and then once for each layer found.
constexpr char kPurgeAll[] = "PURGE All \"\" No";

/// Stands for a module's entity that files no linetype, and draws with "Flat" in plan and else with
/// "Deep".
class Dashed : public AcDbEntity {
public:
    ACRX_DECLARE_MEMBERS(Dashed)

    bool worldDraw(AcGiWorldDraw&) override { return false; }
    // Reached because worldDraw returns false. The linetype depends on the view direction, so
    // drawing in plan alone would reveal "Flat" and miss "Deep".
    void viewportDraw(AcGiViewportDraw& draw) override {
        const bool isPlan = draw.viewport().viewDir() == AcGeVector3d::kZAxis;
        draw.subEntityTraits().setLineType(
            acdbSymbolId(acdbWorkingDatabase()->linetypeTableId(), isPlan ? "Flat" : "Deep"));
        draw.geometry().circle({}, 1, AcGeVector3d::kZAxis);
    }
};

ACRX_DXF_DEFINE_MEMBERS(Dashed, AcDbEntity, "DASHED", "Tests");

class Upkeep : public EditorFixture {
protected:
    Upkeep() {
        // A class must be initialised and then linked into the hierarchy before objects of it can
        // be made.
        Dashed::rxInit();
        acrxBuildClassHierarchy();
    }

    static AcDbObjectId last() { return modelSpaceEntities().back(); }
    // Erases the record directly, not through a command, so that entities naming it are left
    // pointing at nothing.
    static void erase(AcDbObjectId table, std::string_view name) {
        requireOk(openForWrite<AcDbObject>(acdbSymbolId(table, name))->erase());
    }
};

TEST_F(Upkeep, PurgeGoesOnUntilNothingMoreIsFree) {
    // Builds a chain: Outer holds a reference to Inner, Inner holds a text in style Big on layer
    // Inside, and that layer uses Dots. Layer 0 and style Standard are made current at the end,
    // since current records are kept.
    run("LINETYPE Create Dots 1,-1 \"\" LAYER Make Inside Ltype Dots Inside \"\"\n"
        "STYLE Big txt 0 1 0 TEXT 0,0 1 0 word\n"
        "BLOCK Inner 0,0 Last \"\" Replace BLOCK Outer 0,0 Last \"\" Erase\n"
        "LAYER Set 0 \"\" STYLE Standard txt 0 1 0");
    acdbRegApp("Idle");
    EXPECT_THAT(linesOf(run(kPurgeAll)),
                UnorderedElementsAre("Purged block \"Outer\".", "Purged application \"Idle\"."))
        << "OOPS could still bring back the reference to the inner block.";

    // U brings back what was purged. Erasing a new line then replaces what OOPS would restore,
    // which lets go of the reference to Inner, and the rest of the chain becomes free in a single
    // run.
    run("U LINE 0,0 1,1 \"\" ERASE Last \"\"");
    EXPECT_THAT(linesOf(run(kPurgeAll)),
                UnorderedElementsAre("Purged block \"Outer\".", "Purged application \"Idle\".",
                                     "Purged block \"Inner\".", "Purged layer \"Inside\".",
                                     "Purged linetype \"Dots\".", "Purged text style \"Big\"."));
    EXPECT_THAT(run(std::string("SAVEAS C:\\a.dwg CLOSE OPEN C:\\a.dwg ") + kPurgeAll),
                HasSubstr("Nothing was purged."));
}

TEST_F(Upkeep, PurgeTakesOnlyWhatIsNamedAndAgreedTo) {
    run("LAYER New Air1,Air2,Air3,Water \"\"");
    // The pattern ignores case and selects three layers, and x matches nothing. After the Yes that
    // asks for questions, the answers Yes, No, Yes fall to Air1, Air2 and Air3; Water is not asked
    // about.
    EXPECT_THAT(linesOf(run("PURGE All air*,x Yes Yes No Yes")),
                ElementsAre("Purged layer \"Air1\".", "Purged layer \"Air3\"."));
}

TEST_F(Upkeep, PurgeKeepsWhatIsCurrentOrNamedInExtendedData) {
    run("LINE 0,0 1,1 \"\" LAYER New Named Make Current \"\" STYLE Big txt 0 1 0\n"
        "LINETYPE Create Dots 1,-1 Set Dots \"\" LAYOUT New Sheet");
    acdbRegApp("Notes");
    // The layer is held only by this string in the line's extended data. The application is
    // registered as "Notes" but written as "notes", so it must be matched without regard to case.
    requireOk(openForWrite(last())->setXData(
        acutBuildList({{AcDb::kDxfRegAppName, "notes"}, {1003, "Named"}}).get()));

    EXPECT_THAT(run(kPurgeAll), HasSubstr("Nothing was purged."));
}

TEST_F(Upkeep, PurgeKeepsWhatAnEntityDrawsWithAlsoWhileItIsOutOfSight) {
    run("LINETYPE Create Flat 1,-1 Create Deep 2,-2 \"\" LAYER New Cold Freeze Cold \"\"");
    // The entity is the sole user of both linetypes, and its layer is already frozen when the
    // first purge runs.
    const AcDbObjectId entity = appendNew<Dashed>();
    openForWrite(entity)->setLayer("Cold");
    EXPECT_THAT(run(kPurgeAll), HasSubstr("Nothing was purged."));

    openForWrite(entity)->setVisibility(AcDb::kInvisible);
    EXPECT_THAT(run(kPurgeAll), HasSubstr("Nothing was purged."));

    openForWrite(entity)->setVisibility(AcDb::kVisible);
    // Though erased, the entity still counts, because OOPS could bring it back.
    run("LAYER Thaw Cold \"\" ERASE Last \"\"");
    EXPECT_THAT(run(kPurgeAll), HasSubstr("Nothing was purged."));

    // Erasing another entity ends that, and three records become free: Flat, Deep and Cold.
    run("LINE 0,0 1,1 \"\" ERASE Last \"\"");
    EXPECT_THAT(linesOf(run(kPurgeAll)), SizeIs(3));
}

TEST_F(Upkeep, AuditMendsWhatNamesARecordThatIsGone) {
    // Dots, Big and Shut are current when the text is drawn, so it depends on two records that
    // will go and on a layer that will be locked.
    run("LINETYPE Create Dots 1,-1 Set Dots \"\" STYLE Big txt 0 1 0 LAYER New Gone Make Shut "
        "\"\"\n"
        "TEXT 0,0 1 0 word\n");
    const AcDbObjectId text = last();
    const AcDbObjectId lost = makeBlock("Lost");
    const AcDbObjectId kept = makeBlock("Kept");
    // Lies in a block definition, so an audit that walked only model space would miss it.
    const AcDbObjectId inBlock =
        appendEntity(std::make_unique<AcDbMText>(AcGePoint3d(), "a", drawing().textstyle()), kept);
    // These two show the block Lost itself. With it gone there is nothing to put in its place, so
    // the audit erases them.
    const AcDbObjectId doomed[] = {appendNew<AcDbBlockReference>(AcGePoint3d(), lost),
                                   appendNew<AcDbDimension>(AcGePoint3d(), AcGePoint3d(), lost)};
    const AcDbObjectId reference = appendNew<AcDbBlockReference>(AcGePoint3d(), kept);
    auto attribute = std::make_unique<AcDbAttribute>(AcGePoint3d(), "250", "SIZE");
    attribute->setLayer("Gone");
    openForWrite<AcDbBlockReference>(reference)->appendAttribute(std::move(attribute));
    // The current linetype and text style move to records that stay before the old ones are
    // erased. Locking Shut checks that the audit also reaches entities on a locked layer.
    run("LINETYPE Set ByLayer \"\" STYLE Standard txt 0 1 0 LAYER LOck Shut \"\"");
    erase(drawing().layerTableId(), "Gone");
    erase(drawing().linetypeTableId(), "Dots");
    erase(drawing().textStyleTableId(), "Big");
    erase(drawing().blockTableId(), "Lost");

    // With No the faults are counted but left, so the next run finds the same six; the third run
    // shows that mending left none behind.
    EXPECT_THAT(run("AUDIT No"), HasSubstr("6 faults found, 0 fixed."));
    EXPECT_THAT(run("AUDIT Yes"), HasSubstr("6 faults found, 6 fixed."));
    EXPECT_THAT(run("AUDIT Yes"), HasSubstr("0 faults found, 0 fixed."));

    EXPECT_EQ(openForRead(text)->linetype(), "ByLayer");
    EXPECT_EQ(openForRead(text)->layer(), "Shut");
    EXPECT_EQ(acdbSymbolName(openForRead<AcDbMText>(inBlock)->textStyle()), "Standard");
    EXPECT_EQ(openForRead<AcDbBlockReference>(reference)->attributeAt(0).layer(), "0");
    EXPECT_THAT(doomed, Each(Property(&AcDbObjectId::isErased, true)));
}

}  // namespace
