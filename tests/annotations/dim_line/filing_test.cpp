/*
 * Checks how dimension lines and property lines are filed: byte layouts, old versions, round trips
 * through saved drawings, and data that cannot be read. OldLine builds the bytes of a line at a
 * chosen version. read() passes them through a memory filer, while appendStoredEntity() puts them
 * into a drawing for tests that save and restart. Tests that return to a line after a restart keep
 * its handle and look the id up again, because object ids do not outlive the session.
 */
#include "annotations/dim_line/property_line.h"
#include "platform/host/database/proxy.h"
#include "platform/host/geometry/angle.h"
#include "tests/annotations/dim_line/dim_line_fixture.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/stream.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

/// A line without objects, in the layout of its version; 0 is the one without a version.
struct OldLine {
    int version = 20085;
    std::string text{};
    double height = 50;
    double angle = 0;
    int kind = 0;
    int pointCount = 0;
    // An empty list with a 32-bit count. Versions 20011 to 20053 have a 16-bit count and need
    // their own value here.
    Stream variables = Stream().i32(0);

    // Nothing in the stream names a field, so the order is the layout. Version 20054 adds the two
    // vectors and 20011 the variables; at 20000 the stream ends with the i8.
    Stream stream() const {
        Stream fields;
        fields.text32(text).i16(7).f64(height).f64(angle).xyz(0, 0, 0).i16(7);
        // A line without a version has flags without 0x1000, and no number follows them.
        if (version == 0) {
            fields.u32(0);
        } else {
            fields.u32(0x1000).i16(version);
        }
        if (version >= 20054) {
            fields.xyz(1, 0, 0).xyz(0, 0, 1);
        }
        fields.hardPointer().i16(kind).i32(pointCount).i32(0).i8(0);
        return version >= 20011 ? fields.then(variables) : fields;
    }
};

// The leading 11 counts the pairs of key and value that follow: four small integers, two doubles,
// three triples and two pointers. A further pair needs a higher count.
Stream storeOfANewLine() {
    Stream store;
    store.i32(11).i32(1002).u8(1).i32(2050).i16(2).i32(2056).i16(-3).i32(2069).i16(-3);
    store.i32(5001).f64(50).i32(5002).f64(1);
    store.i32(8050).xyz(0, 0, 0).i32(8052).xyz(0, 0, 0).i32(8053).xyz(0, 0, 0);
    return store.i32(11000).hardPointer().i32(11002).hardPointer();
}

class DimLineFiling : public DimLineFixture {
protected:
    // The common entity fields go in first because dwgInFields() expects them ahead of the line's
    // own. Bytes left over count as damage even after eOk, so a reader that stops short of the end
    // fails the test.
    static Acad::ErrorStatus read(const Stream& stream, AcDbEntity& entity) {
        AcDbMemoryFiler filer;
        writeDefaultEntityFields(filer);
        stream(filer);
        filer.seek(0);
        const Acad::ErrorStatus status = entity.dwgInFields(filer);
        return status == Acad::eOk && filer.bytesLeft() > 0 ? Acad::eDamagedData : status;
    }

    static std::string ownFields(const AcDbEntity& entity) {
        // The qualified call files the base class part alone; its length tells where the line's
        // own fields begin.
        AcDbMemoryFiler common;
        entity.AcDbEntity::dwgOutFields(common);
        return filedFields(entity).substr(common.bytes().size());
    }

    static ustr templateOf(const ZIRNDimLine& line) {
        ustr text;
        line.getTextPart(text, ZIRNDimLine::kWholeText);
        return text;
    }

    /// What the user sees of a line, but for its handle.
    static std::string appearance(AcDbHandle line) {
        std::string seen = run("LIST Handle " + line.ascii() + " \"\"");
        for (const DrawnPrimitive& primitive : recordEntity(idOf(line))) {
            seen += describe(primitive) + '\n';
        }
        return seen;
    }
};

TEST_F(DimLineFiling, WritesBothLayouts) {
    ZIRNDimLine line;
    line.setTextPart(u"Käytävä", 0);
    // The store is the same in both layouts. The text is not: ä is C3 A4 at 20085 and the single
    // byte E4 at 20054.
    const Stream store = storeOfANewLine();

    EXPECT_EQ(ownFields(line), (OldLine{.text = "Käytävä", .variables = store}.stream().bytes()));
    const PreviousReleaseScope previous;
    EXPECT_EQ(ownFields(line),
              (OldLine{.version = 20054, .text = "K\xE4yt\xE4v\xE4", .variables = store}
                   .stream()
                   .bytes()));
}

TEST_F(DimLineFiling, ReadsEveryVersionIntoAUsedLine) {
    // The versions sit on both sides of each change: 9901 ends the height factor, 20011 brings the
    // variables, 20054 the vectors and 32-bit counts, 20055 UTF-8 text.
    const std::pair<int, const char*> versions[] = {
        {0, "\xE4"},     {9900, "\xE4"},  {9901, "\xE4"}, {20010, "\xE4"}, {20011, "\xE4"},
        {20053, "\xE4"}, {20054, "\xE4"}, {20055, "ä"},   {20085, "ä"},
    };
    for (const auto& [version, bytes] : versions) {
        SCOPED_TRACE(version);
        ZIRNDimLine line;
        // Gives the read something to reset: values from before it must not show through.
        line.setVertices({{1, 2, 3}});
        line.setScale(3);
        const Stream noVariables = version < 20054 ? Stream().i16(0) : Stream().i32(0);

        const OldLine old{
            .version = version, .text = bytes, .height = 2, .kind = 1, .variables = noVariables};
        ASSERT_EQ(read(old.stream(), line), Acad::eOk);

        double scale = 0;
        line.scale(&scale);
        EXPECT_EQ(scale, 1);
        EXPECT_TRUE(line.vertices().empty());
        EXPECT_EQ(templateOf(line), u"ä");
        // Before 9901 the flags gain 0x400 and the filed height is a factor of 175, so 2 becomes
        // 350.
        EXPECT_EQ(line.flags(), version < 9901 ? 0x1400U : 0x1000U);
        EXPECT_EQ(line.textHeight(), version < 9901 ? 350 : 2);
    }
}

TEST_F(DimLineFiling, AngleOfAnOldLineBecomesItsFrame) {
    ZIRNDimLine line;
    // Version 20000 has no vectors, so the frame comes from the angle: a quarter turn about Z
    // takes X to (0, 1, 0) and Y to (-1, 0, 0). getAxes() gives the normal first.
    ASSERT_EQ(read(OldLine{.version = 20000, .angle = AcGe::kHalfPi}.stream(), line), Acad::eOk);

    AcGeVector3d frame[3];
    EXPECT_TRUE(line.getAxes(frame[0], frame[1], frame[2]));
    EXPECT_THAT(frame, ElementsAre(IsAt(0, 0, 1), IsAt(0, 1, 0), IsAt(-1, 0, 0)));
    EXPECT_THAT(line.xDirection(), IsAt(0, 1, 0));
}

TEST_F(DimLineFiling, HeightThatWasAFactorSurvivesSaving) {
    std::vector<AcDbHandle> lines;
    for (const int version : {0, 9900}) {
        const Stream old = OldLine{.version = version, .height = 1}.stream();
        lines.push_back(appendStoredEntity(drawing(), "ZIRNDimLine", old).handle());
    }
    // The second round reads what the first one saved. Applying the factor again would turn 175
    // into 30625.
    for (int saves = 0; saves < 2; ++saves) {
        saveAndRestart();
        for (const AcDbHandle line : lines) {
            EXPECT_EQ(openForRead<ZIRNDimLine>(idOf(line))->textHeight(), 175);
        }
    }
}

TEST_F(DimLineFiling, NewerAndDamagedLinesStayAsTheyAre) {
    // Each case breaks one thing: a version one above 20085, a count with no entries behind it, or
    // a huge number where the text of the property line begins.
    const std::pair<const char*, Stream> cases[] = {
        {"ZIRNDimLine", OldLine{.version = 20086}.stream()},
        {"ZIRNDimLine", OldLine{.pointCount = 0x7FFFFFFF}.stream()},
        {"ZIRNDimLine", OldLine{.variables = Stream().i32(1)}.stream()},
        {"ZIRNPropertyLine", OldLine{.version = 20086}.stream().text32("a").f64(1)},
        {"ZIRNPropertyLine", OldLine{}.stream().i32(0x7FFFFFFF).f64(1)},
    };
    std::vector<AcDbHandle> lines;
    for (const auto& [className, stream] : cases) {
        lines.push_back(appendStoredEntity(drawing(), className, stream).handle());
    }
    saveAndRestart();
    // Writes the lines once more while the drawing holds them as proxies.
    run("QSAVE");

    StoredDrawing saved(kDrawing);
    for (std::size_t index = 0; index < lines.size(); ++index) {
        EXPECT_TRUE(AcDbObjectPointer<AcDbProxyEntity>{idOf(lines[index])}) << index;
        EXPECT_EQ(saved[lines[index]].stream(), bytesFiledBy(drawing(), cases[index].second));
    }
}

TEST_F(DimLineFiling, LooksTheSameAfterUndoAndInBothReleases) {
    const std::vector<DimAttachment> ducts = threeDucts();
    const AcDbObjectId dimension = add(ducts, {1400, 1800, 0}, u"Käytävä {DC}",
                                       {.ruleUnder = 1, .leaderMode = 2, .frameStyle = 2});
    edit(dimension)->setVertices({{1000, 1500, 0}});
    const AcDbHandle line = dimension.handle();
    const AcDbHandle property =
        appendNew<ZIRNPropertyLine>(u"20 °C", AcGePoint3d(), AcGePoint3d(9, 9, 0), ducts[0].object,
                                    120)
            .handle();
    const auto both = [&] { return appearance(line) + appearance(property); };
    const std::string before = both();
    // Guards the comparisons below, as two empty strings would be equal too.
    EXPECT_THAT(before, HasSubstr("Connections : " + ducts[0].object.handle().ascii()));
    EXPECT_THAT(before, HasSubstr("position, X=1400.0000  Y=1800.0000  Z=   0.0000"));

    // Last picks the property line, the newest entity, so both lines move by 100 before U puts
    // them back.
    run("MOVE Handle " + line.ascii() + " Last \"\" 0,0 100,0 U");
    EXPECT_EQ(both(), before);
    saveAndRestart();
    EXPECT_EQ(both(), before);

    run("SAVEAS Previous " + std::string(kDrawing));
    // The degree sign is the single byte B0 in the previous release. The literal is split after it
    // because C is a hexadecimal digit and would become part of the escape.
    EXPECT_THAT(StoredDrawing(kDrawing)[property].stream(), testing::EndsWith(Stream()
                                                                                  .text32("20 \xB0"
                                                                                          "C")
                                                                                  .f64(120)
                                                                                  .bytes()));
    restartAndOpen();
    EXPECT_EQ(both(), before);
}

TEST_F(DimLineFiling, KeepsMoreObjectsThanItsListFiles) {
    std::vector<DimAttachment> ducts;
    for (int index = 0; index < 130; ++index) {
        ducts.push_back({duct(200, index * 300), {0, index * 300.0, 0}});
    }
    const AcDbHandle last = ducts.back().object.handle();
    const AcDbHandle line = add(ducts, {}, u"{DC}").handle();

    saveAndRestart();

    // The last duct has index 129, so its point lies at 129 x 300 = 38700.
    EXPECT_THAT(openForRead<ZIRNDimLine>(idOf(line))->getAttachPoint(idOf(last)),
                IsAt(0, 38700, 0));
}

TEST_F(DimLineFiling, ObjectsThatAWriteBlockLeavesBehindTakeTheirTextsAlong) {
    const std::vector<DimAttachment> ducts = threeDucts();
    // The texts pair with the ducts by position, so losing the first duct must take "a{DC};" with
    // it and leave b and c on their own ducts.
    add(ducts, {1000, 1800, 0}, u"a{DC};b{DC};c{DC}", kDimension);

    run("WBLOCK C:\\p\\piece.dwg \"\" 0,0 Last Handle " + ducts[1].object.handle().ascii() +
        " Handle " + ducts[2].object.handle().ascii() + " \"\" No");
    restartAndOpen("C:\\p\\piece.dwg");

    int lines = 0;
    for (const AcDbObjectId id : modelSpaceEntities()) {
        if (const AcDbObjectPointer<ZIRNDimLine> line{id}) {
            ++lines;
            EXPECT_EQ(templateOf(*line), u"b{DC};c{DC}");
            EXPECT_THAT(line->attachPoints(), ElementsAre(IsAt(1000, 600, 0), IsAt(1000, 1200, 0)));
        }
    }
    // Without this count the test would also pass when no line is found.
    EXPECT_EQ(lines, 1);
}

TEST_F(DimLineFiling, AutomaticDimensionOfAnOldListKeepsItsOwnDirection) {
    // The filed angle points along Y and the axes set afterwards along X, so the drawn direction
    // tells which of them wins.
    const auto textDirection = [](const Stream& variables) {
        ZIRNDimLine line;
        const OldLine old{
            .version = 20011, .text = "a", .angle = AcGe::kHalfPi, .variables = variables};
        requireOk(read(old.stream(), line));
        line.toggleFlags(DimLineFlag::kPlainText);
        line.setAxes(-AcGeVector3d::kZAxis, AcGeVector3d::kXAxis, AcGeVector3d::kYAxis);
        return only(PrimitiveKind::kText, recordEntity(line)).at(0).direction;
    };

    // Lists of this version have 16-bit counts and keys. An entry 2051 of 0 keeps the direction of
    // the angle; with an empty list the axes set later apply.
    EXPECT_THAT(textDirection(Stream().i16(1).i16(2051).i16(0)), IsAt(0, 1, 0));
    EXPECT_THAT(textDirection(Stream().i16(0)), IsAt(1, 0, 0));
}

}  // namespace
