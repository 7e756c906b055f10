/*
 * Checks how entities get their layer, colour, linetype, line weight and text style, by calling
 * the drawing code and then looking at the records, printed text or exported picture it leaves
 * behind. The fixture registers itself as the drawing state and carries one style record, which a
 * test alters and passes on before it looks up the resulting layer by name. Two tests keep a
 * container open for reading so that a write to it has to fail. Opened objects close when their
 * pointer is destroyed, so the scope of each pointer decides whether the next open succeeds.
 */
#include <gmock/gmock.h>

#include "drawing/block_maker.h"
#include "drawing/drawing_state.h"
#include "drawing/styles/draw_traits_table.h"
#include "drawing/styles/layers.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/styles/text_style_handler.h"
#include "drawing/text/messages.h"
#include "drawing/walkers.h"
#include "platform/host/database/entities/hatch.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/graphics/pipeline.h"
#include "platform/host/graphics/text_style.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/logging.h"
#include "platform/records/style_records.h"
#include "platform/windows/files.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/editor_fixture.h"
#include "tests/support/posed_entity.h"

namespace {

using testing::ElementsAre;

class Styles : public EditorFixture, DrawingState {
protected:
    // The global drawing state points at this object for as long as a test runs. The destructor
    // sets it back to null, because the pointer would otherwise outlive the fixture.
    Styles() {
        setDrawingState(this);
        record.layerName = u"MARKS";
        record.colour = 5;
        record.lineweight = 35;
    }

    ~Styles() override { setDrawingState(nullptr); }

    // Read from the field at each call, so a test can drop the project halfway through and see the
    // same style object change its answer.
    bool hasProject() override { return connected; }
    bool* explodeFlag() override { return nullptr; }
    void recordErasedObject(const AcDbObject&) override {}

    template <class Record>
    static AcDbObjectId addRecord(AcDbObjectId table, std::string_view name) {
        // The record has no object id until the table has taken it in, so the id is read after
        // add. The pointer closes the record on return, which leaves it free to be opened again.
        const auto added = acdbNewObject<Record>();
        added->setName(name);
        requireOk(openForWrite<AcDbSymbolTable>(table)->add(added.get()));
        return added->objectId();
    }

    static AcDbObjectId addLinetype(std::string_view name) {
        return addRecord<AcDbLinetypeTableRecord>(drawing().linetypeTableId(), name);
    }

    static AcDbObjectId addTextStyle(std::string_view name) {
        return addRecord<AcDbTextStyleTableRecord>(drawing().textStyleTableId(), name);
    }

    // The layer comes back open for writing. Used as a temporary, it closes at the end of the
    // statement, so the code under test can open the layer on the next line; a named copy would
    // keep it open.
    static AcDbObjectPointer<AcDbLayerTableRecord> layer(std::string_view name) {
        return openForWrite<AcDbLayerTableRecord>(acdbSymbolId(drawing().layerTableId(), name));
    }

    vyllayerinfotype record;
    bool connected = true;
};

int occurrences(std::string_view text, std::string_view part) {
    int count = 0;
    // The search resumes one character after the start of a match, not after its end, so
    // overlapping matches count too: "aa" occurs twice in "aaa".
    for (auto at = text.find(part); at != text.npos; at = text.find(part, at + 1)) {
        ++count;
    }
    return count;
}

TEST_F(Styles, DrawTraitsResolveAgainstTheLayer) {
    const AcDbObjectId dashed = addLinetype("STRIPED");
    addStyledLayer(u"DUCTS", 3, u"STRIPED", 50);
    const AcDbObjectId ducts = layer("DUCTS")->objectId();
    PosedEntity entity(EntityKind::kSegment);
    entity.registerKinds = [&](DrawTraitsTable& table) {
        // Colour 256 and line weight -1 both mean by layer. The table has to turn them into the
        // layer's own 3 and 50, and the by-layer linetype into STRIPED, while givenColorIndex
        // still returns the 256.
        table.setEntry(5, ducts, drawing().byLayerLinetype(), 256, -1, 42);
        table.setEntry(198, {}, {}, 256, 212);
        table.setEntry(199, ducts, dashed, 1, 211);
    };

    const DrawTraitsTable table(&entity);

    EXPECT_EQ(table.colorIndex(5), 3);
    EXPECT_EQ(table.givenColorIndex(5), 256);
    EXPECT_EQ(table.linetypeId(5), dashed);
    EXPECT_EQ(table.lineWeight(5), 50);
    // Row 199 is given a layer, a linetype and colour 1, yet it reads the same as row 198 with its
    // null ids: colour 7, the continuous linetype and -3, the default line weight.
    for (const int byDefault : {198, 199}) {
        EXPECT_EQ(table.colorIndex(byDefault), 7);
        EXPECT_EQ(table.linetypeId(byDefault), drawing().continuousLinetype());
        EXPECT_EQ(table.lineWeight(byDefault), -3);
    }
    // One index lies below the registered rows, one between them and one above. Each reads 42, a
    // value given to row 5 alone.
    for (const int unregistered : {-1, 7, 300}) {
        EXPECT_EQ(table.extraValue(unregistered), 42);
    }
    EXPECT_FALSE(table.isLayerUsable(5, {ducts}));
    EXPECT_FALSE(table.isLayerUsable(5, {}));
}

TEST_F(Styles, ForeignEntityDrawsWithTheDefaultRowAndIsLogged) {
    // A plain line has no registerKinds callback to fill the table, so kind 4 falls back to colour
    // 7 and the miss is logged.
    AcDbLine line;
    Logging::getGlobal().Init({}, logEcho, false);
    EXPECT_EQ(DrawTraitsTable(&line).colorIndex(4), 7);
    // The logger is global and outlives this test, so the echo is removed before the printed text
    // is compared.
    Logging::getGlobal().Init({}, nullptr, false);
    EXPECT_EQ(takePrintedText(), "Couldn't find ltype: 4!\n");
}

TEST_F(Styles, ErasedLinetypeComesBack) {
    const AcDbObjectId striped = addLinetype("STRIPED");
    openForWrite<AcDbObject>(striped)->erase();
    AcDbObjectId id;
    // The name differs in case from the erased record and still finds it. The id equals the old
    // one, so the record itself was revived and no second one was made.
    EXPECT_EQ(getLinetypeId(u"striped", id), Acad::eOk);
    EXPECT_EQ(id, striped);
    EXPECT_EQ(readLinetypeList()->back().name, u"STRIPED");
    EXPECT_EQ(getLinetypeId(u"none", id), Acad::eKeyNotFound);
    // The id held the striped linetype from the call before; a failed lookup has to clear it.
    EXPECT_TRUE(id.isNull());
}

TEST_F(Styles, TextStyleOfAnXrefIsFoundButNotOffered) {
    const AcDbObjectId ofXref = addTextStyle("Floor2|Notes");
    addTextStyle("Titles");
    AcGiTextStyle style;
    AcDbObjectId id;
    // A style that comes from an external reference is named with the reference, a bar and its own
    // name. The part after the bar is enough for a match.
    EXPECT_TRUE(findTextStyle(u"Notes", nullptr, style, id));
    EXPECT_EQ(id, ofXref);
    // Case counts here, unlike in the linetype lookup: "titles" does not match Titles. The call
    // returns false but still hands back a usable id, that of Standard.
    EXPECT_FALSE(findTextStyle(u"titles", nullptr, style, id));
    EXPECT_EQ(acdbSymbolName(id), "Standard");

    const auto handler = createTextStyleHandler();
    // Standard has index 0 and Titles index 1. The style of the reference is left out, so index 2
    // is past the end and gives an empty name.
    EXPECT_EQ(handler->indexOf(u"Titles"), 1);
    EXPECT_EQ(handler->nameAt(2), u"");
    handler->publishToSeriesLibrary();
    // The second call shows that publishing replaces the list: appending would leave four names,
    // not two.
    handler->publishToSeriesLibrary();
    EXPECT_THAT(ser_textStyles(), ElementsAre(u"Standard", u"Titles"));
}

TEST_F(Styles, TextWithoutFontIsEstimated) {
    double height = 0;
    double width = 0;
    // Without a font the size is worked out from the character count: 10 characters at height 100
    // give 10 * 1.5 * 100 = 1500 wide and 1.5 * 100 = 150 high. The drawing's current style below
    // gives 10 * 0.6 * 100 = 600 by 100.
    EXPECT_TRUE(textExtents(u"0123456789", height, width, 100, addTextStyle("Bare")));
    EXPECT_EQ(std::pair(width, height), std::pair(1500.0, 150.0));
    EXPECT_TRUE(textExtents(u"0123456789", height, width, 100, drawing().textstyle()));
    EXPECT_EQ(std::pair(width, height), std::pair(600.0, 100.0));
}

TEST_F(Styles, KindLayerIsMadeOnceAndRestyledOnceARun) {
    record.layerName4 = u"INS";
    // Neither value can be used on a layer: 302 is beyond the colour indexes and -6 is no line
    // weight. The layer ends up with colour 7 and the default weight.
    record.thirdColour = 302;
    record.thirdLineweight = -6;
    LayerIdSet done;
    AcDbObjectId id;
    updateKindLayer(record, LayerKind::kInsulation, id, done);
    EXPECT_EQ(id, layer("INS")->objectId());
    EXPECT_EQ(layer("INS")->lineWeight(), AcDb::kLnWtByLwDefault);

    record.thirdColour = 4;
    // The first call put the layer into the set, so this one leaves it alone and colour 4 is not
    // applied until the set has been cleared.
    updateKindLayer(record, LayerKind::kInsulation, id, done);
    EXPECT_EQ(layer("INS")->color().colorIndex(), 7);
    done.clear();
    updateKindLayer(record, LayerKind::kInsulation, id, done);
    EXPECT_EQ(layer("INS")->color().colorIndex(), 4);
}

TEST_F(Styles, LayerThatCannotBeMadeIsAFailure) {
    record.layerName1 = u"1D";
    // While this pointer holds the layer table open for reading, the table cannot be opened for
    // writing, so no layer can be added. It has to stay alive until ensureLayer has returned.
    const auto inUse = openForRead<AcDbLayerTable>(drawing().layerTableId());
    AcDbObjectId id;
    EXPECT_FALSE(ensureLayer(record, LayerKind::kSingleLine, false, nullptr, id));
    EXPECT_TRUE(id.isNull());
}

TEST_F(Styles, LockedLayerIsRefusedUnlessAGuardHoldsItOpen) {
    const ExtraHelper style(record, true, true);
    EXPECT_TRUE(style.checkLayer());
    layer("MARKS")->setIsLocked(true);
    AcDbLine line;
    EXPECT_FALSE(style.applyStyle(&line));
    {
        const LayerUnlockGuard unlocked(&line);
        EXPECT_TRUE(style.applyStyle(&line));
        EXPECT_EQ(line.colorIndex(), 5);
        // The guard still holds the layer open at this point, so the missing project is what makes
        // checkLayer refuse.
        connected = false;
        EXPECT_FALSE(style.checkLayer());
    }
    // The guard has been destroyed at the end of the block above, and the lock it lifted is back.
    EXPECT_TRUE(layer("MARKS")->isLocked());
}

TEST_F(Styles, BlockShowsItsFourPiecesAtEachInsertion) {
    // The first argument is the base point, and pieces are stored relative to it. The circle
    // centred on (1, 1, 0) therefore appears at exactly (0, 0, 0) and (500, 0, 0), the two
    // insertion points.
    BlockMaker maker({1, 1, 0}, record, true);
    ASSERT_TRUE(maker.addLine({1, 1, 0}, {101, 1, 0}));
    ASSERT_TRUE(maker.addCircle({1, 1, 0}, 50));
    ASSERT_TRUE(maker.addText({1, 1, 0}, u"Rev ä", u"none", 20, {1, 0, 0}, AcDb::kTextLeft, true));
    ASSERT_TRUE(maker.addSolid(AcGePoint3dArray{{1, 1, 5}, {21, 1, 5}, {21, 21, 5}}));
    ASSERT_TRUE(maker.insertReference({0, 0, 0}));
    ASSERT_TRUE(maker.insertReference({500, 0, 0}));

    const auto block = openForRead<AcDbBlockTableRecord>(maker.blockId());
    const AcDbObjectIdArray pieces = block->memberIds();
    // Pieces keep the order in which they were added, so 2 is the text and 3 the solid. The text
    // was asked for with left alignment and is stored with right.
    EXPECT_EQ(openForRead<AcDbText>(pieces[2])->horizontalMode(), AcDb::kTextRight);
    EXPECT_EQ(openForRead<AcDbHatch>(pieces[3])->elevation(), 5);
    // The third corner (21, 21) less the base point (1, 1) gives (20, 20). The height of 5 is kept
    // apart, as the elevation of the hatch.
    EXPECT_EQ(openForRead<AcDbHatch>(pieces[3])->loops()[0][2].point, AcGePoint2d(20, 20));
    EXPECT_THAT(only(PrimitiveKind::kCircle, recordView(drawing())),
                ElementsAre(DrawsCircle(0, 0, 0, 50), DrawsCircle(500, 0, 0, 50)));
    for (const auto piece : BlockRecordWrapperEx(*block)) {
        EXPECT_EQ(piece->layer(), "MARKS");
    }

    run("SVGOUT C:\\marks.svg Plan");
    const std::string picture = win::readFile("C:\\marks.svg").value();
    // Each part occurs once per insertion, hence 2. The last one matches a closed path with a
    // fill, which is the solid.
    for (const char* part : {"data-layer=\"MARKS\"", "<circle", "Rev ä", "Z\" fill="}) {
        EXPECT_EQ(occurrences(picture, part), 2) << part;
    }
    EXPECT_EQ(occurrences(picture, "<path"), 2 * 3);  // The line, the triangle and its edges.
}

TEST_F(Styles, ReferenceThatCannotBeAppendedIsAFailure) {
    BlockMaker maker({}, record, true);
    // Model space is held open for reading, so the reference cannot be appended and the call has
    // to report that instead of claiming success.
    const auto inUse = openForRead<AcDbObject>(drawing().modelSpaceId());
    EXPECT_FALSE(maker.insertReference({}));
}

}  // namespace
