#pragma once

// Builds networks in the working drawing, which must be connected to a project of the minimal set,
// and judges them. Everything throws when it is refused, which fails the test.
//
//     const network::Route main = network::route({{0, 0, 0}, {3000, 0, 0}, {3000, 2000, 0}});
//     network::tee(main.runs[0], {1500, 0, 0}, {1500, 1000, 0}, network::spiro(160));
//     EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());

#include <gmock/gmock.h>

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "pathway/connector/connector.h"
#include "pathway/segment/segment.h"
#include "tests/support/geometry_matchers.h"
#include "tests/support/host/host_fixture.h"

namespace network {

// Systems of the minimal set.
constexpr int kSupplySystem = 1;
constexpr int kExtractSystem = 2;
constexpr int kHeatingSystem = 11;
constexpr int kWaterSystem = 21;

/// What a run is made of: `spiro(400).insulated()`, `steelPipe(20).ofType(kHeatingReturn)`.
struct RunKind {
    std::string serie;
    SizeTriple size;
    int systemId = kSupplySystem;
    int systemType = SystemType::kSupplyAir;
    bool isInsulated = false;

    /// With the type of that system's first medium.
    RunKind inSystem(int id) const;
    RunKind ofType(int type) const;
    /// With the catalogue's insulation for ducts, pipes or sewers.
    RunKind insulated() const;
};

// Ducts are in the supply system, pipes in the heating flow.
RunKind spiro(int diameter);
RunKind flexible(int diameter);
RunKind rectangular(int width, int height);
RunKind steelPipe(int nominalSize);

// The steps from which everything below is made, and with which a test makes what is not there.

/// Gives a part the system and the insulation of that kind, but neither its serie nor its size.
void putInSystem(ZIRNPathwayObject& part, const RunKind& kind);
/// Appends a new part to model space, with its layers and styles, and closes it.
AcDbObjectId add(std::unique_ptr<ZIRNPathwayObject> part);
/// A connector without neighbours, in the system of the part `like`.
AcDbObjectId connector(const AcGePoint3d& at, AcDbObjectId like, char type = PartType::kOpenEnd);
/// Enters a connector and a neighbour in each other's lists, and moves nothing. A neighbour that is
/// no run makes its port by its own connect operation, before this.
void link(AcDbObjectId connector, AcDbObjectId neighbour);
/// Takes each of two parts out of the other's list.
void unlink(AcDbObjectId first, AcDbObjectId second);
/// Of any pathway object; answers as that does.
bool redimension(AcDbObjectId part);

// Runs and fittings. Each fitting is linked and redimensioned when it is answered.

/// With both ends free. Its up side is as near to Z as it can be.
AcDbObjectId run(const AcGePoint3d& from, const AcGePoint3d& to, const RunKind& kind = spiro(250));
/// The bend, reduction or branch that joins runs whose ends lie about that point.
AcDbObjectId joint(const AcGePoint3d& at, const std::vector<AcDbObjectId>& runs);
/// On that end of the run which is nearer to the point.
AcDbObjectId cap(AcDbObjectId run, const AcGePoint3d& near, char type = PartType::kPlug);

struct Route {
    std::vector<AcDbObjectId> runs;
    std::vector<AcDbObjectId> joints;  ///< Each behind the run of its index.
};

/// Runs from corner to corner, joined. The two outer ends are free.
Route route(const std::vector<AcGePoint3d>& corners, const RunKind& kind = spiro(250));

struct Tee {
    AcDbObjectId fitting;
    AcDbObjectId before;  ///< The run that was split, which keeps its start.
    AcDbObjectId after;
    AcDbObjectId branch;
};

/// Splits the main at a point, and leads a new run from there to a free end.
Tee tee(AcDbObjectId main, const AcGePoint3d& at, const AcGePoint3d& branchEnd,
        const RunKind& branchKind);

/// Seats the branch on a main, which stays whole.
AcDbObjectId collar(AcDbObjectId main, AcDbObjectId branch);

// Looking at a drawing.

inline const AcDbDatabase* workingDrawing() {
    return acdbWorkingDatabase();
}

/// The pathway objects of model space that are of that class, in their order there.
std::vector<AcDbObjectId> partsOfClass(const AcRxClass* wanted,
                                       const AcDbDatabase* drawing = workingDrawing());
inline std::vector<AcDbObjectId> runs(const AcDbDatabase* drawing = workingDrawing()) {
    return partsOfClass(ZIRNPathwaySegment::desc(), drawing);
}
inline std::vector<AcDbObjectId> connectors(const AcDbDatabase* drawing = workingDrawing()) {
    return partsOfClass(ZIRNPathwayConnector::desc(), drawing);
}

/// The end of a run that is nearer to a point.
AcGePoint3d endNear(AcDbObjectId run, const AcGePoint3d& point);
char typeOf(AcDbObjectId part);

/// What each pathway object would file, to show that something has changed no byte.
std::map<AcDbObjectId, std::string> filedParts(const AcDbDatabase* drawing = workingDrawing());

/// One line for each neighbour that is gone or does not name the part in turn, and each ordinary
/// connector whose ports are out of step with its neighbours.
std::vector<std::string> brokenLinks(const AcDbDatabase* drawing);

/// Those, or one line for each other thing that is wrong with the drawing's networks: a run that
/// ends further than `tolerance` from its own port, or leads back through it; two runs that leave a
/// fitting on one line; an end piece that is drawn elsewhere than at its run's end; a grille,
/// collar or accessory that is not where its run is. Free ends are no flaw.
std::vector<std::string> flaws(const AcDbDatabase* drawing, double tolerance);

}  // namespace network

/// Of a pointer to a drawing. Ports meet but for `tolerance`, in millimetres.
MATCHER_P(IsSoundNetworkWithin, tolerance, "") {
    const std::vector<std::string> flaws = network::flaws(arg, tolerance);
    for (const std::string& flaw : flaws) {
        *result_listener << '\n' << flaw;
    }
    return flaws.empty();
}

/// Ports meet but for a millionth. A box alone may leave the half millimetre that it always does.
inline auto IsSoundNetwork() {
    return IsSoundNetworkWithin(1e-6);
}

/// The id of a run with these two ends, either way round.
MATCHER_P2(RunsBetween, first, second, "") {
    const auto run = openForRead<ZIRNPathwaySegment>(arg);
    const AcGePoint3d start = run->startPoint();
    const AcGePoint3d end = run->endPoint();
    *result_listener << "which runs from " << testing::PrintToString(start) << " to "
                     << testing::PrintToString(end);
    const AcGeTol near(1e-6);
    return (start.isEqualTo(first, near) && end.isEqualTo(second, near)) ||
           (start.isEqualTo(second, near) && end.isEqualTo(first, near));
}

/// The same, for points in braces: `RunsBetween({0, 0, 0}, {750, 0, 0})`.
inline auto RunsBetween(const AcGePoint3d& first, const AcGePoint3d& second) {
    return RunsBetween<AcGePoint3d, AcGePoint3d>(first, second);
}
