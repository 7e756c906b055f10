/*
 * Tests how objects are cloned within a drawing, into files and blocks, and through the clipboard.
 * The tests start from two nodes that refer to each other, run command scripts or call the
 * database directly, and then compare ids, fields and the log of notifications. Two helper classes
 * reach into the cloning itself: a reactor that adds a clone or refuses, and an entity whose
 * reader can fail. Many scripts replace the current drawing, after which drawing() and newest()
 * speak of the new one and ids from the old one no longer serve.
 */
#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/write_block.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/editor_reactor.h"
#include "platform/windows/files.h"
#include "tests/platform/host/files/files_fixture.h"

using testing::Contains;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// Clones a partner along with whatever is cloned, and then answers `verdict`.
class PartnerCloner : public AcEditorReactor {
public:
    // The editor keeps a pointer to this object from here on, so the destructor must unregister
    // it. Tests create it as a local variable, which limits its effect to the commands of that
    // test.
    explicit PartnerCloner(AcDbObjectId partner, Acad::ErrorStatus verdict = Acad::eOk)
        : partner_(partner), verdict_(verdict) {
        acedEditor()->addReactor(this);
    }
    ~PartnerCloner() override { acedEditor()->removeReactor(this); }

    // Runs when the first clones exist but their references still hold the old ids. The partner's
    // copy goes to the same owner as the first clone, and the new pair in the mapping lets
    // references to the partner be translated too. A verdict other than eOk comes after the copy
    // was appended, so a refusal must also take back that copy.
    void beginDeepCloneXlation(AcDbIdMapping& mapping, Acad::ErrorStatus& status) override {
        const AcDbObjectId owner = openForRead(mapping[0].value())->ownerId();
        std::unique_ptr<AcDbEntity> copy(AcDbEntity::cast(openForRead(partner_)->clone()));
        mapping.assign({partner_, appendEntity(std::move(copy), owner), true});
        status = verdict_;
    }

private:
    AcDbObjectId partner_;
    Acad::ErrorStatus verdict_;
};

/// An entity that owns an object, and reads its own fields only while `readStatus` allows.
class Keeper : public AcDbEntity {
public:
    ACRX_DECLARE_MEMBERS(Keeper)

    Acad::ErrorStatus dwgOutFields(AcDbDwgFiler& filer) const override {
        // The order of base fields, status and id must match dwgInFields exactly, because the
        // filer stores values without names.
        AcDbEntity::dwgOutFields(filer);
        filer.writeInt32(readStatus);
        return filer.writeHardOwnershipId(kept);
    }
    Acad::ErrorStatus dwgInFields(AcDbDwgFiler& filer) override {
        AcDbEntity::dwgInFields(filer);
        filer.readInt32(readStatus);
        filer.readHardOwnershipId(kept);
        // The status travels with the data, so a clone that reads its fields returns the value set
        // on the original.
        return static_cast<Acad::ErrorStatus>(readStatus);
    }

    AcDbObjectId kept;
    std::int32_t readStatus = Acad::eOk;
};

ACRX_DXF_DEFINE_MEMBERS(Keeper, AcDbEntity, "KEEPER", "Test");

// Lists the keys in the order in which the dictionary gives its entries. The dictionary must
// already exist in the database.
std::vector<std::string> keysOfTst(const AcDbDatabase& database) {
    const AcDbObjectId id =
        openForRead<AcDbDictionary>(database.namedObjectsDictionaryId())->idOf(kTstDictionary);
    std::vector<std::string> keys;
    for (const auto& entry : openForRead<AcDbDictionary>(id)->entries()) {
        keys.push_back(entry.name);
    }
    return keys;
}

/// Two nodes that name each other. A has the layer "HP" and the record "R1", B has "R2".
class Cloning : public FilesFixture {
protected:
    Cloning() {
        a = addNode({{100, 0, 0}, 10, "A", {}, makeLayer("HP"), TstData::add(drawing(), "R1", 1)});
        b = addNode({{200, 0, 0}, 10, "B", {a}, {}, TstData::add(drawing(), "R2", 2)});
        // A can name B only now, because B had no id when A was made.
        openForWrite<TstNode>(a)->edit().partners = {b};
        // Reading the log empties it, so tests see no events from this setup.
        events();
    }

    AcDbObjectId newest() { return modelOf(drawing()).last(); }

    AcDbObjectId a;
    AcDbObjectId b;
};

TEST_F(Cloning, ClonesNameEachOtherAndSoDoTheOriginals) {
    const PartnerCloner cloner(b);

    // The two points give a displacement of (0, 2000), which takes A from (100, 0, 0) to (100,
    // 2000, 0).
    run("COPY" + selecting({a}) + "0,0 0,2000 \"\"");

    const AcDbObjectIdArray model = modelOf(drawing());
    ASSERT_EQ(model.size(), 4u);
    EXPECT_EQ(fieldsOf(model[2]).centre, AcGePoint3d(100, 2000, 0));
    // Clone 2 comes from A and clone 3 from the reactor. Each must name the other clone, while the
    // record in data is not cloned and stays shared with the original.
    EXPECT_THAT(fieldsOf(model[2]).partners, ElementsAre(model[3]));
    EXPECT_THAT(fieldsOf(model[3]).partners, ElementsAre(model[2]));
    EXPECT_EQ(fieldsOf(model[2]).data, fieldsOf(a).data);
    EXPECT_THAT(fieldsOf(a).partners, ElementsAre(b));
    EXPECT_THAT(fieldsOf(b).partners, ElementsAre(a));

    run("U");
    EXPECT_THAT(modelOf(drawing()), ElementsAre(a, b));
    run("REDO");
    // The ids taken before U are used again here, so REDO has to bring back the same objects under
    // the same ids.
    EXPECT_THAT(fieldsOf(model[3]).partners, ElementsAre(model[2]));
}

// Without the reactor only A is cloned. Within one drawing the old id is still valid, so the copy
// goes on naming the original B.
TEST_F(Cloning, AReferenceToWhatIsNotClonedStays) {
    run("COPY" + selecting({a}) + "0,0 0,2000 \"\"");

    EXPECT_THAT(fieldsOf(newest()).partners, ElementsAre(b));
}

TEST_F(Cloning, OwnedObjectsFollowTheirOwnerIntoCopiesAndFiles) {
    // The class must be registered and the hierarchy rebuilt before the file can be read back with
    // Keeper as a known class.
    Keeper::rxInit();
    acrxBuildClassHierarchy();
    const AcDbObjectId keeper = appendNew<Keeper>();
    // Stores the new object's id directly in the kept field and makes the keeper its owner, so
    // both directions of the ownership agree.
    requireOk(drawing().addAcDbObject(openForWrite<Keeper>(keeper)->kept,
                                      acdbNewObject<TstData>().get(), keeper));
    const auto ownerOfKept = [](AcDbObjectId id) {
        return openForRead<TstData>(openForRead<Keeper>(id)->kept)->ownerId();
    };

    run("COPY" + selecting({keeper}) + "0,0 0,1 \"\"");
    EXPECT_EQ(ownerOfKept(newest()), newest());
    EXPECT_EQ(ownerOfKept(keeper), keeper);

    // OPEN makes the written file the current drawing, so newest() below finds the keeper in that
    // file and not the one from before.
    run("WBLOCK C:\\other.dwg \"\" 0,0" + selecting({keeper}) + "No\nOPEN C:\\other.dwg");
    EXPECT_EQ(ownerOfKept(newest()), newest());
}

TEST_F(Cloning, AReaderThatWantsAProxyRefusesTheWholeClone) {
    const AcDbObjectId keeper = appendNew<Keeper>();
    openForWrite<Keeper>(keeper)->readStatus = Acad::eMakeMeProxy;
    AcDbIdMapping mapping;

    // A stands before the keeper in the list, so its clone may exist when the keeper's reader
    // fails. The whole request is refused, and model space keeps just the three originals.
    EXPECT_EQ(drawing().deepCloneObjects({a, keeper}, drawing().modelSpaceId(), mapping), 301);

    EXPECT_THAT(modelOf(drawing()), ElementsAre(a, b, keeper));
}

TEST_F(Cloning, ARefusalLeavesNoNewObject) {
    const PartnerCloner refuser(b, Acad::eNotApplicable);

    EXPECT_TRUE(fails("COPY" + selecting({a}) + "0,0 0,2000 \"\""));

    EXPECT_THAT(modelOf(drawing()), ElementsAre(a, b));
    // The log shows an abort in place of endDeepClone, and a failed command in place of an ended
    // one.
    EXPECT_THAT(events(),
                ElementsAre("commandWillStart COPY", "beginDeepClone 0", "beginDeepCloneXlation 0",
                            "abortDeepClone 0", "commandFailed COPY"));
}

TEST_F(Cloning, ARefusalLeavesNeitherBlockNorFile) {
    const PartnerCloner refuser(b, Acad::eNotApplicable);

    // On success this would move A into the block and erase it from model space. The refusal has
    // to come before that, so A is still there afterwards.
    EXPECT_TRUE(fails("BLOCK PAIR 0,0" + selecting({a}) + "Erase"));
    EXPECT_TRUE(fails("WBLOCK C:\\other.dwg \"\" 0,0" + selecting({a}) + "Yes"));

    EXPECT_THAT(modelOf(drawing()), ElementsAre(a, b));
    EXPECT_TRUE(acdbSymbolId(drawing().blockTableId(), "PAIR").isNull());
    EXPECT_FALSE(win::fileExists(kOther));
    EXPECT_THAT(events(), Contains("abortWblock"));
}

TEST_F(Cloning, AWrittenBlockHoldsWhatItsEntitiesNeedAndNoMore) {
    acdbRegApp("APP");
    // The extended data names its application in group 1001, which makes the APPID record
    // something that A needs in the new file.
    openForWrite(a)->setXData(acutBuildList({{1001, "APP"}, {1000, "1018=7"}}).get());
    makeLayer("UNUSED");

    run("WBLOCK C:\\other.dwg \"\" 0,0" + selecting({a}) + "No");

    reopen(kOther);
    ASSERT_EQ(modelOf(drawing()).size(), 1u);
    EXPECT_EQ(acdbSymbolName(fieldsOf(newest()).markLayer), "HP");
    // B was not written, so A's list keeps its one entry but holds a null id. An id from the old
    // drawing would mean nothing in the new file.
    EXPECT_THAT(fieldsOf(newest()).partners, ElementsAre(AcDbObjectId()));
    EXPECT_THAT(keysOfTst(drawing()), ElementsAre("R1"));
    EXPECT_TRUE(acdbSymbolId(drawing().layerTableId(), "UNUSED").isNull());
    EXPECT_TRUE(acdbTblSearch("APPID", "APP"));
    EXPECT_TRUE(openForRead(newest())->xData("APP"));
}

// The record "R1" follows its node into a file, as the test above shows. Here the same field
// points to an entity in model space that was not selected, and it becomes null while B stays
// behind.
TEST_F(Cloning, AHardPointerDoesNotFetchAnEntityOfModelSpace) {
    openForWrite<TstNode>(a)->edit().data = b;
    std::unique_ptr<AcDbDatabase> written;

    requireOk(drawing().wblock(written, {a}, {}));

    ASSERT_EQ(modelOf(*written).size(), 1u);
    EXPECT_TRUE(fieldsOf(modelOf(*written)[0]).data.isNull());
}

TEST_F(Cloning, AnInsertUsesTheRecordsThatTheDrawingHas) {
    // With the base point 100,0, A lies at the origin of the written block and B at (100, 0, 0).
    run("WBLOCK C:\\other.dwg \"\" 100,0" + selecting({a, b}) + "No\nNEW");
    const AcDbObjectId own = TstData::add(drawing(), "R1", 99);

    run("INSERT C:\\other.dwg 1000,0 1 1 0");

    const auto reference = openForRead<AcDbBlockReference>(newest());
    const AcDbObjectIdArray content = reference->contentIds();
    ASSERT_EQ(content.size(), 2u);
    // B's offset of 100 from the base point plus the insertion point 1000 gives 1100.
    EXPECT_EQ(reference->blockTransform() * fieldsOf(content[1]).centre, AcGePoint3d(1100, 0, 0));
    // Both drawings have a record "R1". The one already here wins with its value 99, and the
    // inserted node is pointed at it, while "R2" has no counterpart and is added.
    EXPECT_EQ(fieldsOf(content[0]).data, own);
    EXPECT_EQ(openForRead<TstData>(own)->value(), 99);
    EXPECT_THAT(keysOfTst(drawing()), ElementsAre("R1", "R2"));
    EXPECT_THAT(fieldsOf(content[0]).partners, ElementsAre(content[1]));
}

TEST_F(Cloning, AnExplodedInsertLandsInTheSpaceAndOneUTakesAllBack) {
    run("WBLOCK C:\\other.dwg \"\" 100,0" + selecting({a, b}) + "No\nNEW");

    run("INSERT *C:\\other.dwg 1000,0 2 2 90");

    ASSERT_EQ(modelOf(drawing()).size(), 2u);
    // B lies 100 from the base point. Scaled by 2 and turned by 90 degrees that becomes (0, 200),
    // and the insertion point moves it to (1000, 200). Its radius doubles from 10 to 20.
    EXPECT_EQ(fieldsOf(newest()).centre, AcGePoint3d(1000, 200, 0));
    EXPECT_DOUBLE_EQ(fieldsOf(newest()).radius, 20);
    EXPECT_TRUE(acdbSymbolId(drawing().blockTableId(), "other").isNull());

    run("U");
    EXPECT_THAT(modelOf(drawing()), IsEmpty());
    // The layer came in with the insert, so the single U must remove it along with the entities.
    EXPECT_TRUE(acdbSymbolId(drawing().layerTableId(), "HP").isNull());
}

TEST_F(Cloning, WhatCannotBeScaledUnevenlyIsNotLeftInTheWrongPlace) {
    const AcDbObjectId circle = appendNew<AcDbCircle>(AcGePoint3d(), AcGeVector3d::kZAxis, 5);
    run("BLOCK ROUND 0,0" + selecting({circle}) + "Erase");

    // Scales of 1 and 2 would turn the circle into an ellipse, which this class cannot hold. The
    // circle is dropped and counted in the message, not left at its unscaled place.
    run("INSERT *ROUND 50,0 1 2 0");

    EXPECT_THAT(modelOf(drawing()), ElementsAre(a, b));
    EXPECT_THAT(printed(), HasSubstr("cannot be placed like that: 1"));
}

TEST_F(Cloning, NestedBlocksTravelWithTheirReferences) {
    run("BLOCK INNER 100,0" + selecting({a}) + "Replace");
    // The arguments are evaluated before the command runs, so newest() is still the reference to
    // INNER that the previous line put in place of A.
    run("BLOCK OUTER 0,0" + selecting({newest(), b}) + "Replace");
    const AcDbObjectId anonymous = makeBlock("*U");
    addNode({.text = "first"}, anonymous);
    appendNew<AcDbBlockReference>(AcGePoint3d(), anonymous);
    run("COPYCLIP ALL \"\"\nNEW");
    // The new drawing gets an anonymous block of its own, so that the pasted one can meet a block
    // of the same kind.
    addNode({.text = "of the new drawing"}, makeBlock("*U"));

    run("PASTEORIG");

    const auto contentOf = [](AcDbObjectId id) {
        return openForRead<AcDbBlockReference>(id)->contentIds();
    };
    const AcDbObjectId inner = contentOf(modelOf(drawing())[0])[0];
    // INNER's base point and the reference's position are both (100, 0, 0), so they cancel out and
    // leave the identity.
    EXPECT_EQ(openForRead<AcDbBlockReference>(inner)->blockTransform(), AcGeMatrix3d::kIdentity);
    EXPECT_EQ(acdbSymbolName(fieldsOf(contentOf(inner)[0]).markLayer), "HP");
    EXPECT_EQ(fieldsOf(contentOf(newest())[0]).text, "first");
}

// The base point is (10, 20, 0): the smallest X and Y of the line, which come from different ends,
// with Z left out. The start point therefore lies (0, 10, 700) from wherever the paste is placed.
TEST_F(Cloning, TheClipboardOutlivesItsDrawingAndPastesByItsLowestCorner) {
    const AcDbObjectId locked = makeLayer("LOCKED");
    const AcDbObjectId line =
        appendNew<AcDbLine>(AcGePoint3d(10, 30, 700), AcGePoint3d(40, 20, 500));
    openForWrite(line)->setLayer(locked);
    // The layer is locked only after the line has been put on it.
    openForWrite<AcDbLayerTableRecord>(locked)->setIsLocked(true);
    run("COPYCLIP" + selecting({line}) + "\nCLOSE\nNEW");

    const auto pastedBy = [&](const std::string& lines) {
        run(lines);
        return openForRead<AcDbLine>(newest())->startPoint();
    };

    EXPECT_EQ(pastedBy("PASTECLIP 1000,1000"), AcGePoint3d(1000, 1010, 700));
    EXPECT_EQ(openForRead(newest())->layer(), "LOCKED");
    // A typed Z does count: 2800 plus the line's own 700 gives 3500.
    EXPECT_EQ(pastedBy("PASTECLIP 0,0,2800"), AcGePoint3d(0, 10, 3500));
    // The UCS has its X axis along world Y, so 50,0 means (0, 50) in the world. The line is not
    // turned with it, and without a typed Z neither the elevation 100 nor the UCS height 2800 is
    // added.
    EXPECT_EQ(
        pastedBy("SETVAR ELEVATION 100 UCS 3point 0,0,2800 0,1,2800 -1,0,2800 PASTECLIP 50,0"),
        AcGePoint3d(0, 60, 700));
}

// The cases run in one drawing and build on each other: pastes need the clipboard from the copy
// before them, and later inserts need the block KEPT and the file other.dwg. Keep their order.
// Selecting just the last entity makes each erase or move give one pair of lines.
TEST_F(Cloning, CommandsNotifyInOrder) {
    using Lines = std::vector<std::string>;
    const auto clone = [](int context) {
        const std::string number = " " + std::to_string(context);
        return Lines{"beginDeepClone" + number, "beginDeepCloneXlation" + number,
                     "endDeepClone" + number};
    };
    const Lines erase{"objectOpenedForModify", "objectErased"};
    const Lines move{"objectOpenedForModify", "transformBy"};
    const Lines sideGoes{"databaseToBeDestroyed", "databaseLeaves"};
    const std::string last = " L \"\" ";
    const std::pair<std::string, std::vector<Lines>> cases[] = {
        {"COPYCLIP" + last, {clone(7)}},
        {"PASTECLIP 0,0", {clone(6), move}},
        {"PASTEORIG", {clone(6), move}},
        {"COPYLINK" + last, {clone(7), sideGoes}},
        {"CUTCLIP" + last, {clone(7), sideGoes, erase}},
        {"BLOCK KEPT 0,0" + last + "Keep", {clone(2)}},
        {"BLOCK GONE 0,0" + last + "Erase", {clone(2), erase}},
        {"WBLOCK C:\\other.dwg \"\" 0,0" + last + "Yes",
         {{"wblockNotice", "beginWblock"}, clone(7), {"endWblock"}, erase, sideGoes}},
        {"WBLOCK C:\\kept.dwg KEPT",
         {{"wblockNotice", "beginWblock"}, clone(7), {"endWblock"}, sideGoes}},
        {"INSERT KEPT 0,0 1 1 0", {}},
        {"ACDCINSERTBLOCK C:\\other.dwg 0,0 1 1 0", {clone(6), sideGoes}},
        {"INSERT *KEPT 0,0 1 1 0", {clone(6), move}},
    };
    for (const auto& [script, steps] : cases) {
        // A script without a space, such as PASTEORIG, gives npos here, and substr then returns
        // the whole text.
        const std::string command = script.substr(0, script.find(' '));
        Lines expected{"commandWillStart " + command};
        // For CUTCLIP the steps give three, two and two lines, which makes nine with the start and
        // the end of the command.
        for (const Lines& step : steps) {
            expected.insert(expected.end(), step.begin(), step.end());
        }
        expected.push_back("commandEnded " + command);

        run(script);

        Lines heard = events();
        for (std::string& line : heard) {
            // Cuts off the part that names the node, which differs between runs of a case. Lines
            // without it stay whole.
            line = line.substr(0, line.find(" TstNode"));
        }
        EXPECT_THAT(heard, ElementsAreArray(expected)) << script;
    }
}

}  // namespace
