/*
 * Tests the tables, blocks and dictionaries of a drawing: the content they start with, how they
 * find and refuse names, and how a walk through them behaves. The fixture gives a test its own
 * database, and objects are reached by id and mostly opened just long enough for one step. Those
 * that several steps share, such as a table under test, are held open in a local pointer until the
 * test ends.
 */
#include <gmock/gmock.h>

#include "platform/host/database/block_record.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/symbol_records.h"
#include "tests/platform/host/database/marker.h"

namespace {

using testing::ElementsAre;

std::vector<std::string> namesIn(AcDbObjectId table) {
    std::vector<std::string> names;
    for (const AcDbObjectId id : openForRead<AcDbSymbolTable>(table)->newIterator()) {
        names.push_back(acdbSymbolName(id));
    }
    return names;
}

using Containers = DatabaseFixture;

TEST_F(Containers, ANewDrawingHasItsDefaultContentAndAnEmptyOneNothing) {
    EXPECT_THAT(namesIn(database.layerTableId()), ElementsAre("0"));
    EXPECT_THAT(namesIn(database.linetypeTableId()),
                ElementsAre("ByBlock", "ByLayer", "CONTINUOUS"));
    EXPECT_THAT(namesIn(database.textStyleTableId()), ElementsAre("Standard"));
    EXPECT_THAT(namesIn(database.blockTableId()), ElementsAre("*Model_Space", "*Paper_Space"));
    EXPECT_THAT(
        openForRead<AcDbDictionary>(database.layoutDictionaryId())->memberIds(),
        ElementsAre(openForRead<AcDbBlockTableRecord>(database.paperSpaceId())->getLayoutId()));
    EXPECT_FALSE(database.isModified());

    AcDbBlockTable* blocks = nullptr;
    // A database made without default content has no block table to point at, hence the null id
    // and not a missing key.
    EXPECT_EQ(AcDbDatabase(false, false).getBlockTable(blocks, AcDb::kForRead),
              Acad::eNullObjectId);
}

TEST_F(Containers, NamesCompareWithoutCaseAndErasedRecordsFreeTheirs) {
    const AcDbObjectId first = makeLayer("Lämpö");
    const auto table = openForWrite<AcDbLayerTable>(database.layerTableId());
    const auto twin = acdbNewObject<AcDbLayerTableRecord>();
    // The two names differ in the case of letters outside ASCII as well, so comparing bytes or
    // folding ASCII alone would let the twin in.
    twin->setName("LÄMPÖ");
    EXPECT_EQ(table->add(twin.get()), Acad::eDuplicateRecordName);
    EXPECT_EQ(openForWrite<AcDbLayerTableRecord>(first)->setName("0"), Acad::eDuplicateRecordName);

    openForWrite<AcDbObject>(first)->erase();
    AcDbObjectId found;
    EXPECT_EQ(table->getAt("lämpö", found), Acad::eKeyNotFound);
    // The second argument lets erased records be found. Once the twin is live under the same name,
    // it is preferred to the erased one.
    EXPECT_EQ(table->idOf("lämpö", true), first);
    EXPECT_EQ(table->add(twin.get()), Acad::eOk);
    EXPECT_EQ(table->idOf("lämpö", true), twin->objectId());
    EXPECT_THAT(namesIn(database.layerTableId()), ElementsAre("0", "LÄMPÖ"));
}

TEST_F(Containers, ARecordNamedAfterAnXrefIsDependent) {
    EXPECT_TRUE(openForRead<AcDbLayerTableRecord>(makeLayer("floor|Walls"))->isDependent());
    EXPECT_FALSE(openForRead<AcDbLayerTableRecord>(makeLayer("Walls"))->isDependent());
}

TEST_F(Containers, AnonymousBlocksGetTheNextFreeNumber) {
    makeBlock("*U2");
    // The lowest free number is taken: 1 first, and then 3, because 2 is in use.
    EXPECT_EQ(acdbSymbolName(makeBlock("*U")), "*U1");
    EXPECT_EQ(acdbSymbolName(makeBlock("*U")), "*U3");
}

TEST_F(Containers, AWalkGoesOnWhileEntitiesAreErasedAndAppended) {
    const AcDbObjectId ids[] = {appendNew<Marker>(1), appendNew<Marker>(2), appendNew<Marker>(3)};
    auto walk = openForRead<AcDbBlockTableRecord>(database.modelSpaceId())->newIterator();
    std::vector<double> radii;
    for (const AcDbObjectId id : walk) {
        radii.push_back(radiusOf(id));
        // On the first entity the second is erased and a fourth appended, so the walk has to look
        // for the next one when it moves on and not read a list made beforehand.
        if (id == ids[0]) {
            openForWrite(ids[1])->erase();
            appendNew<Marker>(4);
        }
    }
    EXPECT_THAT(radii, ElementsAre(1, 3, 4));
    EXPECT_EQ(openForRead(ids[0])->layer(), "0");

    EXPECT_EQ(walk.seek(ids[2]), Acad::eOk);
    // A seek that fails leaves the walk where it was.
    EXPECT_EQ(walk.seek(database.layerZero()), Acad::eKeyNotFound);
    EXPECT_EQ(walk.objectId(), ids[2]);
}

TEST_F(Containers, OnlyXrefsAndTheirModelSpacesHaveAPath) {
    std::string path;
    EXPECT_NE(openForRead<AcDbBlockTableRecord>(database.modelSpaceId())->pathName(path),
              Acad::eOk);

    const auto xref = openForWrite<AcDbBlockTableRecord>(makeBlock("X"));
    xref->setPathName("x.dwg");
    xref->setXrefDatabase(std::make_unique<AcDbDatabase>());
    xref->xrefDatabase()->setXrefBlockId(xref->objectId());
    xref->xrefDatabase()->setFilename("C:\\x.dwg");
    EXPECT_EQ(xref->pathName(path), Acad::eOk);
    EXPECT_EQ(path, "x.dwg");
    // The block gives the path stored in it; the model space behind it gives the file name of its
    // own database.
    openForRead<AcDbBlockTableRecord>(xref->xrefDatabase()->modelSpaceId())->pathName(path);
    EXPECT_EQ(path, "C:\\x.dwg");
}

TEST_F(Containers, DictionaryKeysAreExactAndSorted) {
    const auto named = openForWrite<AcDbDictionary>(database.namedObjectsDictionaryId());
    std::vector<AcDbObjectId> ids;
    for (const char* key : {"b", "B", "a", "b"}) {
        named->setAt(key, acdbNewObject<AcDbDictionary>().get(), ids.emplace_back());
    }
    // The second b replaces ids[0]. B comes before a, as capitals sort ahead of small letters when
    // case counts.
    EXPECT_THAT(named->memberIds(),
                ElementsAre(database.layoutDictionaryId(), ids[1], ids[2], ids[3]));

    std::string key;
    EXPECT_EQ(named->nameAt(ids[0], key), Acad::eKeyNotFound);
    named->nameAt(ids[3], key);
    EXPECT_EQ(key, "b");
    EXPECT_EQ(named->remove("b"), Acad::eOk);
    EXPECT_EQ(named->remove("b"), Acad::eKeyNotFound);
}

}  // namespace
