// Parts from before ports and reductions were kept with their sizes.

#include <cmath>
#include <functional>
#include <set>

#include "parts/part_dwp.h"
#include "tests/support/draw_list.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/network_builder.h"
#include "tests/support/product/old_pathway_stream.h"
#include "tests/support/product/product_fixture.h"

namespace {

using network::spiro;

// save() stamps this version on the streams it stores, which makes the reader expect reductions as
// bare port indexes, without sizes or offsets.
constexpr int kOldVersion = 9841;

/// A run, and the place of the part's port for it.
struct OldPort {
    AcGePoint3d farEnd;
    // The run is drawn from farEnd to here. With a reduction this lies farther out than the port
    // itself.
    AcGePoint3d nearEnd;
    // Only fittingFields() writes this. The damper leaves it zero because its stream holds no
    // ports.
    AcGeVector3d port;
    // The size of the run, which needs a reduction where it differs from the part's own size.
    int diameter;
};

struct OldPart {
    std::string className;
    char type;
    std::vector<OldPort> ports;
    // At most the number of ports, since reductionsOf() counts back from the last one.
    int reductions;
    /// What stands behind the fields of every pathway object.
    std::function<Stream(const OldPart&)> fields;
};

/// The ports that have a reduction are the last ones.
Stream reductionsOf(const OldPart& part) {
    const int count = static_cast<int>(part.ports.size());
    Stream stream = Stream().i32(part.reductions);
    // Each entry is three numbers with the port index in the middle. A bend with two ports and one
    // reduction gives the index 1; the damper with two reductions gives 0 and 1.
    for (int port = count - part.reductions; port < count; ++port) {
        stream.i16(0).i16(port).i16(0);
    }
    return stream;
}

Stream fittingFields(const OldPart& part) {
    Stream stream = Stream().i16(0).i32(static_cast<int>(part.ports.size()));
    for (const OldPort& each : part.ports) {
        stream.xyz(each.port.x, each.port.y, each.port.z);
    }
    // The part's size is 250 for both bends, so the 160 run of kBendWithReduction differs from it
    // at port 1.
    return stream.i16(SizeShape::kRound).i16(250).i16(250).then(reductionsOf(part));
}

Stream damperFields(const OldPart& part) {
    // A damper's stream has no port vectors. Its size is 100 and its runs are 200, so both ends
    // have a reduction.
    Stream stream = Stream().f32(3).xyz(1, 0, 0);
    return stream.i16(SizeShape::kRound).i16(100).i16(100).then(reductionsOf(part));
}

const OldPart kBend{"ZIRNPathwayConnector",
                    PartType::kBend,
                    {{{-3000, 0, 0}, {-250, 0, 0}, {-250, 0, 0}, 250},
                     {{0, 3000, 0}, {0, 250, 0}, {0, 250, 0}, 250}},
                    0,
                    fittingFields};
// The second run starts 80 beyond its port, 330 against 250, and the reduction fills that gap.
const OldPart kBendWithReduction{"ZIRNPathwayConnector",
                                 PartType::kBend,
                                 {{{-3000, 0, 0}, {-250, 0, 0}, {-250, 0, 0}, 250},
                                  {{0, 3000, 0}, {0, 330, 0}, {0, 250, 0}, 160}},
                                 1,
                                 fittingFields};
// The ports lie 100 from the middle and the runs end at 150, which leaves 50 for each reduction.
const OldPart kDamper{
    "ZIRNPathwayComponent",
    PartType::kFlowDamper,
    {{{-3000, 0, 0}, {-150, 0, 0}, {}, 200}, {{3000, 0, 0}, {150, 0, 0}, {}, 200}},
    2,
    damperFields};

class OldParts : public ProductFixture {
protected:
    static constexpr char kOther[] = "C:\\p\\b.dwg";

    /// Saves the part at the origin, between its runs.
    void save(const OldPart& part) {
        // The runs come first, as the part's stream names them by id, in the order of its ports.
        std::vector<AcDbObjectId> runs;
        for (const OldPort& each : part.ports) {
            runs.push_back(network::run(each.farEnd, each.nearEnd, spiro(each.diameter)));
        }
        const AcDbObjectId id = appendStoredEntity(
            drawing(), part.className,
            Stream(oldPathwayFields(kOldVersion, part.type, runs)).then(part.fields(part)));
        // The stream links the part to its runs, but not the runs to the part, so that side is
        // added here.
        for (const AcDbObjectId each : runs) {
            openForWrite<ZIRNPathwayObject>(each)->addConnection(id);
        }
        run("QSAVE");
        // A handle outlives closing the drawing and an object id does not, and the tests reopen
        // the drawing before they look for the part.
        old = id.handle();
    }

    /// The lines of the whole drawing, whoever draws them. Each counts once, since a drawing that
    /// takes in another has two floor origins in one place.
    static std::set<std::string> picture() {
        std::set<std::string> lines;
        for (const DrawnPrimitive& drawn : recordView(drawing())) {
            std::string line;
            for (const AcGePoint3d& point : drawn.points) {
                // World coordinates, so that a part drawn through a reference or a block gives the
                // same line as one drawn directly.
                const AcGePoint3d at = drawn.modelToWorld * point;
                // Rounded to a tenth of a unit: 249.96 and 250.04 both give 2500, so numeric noise
                // makes no difference.
                line += std::to_string(std::lround(at.x * 10)) + ',' +
                        std::to_string(std::lround(at.y * 10)) + ' ';
            }
            lines.insert(line);
        }
        return lines;
    }

    AcDbHandle old;
};

TEST_F(OldParts, LookTheSameWhereverTheyGo) {
    const auto elsewhere = [&](const std::string& command) {
        // The part's own drawing is closed and a new one is current, so the command has to take
        // the part from the saved file.
        restartAndOpen();
        run("CLOSE\nNEW");
        connect(kOther);
        run(command);
    };
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"as a reference", [&] { elsewhere("XREF Attach C:\\p\\a.dwg 0,0 1 1 0"); }},
        {"as a block", [&] { elsewhere("INSERT C:\\p\\a.dwg 0,0 1 1 0"); }},
        {"after a change that U takes back",
         [&] {
             restartAndOpen();
             run("CHPROP All \"\" Color 1 \"\"\nU");
         }},
        {"after a MOVE that U takes back",
         [&] {
             restartAndOpen();
             run("MOVE All \"\" 0,0 5000,0\nU");
         }},
        {"saved and opened",
         [&] {
             restartAndOpen();
             // This way stands last because it saves. The ways before it need the file still in
             // its old form.
             run("CHPROP All \"\" Color 1 \"\"\nU\nQSAVE");
             restartAndOpen();
         }},
    };
    for (const OldPart* part : {&kBend, &kBendWithReduction, &kDamper}) {
        // Clears what the previous part left behind, so that picture() sees one part with its
        // runs.
        run("ERASE All \"\"");
        save(*part);
        restartAndOpen();
        const std::set<std::string> wanted = picture();
        // Guards against two nearly empty pictures that compare equal.
        EXPECT_GT(recordEntity(idOf(old)).size(), 3u);
        for (const auto& [way, go] : ways) {
            go();
            EXPECT_EQ(picture(), wanted) << part->type << ' ' << way;
        }
        // Some ways end in another drawing, and the next ERASE has to happen in this one.
        restartAndOpen();
    }
}

TEST_F(OldParts, LookTheSameAfterAMoveThatIsRefused) {
    save(kBendWithReduction);
    restartAndOpen();
    // A collar does not move, and so holds the rest.
    network::collar(network::run({0, 9000, 0}, {3000, 9000, 0}),
                    network::run({1500, 9000, 0}, {1500, 9900, 0}, spiro(125)));
    // Taken with the collar already in place, since it belongs to both pictures.
    const std::set<std::string> before = picture();

    run("MOVE All \"\" 0,0 5000,0");

    EXPECT_EQ(picture(), before);
}

TEST_F(OldParts, ReachTheRunsThatBeginBeyondTheirPorts) {
    save(kDamper);
    restartAndOpen();
    const auto damper = openForRead<ZIRNPathwayObject>(idOf(old));

    const PartDwp record(*damper, RecordMode::kGeometry);

    ASSERT_EQ(int{record.reductionCount}, 2);
    EXPECT_EQ(record.reductions[0].reducedSize, spiro(200).size);
    // The run ends at -150 and the port is at -100, so the offset is the difference, -50. The
    // reduced size is that of the run.
    EXPECT_THAT(record.reductions[0].offset.get(), IsAt(-50, 0, 0));
    EXPECT_THAT(record.reductions[1].offset.get(), IsAt(50, 0, 0));
}

TEST_F(OldParts, KeepTheirPortsWhereNoNeighbourOpens) {
    save(kBend);
    restartAndOpen();
    // Index 1 is the run that ends at (0, 250, 0), as save() passed the runs in the order of the
    // ports.
    openForWrite(openForRead<ZIRNPathwayObject>(idOf(old))->connections()[1])->erase();
    ZIRNPathwayConnector copy;

    ASSERT_EQ(Stream().raw(filedFields(*openForRead<ZIRNPathwayObject>(idOf(old)))).readInto(copy),
              Acad::eOk);

    // With the run gone nothing can be measured at it, so place and size have to come from the
    // part's own fields.
    EXPECT_THAT(copy.getPort(1).point, IsAt(0, 250, 0));
    EXPECT_EQ(copy.getPort(1).size, spiro(250).size);
}

}  // namespace
