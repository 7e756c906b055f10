// Whatever a planner saves, erases and takes back, a section shows what stands before its mark, or
// the last file that has that.
//
// KORVEX_EDIT_SEEDS=500 tries that many seeds, and --gtest_filter=*/123 one of them.

#include "tests/editing/random/chance.h"
#include "tests/sections/section_fixture.h"

namespace {

// Takes one drawing through random saves, erasures, moves, undos and reopenings, and after each
// step updates the section and compares it with a small model kept beside the drawing. The model
// holds the plans that U would find, the plan last saved under each name, and the names with the
// latest first. A command that changes the drawing must be matched in the model before the next
// check, or the two drift apart. What is typed through enter() is also logged, so that a failing
// seed prints its script.
constexpr int kUsualSeeds = 6;
constexpr int kSteps = 40;
constexpr double kFootOfPicture = -5000;
constexpr double kFirstHeight = 200;
constexpr double kStepOfHeight = 30;

/// The plan is a duct and its mark.
struct Plan {
    double height = kFirstHeight;
    bool isErased = false;
};

class RandomSheets : public SectionFixture, public testing::WithParamInterface<int> {
protected:
    // plan_ first names the duct alone and is copied into duct_, then grows by the mark, so MOVE
    // takes the duct and ERASE both. The save must be noted before reopen(), which looks the file
    // up in saved_.
    RandomSheets() {
        plan_ = " H " +
                network::run({1000, 500, kFirstHeight}, {2000, 500, kFirstHeight}).handle().ascii();
        duct_ = plan_ + " \"\" ";
        addMark("lowerLevel = 0, depth = 2000", "0,0 9000,0 \"\" 9000,500");
        plan_ += " H " + mark().handle().ascii() + " \"\" ";
        EXPECT_EQ(addSection("100,0", "0,-5000"), 1);
        enter("QSAVE");
        noteSave(file_);
        reopen();
    }

    std::string enter(const std::string& lines) {
        script_ += lines + '\n';
        return run(lines);
    }

    /// U goes no further back.
    void reopen() {
        restartAndOpen(file_);
        // What was done after the last save of this file is lost, here as in the drawing.
        steps_ = {saved_.at(file_)};
        noteName(file_);
    }

    void noteName(const std::string& file) {
        std::erase(names_, file);
        if (!steps_.back().isErased) {
            names_.insert(names_.begin(), file);
        }
    }
    void noteSave(const std::string& file) {
        saved_[file] = steps_.back();
        noteName(file);
    }

    void takeStep() {
        Plan plan = steps_.back();
        if (plan.isErased || chance_.oneIn(4)) {
            if (steps_.size() > 1) {
                enter("U");
                steps_.pop_back();
            }
        } else if (chance_.oneIn(2)) {
            enter("ERASE" + plan_);
            plan.isErased = true;
            steps_.push_back(plan);
        } else {
            // moves_ does not go back with U, so each move reaches a new height: 230, then 260
            // even if the first was undone. An outdated picture thus can't pass for the present
            // one.
            const double height = kFirstHeight + kStepOfHeight * ++moves_;
            enter("MOVE" + duct_ + "0,0,0 0,0," + std::to_string(height - plan.height));
            plan.height = height;
            steps_.push_back(plan);
        }
    }

    void save() {
        const std::string file = chance_.oneOf(kFiles);
        switch (chance_.below(4)) {
            case 0:
                file_ = file;
                enter("SAVEAS " + file_);
                return noteSave(file_);
            case 1:
                enter("SAVE " + file);
                saved_[file] = steps_.back();
                // A copy under another name changes what that file holds but not the order of
                // names_. A listed name may therefore hold an erased plan, which shown() has to
                // skip.
                return file == file_ ? noteName(file) : void();
            default:
                enter("QSAVE");
                return noteSave(file_);
        }
    }

    /// Where the picture's duct lies, and the file that the update names.
    std::pair<double, std::string> shown() const {
        if (!steps_.back().isErased) {
            return {steps_.back().height, ""};
        }
        for (const std::string& name : names_) {
            if (const Plan& plan = saved_.at(name); !plan.isErased) {
                return {plan.height, name};
            }
        }
        return {};
    }

    void expectThatTheSectionShowsIt() {
        const auto [height, file] = shown();
        // Height 0 stands for no plan with a mark, as real heights start at 200 and grow.
        if (height == 0) {
            return;
        }
        const std::string printed =
            enter("ZIRNUPDSECTION Select" + selection(section()) + dialog(""));
        // Height 200 puts the middle at -4800 and the duct between -4925 and -4675.
        const double middle = kFootOfPicture + height;
        const DrawList drawn = picture();
        EXPECT_THAT(drawn, Spans(1000, middle - 125, 2000, middle + 125)) << file;
        EXPECT_EQ(printed.find("Updated from " + file + '\n') != std::string::npos, !file.empty());
        // steps_ knows nothing of the update, so it must be undone before takeStep() enters its
        // own U.
        enter("U");
    }

    static inline const std::string kFiles[] = {kDrawing, "C:\\p\\b.dwg", "C:\\p\\c.dwg",
                                                "C:\\p\\d.dwg"};

    std::string duct_;
    std::string plan_;
    std::string file_ = kDrawing;
    std::vector<Plan> steps_{Plan()};  ///< As U would find them, the present one last.
    std::vector<std::string> names_;   ///< Under which the drawing had its mark, the last first.
    std::map<std::string, Plan> saved_;
    int moves_ = 0;
    Chance chance_{GetParam()};
    std::string script_;
};

TEST_P(RandomSheets, ShowTheLastFileThatHasTheirMark) {
    for (int step = 0; step < kSteps && !HasFailure(); ++step) {
        if (chance_.oneIn(12)) {
            script_ += "(reopened)\n";
            reopen();
        } else if (chance_.oneIn(2)) {
            takeStep();
        } else {
            save();
        }
        expectThatTheSectionShowsIt();
    }
    EXPECT_FALSE(HasFailure()) << "seed " << GetParam() << ", after\n" << script_;
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomSheets, testing::Range(0, seedCount(kUsualSeeds)));

}  // namespace
