#pragma once

// The fitting calculation: where a fitting lies, what kind it is, and where its runs must end.
// Every edit of a network ends here.

#include <span>

#include "platform/host/geometry/angle.h"
#include "platform/records/fitting_records.h"

/// A main may turn by this where a branch leaves it. What turns by more is a corner or a fork.
inline constexpr double kLargestKinkOfMain = AcGe::toRadians(40);

/// Where one neighbour of a fitting stands. The calculation record alone cannot tell a run that
/// was moved from one that still sits on its port.
///
/// A neighbour that is no run is *fixed*: it never gives way, and all three points are its port.
struct RunEnds {
    /// An end or a fixed port as near as this to the fitting's port is seated on it.
    static constexpr double kSeatTolerance = 0.1;

    bool isRun = false;
    /// The fitting's port that serves this connection; -1 when it has none.
    int port = -1;
    /// The near end lies on that port, offset and reduction included. A new port, whose offset
    /// equals its direction, seats nothing.
    bool seated = false;
    /// The seated end, or else the one nearer to the fitting's position.
    AcGePoint3d nearEnd;
    AcGePoint3d farEnd;
    /// The position of the fitting at the far end, when that is unlocked, no seated collar, has two
    /// or more connections and does not lie behind the near end; else the far end. Since fittings
    /// aim at each other's centres, one pass closes a chain, in whatever order.
    AcGePoint3d aim;
};

/// Fills the out fields of the record. `ends` has one entry a connection, in connection order.
/// A record whose answer would not be finite comes back unchanged, and the log says so.
void duc_calculateFitting(FittingCalculationRecord& record, std::span<const RunEnds> ends);  // 113

/// How two cross-sections differ.
enum class ReductionClass : int16_t {
    None = 0,
    Round = 1,
    Rectangular = 2,
    RoundToRectangular = 3,
    RectangularToRound = 4,
};

ReductionClass duc_reductionClass(SizeTriple portSize, SizeTriple neighbourSize);

/// A port of a device, and the run that is to meet it.
struct ReductionRequest {
    int portIndex = 0;
    AcGeVector3d portDirection;  ///< out of the device
    SizeTriple portSize;
    SizeTriple neighbourSize;
    int16_t insulation = 0;  ///< thickness
    int length = -1;         ///< negative: as long as the two sizes need
    bool isPipe = false;
};

/// Answers the number of reductions made: 0 for equal sizes, which leaves `reduction` alone,
/// else 1.
int duc_makeReduction(const ReductionRequest& request, PortReduction& reduction);
