/*
 * Checks how the five annotation classes are filed, against byte streams put together by hand.
 * Each stream builder takes a version and a word encoded for it, and the result is read into an
 * entity, written again and compared byte for byte, in the current layout and in that of the
 * previous release. Later tests take whole drawings through saving, restarting and undoing.
 * Entities that cannot be read must come through as proxies with their bytes unchanged. Across a
 * restart they are followed by handle.
 */
#include "platform/host/database/dxf/dxf_filer.h"
#include "store/variable_ids.h"
#include "tests/annotations/marks/marks_fixture.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/stream.h"

namespace {

using namespace testing;

// The same word in both encodings. Its letter ä is one byte here and two in UTF-8, so text read
// with the wrong encoding, or a length counted in characters, shows up.
constexpr char kAnsiWord[] = "K\xE4yt\xE4v\xE4";
constexpr char kUtf8Word[] = "Käytävä";

/// One class in one layout, written by hand.
struct Layout {
    int version;
    std::string word;  ///< A text as this version holds it.
    // Whether the texts written through text() carry a closing zero that is counted in their
    // length.
    bool terminated = false;

    Stream text(std::string bytes) const {
        return Stream().text32(terminated ? bytes + '\0' : bytes);
    }
};

Stream matrix() {
    Stream stream;
    for (int index = 0; index < 16; ++index) {
        // Ones on the diagonal, at indices 0, 5, 10 and 15, and 55 at the end of the first row, so
        // that a matrix left at identity is noticed.
        stream.f64(index == 3 ? 55 : index % 5 == 0);
    }
    return stream;
}

// The part that is the same in every arrow layout used here. The versions differ in the list
// behind it.
Stream arrowHead(int version) {
    return Stream().i16(version).xyz(1, 2, 3).xyz(0, 0, 1).xyz(0, 1, 0).i16(3).i16(2).f64(50).f64(
        9);
}

Stream arrowStream(const Layout& layout) {
    // A variable list is a count, then an id and a value for each entry. The width of the value
    // goes with the id: 6004 is followed by a text, 3066 by 32 bits.
    return arrowHead(layout.version).i32(1).i32(6004).text32(layout.word);
}

Stream voidStream(const Layout& layout) {
    Stream stream;
    stream.i16(layout.version).then(layout.text("guid")).xyz(1, 2, 3).xyz(0, 0, 1).xyz(1, 0, 0);
    // The sizes stand as length, height and width, whereas the command takes the width before the
    // height.
    stream.u32(1).f64(300).f64(200).f64(400).u32(6).then(layout.text(""));
    stream.u32(1).then(layout.text(layout.word)).u32(3).then(layout.text("no"));
    stream.i8(0).i8(0).then(layout.text("wall.dwg")).u32(1).then(layout.text("duct.dwg"));
    stream.then(layout.text("1A")).u32(1).then(layout.text("2B")).i8(0);
    // The variable's text goes in without text(), so it has no closing zero even in a terminated
    // layout.
    return stream.i32(2).i32(3066).i32(0).i32(6004).text32(layout.word);
}

Stream markStream(const Layout& layout) {
    Stream stream;
    stream.i16(layout.version).xyz(1, 2, 3).xyz(4, 5, 6).xyz(7, 8, 9);
    stream.f64(-100).f64(3000).f64(1000).f64(250).i16(2).xyz(0, 1, 0).xyz(1, 0, 0).u8(1).u8(0);
    stream.then(matrix()).i32(1).xyz(5, 5, 5).i32(2).xyz(0, 0, 0).xyz(9, 0, 0);
    return stream.text32(layout.word).text32("Standard").text32("second").i32(0);
}

/// Its outlines have unequal counts.
Stream sectionStream(const Layout& layout) {
    Stream stream;
    stream.i16(layout.version).xyz(1, 2, 3).xyz(4, 5, 6).xyz(1, 0, 0).xyz(0, 0, 1);
    stream.u32(0x2F).u32(0).text32(layout.word);
    stream.i32(2).xyz(0, 900, 0).xyz(500, 900, 0).i32(1).xyz(0, 0, 0).then(matrix());
    // The length is given because the literal contains zeros, at which a plain C string would end.
    // Of the nine flag bytes the first and the eighth are set, which read back as option1 and
    // option4.
    stream.text32("A").text32("Standard").raw({"\1\0\0\0\0\0\0\1\0", 9});
    stream.f64(1).f64(0).f64(900).f64(250).f64(0.5).i16(3);
    stream.xyz(1, 2, 3).zeros(5 * 24).xyz(4, 5, 6).then(matrix()).then(matrix()).then(matrix());
    stream.i32(4).i32(2056).i16(13).i32(2069).i16(25);
    return stream.i32(11000).hardPointer().i32(11002).hardPointer();
}

Stream partStream(const Layout& layout) {
    const Stream record = Stream().i16(1001).i16(1).xyz(7, 8, 9);
    Stream stream;
    stream.i16(layout.version).i32(1).i32(1).i32(0).i32(0).i8(0).softPointer().u32(0x2F).u32(0);
    // 28 is the size of the record in bytes: two words of 2 and three doubles of 8. The 7 counts
    // the variables from 1001 to 2069.
    stream.i32(28).then(record).i32(1).then(record).i32(7).i32(1001).u8(1);
    stream.i32(2056).i16(13).i32(2057).i16(9).i32(2058).i16(15).i32(2059).i16(18);
    stream.i32(2068).i16(3).i32(2069).i16(25).i32(1).i32(6004).text32(layout.word);
    for (int colour = 1; colour <= 9; ++colour) {
        stream.i16(colour);
    }
    stream.xyz(1, 2, 3).i32(1).xyz(4, 5, 6).text32(layout.word);
    for (int id = 0; id < 8; ++id) {
        stream.hardPointer();
    }
    return stream;
}

/// The stream behind the common data of a new entity.
Stream asEntity(const Stream& stream) {
    // An entity reads the data of its base class first, so a stream without it would be out of
    // step from the start.
    AcDbMemoryFiler filer;
    writeDefaultEntityFields(filer);
    return Stream().raw(filer.bytes()).then(stream);
}

class Filing : public MarksFixture {
protected:
    // Reads each layout and writes both, so all four ways between them are covered. One entity
    // takes every stream in turn, which means that reading has to replace what it held, not add to
    // it. A version one above the current must ask for a proxy, and a stream cut off at any length
    // must be refused.
    template <class Entity>
    static void expectBothLayouts(Stream (*stream)(const Layout&),
                                  const Layout& previous = {20054, kAnsiWord}) {
        SCOPED_TRACE(Entity::desc()->name());
        const Stream current = asEntity(stream({20085, kUtf8Word}));
        const Stream old = asEntity(stream(previous));
        Entity entity;
        for (const Stream& read : {current, old}) {
            EXPECT_EQ(read.readInto(entity), Acad::eOk);
            EXPECT_EQ(filedFields(entity), current.bytes());
            // From here to the end of the pass entities are written in the previous layout, so the
            // current one has to be compared before it.
            const PreviousReleaseScope previousRelease;
            EXPECT_EQ(filedFields(entity), old.bytes());
        }
        EXPECT_EQ(asEntity(stream({20086, kUtf8Word})).readInto(entity), Acad::eMakeMeProxy);

        const std::string whole = current.bytes();
        for (std::size_t length = 0; length < whole.size(); ++length) {
            ASSERT_NE(Stream().raw(whole.substr(0, length)).readInto(entity), Acad::eOk) << length;
        }
    }

    /// One of each class.
    static std::vector<AcDbObjectId> addAll() {
        const AcDbObjectId section = addSection();
        // The braces are evaluated from left to right, which fixes the order of adding. The void
        // has to stay last, as a test below takes it from the back.
        return {section, addMark(), addPart(section, addDuct()),
                added("ZIRNADDARROW 0,0,0 1,1,0 3 2"),
                added("ZIRNADDVOID REctangular 0,0,1000 1,0,0 300 400 200 6")};
    }

    static std::string picture() { return run("DRAWLIST Plan\nLIST ALL \"\""); }
};

TEST_F(Filing, EachClassReadsAndWritesBothLayoutsAndRefusesShortStreams) {
    expectBothLayouts<ZIRNFlowArrow>(arrowStream);
    expectBothLayouts<ZIRNVoidProvision>(voidStream, {20076, kAnsiWord, true});
    expectBothLayouts<ZIRNSectionMark>(markStream);
    expectBothLayouts<ZIRNSection>(sectionStream);
    expectBothLayouts<ZIRNSectionPart>(partStream);
}

// Two fields swapped in both reading and writing would survive a round trip, so here the values
// are checked by name.
TEST_F(Filing, FieldsMeanWhatTheirPlacesSay) {
    ZIRNSectionMark mark;
    requireOk(asEntity(markStream({20055, kUtf8Word})).readInto(mark));
    EXPECT_EQ(mark.getProperties(), (SectionMarkProperties{-100, 3000, false, 1000, 2, u"Käytävä",
                                                           250, u"Standard", u"second", false, 0}));

    ZIRNVoidProvision provision;
    // 20084 is just below the current layout: its texts are still ANSI but no longer end in a
    // zero. The marks and sections above and below already hold UTF-8 at 20055.
    requireOk(asEntity(voidStream({20084, kAnsiWord})).readInto(provision));
    VoidProvisionData data;
    provision.getProvisionData(data);
    EXPECT_THAT((std::array{data.length, data.height, data.diameterOrWidth}),
                ElementsAre(300, 200, 400));
    EXPECT_EQ(data.note, u"Käytävä");
    EXPECT_EQ(provision.links().wallXrefHandle, u"1A");

    ZIRNSection section;
    requireOk(asEntity(sectionStream({20055, kUtf8Word})).readInto(section));
    EXPECT_EQ(section.getOptions(), (SectionOptions{.option1 = true, .option4 = true}));
    // The lower outline has one point and the upper one two. The first pair follows the new level,
    // and the upper point without a partner stays at 900.
    section.setLevels(0, 0, 1000);
    EXPECT_THAT(section.upperOutline(), ElementsAre(IsAt(0, 1000, 0), IsAt(500, 900, 0)));
    EXPECT_THAT(textsOf(recordEntity(section)), ElementsAre("A - A"));
}

TEST_F(Filing, OldArrowsHaveAnotherListOrNone) {
    ZIRNFlowArrow arrow;
    const std::string bare = asEntity(arrowHead(20085).i32(0)).bytes();
    // Version 20010 has no list at all. The length set here must be gone after reading, so that
    // the arrow is written with a count of 0.
    arrow.setShaftLength(500);
    EXPECT_EQ(asEntity(arrowHead(20010)).readInto(arrow), Acad::eOk);
    EXPECT_EQ(filedFields(arrow), bare);

    // This version has a count and ids of 16 bits, which are written again with 32.
    EXPECT_EQ(asEntity(arrowHead(20011).i16(1).i16(5100).f64(800)).readInto(arrow), Acad::eOk);
    EXPECT_EQ(filedFields(arrow), asEntity(arrowHead(20085).i32(1).i32(5100).f64(800)).bytes());
}

TEST_F(Filing, ReopenedOrMovedAndUndoneTheDrawingIsTheSame) {
    std::vector<AcDbHandle> handles;
    for (const AcDbObjectId id : addAll()) {
        handles.push_back(id.handle());
    }
    const std::string before = picture();

    saveAndRestart();
    EXPECT_EQ(picture(), before);
    const std::string file = readWholeFile(driveC() / "p/a.dwg");
    run("QSAVE");
    // Compared inside EXPECT_TRUE, so that a difference does not print two whole drawings.
    EXPECT_TRUE(readWholeFile(driveC() / "p/a.dwg") == file);
    for (const AcDbHandle handle : handles) {
        const AcDbObjectId id = idOf(handle);
        const AcGePoint3d start = recordEntity(id).back().points.front();
        run("MOVE" + selecting(id) + "0,0 100,50");
        EXPECT_THAT(recordEntity(id).back().points.front() - start, IsAt(100, 50, 0));
        run("U");
    }
    EXPECT_EQ(picture(), before);
}

TEST_F(Filing, PreviousReleaseKeepsPictureAndTexts) {
    const std::vector<AcDbObjectId> ids = addAll();
    const AcDbHandle handle = ids.back().handle();
    {
        // The block closes the void again before the picture is taken.
        const auto provision = openForWrite<ZIRNVoidProvision>(ids.back());
        VoidProvisionData data;
        provision->getProvisionData(data);
        data.note = u"Käytävä";
        provision->setProvisionData(data);
        provision->variablesForWrite().set(Var::kDescription, u"Käytävä");
    }
    const std::string before = picture();
    run(std::string("SAVEAS Previous ") + kDrawing);
    StoredDrawing file(kDrawing);
    for (const AcDbObjectId id : ids) {
        EXPECT_THAT(file[id.handle()].stream(),
                    StartsWith(Stream().i16(id == ids.back() ? 20076 : 20054).bytes()));
    }

    restartAndOpen();
    EXPECT_EQ(picture(), before);
    EXPECT_EQ(openForRead<ZIRNVoidProvision>(idOf(handle))->variables().get(Var::kDescription),
              u"Käytävä");
}

TEST_F(Filing, NewerAndDamagedEntitiesStayAsTheyAre) {
    const Layout newer{20086, kUtf8Word};
    const std::pair<const char*, Stream> streams[] = {
        {"ZIRNFlowArrow", arrowStream(newer)},
        {"ZIRNVoidProvision", voidStream(newer)},
        {"ZIRNSectionMark", markStream(newer)},
        {"ZIRNSection", sectionStream(newer)},
        {"ZIRNSectionPart", partStream(newer)},
        {"ZIRNFlowArrow", arrowHead(20085).i32(0x7FFFFFFF)},
        {"ZIRNVoidProvision", Stream().i16(20085).i32(0x7FFFFFFF)},
        {"ZIRNSection", Stream().i16(20085).zeros(4 * 24 + 12).i32(0x7FFFFFFF)},
        {"ZIRNSectionPart", Stream().i16(20085).zeros(17).softPointer().zeros(8).i32(0x7FFFFFFF)}};
    std::vector<AcDbHandle> handles;
    for (const auto& [className, stream] : streams) {
        handles.push_back(appendStoredEntity(drawing(), className, stream).handle());
    }
    saveAndRestart();
    StoredDrawing before(kDrawing);
    run("QSAVE");
    StoredDrawing after(kDrawing);

    for (const AcDbHandle handle : handles) {
        EXPECT_TRUE(openForRead(idOf(handle))->isAProxy());
        EXPECT_EQ(after[handle].fields, before[handle].fields);
    }
}

TEST_F(Filing, LongReferenceListsComeBackWhole) {
    ZIRNVoidProvision provision;
    ZIRNSectionPart part;
    AcDbObjectIdArray ids;
    for (int count = 0; count < 200; ++count) {
        ids.append(appendNew<ZIRNFlowArrow>());
        provision.addReference(ids.last());
        part.addReference(ids.last());
    }
    const auto expectWhole = [&]<class Entity>(const Entity& entity) {
        Entity copy;
        AcDbObjectIdArray read;
        // The filed bytes already begin with the common data, so asEntity is not needed here.
        requireOk(Stream().raw(filedFields(entity)).readInto(copy));
        copy.getReferences(read);
        EXPECT_EQ(read, ids);
    };
    expectWhole(provision);
    expectWhole(part);
}

TEST_F(Filing, DxfHasMarkersForArrowsAndVoidsAndNothingForSections) {
    for (const AcDbObjectId id : addAll()) {
        const auto entity = openForRead(id);
        // A cast gives null for another class, so this holds for the arrow and the void. The other
        // three must refuse and leave no group behind.
        const bool hasMarker =
            ZIRNFlowArrow::cast(entity.get()) || ZIRNVoidProvision::cast(entity.get());
        AcDbDxfFiler filer;
        EXPECT_EQ(entity->dxfOutFields(filer), hasMarker ? Acad::eOk : Acad::eInvalidResBuf);
        EXPECT_EQ(filer.groups().empty() ? "" : filer.groups().back().text,
                  hasMarker ? std::string(entity->isA()->name()) : "");
    }
}

}  // namespace
