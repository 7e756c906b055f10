/*
 * Builds a small annotated drawing while its members are initialised, so each test starts with the
 * objects in place. Initialisation follows the order of declaration, so a member must stand below
 * those whose ids it takes, as `part` does below `section` and `duct`. The labels hang on objects
 * made earlier and take their text from them. In oneOfEachClass, `ductLabel` stands for the
 * dimension lines.
 */
#pragma once

#include "annotations/dim_line/property_line.h"
#include "connect/add_dim_line.h"
#include "tests/annotations/marks/marks_fixture.h"
#include "tests/support/product/network_office.h"

/// The office with one annotation of each class, and a dimension line on each kind of object that
/// can carry one.
class SheetFixture : public MarksFixture {
protected:
    static inline const GraphicsView kOblique = [] {
        GraphicsView view;
        view.direction = {1, -1.6, 1.1};
        return view;
    }();

    // The text goes 500 right of and 500 above the labelled point, so a label at {0, 0, 1000} has
    // its text at {500, 500, 1000}.
    static AcDbObjectId addLabel(AcDbObjectId object, const AcGePoint3d& point, ustr text) {
        AcDbObjectId id;
        const DimLineRequest request{{{object, point}},
                                     point + AcGeVector3d(500, 500, 0),
                                     std::move(text),
                                     175,
                                     {.ruleUnder = 1, .leaderMode = LeaderMode::kLeader}};
        EXPECT_EQ(addDimLine(request, id), AddDimLineResult::kAdded);
        return id;
    }

    static std::string classOf(AcDbObjectId id) {
        return std::string(openForRead(id)->isA()->name());
    }

    std::vector<AcDbObjectId> oneOfEachClass() const {
        return {ductLabel, propertyLine, arrow, opening, mark, section, part};
    }

    const network::Office office = network::office();
    const AcDbObjectId duct = addDuct();
    const AcDbObjectId arrow = added("ZIRNADDARROW 0,0,0 1,1,0 3 2");
    const AcDbObjectId opening = added("ZIRNADDVOID ROund 0,0,1000 0,0,1 300 200 6");
    const AcDbObjectId mark = addMark();
    const AcDbObjectId section = addSection();
    const AcDbObjectId part = addPart(section, duct);
    const AcDbObjectId propertyLine = appendNew<ZIRNPropertyLine>(
        u"20 °C", AcGePoint3d(0, 500, 1000), AcGePoint3d(300, 900, 1000), duct, 120);
    const AcDbObjectId ductLabel =
        addLabel(office.supply.main, openForRead<ZIRNPart>(office.supply.main)->position(),
                 u"Käytävä {DD}{\\n}{HC}");
    // For the 300 long void that starts at level 1000 this reads "Ø200 1300 1150 1000 V+P".
    const AcDbObjectId openingLabel = addLabel(opening, {0, 0, 1000}, u"{DD} {HT} {HC} {HB} {V0}");
    const AcDbObjectId partLabel = addLabel(part, {2000, 1000, 0}, u"{DC}");
};
