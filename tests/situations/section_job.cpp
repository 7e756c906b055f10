/*
 * Plays the life of a section through the product's own commands: a mark is drawn across the
 * office, a section is made from it and a duct in the section is labelled. The model is then
 * changed and the section updated, and later once more with another lower level for the mark.
 * Handles stored in the site carry the mark and the section from step to step, so the order is
 * fixed.
 */
#include <gmock/gmock.h>

#include "tests/situations/site.h"

namespace {

/// Marks, sections and labels stand upright in the UCS in which they are made.
constexpr char kFloorUcs[] = "UCS 3point [0,0,0] [1000,0,0] [0,1000,0]";

void addMark(Site& site) {
    site.type(kFloorUcs);
    site.type(R"(ZIRNADDMARK ""
                 field label = A
                 field depth = 3000
                 button OK
                 [-500,3000,0] [8000,3000,0] "" [8000,4000,0])");
    site["mark"] = Site::last();
}

void addSection(Site& site) {
    site.type(kFloorUcs);
    // The point picks the mark on its line, which runs along Y 3000 from X -500 to 8000.
    site.type(R"(ZIRNADDSECTION "" [1500,3000,0]
                 button OK
                 [0,-5000,0])");
    site["section"] = Site::last();
}

void labelMain(Site& site) {
    site.type(kFloorUcs);
    // The section was placed at Y -5000, so the main at height 2500 is picked at -5000 + 2500 =
    // -2500.
    site.type(R"(ZOOM Center [3500,-2500,0] 4000
                 ZIRNADDDIM [3500,-2500,0] "" [3500,-2500,0] [4000,-2000,0] "{DD}" 175 0 0 1 0 0 1)");
}

void update(Site& site) {
    // Fails as soon as the output mentions labels, so the one made in the section has to come
    // through the update without a message.
    EXPECT_THAT(site.type("ZIRNUPDSECTION Select H $section \"\"\nbutton OK"),
                testing::Not(testing::HasSubstr("Labels")));
}

}  // namespace

Steps makeAndUpdateSection() {
    return buildOffice() +
           Steps{{"add a mark", addMark, kNeedsCatalogue},
                 {"make its section", addSection, kNeedsCatalogue},
                 {"label a duct in it", labelMain, kNeedsCatalogue},
                 {"erase the damper", [](Site& site) { site.edit(R"(ERASE H $damper "")"); }},
                 {"move the branch",
                  [](Site& site) {
                      site.edit(R"(MOVE H $branch H $terminal "" [0,0,0] [900,0,0])");
                  }},
                 {"update the section", update, kNeedsCatalogue},
                 {"raise the mark's floor, and update",
                  [](Site& site) {
                      site.type("ZIRNEDITMARK H $mark \"\"\nfield lowerLevel = 2000\nbutton OK");
                      update(site);
                  },
                  kNeedsCatalogue}};
}
