/*
 * Stores hide models per object, viewport, view direction and placement, and checks which of them
 * are found again, directly and after a round trip through a blob. The models are lines whose
 * length serves as an identity: put stores a length and found reads it back. Blob sizes tell how
 * many records were saved. The later tests follow objects of attached references through
 * unloading, reloading and reopening.
 */
#include "gs/hide/hide_model_store.h"

#include <gmock/gmock.h>

#include "platform/host/database/block_record.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/xref/xref.h"
#include "platform/libraries/qgeom/building.h"
#include "tests/support/host/host_fixture.h"

namespace {

using Blob = std::vector<std::uint8_t>;

constexpr AcGeVector3d kDown{0, 0, -1};
constexpr size_t kEmptySize = 24;
// The size of a record that holds one lineOfLength model. A blob with one such record takes 24 +
// 224 = 248 bytes, and 260 if the object lies in a reference, whose group header adds 12.
constexpr size_t kRecordSize = 224;
constexpr size_t kGroupHeaderSize = 12;

GeometryModel lineOfLength(double length) {
    GeometryModel model;
    gm_addLine(model, 1, {}, {length, 0, 0});
    return model;
}

AcDbObjectId firstEntityOf(const AcDbDatabase& database) {
    return openForRead<AcDbBlockTableRecord>(database.modelSpaceId())->newIterator().objectId();
}

AcDbObjectId attach(AcDbDatabase& database, const char* path) {
    AcDbObjectId block;
    requireOk(acdbAttachXref(database, path, "Reference", block));
    return block;
}

void saveDrawingWithALine(const char* path, const char* referenced = nullptr) {
    AcDbDatabase database;
    appendEntity(std::make_unique<AcDbLine>(), database.modelSpaceId());
    if (referenced) {
        attach(database, referenced);
    }
    requireOk(database.saveAs(path));
}

void put(HideModelStore& store, AcDbObjectId id, int viewport, double length) {
    store.storeModel(openForRead(id).get(), viewport, kDown, lineOfLength(length), {});
}

/// The length of the stored line; 0 when there is none.
double found(const HideModelStore& store, AcDbObjectId id, int viewport,
             const AcGeVector3d& direction = kDown, const AcGeMatrix3d& modelToWorld = {}) {
    const gm_model* model =
        store.findModel(openForRead(id).get(), viewport, direction, modelToWorld);
    // The last record is the line's end, so its x is the length. As 0 means no model, the tests
    // store lengths above 0.
    return model ? gm_records(*model).back().point.x : 0;
}

class HideModels : public DatabaseFixture {
protected:
    AcDbObjectId part = appendNew<AcDbLine>();
    HideModelStore store{&database};
};

TEST_F(HideModels, EmptyStoreIsSixWords) {
    EXPECT_EQ(store.save(), (Blob{0x4E, 0x52, 0x49, 0x5A, 1, 0, 0, 0, 0,    0,    0,    0,
                                  0x46, 0x45, 0x52, 0x58, 0, 0, 0, 0, 0x52, 0x49, 0x5A, 0x4E}));
}

TEST_F(HideModels, AreFoundByViewportDirectionAndPlacement) {
    const auto placement = AcGeMatrix3d::translation({500, 0, 0});
    put(store, part, 1, 10);
    put(store, part, 1, 11);
    put(store, part, 2, 20);
    // Storing takes the world-to-model matrix and finding the model-to-world one, hence the
    // inverse. Length 11 has replaced 10 under the same key, while this placement gets a record of
    // its own: three in all. The lookups below allow a slight tilt and a shift of 0.005, and a
    // zero direction matches too.
    store.storeModel(openForRead(part).get(), 1, kDown, lineOfLength(30), placement.inverse());
    const HideModelStore loaded(&database, store.save());

    EXPECT_EQ(loaded.save(), store.save());
    EXPECT_EQ(loaded.save().size(), kEmptySize + 3 * kRecordSize);
    EXPECT_EQ(found(loaded, part, 1), 11);
    EXPECT_EQ(found(loaded, part, 2, {0.01, 0, -2}), 20);
    EXPECT_EQ(found(loaded, part, 2, {}), 20);
    EXPECT_EQ(found(loaded, part, 2, -kDown), 0);
    EXPECT_EQ(found(loaded, part, 3), 0);
    EXPECT_EQ(found(loaded, part, 1, kDown, placement * AcGeMatrix3d::translation({0.005, 0, 0})),
              30);
    EXPECT_EQ(found(loaded, part, 1, kDown, placement.inverse()), 0);
}

TEST_F(HideModels, AreForgottenByObjectAndByViewport) {
    const AcDbObjectId other = appendNew<AcDbLine>();
    for (const int viewport : {1, 2, 3, 4}) {
        put(store, part, viewport, 1);
        put(store, other, viewport, 1);
    }

    // Of the 8 records, this leaves 6. Forgetting viewport 3 leaves 4, and dropping part from
    // viewport 2 leaves 3: part in 1, other in 1 and 2.
    store.keepViewports({1, 2, 3});
    store.forgetViewport(3);
    store.forgetObjectInViewport(openForRead(part).get(), 2);
    EXPECT_EQ(store.save().size(), kEmptySize + 3 * kRecordSize);
    store.forgetObject(openForRead(other).get());

    EXPECT_EQ(store.save().size(), kEmptySize + kRecordSize);
    EXPECT_EQ(found(store, part, 1), 1);
}

TEST_F(HideModels, OfErasedAndForeignObjectsAreNotSaved) {
    AcDbDatabase stranger;
    const AcDbLine loose;
    put(store, part, 1, 10);
    put(store, appendEntity(std::make_unique<AcDbLine>(), stranger.modelSpaceId()), 1, 20);
    // The line belongs to no database and the one before to another; storing them is accepted, but
    // the blob has room for part's record alone.
    store.storeModel(&loose, 1, kDown, lineOfLength(30), {});
    EXPECT_EQ(found(store, part, 1), 10);
    EXPECT_EQ(store.save().size(), 248u);

    openForWrite(part)->erase();

    EXPECT_EQ(store.save().size(), kEmptySize);
}

TEST_F(HideModels, DamagedBlobGivesAnEmptyStore) {
    put(store, part, 1, 10);
    const Blob sound = store.save();
    std::vector<Blob> damaged{sound};
    damaged.back().push_back(0);
    for (size_t length = 0; length < sound.size(); ++length) {
        damaged.emplace_back(sound.begin(), sound.begin() + length);
    }
    // Signature, version, record count, element count, section mark, group count, end marker.
    for (const size_t word : {0, 4, 8, 176, 236, 240, 244}) {
        // With one record from offset 12 on, the words that follow it in an empty blob at 12, 16
        // and 20 stand at 236, 240 and 244.
        std::fill_n(damaged.emplace_back(sound).begin() + word, 4, 0xFF);
    }

    for (const Blob& blob : damaged) {
        EXPECT_EQ(found(HideModelStore(&database, blob), part, 1), 0);
    }
}

TEST_F(HideModels, OfAReferenceAreKnownBeforeAnyLookUpAndOutlastAReload) {
    saveDrawingWithALine("C:\\floor.dwg");
    const AcDbObjectId block = attach(database, "C:\\floor.dwg");
    const auto external = [&] { return firstEntityOf(*xrefDatabaseOf(block)); };
    put(store, external(), 1, 10);
    const Blob blob = store.save();
    EXPECT_EQ(blob.size(), 260u);

    HideModelStore stored(&database, blob);
    // No lookup comes first, so the store must match the loaded record to the object by itself.
    // The unchanged size shows that the record was replaced, not added.
    put(stored, external(), 1, 20);
    EXPECT_EQ(stored.save().size(), 260u);
    HideModelStore forgotten(&database, blob);
    forgotten.forgetObject(openForRead(external()).get());
    EXPECT_EQ(forgotten.save().size(), kEmptySize);

    requireOk(acdbUnloadXref(block));
    // While the reference is unloaded its model is left out of the blob but kept in memory, so the
    // reload finds it again. Detaching ends that.
    EXPECT_EQ(store.save().size(), kEmptySize);
    requireOk(acdbReloadXref(block));
    EXPECT_EQ(found(store, external(), 1), 10);
    requireOk(acdbDetachXref(block));
    EXPECT_EQ(store.save().size(), kEmptySize);
}

/// All three lines have the same handle, and so have both block records.
TEST_F(HideModels, ComeBackToTheirObjectsWhileAnotherDrawingIsCurrent) {
    saveDrawingWithALine("C:\\room.dwg");
    saveDrawingWithALine("C:\\floor.dwg", "C:\\room.dwg");
    attach(database, "C:\\floor.dwg");
    AcDbDatabase current;
    const WorkingDatabaseScope elsewhere(&current);
    double length = 0;
    for (const AcDbXrefGraphNode& node : xrefGraphOf(database)) {
        put(store, firstEntityOf(*node.database), 1, ++length);
    }
    const Blob blob = store.save();
    // Three records, but two group headers: the objects in the drawing itself need none.
    EXPECT_EQ(blob.size(), kEmptySize + 3 * kRecordSize + 2 * kGroupHeaderSize);
    requireOk(database.saveAs("C:\\house.dwg"));

    AcDbDatabase reopened(false);
    requireOk(reopened.readDwgFile("C:\\house.dwg"));
    // The store is loaded before the references are resolved, so it must connect their records to
    // the objects afterwards.
    const HideModelStore loaded(&reopened, blob);
    resolveXrefs(reopened);

    std::vector<double> lengths;
    for (const AcDbXrefGraphNode& node : xrefGraphOf(reopened)) {
        lengths.push_back(found(loaded, firstEntityOf(*node.database), 1));
    }
    EXPECT_THAT(lengths, testing::ElementsAre(1, 2, 3));
}

}  // namespace
