// A drawing that is edited where its project is not keeps what its parts know.

#include <gmock/gmock.h>

#include "annotations/section/section_part.h"
#include "annotations/void_provision/void_provision.h"
#include "annotations/void_provision/void_provision_data.h"
#include "drawing/text/text_conversion.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/segment/segment.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/duc/warnings.h"
#include "platform/libraries/qgeom/building.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/records/identity_records.h"
#include "platform/records/line_kinds.h"
#include "platform/windows/files.h"
#include "project/viewports/viewport_options.h"
#include "store/data_object.h"
#include "store/data_records.h"
#include "store/variable_ids.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/requests.h"
#include "tests/support/product/stream.h"

using namespace request;
using testing::_;
using testing::Contains;
using testing::DoubleNear;
using testing::Each;
using testing::HasSubstr;
using testing::Not;
using testing::Pair;
using testing::Pointwise;
using testing::SizeIs;

namespace {

constexpr double kNear = 1e-6;

/// All that a part keeps of the catalogue, by its handle.
std::map<std::string, std::string> knownOfParts(const AcDbObjectIdArray& entities) {
    std::map<std::string, std::string> known;
    for (const AcDbObjectId id : entities) {
        const AcDbObjectPointer<ZIRNPathwayObject> part{id};
        if (!part) {
            continue;
        }
        deviceIdFormatType deviceId;
        part->getDeviceIdFormat(deviceId);
        const QVar2& variables = part->variables();
        known[id.handle().ascii()] =
            formatText("serie %s, insulation %s, MA %s, IM %s, continuous %d, device id %s",
                       part->serieId(), part->serieName(), variables.get(Var::kSerieProductText),
                       variables.get(Var::kInsulationText), variables.get(Var::kDrawnContinuous),
                       deviceId.format.str());
    }
    return known;
}

std::vector<double> legsOf(const Handle& fitting) {
    const auto connector = openForRead<ZIRNPathwayConnector>(idOf(fitting));
    std::vector<double> legs;
    for (int port = 0; port < connector->getPortCount(); ++port) {
        legs.push_back(connector->getPort(port, true).point.distanceTo(connector->position()));
    }
    return legs;
}

Xml ofSerie(const std::string& code, int diameter) {
    Xml kind = spiro(diameter);
    return kind.replace(kind.find("SPIRO"), 5, code);
}

class LoneCopy : public ProductFixture {
protected:
    /// As a planner who edits the project's files. The series differ from what is usual without
    /// one.
    LoneCopy() {
        EXPECT_TRUE(Catalogue::current().change([](CatalogueContent& office) {
            for (SerieRow& serie : office.series) {
                serie.deviceIdFormat = 1;
                for (SerieSizeRow& size : serie.sizes) {
                    size.bendRd = 2;
                    size.fitOnLength = 80;
                }
            }
            office.series.push_back(*std::ranges::find(office.series, "SPIRO", &SerieRow::code));
            office.series.back().code = "HOSE";
            office.series.back().id = "HOSE";
            office.series.back().name = "Hose";
        }));
    }

    /// Two insulated ducts with a bend between them, which it answers.
    static Handle layCorner(const Xml& kind, double y) {
        const Handle first = create(duct(kind, at({0, y, 2500}), at({4000, y, 2500})));
        const Handle corner = endOf(first);
        const Handle second = create(duct(kind, to(corner), at({4000, y + 4000, 2500})));
        insulate(first);
        insulate(second);
        return corner;
    }

    static void insulate(const Handle& duct) {
        run("SELECT H " + duct +
            " \"\" ZIRNPPX\nbutton Insulation\nfield insulation = 1\nbutton OK\nbutton OK");
    }

    static void moveProjectAway() { win::deleteFile(kProjectFile); }

    static void openLoneCopy() {
        win::createFolder("C:\\alone");
        win::writeFile("C:\\alone\\a.dwg", win::readFile(kDrawing).value());
        run("OPEN C:\\alone\\a.dwg");
        EXPECT_FALSE(vyp_isProjectOpen());
    }
};

TEST_F(LoneCopy, PartsKeepWhatTheyKnow) {
    const Handle bend = layCorner(spiro(250), 0);
    const Handle flexible = layCorner(ofSerie("FLEX", 250), 10000);
    const Handle main = create(duct(spiro(250), at({0, -5000, 2500}), at({6000, -5000, 2500})));
    const Handle branch =
        create(duct(spiro(160), on(main, {3000, -5000, 2500}), at({3000, -8000, 2500})));
    run("QSAVE");
    const auto known = knownOfParts(modelSpaceEntities());
    EXPECT_EQ(known.at(bend),
              "serie SPIRO, insulation Mineral wool, MA Spiral duct, IM Mineral wool 50, "
              "continuous 0, device id {SY}-{RI}");
    EXPECT_THAT(known.at(flexible), HasSubstr("continuous 1"));
    openLoneCopy();

    run("MOVE 3000,3000 5000,5000 \"\" 0,0 500,0\nMOVE ALL \"\" 0,0 0,0,100");
    EXPECT_EQ(knownOfParts(modelSpaceEntities()), known);
    run("STRETCH \"\" 5000,9000 3000,20000 0,0 700,0");
    EXPECT_EQ(knownOfParts(modelSpaceEntities()), known);

    // The tee becomes a straight run again; and a new open end is one of its run.
    run("ERASE H " + branch + " \"\" ERASE H " + bend + " \"\"");
    for (const auto& [handle, facts] : knownOfParts(modelSpaceEntities())) {
        EXPECT_THAT(known, Contains(Pair(_, facts))) << handle;
    }
}

TEST_F(LoneCopy, FittingsKeepTheirLegs) {
    const Handle bend = layCorner(spiro(250), 0);
    const Handle main = create(duct(spiro(250), at({0, -5000, 2500}), at({6000, -5000, 2500})));
    const Handle branch =
        create(duct(spiro(160), on(main, {3000, -5000, 2500}), at({3000, -8000, 2500})));
    const Handle tee = read(branch, "/part/connection[0]/connectedto");
    const Handle other = create(duct(spiro(250), at({0, -15000, 2500}), at({6000, -15000, 2500})));
    const Handle equalTee =
        read(create(duct(spiro(250), on(other, {3000, -15000, 2500}), at({3000, -18000, 2500}))),
             "/part/connection[0]/connectedto");
    run("QSAVE");
    const auto bendLegs = legsOf(bend);
    const auto teeLegs = legsOf(tee);
    EXPECT_THAT(bendLegs, Each(DoubleNear(500, kNear)));
    openLoneCopy();

    run("MOVE ALL \"\" 0,0,0 0,0,100");

    EXPECT_THAT(legsOf(bend), Pointwise(DoubleNear(kNear), bendLegs));
    EXPECT_THAT(legsOf(tee), Pointwise(DoubleNear(kNear), teeLegs));

    // What is left of a tee is a bend, of the usual radius.
    run("ERASE H " + main + " H " + other + " \"\"");
    EXPECT_THAT(legsOf(tee), Each(DoubleNear(250, kNear)));
    EXPECT_THAT(legsOf(equalTee), Each(DoubleNear(250, kNear)));
}

TEST_F(LoneCopy, AtHomeAHurtDrawingHasAllItsTextsAgain) {
    layCorner(spiro(250), 0);
    layCorner(ofSerie("FLEX", 250), 10000);
    const auto known = knownOfParts(modelSpaceEntities());
    const auto hurt = [] {
        for (const AcDbObjectId id : modelSpaceEntities()) {
            if (const auto part = AcDbObjectPointer<ZIRNPathwayConnector>(id, AcDb::kForWrite)) {
                part->setSerieId({});
                part->setSerieName({});
                part->setDeviceIdFormat({});
                part->writableVariables().erase(Var::kSerieProductText);
                part->writableVariables().erase(Var::kInsulationText);
                part->writableVariables().erase(Var::kDrawnContinuous);
            }
        }
    };

    hurt();
    saveAndRestart();
    EXPECT_EQ(knownOfParts(modelSpaceEntities()), known);

    openLoneCopy();
    hurt();
    run("MOVE Window 9000,-9000 19000,9000 \"\" 0,0 0,500\n"
        "UNDO BEgin MOVE ALL \"\" 0,0 500,0\nZIRNUNZIPPROJECT\nUNDO End");
    EXPECT_EQ(knownOfParts(modelSpaceEntities()), known);
    for (const char* step : {"U", "REDO", "U", "U", "REDO\nREDO", "LINE 0,0 9,0 \"\" U"}) {
        run(step);
        EXPECT_EQ(knownOfParts(modelSpaceEntities()), known) << step;
    }
}

TEST_F(LoneCopy, PartsOfASerieThatTheProjectLacksKeepItsTexts) {
    const Handle bend = layCorner(ofSerie("HOSE", 250), 0);
    run("WBLOCK C:\\piece.dwg \"\" 0,0,0 ALL \"\" No");
    run("NEW");
    connect("C:\\q\\b.dwg", {}, AcGeVector3d::kXAxis, "C:\\q\\school.epj");
    run("INSERT *C:\\piece.dwg 0,0,0 1 1 0");
    const auto known = knownOfParts(modelSpaceEntities());
    EXPECT_THAT(known, Each(Pair(_, HasSubstr("serie HOSE, insulation Mineral wool, MA Hose"))));

    run("MOVE ALL \"\" 0,0,0 0,0,100");

    EXPECT_EQ(knownOfParts(modelSpaceEntities()), known);
}

TEST_F(LoneCopy, SectionsAndVoidsKeepLookAndTexts) {
    const Handle main = create(duct(spiro(250), at({0, 0, 2500}), at({4000, 0, 2500})));
    run("ZIRNADDVOID ROund 1000,0,2500 0,1,0 300 400 6");
    const AcDbObjectId opening = modelSpaceEntities().last();
    run("ZIRNADDMARK \"\"\nfield label = A\nfield depth = 2000\nbutton OK\n"
        "-500,-500 5000,-500 \"\" 5000,500\nZIRNADDSECTION \"\" 100,-500\nbutton OK\n0,-9000");
    const auto looksOfSection = [] {
        std::vector<std::pair<std::string, int>> looks;
        for (const AcDbObjectId id : modelSpaceEntities()) {
            if (const AcDbObjectPointer<ZIRNSectionPart> part{id}) {
                looks.emplace_back(part->layer(), part->colorIndex());
            }
        }
        return looks;
    };
    const auto looks = looksOfSection();
    ASSERT_THAT(looks, Contains(Pair("ZIRN_SECTION_PARTS", _)));
    const AcDbHandle openingHandle = opening.handle();
    const ustr owner = openForRead<ZIRNVoidProvision>(opening)->ownerText();
    ASSERT_FALSE(owner.empty());
    run("QSAVE");
    openLoneCopy();

    const AcDbHandle lastOld = modelSpaceEntities().last().handle();
    run("ZIRNUPDSECTION Pick 0,-9000\nbutton OK");
    EXPECT_EQ(looksOfSection(), looks);
    EXPECT_GT(modelSpaceEntities().last().handle().value(), lastOld.value());
    run("ZIRNADDMARK \"\"\nexpect textHeight = 175\nbutton Cancel");
    {
        const auto edited = openForWrite<ZIRNVoidProvision>(drawing().idOfHandle(openingHandle));
        VoidProvisionData data;
        edited->getProvisionData(data);
        data.length = 500;
        edited->setProvisionData(data);
        EXPECT_EQ(edited->ownerText(), owner);
    }
}

TEST_F(LoneCopy, ACustomPartKeepsTheSymbolOfItsTrade) {
    const Handle custom = create(part(
        {PartType::kCustom}, wcs("Position", {2000, 5000, 1000}) + wcs("Direction", {0, 1, 0})));
    GeometryModel cabinet;
    gm_addBox(cabinet, LineKind::kOutline, AcGePoint3d::kOrigin, AcGeVector3d::kXAxis,
              AcGeVector3d::kZAxis, 2000, 1000, 500);
    openForWrite<ZIRNPathwayDevice>(request::idOf(custom))
        ->setSymbolModel(Presentation::kSingleLine, &cabinet);
    run("ZIRNCHVM On D 1D\nQSAVE");
    const auto width = [&] {
        AcDbExtents extents;
        for (const DrawnPrimitive& drawn : recordEntity(drawing().idOfHandle(AcDbHandle(custom)))) {
            for (const AcGePoint3d& point : drawn.points) {
                extents.addPoint(point);
            }
        }
        return extents.maxPoint().y - extents.minPoint().y;
    };
    EXPECT_EQ(width(), 2000);
    openLoneCopy();

    EXPECT_EQ(width(), 2000);
}

TEST_F(LoneCopy, ProductDataThatAreFoundByNameGoAlong) {
    const Handle device = create(terminal(125, {2000, 0, 2500}, {1, 0, 0}));
    {
        const auto part = openForWrite<ZIRNPathwayDevice>(request::idOf(device));
        part->setProductCodes("P", "CL=150;", "");
        openForWrite<DataObject2>(createDataRecord(narrowToUstr(part->productDataKey())))
            ->storeForWrite()
            .set(Var::kProductData, {1, 2, 3});
        createDataRecord(narrowToUstr(part->geometryModelKey()));
    }

    const auto expectRecordsOfLastPart = [] {
        const auto copy = openForRead<ZIRNPathwayDevice>(modelSpaceEntities().last());
        EXPECT_THAT(copy->getProductData(), SizeIs(3));
        EXPECT_FALSE(copy->findProductGeometryRecord().isNull());
        EXPECT_TRUE(copy->productDataRecordId().isNull());
    };

    run("WBLOCK C:\\piece.dwg \"\" 0,0,0 H " + device + " \"\" No\nOPEN C:\\piece.dwg");
    expectRecordsOfLastPart();
    run("NEW INSERT *C:\\piece.dwg 0,0,0 1 1 0");
    expectRecordsOfLastPart();
}

TEST_F(LoneCopy, ASheetWithoutProjectKeepsTheOptionsOfItsViewports) {
    const auto presentation = [] {
        ViewportOptions options;
        getCurrentViewportOptions(options, /*follow=*/true);
        return options.main.ductPresentation;
    };
    run("NEW\nLAYOUT New Sheet\nLAYOUT Set Sheet\nMVIEW 10,10 200,280\nMSPACE\n"
        "ZIRNCHVM Off D 1D\nU\nREDO");
    EXPECT_EQ(presentation(), Presentation::kSingleLine);

    run("SAVEAS C:\\sheet.dwg");
    saveAndRestart();
    run("LAYOUT Set Sheet\nMSPACE");
    EXPECT_EQ(presentation(), Presentation::kSingleLine);
}

TEST_F(LoneCopy, WhatNeedsAProjectSaysSo) {
    const Handle main = create(duct(spiro(250), at({0, 0, 2500}), at({4000, 0, 2500})));
    run("QSAVE");
    moveProjectAway();
    openLoneCopy();
    const Answer refused = tryCreate(duct(spiro(250), at({0, 900, 0}), at({4000, 900, 0})));
    EXPECT_EQ(refused.code, -1016);
    EXPECT_THAT(refused.parameter, HasSubstr("ZIRNUNZIPPROJECT"));
    EXPECT_THAT(tryCreate(terminal(200, {0, 1500, 2500}, {1, 0, 0})).parameter,
                HasSubstr("ZIRNUNZIPPROJECT"));
    const Xml outlet = connection({1000, 1500, 2500}, {1, 0, 0}, 200);
    EXPECT_THAT(tryCreateStub(stub("FAN", 1, outlet)).parameter, HasSubstr("ZIRNUNZIPPROJECT"));
    warn_reset();
    run("ROTATE H " + main + " \"\" 0,0 30");
    std::vector<std::string> reasons;
    for (int number = 0; number < warn_count(); ++number) {
        reasons.push_back(wideToAstr(warn_at(number)->text()));
    }
    EXPECT_THAT(reasons, Contains(HasSubstr("ZIRNUNZIPPROJECT")));
    EXPECT_THAT(run("NEW LINE 0,0 9,0 \"\" ROTATE ALL \"\" 0,0 30"), Not(HasSubstr("Korvex")));

    EXPECT_THAT(run("NEW ZIRNDWGPREF\ncheck 208\npress 1"), HasSubstr("need a project"));
    EXPECT_THAT(run("ZIRNDWGPREF\ncheck 209\npress 1"), Not(HasSubstr("need a project")));
}

TEST_F(LoneCopy, AnOldDrawingTakesItsInsulationStylesWhenItIsAtHome) {
    layCorner(spiro(250), 0);
    run("QSAVE");
    const auto looks = [] {
        std::vector<std::pair<int, AcDbHandle>> looks;
        for (const DrawnPrimitive& drawn : recordView(drawing())) {
            looks.emplace_back(drawn.traits.color, drawn.traits.linetype.handle());
        }
        return looks;
    };
    const auto atHome = looks();
    StoredDrawing file(kDrawing);
    std::string& record = file[file.objectsOfClass("ZIRNDwgProject").at(0).handle].fields;
    const std::size_t stamps = record.find(Stream().i32(20080501).i32(20080500).bytes());
    record.replace(stamps + 4, 4, Stream().i32(20070300).bytes());
    run("CLOSE");
    file.writeTo(kDrawing);
    const std::string project = win::readFile(kProjectFile).value();

    moveProjectAway();
    restartAndOpen();
    EXPECT_NE(looks(), atHome);
    saveAndRestart();
    win::writeFile(kProjectFile, project);
    restartAndOpen();

    EXPECT_EQ(looks(), atHome);
}

}  // namespace
