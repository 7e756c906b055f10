// Parts that are cut and pasted at random are never lost, and never stand twice.
//
// KORVEX_EDIT_SEEDS=500 tries that many seeds, and --gtest_filter=*/123 one of them.

#include <algorithm>
#include <set>

#include "platform/host/database/internal/object_table.h"
#include "tests/editing/move/move_fixture.h"
#include "tests/editing/random/chance.h"
#include "tests/editing/random/invariants.h"

namespace {

constexpr int kUsualSeeds = 4;
// Commands for each seed and test; a failure ends the loop sooner.
constexpr int kEdits = 60;
/// Each network is known by the size of its run, which all copies keep.
constexpr int kSizes[] = {125, 160, 200, 250, 315};

class RandomCuts : public MoveFixture, public testing::WithParamInterface<int> {
protected:
    using Sizes = std::multiset<int>;
    // These two files are the places where `standingAnywhere` looks for parts.
    static inline const std::string kFirst = kDrawing;
    static inline const std::string kSecond = "C:\\p\\b.dwg";

    // Five separate networks, 1000 apart, each with one run, so a size found twice means a network
    // that stands twice. The drawing is saved at the end, so that its file holds them should it be
    // read while closed.
    RandomCuts() {
        double y = 0;
        for (const int size : kSizes) {
            y += 1000;
            const AcDbObjectId run = network::run({0, y, 0}, {2000, y, 0}, network::spiro(size));
            network::cap(run, {0, y, 0}, PartType::kOpenEnd);
            network::terminalOn(run, {2000, y, 0}, 125);
            labelOn(run, {500, y, 0});
        }
        run("QSAVE");
    }

    // The line is noted before it runs, so a command that fails is also the last one in the
    // printed script. The checks do not stop the test; its loop asks `HasFailure` before the next
    // command.
    void enter(const std::string& line) {
        script += line + '\n';
        run(line);
        EXPECT_THAT(flawsOfData(modelSpaceEntities()), IsEmpty());
        EXPECT_THAT(flawsOfShape(), IsEmpty());
    }

    /// In model space or on a layout.
    static Sizes standing(const AcDbDatabase& database = drawing()) {
        // A multiset, because a set would hide the second copy of a run.
        Sizes sizes;
        for (const AcDbObjectId id : database.objects().ids()) {
            if (const AcDbObjectPointer<ZIRNPathwaySegment> run{id}) {
                sizes.insert(run->getDuctSize().first);
            }
        }
        return sizes;
    }

    /// In the open drawings, and in the files of those that are closed.
    static Sizes standingAnywhere() {
        Sizes all;
        for (const std::string& path : {kFirst, kSecond}) {
            if (const AcApDocument* document = acDocManager()->documentOfFile(path)) {
                all.merge(standing(*document->database()));
            } else {
                // A database that is to be filled by `readDwgFile` has to start without the
                // default drawing. What is counted is the state last saved to that file.
                AcDbDatabase file(/*buildDefaultDrawing=*/false);
                EXPECT_EQ(file.readDwgFile(path, AcDb::kDenyNone), Acad::eOk);
                // Merging multisets keeps equal sizes, so a network in both drawings counts twice.
                all.merge(standing(file));
            }
        }
        return all;
    }

    // Links go both ways, so the search would circle for ever if an id were not noted before its
    // links are followed. `network` may already hold ids from earlier calls, which are then not
    // added again.
    static void addNetworkOf(AcDbObjectId id, Ids& network) {
        if (std::ranges::find(network, id) == network.end()) {
            network.push_back(id);
            for (const AcDbObjectId link : linksOf(id)) {
                addNetworkOf(link, network);
            }
        }
    }

    /// Whole networks. Nothing is cut when there are none.
    void cut(const Ids& runs) {
        Ids chosen;
        std::set<int> sizes;
        for (const AcDbObjectId id : runs) {
            // Read before the cut, after which these ids no longer stand for parts in the drawing.
            sizes.insert(openForRead<ZIRNPathwaySegment>(id)->getDuctSize().first);
            addNetworkOf(id, chosen);
        }
        if (!chosen.empty()) {
            enter("CUTCLIP" + selection(chosen));
            // Replaced as a whole, as a new cut replaces the clipboard. After an empty choice it
            // keeps the sizes of the cut before.
            onClipboard = sizes;
        }
    }
    // Each run stays in the choice with a chance of one in two, so the choice can be empty.
    void cutSome() {
        Ids runs = network::runs();
        std::erase_if(runs, [&](AcDbObjectId) { return chance.oneIn(2); });
        cut(runs);
    }

    /// While any of them stands, a paste adds none.
    void pasteHere() {
        // Taken before the paste. With 125 and 160 on the clipboard and 160 still standing,
        // nothing is expected to be added, not even 125.
        Sizes expected = standing();
        if (std::ranges::none_of(onClipboard, [&](int size) { return expected.contains(size); })) {
            expected.insert(onClipboard.begin(), onClipboard.end());
        }
        // Steps of 5000 along x, wider than the 2000 of a run, give each paste a place of its own.
        enter("PASTECLIP " + std::to_string(5000 * ++pastes_) + ",0");
        EXPECT_EQ(standing(), expected);
    }

    // Seeded with the test's parameter, so the same seed gives the same choices again.
    Chance chance{GetParam()};
    std::set<int> onClipboard;
    std::string script;

private:
    int pastes_ = 0;
};

TEST_P(RandomCuts, LeaveEachPartInOnePlace) {
    // Goes on until a cut has taken something, so that the pastes that follow have something to
    // add.
    while (onClipboard.empty()) {
        cutSome();
    }
    for (int count = 0; count < kEdits && !HasFailure(); ++count) {
        switch (chance.below(6)) {
            case 0:
                cutSome();
                break;
            case 1:
            case 2:
                pasteHere();
                break;
            case 3:
            case 4:
                // `onClipboard` is left alone by U and REDO. When U brings a cut network back, the
                // next paste is therefore expected to add none.
                enter("U");
                break;
            default:
                enter("REDO");
        }
        for (const int size : kSizes) {
            EXPECT_LE(standing().count(size), 1) << size;
        }
    }
    EXPECT_FALSE(HasFailure()) << "seed " << GetParam() << ", after\n" << script;
}

/// A part may then stand in both drawings: U reaches only its own.
TEST_P(RandomCuts, LoseNoPartBetweenDrawings) {
    run("NEW");
    connect(kSecond);
    run("OPEN " + kFirst);
    // Cuts all the networks, so from here on they have to come back by a paste or by U.
    cut(network::runs());
    // Some entries are two commands, parted by a line break, and count as one edit.
    const std::vector<std::string> others = {
        "U",
        "REDO",
        "QSAVE",
        "CLOSE\nOPEN " + kFirst,
        "CLOSE\nOPEN " + kSecond,
        "OPEN " + kFirst,
        "OPEN " + kSecond,
        "SETVAR TILEMODE 0",
        "SETVAR TILEMODE 1",
        "UCS 3point 500,0 1000,700 -1000,1000",
        "UCS World",
    };
    for (int count = 0; count < kEdits && !HasFailure(); ++count) {
        switch (chance.below(5)) {
            case 0:
                // With a layout current the list is empty, so `cut` does nothing and the clipboard
                // keeps what it has.
                cut(drawing().tilemode() ? network::runs() : Ids());
                break;
            case 1:
                enter("PASTECLIP " + std::to_string(5000 * count) + ",0");
                // Asked just after a paste, since between a cut and a paste a network may rightly
                // stand nowhere. It may stand in either drawing, and in both.
                for (const int size : onClipboard) {
                    EXPECT_TRUE(standingAnywhere().contains(size)) << size;
                }
                break;
            default:
                enter(chance.oneOf(others));
        }
    }
    EXPECT_FALSE(HasFailure()) << "seed " << GetParam() << ", after\n" << script;
}

// The end of the range is left out: four seeds are 0 to 3.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomCuts, testing::Range(0, seedCount(kUsualSeeds)));

}  // namespace
