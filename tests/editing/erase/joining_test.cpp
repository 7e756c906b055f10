// What a branch or a damper cuts is one duct again once that has gone.

#include "platform/windows/files.h"
#include "tests/editing/erase/erase_fixture.h"
#include "tests/support/product/requests.h"

using namespace testing;
using network::runs;
using request::Handle;

namespace {

/// Both are made at (3000, 0).
struct Cut {
    const char* name;
    // Takes the duct to be cut and returns the part whose erasing has to heal it: the branch duct
    // itself, not its tee, or the damper.
    Handle (*putInto)(const Handle& main);
};

// Some tests pick an entry by its index, 0 for the branch and 1 for the damper, so the order
// matters.
const Cut kCuts[] = {
    {"branch",
     [](const Handle& main) {
         return request::create(request::duct(request::spiro(160), request::on(main, {3000, 0, 0}),
                                              request::at({3000, 2000, 0})));
     }},
    {"damper",
     [](const Handle& main) {
         return request::create(request::damper(250, {3000, 0, 0}, main));
     }},
};

class Joining : public EraseFixture {
protected:
    /// Drawn from there to (6000, 0) or back, so that the older piece is either.
    static Handle main(bool backwards = false) {
        // Backwards gives start 6000 and end 6000 - 6000 = 0. The cut at 3000 is the middle either
        // way.
        const AcGePoint3d start(backwards ? 6000 : 0, 0, 0);
        const AcGePoint3d end(6000 - start.x, 0, 0);
        return request::create(
            request::duct(request::spiro(250), request::at(start), request::at(end)));
    }

    /// The piece that a cut has made of that duct.
    static Handle newPieceOf(const Handle& main) {
        // The duct that was cut keeps its id, so the other run of size 250 is the new piece. The
        // size leaves out the branch, which is 160. If there is no such run, the exception fails
        // the test at once.
        for (const AcDbObjectId id : runs()) {
            const auto run = openForRead<ZIRNPathwaySegment>(id);
            if (run->getDuctSize().first == 250 && id != request::idOf(main)) {
                return id.handle().ascii();
            }
        }
        throw std::runtime_error("the duct is whole");
    }

    static std::string label(const Handle& part, double x, const std::string& text) {
        // The dimension line is attached on the axis at x and its text stands 200 further on, at a
        // height of 600.
        return formatText("ZIRNADDDIM H %s \"\" %g,0,0 %g,600,0 \"%s\" 150 0 0 1 0 0 0", part, x,
                          x + 200, text);
    }

    // Hides the erase that takes a list of ids, so tests of this class pass a handle.
    static void erase(const Handle& part) { run("ERASE H " + part + " \"\""); }
    static void eraseAll() { run("ERASE ALL \"\""); }
};

TEST_F(Joining, WhatIsEnteredOnEitherPieceStaysWithTheDuct) {
    const char* const paths[] = {
        "/part/description",
        "/part/uservar1",
        "/part/uservar2",
        "/part/deviceid/deviceid",
        "/part/runningindex/text",
        "/part/custom/Installer",
        "/part/ifcpropertyset/Pset_Duct.Rating",
        "/part/ifcclasstype",
        "/part/customparttype",
        "/part/dp_set/pa",
    };
    // The same two texts go to each path and are compared as text, so each path has to give them
    // back unchanged.
    constexpr char kOfOld[] = "10.000000";
    constexpr char kOfNew[] = "20.000000";
    for (const Cut& cut : kCuts) {
        for (const char* const path : paths) {
            for (const std::string_view entered :
                 {"on the old piece", "on the new one", "on both"}) {
                SCOPED_TRACE(formatText("%s %s, behind a %s", path, entered, cut.name));
                const Handle duct = main();
                const Handle part = cut.putInto(duct);
                // An entry on both pieces comes from running both branches, as neither condition
                // excludes "on both".
                if (entered != "on the new one") {
                    request::write(duct, path, kOfOld);
                }
                if (entered != "on the old piece") {
                    request::write(newPieceOf(duct), path, kOfNew);
                }

                erase(part);

                EXPECT_THAT(runs(), ElementsAre(request::idOf(duct)));
                // The old piece wins when both have an entry. The value of the new one is kept
                // only where the old one has none: "on both" gives 10, "on the new one" gives 20.
                EXPECT_EQ(request::read(duct, path), entered == "on the new one" ? kOfNew : kOfOld);
                eraseAll();
            }
        }
    }
}

TEST_F(Joining, NoTraceIsLeftInThePicture) {
    for (const Cut& cut : kCuts) {
        for (const bool backwards : {false, true}) {
            SCOPED_TRACE(formatText("%s, drawn backwards: %d", cut.name, backwards));
            const Handle duct = main(backwards);
            request::write(duct, "/part/description", "From the fan");
            // A layer chosen by hand is part of the picture too and has to outlive the cut and the
            // joining.
            run("LAYER New Mine \"\"\nCHPROP H " + duct + " \"\" LAyer Mine \"\"");
            // The labels stand on either side of the cut at 3000, so that one of them belongs to
            // the new piece for a while.
            run(label(duct, 1000, "{DD} {NT}") + '\n' + label(duct, 5000, "{DD} {NT}"));
            const std::string before = run("DRAWLIST Plan");

            const Handle part = cut.putInto(duct);
            // The cut has to show, or the comparison below would prove nothing. The text must be
            // found twice, because the label on the new piece has to show the same description;
            // the pattern allows line breaks in between.
            EXPECT_THAT(run("DRAWLIST Plan"),
                        AllOf(Ne(before), ContainsRegex("From the fan(.|\n)*From the fan")));
            erase(part);

            EXPECT_EQ(run("DRAWLIST Plan"), before);
            eraseAll();
        }
    }
}

TEST_F(Joining, UnlikePiecesStayTwoInAStraightJoint) {
    const std::pair<const char*, void (*)(ZIRNPathwaySegment&)> differences[] = {
        {"insulation",
         [](ZIRNPathwaySegment& piece) {
             // Each entry changes one property of the new piece, and any one of them has to be
             // enough to keep the pieces apart.
             network::putInSystem(piece, network::spiro(250).insulated());
         }},
        {"serie", [](ZIRNPathwaySegment& piece) { piece.setProductCode("FLEX"); }},
        {"system",
         [](ZIRNPathwaySegment& piece) {
             network::putInSystem(piece, network::spiro(250).inSystem(network::kExtractSystem));
         }},
        {"status", [](ZIRNPathwaySegment& piece) { piece.setStatusId(3); }},
    };
    for (const Cut& cut : kCuts) {
        for (const auto& [name, change] : differences) {
            SCOPED_TRACE(formatText("another %s behind a %s", name, cut.name));
            const Handle duct = main();
            const Handle part = cut.putInto(duct);
            const AcDbObjectId piece = request::idOf(newPieceOf(duct));
            // The object is open for writing only until the end of this statement, so it is closed
            // again before the erase has to work on it.
            change(*openForWrite<ZIRNPathwaySegment>(piece));

            erase(part);

            EXPECT_THAT(request::idOf(duct), RunsBetween({0, 0, 0}, {3000, 0, 0}));
            EXPECT_THAT(piece, RunsBetween({3000, 0, 0}, {6000, 0, 0}));
            // The two outer ends and the straight joint at 3000, where both pieces now meet
            // without a gap.
            EXPECT_THAT(network::connectors(), SizeIs(3));
            EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());

            const Handle joint = request::endOf(duct);
            // Makes the new piece like the old one again. Erasing the joint then has the two
            // compared anew, and this time they become one duct under the older id.
            openForWrite<ZIRNPathwaySegment>(piece)->setProductCode("SPIRO");
            openForWrite<ZIRNPathwaySegment>(piece)->copyProductFrom(
                *openForRead<ZIRNPathwaySegment>(request::idOf(duct)));
            erase(joint);
            EXPECT_THAT(runs(), ElementsAre(request::idOf(duct))) << "once they are alike";
            eraseAll();
        }
    }
}

TEST_F(Joining, WhatIsLeftOfAFittingHasTheStatusOfItsRun) {
    constexpr int kToBeDemolished = 3;
    const Handle kept = main();
    const Handle fitting = request::endOf(kept);
    // The second duct starts at the end of the first, so the two sizes, 250 and 160, meet in one
    // fitting. The kept duct retains status 0, while the fitting and the other duct get 3.
    const Handle demolished = request::create(
        request::duct(request::spiro(160), request::to(fitting), request::at({9000, 0, 0})));
    for (const Handle& part : {demolished, fitting}) {
        request::write(part, "/part/status/id", std::to_string(kToBeDemolished));
    }

    // A fitting with a locked type keeps its own status even when the duct that shared it has
    // gone.
    openForWrite<ZIRNPathwayConnector>(request::idOf(fitting))->setTypeLocked(true);
    erase(demolished);
    EXPECT_EQ(openForRead<ZIRNPart>(request::idOf(fitting))->statusId(), kToBeDemolished);

    run("U");
    // With the type free again, the fitting becomes an open end and takes status 0 from the kept
    // duct.
    openForWrite<ZIRNPathwayConnector>(request::idOf(fitting))->setTypeLocked(false);
    erase(demolished);
    EXPECT_EQ(openForRead<ZIRNPart>(request::idOf(fitting))->statusId(), 0);
    EXPECT_THAT(run("DRAWLIST Plan"), Not(HasSubstr("DASHED")));

    constexpr int kNew = 1;
    run("U");
    // An open end follows its run whatever status it had, so 1 gives way to 0 as well.
    request::write(fitting, "/part/status/id", std::to_string(kNew));
    erase(demolished);
    EXPECT_EQ(openForRead<ZIRNPart>(request::idOf(fitting))->statusId(), 0) << "an open end";

    // As a bend the fitting drops only the status of demolition: 3 becomes 0, but 1 stays 1.
    for (const auto& [given, left] : {std::pair(kToBeDemolished, 0), {kNew, kNew}}) {
        eraseAll();
        const Handle duct = main();
        kCuts[0].putInto(duct);
        // After the cut the duct ends at the tee, so its end is the fitting and no longer the
        // outer end.
        const Handle tee = request::endOf(duct);
        const Handle rest = newPieceOf(duct);
        request::write(rest, "/part/status/id", std::to_string(kToBeDemolished));
        request::write(tee, "/part/status/id", std::to_string(given));

        // The tee is picked too, but the older piece and the branch still need it, so it comes
        // back as the bend between them.
        run("ERASE H " + tee + " H " + rest + " \"\"");

        EXPECT_EQ(openForRead<ZIRNPart>(request::idOf(tee))->statusId(), left) << "as a bend";
    }
}

TEST_F(Joining, ADrawingThatWasSentAloneKeepsItsRooms) {
    const Handle duct = main();
    const Handle damper = kCuts[1].putInto(duct);
    // The id is looked up from the handle on each call, because ids don't outlive the restart
    // below while handles are stored with the drawing.
    const auto room = [&] { return openForRead<ZIRNPart>(request::idOf(duct))->roomName(); };
    ASSERT_EQ(room(), u"Office 1");
    // The drawing is saved with the damper and its rooms before the project file goes, so that the
    // reopened drawing has nothing but itself to take the room from.
    run("QSAVE");
    win::deleteFile(kProjectFile);
    restartAndOpen();
    // Drops whatever boxes the opening has raised.
    takeBoxes();

    erase(damper);

    EXPECT_THAT(runs(), SizeIs(1));
    EXPECT_EQ(room(), u"Office 1");
}

}  // namespace
