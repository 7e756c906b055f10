/*
 * Seats a device after its product has changed, so that its port comes back to the old one as
 * nearly as the new shape allows, and then draws a single connected run after it. The old frames
 * have to be taken with getModelFrames() before the exchange. apply() tries collar lengths and
 * places on a copy of the device's record and writes only the result to the device. The run
 * follows last and keeps its axis; if it would become too short or turn round, it stays as it is,
 * although the device has already moved.
 */
#include "pathway/device/device_refit.h"

#include <cmath>
#include <limits>
#include <tuple>

#include "drawing/coordinates/floor_frame.h"
#include "parts/warnings.h"
#include "pathway/device/device.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/qmodel/zirn_qmodel.h"
#include "platform/libraries/util/frames.h"
#include "platform/libraries/util/keyed_text.h"

namespace {

constexpr int kAlignmentNotAdaptedMessage = 20422;

constexpr double kCollarStep = 1;
// Far below what one collar step changes, so it absorbs rounding only.
constexpr double kSameDistance = 1e-9;
/// A port that misses its old height by less is brought to it, so that a level run stays level.
constexpr double kLargestHeightCorrection = 10;
// Measured from the new end of the run to its far end.
constexpr double kShortestRun = 10;
// How far the new port may lie off the run's axis before a warning is due.
constexpr double kLargestMisalignment = 1;

/// A device's record while places and collars are tried on it.
class TrialDevice {
public:
    explicit TrialDevice(const ZIRNPathwayDevice& device) : record_(recordWithModel(device)) {}

    const dwptype& record() const { return record_; }
    // Worked out from the record at each call, so it follows every change of place or collar.
    AcGePoint3d port() const { return getModelFrames(record_, PartSpace::kWorld).portPoint; }

    /// The port faces as the old one did, and either it or the origin is where the old one was.
    void place(const ModelFrames& old, bool keepPort) {
        const auto frameOf = [keepPort](const ModelFrames& frames) {
            return UtilFrame{keepPort ? frames.portPoint : frames.origin, frames.portDirection,
                             frames.portNormal};
        };
        // The new frame is taken in part space and the old one in the world, so the transform
        // between them is itself the device's placement. With keepPort, a port 100 along the
        // part's x axis and an old port at x = 1000 facing the same way, the origin comes to 900.
        const AcGeMatrix3d placement = util_transformOfFrames(
            frameOf(getModelFrames(record_, PartSpace::kPart)), frameOf(old));
        record_.position = placement.origin();
        record_.xDirection = placement.xAxis();
        record_.direction = placement.zAxis();
    }

    /// False when the product's collar cannot be adjusted.
    bool fitCollar(const ModelFrames& old) {
        const std::optional<CollarRange> range = za2_collarRange(record_);
        if (range) {
            // Opened before the search, because each length that is tried rebuilds the symbol.
            symbol_ = ParametricSymbol::open(record_);
            // The search leaves the record at the last length it tried, so the best one has to be
            // set again.
            setCollarLength(bestCollarLength(*range, old));
        }
        return range.has_value();
    }

    void levelWith(const AcGePoint3d& oldPort) {
        // The whole device is shifted upright: a port at 2696 that was at 2700 rises by 4, but one
        // that is 15 off stays.
        if (const double rise = oldPort.z - port().z; std::abs(rise) < kLargestHeightCorrection) {
            record_.position = record_.position.get() + AcGeVector3d::kZAxis * rise;
        }
    }

private:
    void setCollarLength(double length) {
        za2_setCollarLength(record_, length);
        if (symbol_) {
            util_setKeyNumber(symbol_->variables(), kKeyedTextSize, "CL", length);
            symbol_->rebuild(record_);
        }
    }

    /// The first length, from the shortest up, beyond which the port moves away again.
    double bestCollarLength(const CollarRange& range, const ModelFrames& old) {
        // Read before the loop, which overwrites it. For a minimum of 50 and distances 3, 2, 1, 0,
        // 1 the search stops at 54 and returns 53.
        const double ownLength = za2_collarLength(record_);
        double best = range.minimum;
        double leastDistance = std::numeric_limits<double>::infinity();
        for (double length = range.minimum; length <= range.maximum; length += kCollarStep) {
            setCollarLength(length);
            place(old, false);
            const double distance = util_distance(old.portPoint, port());
            // Equal distances mean an immovable port only at the second and third length. Later on
            // they can lie on either side of the nearest point, and the search goes on.
            const bool hasJustBegun = best - range.minimum < 2 * kCollarStep;
            if (hasJustBegun && std::abs(distance - leastDistance) <= kSameDistance) {
                return ownLength;  // This collar does not move the port.
            }
            if (distance > leastDistance) {
                break;
            }
            best = length;
            leastDistance = distance;
        }
        return best;
    }

    PartDwp record_;
    std::optional<ParametricSymbol> symbol_;
};

// The axis has no ends here, so the foot may lie beyond the run.
AcGePoint3d footOnAxis(const ZIRNPathwaySegment& run, const AcGePoint3d& point) {
    return gm_projectOntoLine(point, run.position(), run.getXDirection());
}

}  // namespace

ModelFrames getModelFrames(const dwptype& device, PartSpace space) {
    const AcGeMatrix3d placement = za2_placement(device, space);
    // A device without a port is treated as having one at its origin that faces against the x
    // axis.
    const PartPort port =
        za2_port(device, space, 0)
            .value_or(PartPort{placement.origin(), -placement.xAxis(), placement.zAxis()});
    return {port.point,         port.direction,    port.normal,
            placement.origin(), placement.xAxis(), placement.zAxis()};
}

void pickNearerPoint(const AcGePoint3d& reference, const AcGePoint3d& first,
                     const AcGePoint3d& second, AcGePoint3d& nearer, AcGePoint3d& farther) {
    // The first point wins a tie. The pair holds copies, so the results may be written over the
    // points that were passed in.
    const bool takesSecond = reference.distanceTo(second) < reference.distanceTo(first);
    std::tie(nearer, farther) = takesSecond ? std::pair(second, first) : std::pair(first, second);
}

DeviceConnectionFit::DeviceConnectionFit(const PartDwp& before, const PartDwp& after)
    : before_(before), after_(after) {}

int DeviceConnectionFit::apply(ZIRNPathwayDevice* device, const ModelFrames& oldFrames,
                               bool adjustCollar, bool keepPort, bool checkAlignment) {
    if (!device) {
        return kNoDevice;
    }
    device->productChanged();
    TrialDevice trial(*device);
    const bool hasSearched = adjustCollar && trial.fitCollar(oldFrames);
    // Needed after the search too, which leaves the device placed for the last length tried and
    // knows nothing of keepPort.
    trial.place(oldFrames, keepPort);
    if (hasSearched) {
        trial.levelWith(oldFrames.portPoint);
    }

    const dwptype& record = trial.record();
    device->setPosition(record.position);
    device->setXDirection(record.xDirection);
    device->setDirection(record.direction);
    if (hasSearched) {
        // Without a search the length is not written, so the device stores no value of its own for
        // it.
        device->setCollarLength(za2_collarLength(record));
    }
    device->productChanged();

    grilles_.add(device);
    // With several neighbours no run is moved, since the fit follows only one port.
    return PartClassify::isConnectedStandaloneDevice(*device) && device->connectionCount() == 1
               ? refitRun(*device, oldFrames.portPoint, trial.port(), checkAlignment)
               : kOk;
}

/// The run keeps its axis: its end goes to the foot of the new port.
int DeviceConnectionFit::refitRun(const ZIRNPathwayDevice& device, const AcGePoint3d& oldPort,
                                  const AcGePoint3d& newPort, bool checkAlignment) {
    const AcDbObjectPointer<ZIRNPathwaySegment> run{device.connections()[0], AcDb::kForWrite};
    if (!run) {
        // A neighbour that is no segment, or does not open, leaves nothing to refit and is no
        // failure.
        return kOk;
    }
    const AcGePoint3d oldEnd = footOnAxis(*run, oldPort);
    const AcGePoint3d newEnd = footOnAxis(*run, newPort);
    AcGePoint3d nearEnd;
    AcGePoint3d farEnd;
    pickNearerPoint(oldEnd, run->startPoint(), run->endPoint(), nearEnd, farEnd);

    int status = kOk;
    // With the far end at 0 and the old foot at 1000, a new foot at 5 is too short and one at -300
    // turns the run round. The length is tested first, so -5 counts as too short.
    if (newEnd.distanceTo(farEnd) < kShortestRun) {
        status = kRunWouldBeTooShort;
    } else if ((oldEnd - farEnd).dotProduct(newEnd - farEnd) <= 0) {
        status = kRunWouldTurnRound;
    } else {
        run->moveNearerEnd(nearEnd, newEnd);
    }

    // Tested whatever the status, since the port can miss the axis even when the run was not
    // moved.
    if (checkAlignment && newPort.distanceTo(newEnd) > kLargestMisalignment) {
        addWarning(WarningType::kAlignment, kAlignmentNotAdaptedMessage, toFloorPoint(newEnd),
                   device.objectId());
        hasWarned_ = true;
    }
    return status;
}
