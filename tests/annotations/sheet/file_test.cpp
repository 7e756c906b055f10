// An annotated drawing in files: sound, of the previous release, newer and damaged.

#include <limits>

#include "parts/connection_info.h"
#include "platform/host/classes/class_registry.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/editor/command_line.h"
#include "store/variable_ids.h"
#include "tests/annotations/sheet/sheet_fixture.h"
#include "tests/support/host/host_process.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/stream.h"

namespace {

using namespace testing;

// Both this process and a second one run these same two commands, so their printed output can be
// compared line by line.
constexpr char kLook[] = "DRAWLIST Plan\nLIST ALL \"\"\n";

// Object ids belong to one session, so the fixture keeps handles. Tests look objects up by handle
// after a restart or inside a stored file.
class SheetFile : public SheetFixture {
protected:
    // Puts the same non-ASCII word into the provision's note and into its description variable, so
    // both kinds of storage are exercised whenever the drawing is saved.
    SheetFile() {
        const auto provision = openForWrite<ZIRNVoidProvision>(opening);
        VoidProvisionData data;
        provision->getProvisionData(data);
        data.note = u"Käytävä";
        provision->setProvisionData(data);
        provision->variablesForWrite().set(Var::kDescription, u"Käytävä");
        for (const AcDbObjectId id : oneOfEachClass()) {
            handles.push_back(id.handle());
        }
    }

    /// What a new process sees when it has opened the file and done that.
    std::vector<std::string> seenByAnotherProcess(const std::string& lines = {}) {
        // QMVER prints this message just before the commands of kLook. The last occurrence marks
        // where the wanted output begins, and whatever `lines` printed before it is cut off. If
        // the message is absent, substr throws instead of returning the wrong lines.
        const std::string lastMessage = "Drawing is saved by version";
        const HostRun other = runHostScript(
            "SETVAR CMDECHO 0\nLOAD Korvex17.arx\nOPEN a.dwg\n" + lines + "QMVER\n" + kLook,
            driveC() / "p");
        EXPECT_EQ(other.exitCode, 0) << other.output;
        return linesOf(
            other.output.substr(other.output.find('\n', other.output.rfind(lastMessage))));
    }

    /// Where an object's version stands in its fields. In dimension lines, the text and six more
    /// items come first.
    static std::size_t versionOffset(const StoredDrawing::Object& object) {
        // Of the classes used here this holds for ZIRNDimLine and ZIRNPropertyLine.
        if (!object.storedClass.name.ends_with("Line")) {
            return object.streamOffset();
        }
        // Reads just the lowest byte of the four-byte length, so the label text must stay below
        // 256 bytes. The unsigned cast keeps lengths from 128 up from turning negative.
        const std::size_t textLength = static_cast<std::uint8_t>(object.stream().front());
        // The six items take 48 bytes together, so a text of 10 bytes puts the version 4 + 10 + 48
        // = 62 bytes into the stream.
        return object.streamOffset() + 4 + textLength + 2 + 8 + 8 + 24 + 2 + 4;
    }

    // Writes the altered file, opens it in a restarted host, draws and lists everything, and
    // saves. Each annotation must have become a proxy, and its fields in the saved file must equal
    // the altered ones to the byte.
    void expectKeptAsProxies(StoredDrawing& stored) {
        stored.writeTo(kDrawing);
        restartAndOpen();
        run(kLook);
        run("QSAVE");
        StoredDrawing saved(kDrawing);
        for (const AcDbHandle handle : handles) {
            SCOPED_TRACE(stored[handle].storedClass.name);
            EXPECT_TRUE(openForRead(idOf(handle))->isAProxy());
            EXPECT_EQ(saved[handle].fields, stored[handle].fields);
        }
    }

    /// Of `oneOfEachClass`.
    std::vector<AcDbHandle> handles;
};

// The second process reads the file, so QSAVE has to come before it is started.
TEST_F(SheetFile, AnotherProcessSeesTheSameAlsoAfterMoveAndUndo) {
    const std::string picture = run(kLook);
    ASSERT_THAT(picture, AllOf(HasSubstr("Käytävä Ø400"), HasSubstr("Ø200 1300 1150 1000 V+P"),
                               HasSubstr("20 °C"), HasSubstr("A - A")));
    run("QSAVE");
    // Each annotation is moved and put back by itself, then all are moved together. That last move
    // is left standing, so it takes one more U to restore the picture.
    std::string moves;
    for (const AcDbObjectId id : oneOfEachClass()) {
        moves += "MOVE" + selecting(id) + "0,0 100,50\nU\n";
    }
    moves += "MOVE ALL \"\" 0,0 100,50\n";

    EXPECT_EQ(seenByAnotherProcess(), linesOf(picture));
    // Shows that the moves really change the picture; without this the check after the final undo
    // would also pass if MOVE did nothing.
    EXPECT_NE(seenByAnotherProcess(moves), linesOf(picture));
    EXPECT_EQ(seenByAnotherProcess(moves + "U\n"), linesOf(picture));
}

TEST_F(SheetFile, PreviousReleaseKeepsPictureAndTexts) {
    const std::string picture = run(kLook);
    // Taken before the restart, since the id itself is of no use afterwards.
    const AcDbHandle openingHandle = opening.handle();

    run(std::string("SAVEAS Previous ") + kDrawing);

    StoredDrawing file(kDrawing);
    for (const AcDbHandle handle : handles) {
        // The version is a two-byte number. The void provision is written with a different one
        // from the other classes.
        EXPECT_EQ(file[handle].fields.substr(versionOffset(file[handle]), 2),
                  Stream().i16(handle == openingHandle ? 20076 : 20054).bytes())
            << file[handle].storedClass.name;
    }
    // The three numbers must stand directly after one another in the project object's fields.
    EXPECT_THAT(file.objectsOfClass("ZIRNDwgProject").at(0).fields,
                HasSubstr(Stream().i32(20050400).i32(20071101).i32(20071101).bytes()));
    EXPECT_EQ(seenByAnotherProcess(), linesOf(picture));

    // Both texts set in the constructor must also survive the way through the previous format and
    // back into this product.
    restartAndOpen();
    const auto provision = openForRead<ZIRNVoidProvision>(idOf(openingHandle));
    VoidProvisionData data;
    provision->getProvisionData(data);
    EXPECT_EQ(data.note, u"Käytävä");
    EXPECT_EQ(provision->variables().get(Var::kDescription), u"Käytävä");
}

// Two bytes replace two bytes, so nothing behind the version shifts and the number itself is the
// sole difference from a sound file.
TEST_F(SheetFile, NewerAnnotationsAreKeptByteForByte) {
    run("QSAVE");
    StoredDrawing stored(kDrawing);
    for (const AcDbHandle handle : handles) {
        stored[handle].fields.replace(versionOffset(stored[handle]), 2,
                                      Stream().i16(20086).bytes());
    }
    expectKeptAsProxies(stored);
}

TEST_F(SheetFile, AnnotationsWithAnImpossibleCountAreKeptByteForByte) {
    // From the start of each stream to its first count.
    const std::map<std::string, std::size_t> countOffsets{
        {"ZIRNDimLine", 0},
        {"ZIRNPropertyLine", 0},
        {"ZIRNFlowArrow", 2 + 3 * 24 + 2 * 2 + 2 * 8},
        {"ZIRNVoidProvision", 2},
        {"ZIRNSectionMark", 2 + 3 * 24 + 4 * 8 + 2 + 2 * 24 + 2 + 16 * 8},
        {"ZIRNSection", 2 + 4 * 24 + 8},
        {"ZIRNSectionPart", 2 + 4 * 4 + 1 + 3 * 8}};
    run("QSAVE");
    StoredDrawing stored(kDrawing);
    for (const AcDbHandle handle : handles) {
        StoredDrawing::Object& object = stored[handle];
        // The value is the largest positive 32-bit number, so a check for negative counts alone
        // would let it through. For a ZIRNFlowArrow it lands 2 + 72 + 4 + 16 = 94 bytes into the
        // stream. A class without an entry in the table makes `at` throw.
        object.fields.replace(object.streamOffset() + countOffsets.at(object.storedClass.name), 4,
                              Stream().i32(0x7FFFFFFF).bytes());
    }
    expectKeptAsProxies(stored);
}

// Runs once with each value of the preference, in a fresh host and under a different drawing name,
// so the first pass leaves nothing behind for the second.
TEST_F(SheetFile, InAnExternalReferenceTheyStayProxiesWhereTheDrawingAsksForIt) {
    run("QSAVE");
    for (const bool asSaved : {false, true}) {
        restartWithoutProduct();
        loadProduct();
        run("NEW");
        connect(asSaved ? "C:\\p\\b.dwg" : "C:\\p\\c.dwg");
        DrawingPreferences preferences;
        project().copyPreferences(preferences);
        // Has to be set before the attach, because the external drawing's objects are read then.
        preferences.xrefObjectsAsSaved = asSaved;
        project().setPreferences(preferences);

        run(std::string("XREF Attach ") + kDrawing + " 0,0 1 1 0");

        // The new reference is the last entity in model space, and its block record leads to the
        // external database.
        const AcDbObjectId block =
            openForRead<AcDbBlockReference>(modelSpaceEntities().last())->blockTableRecord();
        const AcDbDatabase* external = openForRead<AcDbBlockTableRecord>(block)->xrefDatabase();
        for (const AcDbHandle handle : handles) {
            // Handles are unique only within one database, so the lookup must go through the
            // external one.
            EXPECT_EQ(openForRead(external->idOfHandle(handle))->isAProxy(), asSaved);
        }
    }
}

/// A disk that is full after so many bytes.
class FullFiler : public AcDbMemoryFiler {
public:
    explicit FullFiler(std::size_t room) : room_(room) {}

protected:
    // A write either fits whole or leaves the bytes as they were. With room for 10 and 8 written,
    // four more bytes fail but two would still fit, so a writer that ignores the failure could
    // carry on; the returned status gives it away.
    Acad::ErrorStatus putBytes(const void* data, std::size_t count) override {
        return bytes().size() + count > room_ ? Acad::eInvalidInput
                                              : AcDbMemoryFiler::putBytes(data, count);
    }

private:
    std::size_t room_;
};

// Cuts the data at every length from zero to one byte short of the whole. Writing must return the
// filer's own error and reading must not return eOk.
TEST_F(SheetFile, NoWriterOrReaderPassesOverAFailure) {
    for (const AcDbObjectId id : oneOfEachClass()) {
        SCOPED_TRACE(classOf(id));
        const auto entity = openForWrite(id);
        const std::string whole = filedFields(*entity);
        for (std::size_t length = 0; length < whole.size(); ++length) {
            FullFiler filer(length);
            ASSERT_EQ(entity->dwgOutFields(filer), Acad::eInvalidInput) << length;
        }
        for (std::size_t length = 0; length < whole.size(); ++length) {
            ASSERT_NE(Stream().raw(whole.substr(0, length)).readInto(*entity), Acad::eOk) << length;
        }
        // The same entity must still accept the full data after all those broken reads.
        EXPECT_EQ(Stream().raw(whole).readInto(*entity), Acad::eOk);
    }
}

// Calls what a user could trigger on the entity and throws the results away; what counts is that
// each call returns.
void useInEveryWay(AcDbObjectId id, const GraphicsView& view) {
    recordEntity(id, view);
    const auto entity = openForWrite(id);
    entity->list();
    takePrintedText();
    AcGePoint3dArray points;
    AcDbIntArray unused;
    for (const AcDb::OsnapMode mode : {AcDb::kOsModeEnd, AcDb::kOsModeNear}) {
        entity->getOsnapPoints(mode, 0, {}, {}, {}, points, unused);
    }
    entity->getStretchPoints(points);
    // Index 2 is passed however many stretch points were found.
    entity->moveStretchPointsAt({2}, {1, 1, 0});
    if (const auto* describer = dynamic_cast<const ConnectionDescriber*>(entity.get())) {
        ConnectionInfoEx info;
        describer->getConnectionInfo({}, AcGeVector3d::kZAxis, info);
    }
}

TEST_F(SheetFile, NoDamagedStreamThatWasReadCrashesOrHangs) {
    // Zeros, a negative count, a large short, a huge double and a NaN, each able to spoil a
    // different kind of field.
    const std::string poisons[] = {Stream().zeros(24).bytes(), Stream().i32(-1).bytes(),
                                   Stream().i16(32767).bytes(), Stream().f64(1e300).bytes(),
                                   Stream().f64(std::numeric_limits<double>::quiet_NaN()).bytes()};
    // Maps an object to an entity that draws from it, which is drawn as well while the object is
    // damaged.
    const std::map<AcDbObjectId, AcDbObjectId> dependants{
        {opening, openingLabel}, {part, partLabel}, {section, part}};
    reports().clear();

    for (const AcDbObjectId id : oneOfEachClass()) {
        SCOPED_TRACE(classOf(id));
        // The qualified call writes just the part common to all entities. Damage starts behind it,
        // in the fields of the class itself.
        AcDbMemoryFiler common;
        openForRead(id)->AcDbEntity::dwgOutFields(common);
        const std::string sound = filedFields(*openForRead(id));
        int accepted = 0;
        for (std::size_t place = common.bytes().size(); place < sound.size(); ++place) {
            const std::string& poison = poisons[place % std::size(poisons)];
            // Near the end the poison reaches past the data, so the result is cut back to its old
            // length. With 200 bytes and 24 zeros at place 190, the string grows to 214 and is
            // trimmed to 200.
            const std::string damaged =
                std::string(sound).replace(place, poison.size(), poison).substr(0, sound.size());
            if (Stream().raw(damaged).readInto(*openForWrite(id)) != Acad::eOk) {
                continue;
            }
            // Accepted streams alternate between the oblique view, which comes first, and the
            // default one.
            useInEveryWay(id, ++accepted % 2 == 0 ? GraphicsView() : kOblique);
            if (dependants.contains(id)) {
                recordEntity(dependants.at(id));
            }
        }
        // Guards against a pass in which every damaged stream was refused and nothing was used.
        EXPECT_GT(accepted, 0);
        // Restores the sound data, since other annotations draw from this one in later rounds.
        requireOk(Stream().raw(sound).readInto(*openForWrite(id)));
    }
    EXPECT_THAT(reports(), IsEmpty());
}

std::vector<std::string> registeredProductClasses() {
    std::vector<std::string> names;
    for (const auto& [name, descriptor] : *acrxClassDictionary()) {
        if (name.starts_with("ZIRN") || name.starts_with("DataObject")) {
            names.push_back(name);
        }
    }
    return names;
}

// A class added to the product or dropped from it changes the expected count of 24. The drawing is
// closed before the module is unloaded, and no name may remain registered.
TEST_F(SheetFile, AllClassesComeWithTheModuleAndGoWithIt) {
    run("QSAVE");
    restartWithoutProduct();
    EXPECT_THAT(registeredProductClasses(), IsEmpty());

    run(std::string("NEW\nLOAD ") + kMainModule + "\nOPEN " + kDrawing);
    EXPECT_THAT(registeredProductClasses(), SizeIs(24));
    for (const AcDbHandle handle : handles) {
        EXPECT_FALSE(openForRead(idOf(handle))->isAProxy());
    }

    run(std::string("CLOSE\nUNLOAD ") + kMainModule);
    EXPECT_THAT(registeredProductClasses(), IsEmpty());
}

}  // namespace
