/*
 * Covers objects whose class is absent or cannot read them: the host keeps their bytes and stands
 * in a proxy. The fixture saves one node with references of several kinds, and the tests reopen
 * that file, mostly without the module, act on the proxy, and then look either at the stored bytes
 * or at the node that appears once the module is loaded. Objects are found again by handle,
 * because reopening restarts the host. The last test writes streams by hand to feed the classes an
 * older layout and a truncated one.
 */
#include "platform/host/database/proxy.h"

#include "platform/host/database/clone/write_block.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/symbol_table.h"
#include "platform/host/graphics/pipeline.h"
#include "tests/platform/host/files/files_fixture.h"

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// The file holds a node on layer "NODES" that names a line, a layer and a record.
class Proxies : public FilesFixture {
protected:
    Proxies() {
        const AcDbObjectId lineId = appendNew<AcDbLine>(AcGePoint3d(0, 0, 0), AcGePoint3d(9, 0, 0));
        // In order: centre, radius, text, partners, mark layer and data record. The partner may be
        // lost when the node is copied elsewhere; the mark layer and the record have to come
        // along.
        const AcDbObjectId nodeId = addNode(
            {{5, 6, 0}, 7, "kept", {lineId}, makeLayer("HP"), TstData::add(drawing(), "R1", 7)});
        openForWrite(nodeId)->setLayer(makeLayer("NODES"));
        line = lineId.handle();
        node = nodeId.handle();
        save(kPlan);
    }

    void setStoredVersion(char version) {
        StoredDrawing file(kPlan);
        // The class's data opens with its version as a 16-bit number, low byte first, so replacing
        // this one byte is enough for a small version.
        file[node].fields[file[node].streamOffset()] = version;
        file.writeTo(kPlan);
    }

    AcDbHandle line;
    AcDbHandle node;
};

// With true the module is loaded but meets a version newer than it knows; with false the class is
// missing altogether. Both have to end in the same proxy.
class ProxyCauses : public Proxies, public testing::WithParamInterface<bool> {};

TEST_P(ProxyCauses, TheObjectIsKeptByteForByteAndRefusesEdits) {
    const bool withModule = GetParam();
    setStoredVersion(TstNode::kVersion + 1);
    const StoredDrawing::Object before = StoredDrawing(kPlan)[node];

    reopen(kPlan, withModule);

    const AcDbObjectId id = byHandle(node);
    EXPECT_THAT(reports(), IsEmpty());
    EXPECT_EQ(openForRead<AcDbProxyEntity>(id)->originalClassName(), "TstNode");
    EXPECT_EQ(openForRead(id)->layer(), "NODES");
    // Opening it as its original class and opening it for writing are both refused, each with its
    // own status.
    EXPECT_EQ(AcDbObjectPointer<TstNode>(id).openStatus(), 46);
    EXPECT_EQ(AcDbObjectPointer<AcDbEntity>(id, AcDb::kForWrite).openStatus(), 2);
    EXPECT_EQ(recordEntity(id).size(), 1u);

    // The result is left unchecked; what counts is that the node is still in the file afterwards.
    // The move then makes a real change, so the save has something new to write.
    fails("ERASE" + selecting({id}));
    run("MOVE" + selecting({byHandle(line)}) + "0,0 0,100");
    save(kPlan);

    const StoredDrawing::Object after = StoredDrawing(kPlan)[node];
    EXPECT_EQ(after.storedClass, before.storedClass);
    EXPECT_EQ(after.fields, before.fields);
    EXPECT_EQ(after.graphics, before.graphics);

    // With the known version put back, the file that the host wrote from the proxy is readable by
    // the class again.
    setStoredVersion(TstNode::kVersion);
    reopen(kPlan);
    EXPECT_EQ(fieldsOf(byHandle(node)).text, "kept");
    EXPECT_EQ(openForRead<AcDbLine>(byHandle(line))->startPoint(), AcGePoint3d(0, 100, 0));
}

INSTANTIATE_TEST_SUITE_P(NewerVersionOrNoModule, ProxyCauses, testing::Bool());

TEST_F(Proxies, KeepTheirBytesWhenWhatTheyNameIsErased) {
    const std::string before = StoredDrawing(kPlan)[node].fields;
    // The first round erases the line that the node names. The second opens a file in which that
    // line no longer exists, so the reference leads nowhere, and the bytes still have to stay the
    // same.
    for (int round = 0; round < 2; ++round) {
        reopen(kPlan, false);
        if (round == 0) {
            openForWrite(byHandle(line))->erase();
        }
        save(kPlan);
        EXPECT_EQ(StoredDrawing(kPlan)[node].fields, before);
    }
}

TEST_F(Proxies, TurnIntoObjectsWhenTheirModuleIsLoaded) {
    reopen(kPlan, false);
    AcDbDatabase side(false, true);
    requireOk(side.readDwgFile(kPlan, AcDb::kDenyNone));
    // Taken while the object is still a proxy; the id has to stay valid when the module replaces
    // it by a node.
    const AcDbObjectId id = byHandle(node);

    loadModule();

    EXPECT_THAT(fieldsOf(id).partners, ElementsAre(byHandle(line)));
    EXPECT_EQ(openForRead<TstData>(fieldsOf(id).data)->value(), 7);
    EXPECT_EQ(openForRead(id)->layer(), "NODES");
    // The conversion reaches databases without a document too.
    EXPECT_EQ(fieldsOf(side.idOfHandle(node)).text, "kept");
    // Turning proxies into objects is no edit, so the user is not to be asked to save.
    EXPECT_FALSE(drawing().isModified());
}

TEST_F(Proxies, TakeTheirHardTargetsIntoAnotherDrawing) {
    reopen(kPlan, false);
    run("WBLOCK C:\\other.dwg \"\" 0,0" + selecting({byHandle(node)}) + "No");

    reopen(kOther);

    ASSERT_EQ(modelOf(drawing()).size(), 1u);
    const TstNode::Fields fields = fieldsOf(modelOf(drawing())[0]);
    EXPECT_EQ(openForRead(modelOf(drawing())[0])->layer(), "NODES");
    EXPECT_EQ(acdbSymbolName(fields.markLayer), "HP");
    EXPECT_EQ(openForRead<TstData>(fields.data)->value(), 7);
    // The line was not selected and is no hard reference, so its place in the list remains but
    // holds a null id.
    EXPECT_THAT(fields.partners, ElementsAre(AcDbObjectId()));
}

TEST_F(Proxies, ArePastedInPlaceButNotAtAPoint) {
    reopen(kPlan, false);
    // Pasting at a point calls for a moved copy, which a proxy cannot give, so the line arrives
    // alone. PASTEORIG keeps the place and brings both.
    run("COPYCLIP" + selecting({byHandle(node), byHandle(line)}) + "\nNEW\nPASTECLIP 100,0");
    EXPECT_EQ(modelOf(drawing()).size(), 1u);
    EXPECT_THAT(printed(), HasSubstr("Proxies left out: 1."));

    run("NEW\nPASTEORIG");

    ASSERT_EQ(modelOf(drawing()).size(), 2u);
    loadModule();
    // The reference has to lead to the pasted line in this drawing, not to the one it was copied
    // from.
    EXPECT_THAT(fieldsOf(modelOf(drawing())[0]).partners, ElementsAre(modelOf(drawing())[1]));
}

class HandMadeStreams : public FilesFixture {};

TEST_F(HandMadeStreams, AreReadByTheirClassOrReportedAndKept) {
    const AcDbObjectId layer = makeLayer("HP");
    // The previous layout by hand: version, centre, radius, a count of zero partners, then the
    // mark layer and a null data record. It has no text.
    const AcDbHandle old = appendStoredEntity(drawing(), "TstNode", [&](AcDbDwgFiler& filer) {
                               filer.writeInt16(TstNode::kPreviousVersion);
                               filer.writePoint3d({1, 2, 3});
                               filer.writeDouble(4);
                               filer.writeInt32(0);
                               filer.writeHardPointerId(layer);
                               filer.writeHardPointerId({});
                           }).handle();
    // The stream ends after this one number. The same function yields the expected bytes at the
    // end, where the unreadable object must be saved as it was found.
    const auto tooShort = [](AcDbDwgFiler& filer) { filer.writeInt16(3); };
    const AcDbHandle cut =
        addStoredObject(drawing().namedObjectsDictionaryId(), "CUT", "TstData", tooShort).handle();
    save(kPlan);

    reopen(kPlan);

    EXPECT_EQ(fieldsOf(byHandle(old)).radius, 4);
    EXPECT_EQ(acdbSymbolName(fieldsOf(byHandle(old)).markLayer), "HP");
    EXPECT_EQ(openForRead(byHandle(old))->layer(), "0");
    EXPECT_THAT(reports(), ElementsAre(HasSubstr("TstData " + cut.ascii() + " cannot be read")));
    save(kPlan);
    EXPECT_EQ(StoredDrawing(kPlan)[cut].stream(), bytesFiledBy(drawing(), tooShort));
}

}  // namespace
