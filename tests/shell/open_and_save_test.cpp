/*
 * Drives a scripted drawing host through saving, closing and reopening drawings, and checks what
 * the product then prints, which message boxes it raises and what ends up in the files. The tests
 * prepare a state with run() commands, by patching stored bytes or by writing objects in old
 * formats, then reopen the drawing and compare. The later fixture covers the project files that a
 * drawing carries as a packed backup and that ZIRNUNZIPPROJECT writes out again. takeBoxes() hands
 * over the boxes gathered so far and empties the list, so the place of each call decides which
 * boxes an expectation sees.
 */
#include <gmock/gmock.h>

#include <map>
#include <set>

#include "drawing/text/text_conversion.h"
#include "parts/part_line_styles.h"
#include "pathway/accessory/accessory.h"
#include "pathway/device/device.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/proxy.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/database/xref/xref.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/libraries/zpk/zpk124.h"
#include "platform/siblings/common/common_module.h"
#include "platform/windows/files.h"
#include "platform/windows/modules.h"
#include "platform/windows/paths.h"
#include "project/dwg_project.h"
#include "project/legacy/legacy_keys.h"
#include "project/working_drawing.h"
#include "project/xrefs.h"
#include "shell/open_save/project_backup.h"
#include "store/data_object.h"
#include "store/data_records.h"
#include "store/variable_ids.h"
#include "tests/shell/test_duct.h"
#include "tests/support/host/host_process.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/stream.h"

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// Compares no more than the first 20 bytes of the product's text, so whatever follows them in the
// box may differ. A shorter text is compared whole, and an empty one would match any box.
auto ShowsText(int textId) {
    return HasSubstr(wideToAstr(vyp_text(textId)).substr(0, 20));
}

// The reference points into the given StoredDrawing: changes made through it reach the disk with
// that object's writeTo(), and it must not outlive the object.
std::string& projectRecordOf(StoredDrawing& file) {
    return file[file.objectsOfClass("ZIRNDwgProject").at(0).handle].fields;
}

// Tests on the fixture's own drawing. To pose as a drawing of another release it gets one stamp
// overwritten in the saved file, since the running product writes just its current ones.
class Opening : public ProductFixture {
protected:
    /// Where the stamps of the saved record stand: its own comes first; the project's follow each
    /// other, as format, data and saved-by.
    static void patchStamp(bool ofData, std::int32_t stamp) {
        // The bytes are read and changed in memory first. The drawing is closed before the file is
        // written over, so that the next OPEN reads the patched file instead of meeting a drawing
        // that is still open.
        StoredDrawing file(kDrawing);
        std::string& bytes = projectRecordOf(file);
        // Looks for the project's format stamp 20080501 directly followed by its data stamp
        // 20080500. Adding 4 steps over the first 32-bit number to the second. The pair must match
        // what the product writes now, so a change of either stamp there has to be repeated here.
        // Offset 0 is the record's own stamp.
        const std::size_t at =
            ofData ? bytes.find(Stream().i32(20080501).i32(20080500).bytes()) + 4 : 0;
        // Four bytes replace four, so the record keeps its length and the fields behind the stamp
        // stay in place.
        bytes.replace(at, 4, Stream().i32(stamp).bytes());
        run("CLOSE");
        file.writeTo(kDrawing);
    }
};

TEST_F(Opening, AnOlderDrawingIsConvertedOnce) {
    patchStamp(/*ofData=*/true, 20070300);

    // A box is printed together with its answer, as "box ... -> ok". Matching from the answer on
    // shows that both conversions run after the box was confirmed.
    EXPECT_THAT(restartAndOpen(), EndsWith("-> ok\n"
                                           "##Conversion of insulation line types and colors...ok\n"
                                           "##Conversion of colors...ok\n"));
    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("by older Korvex version")));

    // Saving has stored the current stamps, so the next open finds nothing to convert and raises
    // no box.
    EXPECT_EQ(saveAndRestart(), "");
    EXPECT_THAT(takeBoxes(), IsEmpty());
}

TEST_F(Opening, ADrawingThatIsOpenWhenTheProductLoadsIsTakenInToo) {
    patchStamp(/*ofData=*/true, 20070609);
    restartWithoutProduct();
    // NEW makes another drawing the current one while a.dwg stays open behind it. Loading the
    // product must therefore take in the open drawings and not just the current one.
    run("OPEN C:\\p\\a.dwg\nNEW");
    loadProduct();

    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("by older Korvex version")));
    // The conversion was done while loading, so going back to the drawing prints nothing and does
    // not find it marked as modified.
    EXPECT_EQ(run("OPEN C:\\p\\a.dwg"), "");
    EXPECT_FALSE(drawing().isModified());
    EXPECT_EQ(isConnectedToCurrentProject(), ProjectConnection::kConnected);
    EXPECT_EQ(saveAndRestart(), "");
}

TEST_F(Opening, TheProductLibraryLearnsTheProjectsMarketArea) {
    run("QSAVE\nCLOSE");
    // A value that the project does not have: if the open left the library alone, "elsewhere"
    // would still be there instead of "INT".
    zpk_setMarketArea("elsewhere");

    run("OPEN C:\\p\\a.dwg");

    EXPECT_EQ(zpk_marketArea(), "INT");
}

TEST_F(Opening, TheWarningOfANewerReleaseCanBeSkippedOnce) {
    patchStamp(/*ofData=*/true, 20080600);

    // patchStamp() has closed the drawing, so NEW comes first to give the command a drawing to run
    // in. The skip is used up by the first OPEN; the second one warns again.
    run("NEW\nZIRNSKIPOPENMSG\nOPEN C:\\p\\a.dwg\nCLOSE");
    EXPECT_THAT(takeBoxes(), IsEmpty());
    run("OPEN C:\\p\\a.dwg");
    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("by newer Korvex version")));
}

TEST_F(Opening, ARecordOfANewerFormatKeepsItsBytes) {
    // Patches offset 0, the stamp of the record itself, in contrast to the data stamp of the tests
    // above.
    patchStamp(/*ofData=*/false, 20080600);
    StoredDrawing before(kDrawing);

    restartAndOpen();
    EXPECT_THAT(takeBoxes(), ElementsAre(ShowsText(8910)));
    // Changes a preference before saving, so that a product that did rewrite the record would
    // leave different bytes. The comparison below expects the record to be carried through the
    // save untouched.
    run("ZIRNVPO\ncheck 42\npress 1\nQSAVE");

    StoredDrawing after(kDrawing);
    EXPECT_EQ(projectRecordOf(after), projectRecordOf(before));
}

TEST_F(Opening, AReferenceHasItsProjectUntilItIsDetached) {
    run("NEW");
    connect("C:\\p\\b.dwg", {0, 0, 2800});
    // CLOSE leaves b.dwg and returns to the drawing opened earlier, which then takes b.dwg in as a
    // reference.
    run("CLOSE\nXREF Attach C:\\p\\b.dwg 0,0 1 1 0");
    EXPECT_EQ(XRefProjectCache::size(), 1u);

    run("XREF Detach b");
    EXPECT_EQ(XRefProjectCache::size(), 0u);
}

TEST_F(Opening, ThePartsOfAReferenceStayProxiesWhileThePreferencesSaySo) {
    run("NEW");
    connect("C:\\p\\b.dwg");
    const AcDbHandle duct = appendDuct().handle();
    run("QSAVE\nCLOSE\nSETVAR XLOADCTL 2\nXREF Attach C:\\p\\b.dwg 0,0 1 1 0");
    // Evaluated anew at each call, because the reference is loaded again after a restart and gets
    // another database. The handle finds the same duct there, while an object id would not
    // survive. Entry 0 of the graph is the host drawing itself, so the reference is entry 1.
    const auto isProxy = [&] {
        const AcDbDatabase* reference = acedGetCurDwgXrefGraph().at(1).database;
        return AcDbProxy::of(openForRead(reference->idOfHandle(duct)).get()) != nullptr;
    };
    EXPECT_FALSE(isProxy());

    run("ZIRNDWGPREF\ncheck 209\npress 1");
    EXPECT_THAT(takeBoxes(), ElementsAre(ShowsText(42029), HasSubstr("Some xrefs are attached")));
    // The preference is judged after a reopen, when the reference is loaded again; the boxes
    // before it belong to the change itself.
    saveAndRestart();
    EXPECT_TRUE(isProxy());

    run("ZIRNDWGPREF\nuncheck 209\npress 1");
    saveAndRestart();
    EXPECT_FALSE(isProxy());
}

TEST_F(Opening, WithoutTheProductThePartsLookAsAtTheLastSave) {
    const AcDbHandle duct = appendDuct().handle();
    run("QSAVE");
    std::set<std::string> pictures{StoredDrawing(kDrawing)[duct].graphics};

    for (const std::string change : {"VIEW Left", "ZIRNCHVM On D 3D"}) {
        run(change + "\nQSAVE");
        // insert() reports false for a picture that is already in the set. With the one saved at
        // the start, the two changes must therefore lead to three different pictures of the duct,
        // which shows that a save renews the stored graphics.
        EXPECT_TRUE(pictures.insert(StoredDrawing(kDrawing)[duct].graphics).second) << change;
    }
}

TEST_F(Opening, ASaveTellsThatOnlyASliceIsVisible) {
    appendDuct();
    const auto tells = HasSubstr("Only a slice of the drawing is visible");

    run("ZIRNCLR 9000,0 9000,500");
    EXPECT_THAT(run("QSAVE"), tells);
    // While the slice is set, QSAVE prints the notice but AUTOSAVE stays silent. After ZIRNUCLR,
    // QSAVE is silent as well.
    EXPECT_THAT(run("AUTOSAVE"), Not(tells));
    EXPECT_THAT(restartAndOpen() + run("QSAVE"), tells);

    run("ZIRNUCLR");
    EXPECT_THAT(run("QSAVE"), Not(tells));
}

// Builds drawings as older releases stored them, by writing objects of the old layout into the
// open drawing. The tests save it under another name and open it again, so that the product reads
// the objects from a file.
class OldDrawing : public LoadedProductFixture {
protected:
    /// Answers the product's dictionary, which then holds the old project's main object.
    static AcDbObjectId addOldProject(std::int32_t stamp) {
        AcDbObjectId dictionary;
        // setAt() returns the id of the new dictionary through its last argument. The pointers are
        // temporaries that end with the statement, so the dictionary is free again when
        // addStoredObject() puts the data into it.
        openForWrite<AcDbDictionary>(drawing().namedObjectsDictionaryId())
            ->setAt(kProjectDictionaryKey, acdbNewObject<AcDbDictionary>().get(), dictionary);
        Stream data;
        // The old layout is positional: width and order of each value matter, and leaving one out
        // shifts all that follow. The name takes 256 bytes whatever its length. "Old", 301 and 4
        // are found again by the tests as project name, settingWord and defaultColor.
        data.i32(stamp).padded("Old", 256).i16(7).xyz(1, 2, 3).xyz(4, 0, 0).f64(150);
        data.raw("\2\1\1\2").hardPointer().hardPointer().hardPointer().hardPointer();
        data.i16(5).i16(2000).i16(301).i16(4).i16(0).hardPointer().f64(2.5).zeros(60);
        addStoredObject(dictionary, LegacyKey::kData, "ZIRNDWG", data);
        return dictionary;
    }
};

TEST_F(OldDrawing, Of1999HasItsPartsBroughtUpToDate) {
    addOldProject(19990300);
    appendDuct();
    run("SAVEAS C:\\old.dwg");

    // Stamp 19990300 calls for the Talox2D conversion. The drawing with stamp 20000500 further
    // down must open without it.
    EXPECT_THAT(restartAndOpen("C:\\old.dwg"),
                HasSubstr("Automatic conversion to Talox2D format...ok\n"));
    EXPECT_EQ(saveAndRestart(), "");
}

TEST_F(OldDrawing, Of1999KeepsItsProjectWhenItIsOpenedBeforeTheProduct) {
    addOldProject(19990300);
    run("SAVEAS C:\\old.dwg");
    restartWithoutProduct();

    // The line gives the U below something to undo from the time before the product was loaded.
    run("OPEN C:\\old.dwg\nLINE 0,0 1,1 \"\"");
    loadProduct();
    // Undoing right after loading must not take the project away with it: its name has to be there
    // still after the save and restart.
    run("U");

    EXPECT_EQ(saveAndRestart(), "");
    EXPECT_EQ(project().projectName(), u"Old");
}

TEST_F(OldDrawing, OfAnUnknownFormatWarnsAtEveryOpen) {
    addOldProject(19970100);
    run("SAVEAS C:\\old.dwg");

    restartAndOpen("C:\\old.dwg");
    EXPECT_THAT(takeBoxes(), ElementsAre(ShowsText(8910)));
    // The stamp 19970100 belongs to no format that the product can convert. The old data is left
    // as it is, so saving does not end the warning and the box comes back at the next open.
    EXPECT_THAT(run("ZIRNDSB"), HasSubstr("not saved by any Korvex version"));
    saveAndRestart();
    EXPECT_THAT(takeBoxes(), ElementsAre(ShowsText(8910)));
}

TEST_F(OldDrawing, Of2000BringsItsSystemsAndOptionsInObjectsOfTheirOwn) {
    const AcDbObjectId dictionary = addOldProject(20000500);
    // In this format the systems and the water options are separate objects beside the main one,
    // each starting with a stamp of its own. The name "T1" and the colour 3 are read back through
    // project() below.
    addStoredObject(dictionary, LegacyKey::kSystems, "ZIRNDWSYS",
                    Stream().i32(19991100).i16(1).i16(4).i16(1).i16(2).i16(3).padded("T1", 10));
    addStoredObject(dictionary, LegacyKey::kWater, "ZIRNDW2",
                    Stream().i32(19991100).i16(3).zeros(143));
    run("SAVEAS C:\\old.dwg");

    EXPECT_THAT(restartAndOpen("C:\\old.dwg"), Not(HasSubstr("Talox2D")));
    // The version comes from the stamp: 20000500 is shown as year 2000 and month 05, without the
    // last two digits.
    EXPECT_EQ(run("ZIRNDSB"), "\nDrawing is saved by version 2000.05\n");

    EXPECT_EQ(saveAndRestart(), "");
    EXPECT_EQ(project().record().settingWord, 301);
    EXPECT_EQ(project().record().defaultColor, 4);
    EXPECT_EQ(project().options().drawSectionMarkBoundary, 1);
    EXPECT_EQ(project().systemName(0), u"T1");
    EXPECT_EQ(project().systemColor(4, SystemType::kCirculationWater), 3);
    EXPECT_EQ(project().record().optionBlocks.water.first, 3);
    // Their content now lives in the project record, so the old objects must be gone; left in
    // place they would be a second, outdated source.
    EXPECT_TRUE(findProjectObject(LegacyKey::kSystems).isNull());
    EXPECT_TRUE(findProjectObject(LegacyKey::kWater).isNull());
}

TEST_F(OldDrawing, Of2004GetsEveryConversionAlsoOnLockedLayers) {
    addStoredObject(addOldProject(20010100), LegacyKey::kKeyedValues, "ZIRN2001",
                    Stream().i32(20040600).i32(20040600).i32(20040600).i16(0).i16(0));
    const AcDbObjectId ductId = appendDuct();
    // Handles are noted because object ids hold only for the running session, while a handle is
    // stored with the drawing and finds the object again after the reopen.
    const AcDbHandle duct = ductId.handle();
    const AcDbHandle grille = appendNew<ZIRNPathwayDevice>().handle();
    const AcDbHandle accessory = appendNew<ZIRNAccessory>().handle();
    {
        // The block closes the duct before the drawing is saved. It also ends the local name
        // "run", which hides the fixture's run() that is called next.
        const auto run = openForWrite<ZIRNPathwayObject>(ductId);
        run->setFirstColour(0, Presentation::kDoubleLine);
        // Grille and accessory both go into the list of accessories, as in the old format. The
        // conversion has to sort them: the grille is expected among the devices below and the
        // accessory alone stays.
        run->addAttachedAccessory(idOf(grille));
        run->addAttachedAccessory(idOf(accessory));
        run->setLayer(makeLayer("Locked"));
    }
    // The layer is locked after the duct has been put on it, so that the conversions meet a part
    // they could not change in the ordinary way.
    run("LAYER LOck Locked \"\"\nSAVEAS C:\\old.dwg");

    const std::string printed = restartAndOpen("C:\\old.dwg");

    // Three conversions are printed before the box and four after its answer, so the two matches
    // together fix the order around the box.
    EXPECT_THAT(printed,
                testing::StartsWith("Project conversion to 2005.4 format...ok\n"
                                    "Grille conversion to 2005.4 format...ok\n"
                                    "Conversion from DataObject to DataObject2...ok\nbox "));
    EXPECT_THAT(printed, EndsWith("-> ok\n##Conversion of hide models...ok\n"
                                  "##Conversion of line types and colors...ok\n"
                                  "##Conversion of insulation line types and colors...ok\n"
                                  "##Conversion of colors...ok\n"));
    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("will be converted to new format")));

    EXPECT_EQ(saveAndRestart(), "");
    EXPECT_THAT(takeBoxes(), IsEmpty());
    EXPECT_EQ(project().options().realDiameterAbove, 50.0);
    EXPECT_TRUE(findProjectObject(LegacyKey::kData).isNull());
    EXPECT_TRUE(findProjectObject(LegacyKey::kKeyedValues).isNull());

    const auto converted = openForRead<ZIRNPathwayObject>(idOf(duct));
    // However the conversion got at the duct, the user's lock must be in force again afterwards.
    EXPECT_TRUE(openForRead<AcDbLayerTableRecord>(converted->layerId())->isLocked());
    AcDbObjectIdArray devices;
    AcDbObjectIdArray accessories;
    converted->getAttachedDevices(devices);
    converted->getAttachedAccessories(accessories);
    EXPECT_THAT(devices, ElementsAre(idOf(grille)));
    EXPECT_THAT(accessories, ElementsAre(idOf(accessory)));
    za2optionstype display;
    PartLineStyles styles;
    converted->getDisplayTraits(display, Presentation::kDoubleLine, &styles);
    // The colour was set to 0 for the double line before saving; the converted part answers 7 for
    // its outline.
    EXPECT_EQ(styles.colours[PartLineStyles::kOutline], 7);
}

/// Of the open drawing, whose name only serves the message.
MATCHER_P(IsConnectedTo, projectFile, "") {
    *result_listener << "works with \"" << wideToAstr(vyp_projectFilePath()) << '"';
    // Being connected does not suffice: a copied drawing could still be working with the project
    // it came from. Hence the path is compared too.
    return isConnectedToCurrentProject() == ProjectConnection::kConnected &&
           win::isSamePath(vyp_projectFilePath(), projectFile);
}

class Backup : public ProductFixture {
protected:
    // Returns a copy, which a later save cannot change, so that backups from before and after can
    // be compared. The drawing must hold a backup, since the result of find() is dereferenced.
    static ByteBlock storedBlob() {
        return *openForRead<DataObject2>(findDataRecord(kProjectBackupRecord))
                    ->store()
                    .find(Var::kProjectBackup);
    }

    // Replaces the blob in the open drawing; ZIRNUNZIPPROJECT sees it at once, without a save.
    static void storeBlob(std::string_view blob) {
        openForWrite<DataObject2>(findDataRecord(kProjectBackupRecord))
            ->storeForWrite()
            .set(Var::kProjectBackup, ByteBlock(blob.begin(), blob.end()));
    }

    // A file on disk and the folder it gets inside the archive; with no folder it lies at the top,
    // as in a real backup.
    struct Packed {
        const char16_t* file;
        const char16_t* folder = u"";
    };

    // Packs with the product's own zip library and converts the archive the way a save does, so
    // that the blobs differ from real ones in their entries alone. The first entry creates the
    // archive and the others are added to it.
    static std::string blobOf(std::initializer_list<Packed> entries) {
        const auto addFile = win::findExport<decltype(ZipArchive_AddFileW)>(
            win::moduleByName("DEVurize16.ved"), "ZipArchive_AddFileW");
        int mode = kZipCreate;
        for (const Packed& entry : entries) {
            EXPECT_TRUE(addFile(u"C:\\packed.zip", entry.folder, entry.file, mode));
            mode = kZipAdd;
        }
        std::string blob;
        EXPECT_TRUE(readFileAsBackupBlob("C:\\packed.zip", blob));
        return blob;
    }

    /// Noon of a day in May 2008.
    static std::uint64_t dateOf(int day) {
        // The base is noon UTC of 30 April 2008, so day 1 gives 1'209'643'200, noon of 1 May. Noon
        // keeps the calendar date the same in time zones some hours away, which matters where a
        // box shows the date.
        return win::fileTimeOf(1'209'556'800 + day * 24 * 60 * 60);
    }

    /// Gives the open project a state of its own, as if it had been changed on that day.
    static void changeProject(int day) {
        // ASSERT_TRUE leaves this helper only; the calling test would go on.
        ASSERT_TRUE(Catalogue::current().change(
            [&](CatalogueContent& office) { office.project.userTexts[0] = std::to_string(day); }));
        // Comes after the change, which writes the files and would set their times to now. All
        // files of the project get the same date.
        for (const std::string& file : Catalogue::filesOf(kProjectFile)) {
            win::setLastChangeTime(file, dateOf(day));
        }
    }

    static std::string stateOf(const std::string& projectFile) {
        // Reads the file from disk, independent of the project that the current drawing has
        // loaded.
        return Catalogue::read(projectFile).value().content().project.userTexts[0];
    }

    /// Opens a copy of the drawing where no project is known.
    void sendAlone() {
        win::createFolder("C:\\alone");
        win::writeFile("C:\\alone\\a.dwg", *win::readFile(kDrawing));
        restartAndOpen("C:\\alone\\a.dwg");
    }
};

TEST_F(Backup, ADrawingSentAloneGivesItsProjectFilesBack) {
    const std::string inFolder = kDrawing;
    const std::string below = "C:\\p\\plans\\b.dwg";
    const std::string outside = "C:\\q\\c.dwg";
    run("NEW");
    connect(below);
    win::createFolder("C:\\q");
    run("NEW\nSAVEAS C:\\q\\c.dwg\nZIRNCONNECT C:\\p\\office.epj 2 0,0,2800 1,0,0");
    std::map<std::string, int> daysOfSaving = {{inFolder, 1}, {below, 2}, {outside, 3}};
    // Each drawing is saved right after the project received the state of its day, so the three
    // backups hold the states 1, 2 and 3.
    for (const auto& [drawing, day] : daysOfSaving) {
        run("OPEN " + drawing);
        changeProject(day);
        run("QSAVE");
    }
    struct Sent {
        std::string drawing;
        std::string arrivesAs;
    };
    // Covers a drawing from each place, a renamed copy, all three from oldest to newest and the
    // reverse, and two copies of the same drawing.
    const std::vector<Sent> parcels[] = {
        {{inFolder, "a.dwg"}},
        {{below, "b.dwg"}},
        {{outside, "c.dwg"}},
        {{inFolder, "a (1).dwg"}},
        {{inFolder, "a.dwg"}, {below, "b.dwg"}, {outside, "c.dwg"}},
        {{outside, "c.dwg"}, {below, "b.dwg"}, {inFolder, "a.dwg"}},
        {{below, "b.dwg"}, {below, "b (1).dwg"}},
    };
    for (const std::vector<Sent>& parcel : parcels) {
        const std::string folder = formatText("C:\\alone%d\\", &parcel - parcels);
        SCOPED_TRACE(folder);
        win::createFolder(folder);
        for (const Sent& sent : parcel) {
            win::writeFile(folder + sent.arrivesAs, *win::readFile(sent.drawing));
        }
        const std::string project = folder + "office.epj";
        int newest = 0;
        for (const Sent& sent : parcel) {
            const int day = daysOfSaving[sent.drawing];
            restartAndOpen(folder + sent.arrivesAs);
            // After the first drawing the folder already holds project files, and the command asks
            // before it deals with them; hence the answer from then on.
            run(newest > 0 ? "ZIRNUNZIPPROJECT\nanswer yes" : "ZIRNUNZIPPROJECT");
            // A backup replaces the files only if it is newer. In the order c, b, a, day 3 is
            // restored, then 2 and 1 leave the files alone. For two copies of b.dwg the second has
            // day 2 against 2, which is not newer. back() skips the question that may come before.
            EXPECT_THAT(takeBoxes().back(),
                        HasSubstr(day > newest ? "have been restored" : "left as they are"));
            EXPECT_THAT(sent.arrivesAs, IsConnectedTo(project));
            newest = std::max(newest, day);
            EXPECT_EQ(stateOf(project), std::to_string(newest));
        }
        // A second round after all restores: unpacking for one drawing must not have cost another
        // its connection or its floor. c.dwg was connected to floor 2, the others to floor 1.
        for (const Sent& sent : parcel) {
            restartAndOpen(folder + sent.arrivesAs);
            EXPECT_THAT(sent.arrivesAs, IsConnectedTo(project));
            EXPECT_EQ(vyp_currentFloorId(), sent.drawing == outside ? 2 : 1);
        }
        EXPECT_EQ(win::readFile(folder + "office.zpk"), win::readFile("C:\\p\\office.zpk"));
    }
    // The originals must still work with the original project, untouched by what was unpacked for
    // the copies.
    for (const std::string& drawing : {inFolder, below, outside}) {
        restartAndOpen(drawing);
        EXPECT_THAT(drawing, IsConnectedTo(kProjectFile));
    }
}

TEST_F(Backup, ADisconnectedDrawingStaysSoWhicheverRestoresTheProject) {
    run("NEW");
    connect("C:\\p\\b.dwg");
    run("OPEN C:\\p\\a.dwg");
    appendDuct();
    // Saved once connected and once after ZIRNDPRJ, so a.dwg is disconnected on disk while b.dwg
    // keeps its connection. The loop restores from either drawing and expects both states to last.
    run("QSAVE\nZIRNDPRJ\nQSAVE");
    for (const std::string drawing : {"C:\\p\\a.dwg", "C:\\p\\b.dwg"}) {
        restartAndOpen(drawing);
        run("ZIRNUNZIPPROJECT\nanswer yes");
        restartAndOpen("C:\\p\\a.dwg");
        EXPECT_NE(isConnectedToCurrentProject(), ProjectConnection::kConnected) << drawing;
        restartAndOpen("C:\\p\\b.dwg");
        EXPECT_EQ(isConnectedToCurrentProject(), ProjectConnection::kConnected) << drawing;
    }
}

TEST_F(Backup, ADrawingThatWasConnectedSinceStaysListedWhereTheProjectWasDamaged) {
    // Saved before b.dwg is connected, so the backup in a.dwg does not know of b.dwg. Its entry
    // has to come from the damaged project file.
    run("QSAVE\nNEW");
    connect("C:\\p\\b.dwg");
    const std::string whole = *win::readFile(kProjectFile);
    std::string typo = whole;
    typo.replace(typo.find("998.2"), 5, "998,2");
    std::string lostCell = whole;
    lostCell.erase(lostCell.find("|998.2"), 1);
    // Three kinds of damage: a decimal comma in a number, a missing separator between two cells,
    // and a file cut to two thirds. Each is made from the whole text, so no round depends on what
    // the one before restored.
    for (const std::string& damaged : {typo, lostCell, whole.substr(0, whole.size() * 2 / 3)}) {
        SCOPED_TRACE(damaged.size());
        win::writeFile(kProjectFile, damaged);
        restartAndOpen("C:\\p\\a.dwg");

        run("ZIRNUNZIPPROJECT\nanswer yes");

        restartAndOpen("C:\\p\\b.dwg");
        EXPECT_THAT("b.dwg", IsConnectedTo(kProjectFile));
    }
}

TEST_F(Backup, ASafetyCopyKeepsNoDrawingOfADamagedProjectThatIsRestored) {
    run("QSAVE");
    for (const std::string& file : Catalogue::filesOf(kProjectFile)) {
        const std::string text = *win::readFile(file);
        // The copy beside the project stays whole while the project itself is cut to an eighth.
        // After the restore the drawing must belong to the project and not to the readable copy.
        win::writeFile("C:\\p\\copy" + win::extensionOf(file), text);
        win::writeFile(file, text.substr(0, text.size() / 8));
    }
    restartAndOpen(kDrawing);

    run("ZIRNUNZIPPROJECT\nanswer yes");

    EXPECT_THAT(kDrawing, IsConnectedTo(kProjectFile));
}

TEST_F(Backup, OfAProjectAboveTheFolderNothingIsTaken) {
    // Listed by its full path, which the packed files have too.
    run("NEW");
    connect("C:\\q\\c.dwg");

    run("CLOSE");
    // With another settings folder the product starts without what it had remembered, as on a
    // colleague's computer.
    win::setSettingsFolder("C:\\colleague");

    run("OPEN C:\\q\\c.dwg\nZIRNUNZIPPROJECT");
    // The files are unpacked beside the drawing, yet the drawing keeps to the project in C:\p that
    // lists it by its full path.
    EXPECT_TRUE(win::fileExists("C:\\q\\office.epj"));
    EXPECT_THAT("c.dwg", IsConnectedTo(kProjectFile));

    run("CLOSE\nOPEN C:\\q\\c.dwg");
    EXPECT_THAT("c.dwg", IsConnectedTo(kProjectFile));

    const std::string whole = *win::readFile(kProjectFile);
    // With the listed project cut in half, the drawing is restored and saved. Once the whole file
    // is back, it must win again over the copy beside the drawing.
    win::writeFile(kProjectFile, whole.substr(0, whole.size() / 2));
    run("CLOSE\nOPEN C:\\q\\c.dwg\nZIRNUNZIPPROJECT\nanswer yes\nQSAVE");
    win::writeFile(kProjectFile, whole);
    run("CLOSE\nOPEN C:\\q\\c.dwg");
    EXPECT_THAT("c.dwg", IsConnectedTo(kProjectFile));
}

TEST_F(Backup, AnOldDrawingAtHomeIsAskedForItsProjectBeforeItUnpacksOne) {
    const std::string drawings[] = {"C:\\q\\c.dwg", "C:\\q\\d.dwg"};
    for (const std::string& path : drawings) {
        run("NEW");
        connect(path);
        run("CLOSE");
        // Older ones know only the name.
        AcDbDatabase old(/*buildDefaultDrawing=*/false);
        requireOk(old.readDwgFile(path, AcDb::kDenyWrite));
        {
            // The inner block closes the record before the database is saved.
            const auto record = openProjectRecord(&old);
            requireOk(record->upgradeOpen());
            QVar2& variables = record->projectForWrite().variables();
            variables.erase(Var::kProjectFile);
            variables.erase(Var::kProjectFolder);
        }
        requireOk(old.saveAs(path));
    }
    win::setSettingsFolder("C:\\colleague");

    run("OPEN " + drawings[0]);
    // The answer has to be waiting before the command opens the dialog. Since it names the
    // project, the drawing is connected there and nothing is unpacked.
    LibraryDialogScript::push({{{"project", kProjectFile}}, 0});
    run("ZIRNUNZIPPROJECT");
    EXPECT_THAT(drawings[0], IsConnectedTo(kProjectFile));
    EXPECT_FALSE(win::fileExists("C:\\q\\office.epj"));

    // Another settings folder again, so that the choice made for the first drawing is not
    // remembered. This time no project is chosen, and the backup is unpacked beside the drawing;
    // the new project lists d.dwg and not c.dwg.
    win::setSettingsFolder("C:\\other");
    run("OPEN " + drawings[1] + "\nZIRNUNZIPPROJECT");
    EXPECT_THAT(drawings[1], IsConnectedTo("C:\\q\\office.epj"));
    EXPECT_TRUE(vyp_listsDrawing(drawings[1]));
    EXPECT_FALSE(vyp_listsDrawing(drawings[0]));
}

TEST_F(Backup, ARevisionCarriesTheProjectOfItsLastSave) {
    changeProject(1);
    run("QSAVE\nSAVEAS C:\\p\\a_B.dwg");
    changeProject(2);
    // SAVEAS has made a_B.dwg the current drawing, so this save puts state 2 into it, while a.dwg
    // keeps the backup with state 1.
    run("QSAVE");
    win::createFolder("C:\\mail");
    win::writeFile("C:\\mail\\a_B.dwg", *win::readFile("C:\\p\\a_B.dwg"));
    restartAndOpen("C:\\mail\\a_B.dwg");

    run("ZIRNUNZIPPROJECT");

    EXPECT_THAT("a_B.dwg", IsConnectedTo("C:\\mail\\office.epj"));
    EXPECT_EQ(stateOf("C:\\mail\\office.epj"), "2");
}

TEST_F(Backup, ARevisionJoinsTheNewerProjectBesideIt) {
    changeProject(1);
    run("QSAVE\nSAVEAS C:\\p\\revision.dwg");
    // The drawing is not saved after this change: its backup is of day 1, the project files beside
    // it of day 2.
    changeProject(2);
    restartAndOpen("C:\\p\\revision.dwg");

    run("ZIRNUNZIPPROJECT\nanswer no");
    EXPECT_THAT(takeBoxes(), ElementsAre(testing::AllOf(HasSubstr("connect the drawing"),
                                                        HasSubstr("directory: 2008-05-02"),
                                                        HasSubstr("drawing: 2008-05-01"))));
    EXPECT_FALSE(Catalogue::read(kProjectFile)->drawingAt("C:\\p\\revision.dwg"));

    run("ZIRNUNZIPPROJECT\nanswer yes");
    EXPECT_THAT("revision.dwg", IsConnectedTo(kProjectFile));
    // Joining adds the drawing to the newer project without putting back the older state. The
    // file's date stays at day 2 too, so that later comparisons with backups are not misled by the
    // new entry.
    EXPECT_EQ(stateOf(kProjectFile), "2");
    EXPECT_EQ(win::lastChangeTime(kProjectFile), dateOf(2));
}

TEST_F(Backup, NoFileIsReplacedUnasked) {
    sendAlone();
    win::writeFile("C:\\alone\\office.zpk", "a neighbour's");

    run("ZIRNUNZIPPROJECT\nanswer no");

    // The question names the file that is in the way and not office.lin, which is absent.
    // Answering no stops the whole restore, so the .epj is not written either.
    EXPECT_THAT(takeBoxes(),
                ElementsAre(testing::AllOf(HasSubstr("overwrite"), HasSubstr("office.zpk"),
                                           Not(HasSubstr("office.lin")))));
    EXPECT_EQ(win::readFile("C:\\alone\\office.zpk"), "a neighbour's");
    EXPECT_FALSE(win::fileExists("C:\\alone\\office.epj"));
}

TEST_F(Backup, OnlyAFullSaveOfAWholeProjectReplacesIt) {
    const ByteBlock first = storedBlob();
    const std::string linetypes = *win::readFile("C:\\p\\office.lin");

    // An empty line type file makes the project incomplete. The save itself goes through, but the
    // earlier backup stays and no temporary file is left behind.
    win::writeFile("C:\\p\\office.lin", "");
    EXPECT_THAT(run("QSAVE"), HasSubstr("keeps its old backup"));
    EXPECT_EQ(storedBlob(), first);
    EXPECT_THAT(win::listFiles(win::temporaryFolder()), IsEmpty());

    // The added line break makes the project whole yet different from the first backup, so that a
    // renewed blob can be told from the old one.
    win::writeFile("C:\\p\\office.lin", linetypes + "\n");
    run("AUTOSAVE");
    EXPECT_EQ(storedBlob(), first);
    run("QSAVE");
    EXPECT_NE(storedBlob(), first);
}

TEST_F(Backup, GoesWhenTheProjectWantsNone) {
    const auto forbid = [](CatalogueContent& office) { office.project.backupInDrawings = false; };
    ASSERT_TRUE(Catalogue::current().change(forbid));
    // The save after the change takes the backup out of the drawing, so the copy sent away has
    // none to unpack.
    run("QSAVE");
    sendAlone();

    run("ZIRNUNZIPPROJECT");
    EXPECT_THAT(takeBoxes(), ElementsAre(ShowsText(45007)));
    EXPECT_THAT(win::listFiles("C:\\alone", ".epj"), IsEmpty());
}

TEST_F(Backup, ADamagedOrHostileOneWritesNothing) {
    const Packed project{u"C:\\p\\office.epj"};
    const Packed layers{u"C:\\p\\office.lin"};
    const Packed products{u"C:\\p\\office.zpk"};
    win::writeFile("C:\\second.epj", "");
    win::createFolder("C:\\large");
    // One byte more than 100 MiB, that is 104'857'601 bytes; being all blanks, it packs to very
    // little.
    win::writeFile("C:\\large\\office.epj", std::string(100 * 1024 * 1024 + 1, ' '));
    const std::string leadingOut = blobOf({layers, {u"C:\\p\\office.epj", u".."}, products});
    // In order: a project file led out of the folder by "..", the same blob without its first
    // byte, its first 17 and last 16 bytes alone, a file that does not belong to a project, a
    // second project file, and one that is too large when unpacked.
    const std::string blobs[] = {
        leadingOut,
        leadingOut.substr(1),
        leadingOut.substr(0, 17) + leadingOut.substr(leadingOut.size() - 16),
        blobOf({layers, project, products, {u"C:\\p\\a.dwg"}}),
        blobOf({layers, project, products, {u"C:\\second.epj"}}),
        blobOf({layers, {u"C:\\large\\office.epj"}, products}),
    };
    sendAlone();

    for (const std::string& blob : blobs) {
        SCOPED_TRACE(&blob - blobs);
        storeBlob(blob);
        run("ZIRNUNZIPPROJECT");
        EXPECT_THAT(takeBoxes(), ElementsAre(ShowsText(45017)));
        EXPECT_THAT(win::listFiles("C:\\alone"),
                    ElementsAre("C:\\alone\\a.dwg", "C:\\alone\\a.dwg.lock"));
        // Where ".." would lead from C:\alone, outside the folder listed above.
        EXPECT_FALSE(win::fileExists("C:\\office.epj"));
    }

    // With no backup at all the command gives another message than for a damaged one.
    removeProjectBackup();
    run("ZIRNUNZIPPROJECT");
    EXPECT_THAT(takeBoxes(), ElementsAre(ShowsText(45007)));
}

TEST_F(Backup, AFailedRestoreLeavesTheOldFiles) {
    sendAlone();
    win::writeFile("C:\\alone\\office.epj", "old");
    // A folder in the place of the last file.
    win::createFolder("C:\\alone\\office.zpk");

    run("ZIRNUNZIPPROJECT\nanswer yes");

    EXPECT_THAT(takeBoxes(), ElementsAre(HasSubstr("overwrite"), ShowsText(45017)));
    // The files written before the failure are rolled back: the .epj has its old text again, and
    // the .lin, which was not there before, is gone.
    EXPECT_EQ(win::readFile("C:\\alone\\office.epj"), "old");
    EXPECT_FALSE(win::fileExists("C:\\alone\\office.lin"));
}

TEST_F(Backup, AnotherZipToolReadsIt) {
    const ByteBlock blob = storedBlob();
    ASSERT_TRUE(writeBackupBlobToFile(std::string(blob.begin(), blob.end()), "C:\\backup.zip"));

    // testzip() gives None if all checksums fit, and the comparison is false if the three names
    // stand in this order; sys.exit() then ends with 0. A damaged entry or another list ends with
    // 1. Needs python3 on the machine.
    const std::string check =
        "python3 -c \"import sys, zipfile; z = zipfile.ZipFile(sys.argv[1]); "
        "sys.exit(z.testzip() or z.namelist() != ['office.epj', 'office.lin', 'office.zpk'])\" '" +
        (driveC() / "backup.zip").string() + "'";
    EXPECT_EQ(std::system(check.c_str()), 0);
}

// Uses two separate host processes instead of the fixture, so nothing kept in memory can stand in
// for what was saved.
TEST(NewProcess, FindsWhatTheOneBeforeHasSaved) {
    const TemporaryFolder folder;
    const std::string load = "LOAD QMCommon17.arx\nZIRNLOADH\n";
    const HostRun first =
        runHostScript("NEW\n" + load +
                          "LOAD ZirnConnect.arx\nSAVEAS a.dwg\nZIRNCONNECT office.epj 1 0,0 1,0\n"
                          "ZIRNCHVM on d 3d\nZIRNDWGPREF\ncheck 208\npress 1\nZIRNVPO\ncheck "
                          "42\npress 1\nQSAVE\n",
                      folder.path());
    ASSERT_EQ(first.exitCode, 0) << first.output;
    std::filesystem::create_directory(folder / "alone");
    // Only the drawing is copied, so the office.zpk compared at the end must have come out of its
    // backup.
    std::filesystem::copy(folder / "a.dwg", folder / "alone");

    const HostRun second = runHostScript(
        "NEW\n" + load +
            "OPEN a.dwg\nZIRNDWGPREF\nexpect 208 checked\npress 2\n"
            "ZIRNVPO\nexpect 42 checked\nexpect 123 checked\npress 2\nQSAVE\nZIRNUNZIPPROJECT\n",
        folder / "alone");

    EXPECT_EQ(second.exitCode, 0) << second.output;
    EXPECT_THAT(second.output, Not(HasSubstr("Conversion")));
    // If the file was not unpacked, the left side is empty and the comparison fails; a missing
    // original throws at value().
    EXPECT_EQ(win::readFile((folder / "alone" / "office.zpk").string()),
              win::readFile((folder / "office.zpk").string()).value());
}

}  // namespace
