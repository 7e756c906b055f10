// The jobs that are played in every situation. A new one is a row of `allJobs`; its steps stand
// here, or in a file of their own.

#include <gmock/gmock.h>

#include "platform/libraries/duc/warnings.h"
#include "platform/records/part_types.h"
#include "platform/records/system_types.h"
#include "tests/situations/site.h"

using namespace request;

namespace {

// Lays one connected run: 3000 mm along the floor at height 500, then up 2000 mm at X 500, Y 4000,
// then 6500 mm along X at height 2500. Each duct after the first starts at the end part of the one
// before, which is what joins them; equal coordinates are not relied on. Later steps take their
// points from this geometry.
void layDucts(Site& site) {
    const Handle inlet =
        create(duct(spiro(200), at(site.point(500, 7000, 500)), at(site.point(500, 4000, 500))));
    site["riser"] = create(duct(spiro(200), to(endOf(inlet)), at(site.point(500, 4000, 2500))));
    site["main"] =
        create(duct(spiro(200), to(endOf(site["riser"])), at(site.point(7000, 4000, 2500))));
}

// The far terminal goes on the open end of the main at X 7000, while the branch taps the main at X
// 3500, so these need the main to be laid already. Both terminals lie at Y 1500, which makes each
// duct 2500 mm long. The damper sits at X 2000, between the riser and the branch.
void addTerminals(Site& site) {
    const AcGePoint3d south = site.direction(0, -1, 0);
    site["farTerminal"] = create(terminal(160, site.point(7000, 1500, 2500), south));
    site["terminal"] = create(terminal(125, site.point(3500, 1500, 2500), south));
    create(duct(spiro(160), to(endOf(site["main"])), to(site["farTerminal"])));
    site["branch"] = create(
        duct(spiro(125), on(site["main"], site.point(3500, 4000, 2500)), to(site["terminal"])));
    site["damper"] = create(damper(200, site.point(2000, 4000, 2500), site["main"]));
    // The first OK closes the insulation dialog and the second the properties, without which the
    // change would not be applied to the branch.
    site.type(
        "SELECT H $branch \"\" ZIRNPPX\nbutton Insulation\nfield insulation = 1\n"
        "button OK\nbutton OK");
}

// Flow and return start at heights 700 and 300, that is 200 above and 200 below the radiator's
// position at 500. Only the flow pipe is kept by name, for the label and for the tee made in
// another job.
void addRadiator(Site& site) {
    constexpr int kHeating = 11;
    site["radiator"] =
        create(part({PartType::kSupplyAirDevice, PartType::kRadiator},
                    inSystem(kHeating) + wcs("Position", site.point(2000, 100, 500)) +
                        wcs("Direction", site.direction(1, 0, 0)),
                    product("HHR", "RA1", "RAD22", "RAD22-1000-500")));
    site["flow"] = create(duct(steelPipe(15, SystemType::kHeatingFlow),
                               at(site.point(6000, 100, 700)), to(site["radiator"])));
    create(duct(steelPipe(15, SystemType::kHeatingReturn), at(site.point(6000, 100, 300)),
                to(site["radiator"])));
}

void addLabels(Site& site) {
    // A label lies along the UCS in which it is made.
    site.type("UCS 3point [0,0,0] [1000,0,0] [0,1000,0]");
    site.type(R"(ZIRNADDDIM H $branch "" [3500,3000,2500] [4200,3000,2500]
                 "{DD} {SY}{\n}{SN} {HC}{\n}{MA} {IM} {IC}" 175 0 0 1 0 0 3)");
    // Has to be read before the next label is made, since the last entity would then be the label
    // of the flow pipe.
    site["label"] = Site::last();
    site.type(R"(ZIRNADDDIM H $flow "" [4000,100,700] [4000,600,700] "{DD}" 175 0 0 1 0 0 0)");
}

Steps editOffice() {
    const auto edit = [](const char* lines) { return [=](Site& site) { site.edit(lines); }; };
    // The moves build on each other. The branch goes from X 3500 to 5000, still on the main that
    // ends at 7000, and takes its terminal along by being selected with it. In the second move the
    // line just drawn is what Last selects, so it shifts by 800 together with the far terminal.
    return buildOffice() +
           Steps{
               {"move a branch into the next room",
                edit(R"(MOVE H $branch H $terminal "" [0,0,0] [1500,0,0])"), kNeedsCatalogue},
               {"move a line, and with it a terminal that cannot leave its duct",
                edit("LINE [0,0,0] [900,0,0] \"\"\n"
                     "MOVE H $farTerminal Last \"\" [0,0,0] [800,0,0]")},
               {"move the radiator", edit(R"(MOVE H $radiator "" [0,0,0] [-300,0,0])")},
               {"erase the damper", edit(R"(ERASE H $damper "")")},
               {"turn a free duct",
                [](Site& site) {
                    site["free"] =
                        create(duct(rectangular(400, 200), at(site.point(0, -2000, 2500)),
                                    at(site.point(2000, -2000, 2500))));
                    // The parts at the two ends are entities of their own. Their handles are
                    // needed so that the rotation can select them along with the duct.
                    site["start"] = read(site["free"], "/part/connection[0]/connectedto");
                    site["end"] = endOf(site["free"]);
                    // The base point is the start of the duct in plan, so that end stays where it
                    // is. The other one, 2000 mm away, turns by 30 degrees from 2000,-2000 to
                    // about 1732,-1000.
                    site.edit(R"(ROTATE H $free H $start H $end "" [0,-2000,0] 30)");
                },
                kNeedsCatalogue},
               {"insert a piece",
                [](Site& site) {
                    site.type(R"(WBLOCK C:\piece.dwg "" [0,0,0] H $branch H $terminal "" No)");

                    // The asterisk inserts the entities themselves and not a block reference. As
                    // the piece was written with base point 0,0,0, it arrives 6000 mm further
                    // along Y at its old size and angle.
                    site.edit(R"(INSERT *C:\piece.dwg [0,6000,0] 1 1 0)");
                },
                kNeedsCatalogue},
               {"change the display",
                [](Site& site) { site.type("ZIRNCHVM On D 1D\nZIRNCHVM On P 3D"); }},
               {"erase by request", [](Site& site) { tryErase(erasure(site["farTerminal"])); },
                kNeedsCatalogue},
           };
}

Steps hideOffice() {
    const auto type = [](const char* lines) { return [=](Site& site) { site.type(lines); }; };
    // The order matters: the hiding needs the wide duct, the slice has to be undone before
    // anything is exploded, and exploding everything comes last because later steps would find no
    // ducts to work on.
    return buildOffice() +
           Steps{
               {"lay a wide duct above",
                [](Site& site) {
                    // Passes over the branch at X 3500, Y 1600, at height 3000 against 2500, so
                    // that there is something to hide. The window of the next step, X 3400 to 3600
                    // and Y 1400 to 1900, surrounds this crossing.
                    create(duct(rectangular(600, 300), at(site.point(200, 1600, 3000)),
                                at(site.point(8800, 1600, 3000))));
                },
                kNeedsCatalogue},
               {"hide in a window", type("ZIRNHID [3400,1400,0] [3600,1900,0]")},
               // A riser covers with facets that face the world's axes, and not the floor's.
               {"erase the riser", type("ERASE H $riser \"\""), kNeedsCatalogue},
               {"hide all", type("ZIRNHID All")},
               {"clip a slice", type("ZIRNCLR [3500,1000,0] [3500,2000,0]")},
               {"go back to the plan", type("ZIRNUCLR")},
               {"explode a duct", type("ZIRNEXP\nanswer yes\nH $branch \"\"")},
               {"explode all", type("ZIRNEXPS Yes No")},
           };
}

Steps pickInOffice() {
    const auto pick = [](const char* lines, const char* printed) {
        return [=](Site& site) {
            // Picking depends on the view, so each step sets its own. A height of 4000 around Y
            // 3000 shows Y 1000 to 5000, which takes in the main and the branch.
            site.type("ZOOM Center [3000,3000,0] 4000");
            // An empty text is found in any output, so the step that erases a branch checks
            // nothing of what is printed.
            EXPECT_THAT(site.type(lines), testing::HasSubstr(printed));
        };
    };
    // The main lies at 2500 with a diameter of 200. Raised by 200, its centre is at 2700, its top
    // at 2800 and its bottom at 2600. The dialog of the next step expects this 2700 before it
    // enters 2400, so the two steps cannot change places.
    return buildOffice() +
           Steps{
               {"raise the ducts and read their levels",
                pick(R"(ZIRNRAISE H $main "" 200 ZIRNLEVELS Floor [5000,4000,0])",
                     "centre 2700 top 2800 bottom 2600")},
               {"lower them by the dialog",
                pick("ZIRNRAISE H $main \"\" Ask\nbutton 1\n[1200,4000,0]\nexpect value = 2700\n"
                     "field value = 2400\nbutton OK",
                     "Moved.")},
               {"erase a branch",
                pick(R"(ZIRNSELECT 1 [3500,4000,0] [3500,2500,0] "" "" ERASE Previous "")", "")},
           };
}

Steps sizeRadiator() {
    // The size is held by value, because the step runs long after the call that made it has
    // returned.
    const auto sizeTo = [](std::string size) {
        return
            [=](Site& site) { site.type(R"(ZIRNRADSIZE H $radiator "" )" + size + R"( "" "")"); };
    };
    return buildOffice() + Steps{{"make it higher", sizeTo("1000 900")},
                                 {"end its flow in a tee",
                                  [](Site& site) {
                                      const Xml pipe = steelPipe(20, SystemType::kHeatingFlow);
                                      // The part at the start of the flow pipe is read once, and
                                      // both new pipes are joined to it. Three pipes then meet
                                      // there: the old one of size 15 and two of size 20, one
                                      // going down to the floor and one away along X and up to
                                      // 1100.
                                      const Handle end =
                                          read(site["flow"], "/part/connection[0]/connectedto");
                                      create(duct(pipe, to(end), at(site.point(6000, 100, 0))));
                                      create(duct(pipe, to(end), at(site.point(8000, 100, 1100))));
                                  },
                                  kNeedsCatalogue},
                                 {"make it lower and wider", sizeTo("1400 700"), kNeedsCatalogue}};
}

Steps changeProperties() {
    // Capturing by copy stores the strings themselves although the parameters are references, so a
    // step may outlive its arguments.
    const auto edit = [](const std::string& part, const std::string& lines) {
        return [=](Site& site) { site.edit("SELECT H $" + part + " \"\" ZIRNPPX\n" + lines); };
    };
    // The expected position is where the far terminal was placed when the office was built, so the
    // script also notices if the wrong part is selected.
    return buildOffice() + Steps{
                               {"resize and insulate a branch", edit("branch", R"(button Size
                                                                 field size = 160
                                                                 button OK
                                                                 button Insulation
                                                                 field insulation = 1
                                                                 button OK
                                                                 button OK)"),
                                kNeedsCatalogue},
                               {"give a terminal another product and an index",
                                edit("farTerminal", R"(expect position = 7000,1500,2500
                                       field product = ATD-R-100
                                       field collarLength = 200
                                       button Index
                                       button OK
                                       button OK)"),
                                kNeedsCatalogue},
                               {"widen the radiator",
                                edit("radiator", "field width = 1400\nbutton OK"), kNeedsCatalogue},
                               {"rule a label", edit("label", "field under0 = 1\nbutton OK")},
                           };
}

Steps checkCollisions() {
    const auto check = [](Site& site) {
        // A cross lies along the UCS in which it is made.
        site.type("UCS 3point [0,0,0] [1000,0,0] [0,1000,0]");
        // Two obstacles are built to hit ducts. The wall crosses the main near X 5250, Y 4000 and
        // is 2800 high, above the duct's axis at 2500. The box spans X 3000 to 4000 and Y 2500 to
        // 2700 and reaches 2540, so it cuts into the branch at X 3500. The window then takes in
        // the whole floor.
        site.type(R"(LOAD architecture/AecArchbase.dbx
                     AECWALL [5000,3000,0] [5500,5000,0] 200 2800
                     BOX [3000,2500,0] [4000,2700,2540]
                     ZIRNCOLLIDE Marks 1
                     field withArchitecture = 1
                     field withOther = 1
                     field useMarkerLayer = 1
                     field ductworkClearance = 50
                     button OK
                     [-90000,-90000,0] [90000,90000,0]
                     button MarkAll)");
        // One for the wall, one for the box and one for the pipe that was laid above the main
        // beforehand.
        EXPECT_EQ(warn_count(), 3);
    };
    const auto crossMain = [](Site& site) {
        // Crosses the main without touching it. The main's top is at 2600 and the pipe's axis at
        // 2630, so the gap is below 30 mm and counts only because the check asks for a clearance
        // of 50.
        create(duct(steelPipe(25, SystemType::kHeatingFlow), at(site.point(1200, 3300, 2630)),
                    at(site.point(1200, 4700, 2630))));
    };
    return buildOffice() +
           Steps{{"lay a pipe above the main", crossMain, kNeedsCatalogue}, {"check", check}};
}

Steps cleanOffice() {
    const auto sketch = [](Site& site) {
        // Gives the clean-up something to find: a layer that nothing uses and a line that belongs
        // to no part.
        site.type("LAYER New Unused \"\" LINE [0,0,0] [3000,1000,0] \"\"");
    };
    const auto clean = [](Site& site) {
        site.type(
            "LOAD QMUtilities17.arx ZIRNUCLEAN\ncheck 122\ncheck 123\ncheck 121\npress 132\n"
            "press 201\npress 103\npress 1\npress 1");
    };
    return buildOffice() + Steps{{"sketch a line", sketch}, {"clean up", clean}};
}

}  // namespace

// The common start of the jobs that work in the office. The order is fixed by the handles kept in
// the site: terminals need the main, and the labels need the branch and the flow pipe. A renamed
// handle or a moved point here changes the scripts of the other jobs too.
Steps buildOffice() {
    return {{"lay ducts", layDucts, kNeedsCatalogue},
            {"add terminals", addTerminals, kNeedsCatalogue},
            {"add a radiator", addRadiator, kNeedsCatalogue},
            {"add labels", addLabels, kNeedsCatalogue}};
}

// Each row holds the function and not its steps, so a list of steps is made only when a job is
// asked for. Equipment is the one job that does not start from the office.
std::vector<Job> allJobs() {
    // clang-format off
    return {
        {"Cleaning", cleanOffice},
        {"Collisions", checkCollisions},
        {"Editing", editOffice},
        {"Equipment", standEquipment},
        {"Hiding", hideOffice},
        {"Picking", pickInOffice},
        {"Properties", changeProperties},
        {"RadiatorSizing", sizeRadiator},
        {"Sections", makeAndUpdateSection},
    };
    // clang-format on
}
