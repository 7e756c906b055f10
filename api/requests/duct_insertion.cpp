/*
 * Works out from the part's ports which stretch of the duct has to go, splits the duct there and
 * ties the part between the two pieces. The order matters: size before gap, labels noted before
 * the cut, links before the parts are fitted, and attachments moved last. All of it runs in one
 * transaction that is committed at the very end, so each earlier return gives the changes up.
 */
#include "api/requests/duct_insertion.h"

#include <cmath>

#include "api/last_error.h"
#include "api/requests/run_geometry.h"
#include "api/value_text.h"
#include "editing/repair/attachment_transfer.h"
#include "editing/repair/part_editing.h"
#include "editing/repair/seated_labels.h"
#include "pathway/connector/connector.h"
#include "pathway/last_object.h"
#include "pathway/segment/segment.h"
#include "platform/host/geometry/angle.h"
#include "store/transaction.h"

namespace {

/// By so much a port may miss the direction of the duct.
constexpr double kAllowedSlant = AcGe::toRadians(5);

/// The stretch of a duct that a part takes up.
struct Gap {
    // `from` belongs to the first port and `to` to the second. Both are the same point for an
    // ordinary connector.
    AcGePoint3d from;
    AcGePoint3d to;
};

/// Nothing when the part's ports do not suit the duct.
std::optional<Gap> gapFor(const ZIRNPathwayObject& part, const ZIRNPathwaySegment& duct) {
    const AcGePoint3d position = part.position();
    if (const auto* connector = ZIRNPathwayConnector::cast(&part);
        connector && !connector->isTypeLocked()) {
        // An unlocked connector needs no stretch of its own: the duct is cut at a single point.
        return Gap{position, position};
    }
    PortArray ports;
    if (part.getConnectionInfos(ports) != 2) {
        return std::nullopt;
    }
    const AcGeVector3d direction = ports[0].direction;
    const AcGeTol slant(AcGeContext::gTol.equalPoint(), std::sin(kAllowedSlant));
    // The ports must face at least 175 degrees apart: 176 passes, 170 does not. Against the duct,
    // the sine of 5 degrees, about 0.087, serves as tolerance for unit vectors. Being parallel
    // includes pointing the opposite way, so either port may come first.
    if (direction.angleTo(ports[1].direction.get()) < AcGe::kPi - kAllowedSlant ||
        !direction.isParallelTo(duct.getXDirection(), slant)) {
        return std::nullopt;
    }
    return Gap{position + ports[0].offset.get(), position + ports[1].offset.get()};
}

// Connections are kept on both sides, so one must not be added without the other.
void link(ZIRNPathwayObject& first, ZIRNPathwayObject& second) {
    first.addConnection(second.objectId());
    second.addConnection(first.objectId());
}

void takeSystem(ZIRNPathwayObject& part, const ZIRNPathwaySegment& duct) {
    part.setSystemId(duct.systemId());
    part.setSystemType(duct.systemType());
    part.setSecondarySystemType(duct.secondarySystemType());
    part.invalidateCaches();
    part.productChanged();
}

}  // namespace

std::int32_t insertPartIntoDuct(std::u16string_view ductHandle, std::u16string_view partHandle) {
    clearLastError();
    Transaction transaction;

    const actrWrite<ZIRNPathwaySegment> duct(api::idInModelSpace(ductHandle));
    if (!duct) {
        return setLastErrorText(ApiError::kWrongClass, "ductHandle");
    }
    const actrWrite<ZIRNPathwayObject> part(api::idOfHandleText(partHandle));
    if (!part) {
        return setLastErrorText(ApiError::kWrongClass, "partHandle");
    }
    // First, since the length of a part may depend on its size.
    part->setDuctSize(duct->getDuctSize());
    const std::optional<Gap> gap = gapFor(*part, *duct);
    if (!gap) {
        return setLastError(ApiError::kPortsDoNotMatchDuct);
    }
    SeatedLabels labels;
    // Has to see the duct while it is still in one piece.
    labels.noteAllOn(*duct);
    AcDbObjectId pieceId;
    // `splitAt` stands last because it is the one that changes the duct; the tests before it keep
    // it from being reached with unsuitable points.
    if (!liesInCrossSection(*duct, part->position()) || !canBeCutAt(*duct, gap->from) ||
        !canBeCutAt(*duct, gap->to) || !duct->splitAt(gap->from, gap->to, pieceId)) {
        return setLastError(ApiError::kCannotBreakDuct);
    }
    const actrWrite<ZIRNPathwaySegment> piece(pieceId);
    if (!piece) {
        return setLastError(ApiError::kCannotBreakDuct);
    }

    // The part is linked to both pieces before anything is fitted, as fitting goes by the
    // neighbours.
    link(*part, *duct);
    link(*part, *piece);
    takeSystem(*part, *duct);
    part->redimension(true);
    duct->redimension(true);
    piece->redimension(true);
    // Anything but 0 from the transfer, or true from `follow`, counts as failure and gives up the
    // cut as well.
    if (transferAttachments(duct.id(), pieceId, false) != 0 || labels.follow()) {
        return setLastError(ApiError::kCannotBreakDuct);
    }
    lastObject().set(part.id());
    transaction.commit();
    return ApiError::kNone;
}
