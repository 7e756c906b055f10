#pragma once

#include <map>

#include "annotations/dim_line/dim_line.h"
#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/section/section_part.h"
#include "drawing/database_queries.h"
#include "platform/host/database/symbol_table.h"
#include "platform/host/editor/selection.h"
#include "platform/windows/files.h"
#include "store/variable_ids.h"
#include "tests/sections/picture.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/stream.h"

/// Marks, makes and updates sections by the commands of ZirnConnect. `fields` are entries of a
/// dialog, as in "label = A, depth = 3000".
class SectionFixture : public ProductFixture {
protected:
    using Ids = std::vector<AcDbObjectId>;

    static std::string dialog(std::string_view fields, std::string_view button = "OK") {
        std::string lines = "\n";
        while (!fields.empty()) {
            const std::string_view field = fields.substr(0, fields.find(", "));
            lines += "field " + std::string(field) + "\n";
            fields.remove_prefix(std::min(field.size() + 2, fields.size()));
        }
        return lines + "button " + std::string(button) + "\n";
    }

    static std::string selection(const Ids& ids) {
        std::string answers;
        for (const AcDbObjectId id : ids) {
            answers += " H " + id.handle().ascii();
        }
        return answers + " \"\" ";
    }
    static std::string selection(AcDbObjectId id) { return selection(Ids{id}); }

    /// The last word that the lines print, which is the answer of the function called.
    static int answerOf(const std::string& lines) {
        const std::string last = linesOf(run(lines)).back();
        return std::stoi(last.substr(last.rfind(' ')));
    }

    template <class Entity>
    static Ids all() {
        AcDbObjectIdArray ids;
        collectModelSpaceIds(ids, Entity::desc());
        return {ids.begin(), ids.end()};
    }
    static Ids parts() { return all<ZIRNSectionPart>(); }
    static AcDbObjectId section() { return all<ZIRNSection>().at(0); }
    static Ids withParts(AcDbObjectId frame) {
        Ids ids = parts();
        std::erase_if(ids, [&](AcDbObjectId id) {
            return openForRead<ZIRNSectionPart>(id)->section() != frame;
        });
        ids.push_back(frame);
        return ids;
    }
    /// As a selection.
    static std::string wholeSection(AcDbObjectId frame) { return selection(withParts(frame)); }
    static AcDbObjectId mark() { return all<ZIRNSectionMark>().at(0); }

    /// `picks` are the points, Enter, and for a line the point towards which it looks.
    static void addMark(std::string_view fields, const std::string& picks) {
        ASSERT_EQ(answerOf("ZIRNADDMARK \"\"" + dialog(fields) + picks), 1);
    }
    static int addSection(const std::string& onMark, const std::string& place,
                          std::string_view fields = {}) {
        return answerOf("ZIRNADDSECTION \"\" " + onMark + dialog(fields) + place);
    }
    static int update(std::string_view fields = {}, const std::string& boxAnswer = {}) {
        return answerOf("ZIRNUPDSECTION Select" + selection(section()) + dialog(fields) +
                        boxAnswer);
    }

    /// One that shows the size.
    static AcDbObjectId addLabel(const Ids& labelled, const std::string& attachPoints) {
        run("ZIRNADDDIM" + selection(labelled) + attachPoints +
            " @500,800 \"{DC}\" 175 0 0 1 0 0 0");
        return all<ZIRNDimLine>().back();
    }

    static DrawList pictureOf(const Ids& ids) {
        DrawList picture;
        for (const AcDbObjectId id : ids) {
            const DrawList drawn = recordEntity(id);
            picture.insert(picture.end(), drawn.begin(), drawn.end());
        }
        return picture;
    }
    static DrawList picture() { return pictureOf(parts()); }

    /// "C:\p\copy.dwg", as the file manager would make it of the current drawing.
    static void openFileCopy(std::string_view current = kDrawing) {
        run("QSAVE CLOSE");
        win::writeFile("C:\\p\\copy.dwg", win::readFile(current).value());
        run("OPEN C:\\p\\copy.dwg");
    }
    /// As what has come from another drawing without its mark.
    static void makeForeign() { openForWrite<ZIRNSection>(section())->setOrigin(ustr()); }

    /// The parts that show an object: one of this drawing, or of that file.
    static Ids partsOf(AcDbHandle source, std::u16string_view file = {}) {
        Ids found = parts();
        std::erase_if(found, [&](AcDbObjectId id) {
            ustr ownFile;
            AcDbHandle own;
            openForRead<ZIRNSectionPart>(id)->getSourceFile(ownFile, own);
            return own != source || ownFile != file;
        });
        return found;
    }
    static DrawList pictureOf(AcDbObjectId source) { return pictureOf(partsOf(source.handle())); }

    /// What each live entity of model space would file.
    static std::map<AcDbHandle, std::string> filed() {
        std::map<AcDbHandle, std::string> bytes;
        for (const AcDbObjectId id : modelSpaceEntities()) {
            bytes[id.handle()] = filedFields(*openForRead(id));
        }
        return bytes;
    }
};

/// A raised floor 700 km away. Picks count from its origin.
class FarFromTheOrigin : public SectionFixture {
protected:
    static constexpr AcGePoint3d kFloor{250'000'000, 670'000'000, 5000};

    FarFromTheOrigin() {
        run("NEW");
        connect("C:\\p\\b.dwg", kFloor);
        run("UCS 3point 250000000,670000000 250000001,670000000 250000000,670000001");
    }

    static AcGePoint3d onFloor(double x, double y, double level = 0) {
        return kFloor + AcGeVector3d(x, y, level);
    }
};

/// The tour's office, with a wall of its own and the outer ones in an external reference.
class OfficeSectionFixture : public SectionFixture {
protected:
    static constexpr char kFieldsOfA[] =
        "label = A, textHeight = 200, lowerLevel = -500, upperLevel = 3000, depth = 3000";
    static constexpr char kPicksOfA[] = "0,3000 10000,3000 \"\" 10000,4000";

    OfficeSectionFixture() {
        const std::string tour = readWholeFile(sourceFolder() / "examples/tour.scr");
        const std::size_t start = tour.find("; ---- Supply air");
        run(tour.substr(start, tour.find("; ---- Finding") - start));
        run(R"(NEW
            PLINE 200,0 9800,0 9800,8000 200,8000 Close
            CHPROP Last "" Thickness 2800 ""
            SAVEAS C:\p\walls.dwg
            CLOSE
            XREF Attach C:\p\walls.dwg 0,0 1 1 0
            LINE 4000,0 4000,3500 ""
            CHPROP Last "" Thickness 2800 "")");
    }

    static void addSectionA(std::string_view fields = {}) {
        addMark(kFieldsOfA, kPicksOfA);
        ASSERT_EQ(addSection("1500,3000", "0,-5000", fields), 1);
    }

    /// What the tour has kept under a name.
    static AcDbObjectId named(const std::string& name) {
        AcDbObjectIdArray ids;
        run("SELECT H $" + name + " \"\"");
        acedSSGet("I", {}, nullptr, ids);
        return ids.at(0);
    }

    static void moveBranchAndEraseDamper() {
        run("MOVE H $branch H $terminal \"\" 0,0,0 500,0,0 ERASE H $extractDamper \"\"");
    }
};
