// An operation gives the same result whatever else is going on. Each job of jobs.cpp is played
// plainly, and then in each situation of the table below.

#include <gtest/gtest.h>

#include "platform/host/geometry/angle.h"
#include "tests/situations/outcome.h"
#include "tests/situations/site.h"

namespace {

using Action = std::function<void(Site&)>;

Action typing(std::string lines) {
    return [lines](Site& site) { site.type(lines); };
}

Action visiting(const std::string& drawing) {
    return typing("OPEN " + drawing + "\nZIRNCHVM On D 1D\nCLOSE");
}

struct Situation {
    const char* name;
    AcGeMatrix3d floorToWorld = {};
    Action atStart = {};
    Action beforeStep = {};
    /// What it leaves holds while the drawing is looked at, and at the end while it is saved.
    Action afterStep = {};
    /// Both of these only for steps that do without the project's files.
    bool onlyWithoutCatalogue = false;
    /// Coordinates that went through a turn differ in their last bits.
    bool savesSameBytes = true;
};

void openBeforeLoading(Site& site) {
    site.type("QSAVE");
    site.restartWithoutProduct();
    site.type(std::string("OPEN ") + Site::kDrawing);
    Site::loadProduct();
}

std::vector<Situation> allSituations() {
    const AcGeMatrix3d farAndTurned =
        AcGeMatrix3d::translation({6.5e8, -2.4e8, 45000}) *
        AcGeMatrix3d::rotation(AcGe::toRadians(37), AcGeVector3d::kZAxis);
    return {
        {.name = "AnotherFloorOpened", .afterStep = visiting(Site::kUpperFloor)},
        {.name = "AnotherProjectOpened", .afterStep = visiting(Site::kOtherProjectsDrawing)},
        {.name = "OpenedBeforeTheProduct", .afterStep = openBeforeLoading},
        {.name = "LayoutCurrent",
         .atStart = &Site::editThroughLayout,
         .afterStep = typing("LAYOUT Set Sheet\nPSPACE\nREGEN\nQSAVE\nLAYOUT Set Model")},
        {.name = "TurnedUcs",
         .beforeStep = typing("UCS 3point [1000,2000,300] [1800,2600,300] [400,2800,300]"),
         .afterStep = typing("UCS World"),
         .savesSameBytes = false},
        {.name = "FarTurnedFloor",
         .floorToWorld = farAndTurned,
         .atStart = typing("UCS 3point [0,0,0] [1000,0,0] [0,1000,0]"),
         .savesSameBytes = false},
        {.name = "UndoAndRedo",
         .beforeStep = typing("UNDO BEgin"),
         .afterStep = typing("UNDO End\nU\nREGEN\nREDO")},
        {.name = "NewProcess", .afterStep = &Site::saveAndRestart},
        {.name = "ProjectAway",
         .beforeStep = &Site::moveProjectAway,
         .afterStep =
             [](Site& site) {
                 site.bringProjectBack();
                 site.type("REGEN");
             },
         .onlyWithoutCatalogue = true,
         // A device stores its room when it is moved, and only the project knows the rooms.
         .savesSameBytes = false},
    };
}

/// What was seen after each step, and last the saved bytes.
std::vector<Facts> play(const Job& job, const Situation& situation) {
    Site site(situation.floorToWorld);
    const auto act = [&site](const Action& action) { action ? action(site) : void(); };
    std::vector<Facts> seen;
    act(situation.atStart);
    for (const Step& step : job.steps()) {
        SCOPED_TRACE(step.name);
        const bool applies = !situation.onlyWithoutCatalogue || !step.needsCatalogue;
        act(applies ? situation.beforeStep : nullptr);
        step.play(site);
        act(applies ? situation.afterStep : nullptr);
        seen.push_back(lookAt(site));
    }
    site.type("QSAVE");
    seen.push_back(savedBytes());
    return seen;
}

class Situations : public testing::TestWithParam<Job> {};

TEST_P(Situations, ChangeNothing) {
    const Job& job = GetParam();
    const Steps steps = job.steps();
    const std::vector<Facts> plain = play(job, {"Plain"});
    for (std::size_t step = 1; step < steps.size(); ++step) {
        EXPECT_NE(differences(plain[step - 1], plain[step]), "")
            << "Nothing shows of the step: " << steps[step].name;
    }

    for (const Situation& situation : allSituations()) {
        SCOPED_TRACE(situation.name);
        std::vector<Facts> seen;
        EXPECT_NO_THROW(seen = play(job, situation));
        if (!situation.savesSameBytes && !seen.empty()) {
            seen.pop_back();
        }
        for (std::size_t step = 0; step < seen.size(); ++step) {
            if (const std::string report = differences(plain[step], seen[step]); !report.empty()) {
                ADD_FAILURE() << "After " << (step < steps.size() ? steps[step].name : "the save")
                              << ':' << report;
                break;
            }
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Jobs, Situations, testing::ValuesIn(allJobs()),
                         [](const auto& info) { return info.param.name; });

}  // namespace
