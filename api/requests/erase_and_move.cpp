// ITAVErasePart and ITAVMovePart: the host's ERASE and MOVE for a list of handles, with the same
// repair of the networks. Each is done whole or not at all.

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "annotations/dim_line/dim_line.h"
#include "api/call_frame.h"
#include "api/exports.h"
#include "api/last_error.h"
#include "api/requests/run_geometry.h"
#include "api/value_text.h"
#include "api/xml_request.h"
#include "drawing/product_entity.h"
#include "editing/repair/erase_information.h"
#include "editing/repair/id_list.h"
#include "editing/repair/move_information.h"
#include "editing/repair/network_check.h"
#include "editing/repair/relink.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "platform/windows/text.h"
#include "store/transaction.h"

namespace {

constexpr std::string_view kMoveElements[] = {"/MovePart/PartList",
                                              "/MovePart/FromPosition/Position/WCS",
                                              "/MovePart/FromPosition/Direction/WCS",
                                              "/MovePart/FromPosition/Normal/WCS",
                                              "/MovePart/ToPosition/Position/WCS",
                                              "/MovePart/ToPosition/Direction/WCS",
                                              "/MovePart/ToPosition/Normal/WCS"};

/// Each once. A handle that names nothing gives the null id, which opens nothing.
IdList idsOf(const ustr& handles) {
    IdList ids;
    for (const std::u16string_view handle : win::splitWords(handles)) {
        ids.add(api::idInModelSpace(handle));
    }
    return ids;
}

/// Passes over what does not open for write as that class.
template <class Class, class Visit>
void forEachWritable(const IdList& ids, Visit visit) {
    for (const AcDbObjectId id : ids) {
        if (const AcDbObjectPointer<Class> object{id, AcDb::kForWrite}) {
            visit(*object);
        }
    }
}

std::int32_t eraseParts(XmlRequestReader& request) {
    if (!request.enterRoot("ErasePart")) {
        return lastErrorCode();
    }
    // Callers know this one with a small "l", unlike that of the move request.
    const IdList parts = idsOf(request.readText("/ErasePart/Partlist"));

    Transaction transaction;
    ZIRNEraseInformation erasure;
    forEachWritable<AcDbEntity>(parts, [&](AcDbEntity& entity) {
        if (entityKindOf(&entity) != EntityKind::kVoidProvision) {
            erasure.recordObject(entity);
        }
        entity.erase();
    });
    if (!erasure.apply(false)) {
        erasure.undoErase();
        return setLastErrorText(ApiError::kIllegalValue, "AfterEraseCheck() failed");
    }
    transaction.commit();
    return ApiError::kNone;
}

/// From the frame at `path` to the world. Nothing has set the last error.
std::optional<AcGeMatrix3d> readFrame(const XmlRequestReader& request, const std::string& path) {
    const std::string originPath = path + "/Position/WCS";
    const std::optional<AcGePoint3d> origin = request.readPoint(originPath);
    if (!origin) {
        setLastErrorText(ApiError::kElementMissing, originPath);
        return std::nullopt;
    }
    const AcGeVector3d x =
        request.readVector(path + "/Direction/WCS").value_or(AcGeVector3d::kXAxis).normal();
    const AcGeVector3d z =
        request.readVector(path + "/Normal/WCS").value_or(AcGeVector3d::kZAxis).normal();
    if (lieOnOneLine(x, z)) {
        setLastErrorText(ApiError::kNotPerpendicular, path);
        return std::nullopt;
    }
    const AcGeVector3d y = z.crossProduct(x).normal();
    return AcGeMatrix3d().setCoordSystem(*origin, x, y, x.crossProduct(y));
}

bool isTurn(const AcGeMatrix3d& matrix) {
    return !matrix.isEqualTo(AcGeMatrix3d::translation(matrix.origin().asVector()));
}

/// With the packages that move as one. A pass takes those along by itself, but it cannot see a
/// turn.
IdList withPackages(const IdList& listed) {
    IdList parts = listed;
    for (const AcDbObjectId id : listed) {
        const auto* part = readLive<ZIRNPathwayObject>(id);
        const auto* main =
            part ? readLive<ZIRNPathwayObject>(part->livePackageMainPart()) : nullptr;
        if (main && (main->packageBehaviour() & PackageBehaviour::kMoveAll)) {
            parts.add(main->livePackageParts());
        }
    }
    return parts;
}

/// What lies on a locked layer stays where it is.
IdList movableAmong(const IdList& parts) {
    IdList movable;
    forEachWritable<AcDbEntity>(parts, [&](AcDbEntity& part) { movable.add(part.objectId()); });
    return movable;
}

void transformAndRecord(const IdList& parts, const AcGeMatrix3d& matrix,
                        ZIRNMoveInformation& movement) {
    const auto record = [&](AcDbEntity& entity) { movement.recordObject(entity); };
    const auto transform = [&](AcDbEntity& entity) { entity.transformBy(matrix); };

    // What hangs on a part follows only a movement that the pass can see. But the pass refuses
    // every run that has turned at a component, box or radiator, so it must not see a turn.
    if (isTurn(matrix)) {
        forEachWritable<ZIRNDimLine>(parts, record);
        forEachWritable<AcDbEntity>(parts, transform);
        forEachWritable<AcDbEntity>(parts, record);
        movement.setRecordedLate();
    } else {
        forEachWritable<AcDbEntity>(parts, record);
        forEachWritable<AcDbEntity>(parts, transform);
    }
}

/// Of the parts, which have moved like that, those that are not listed themselves. False when one
/// lies on a locked layer.
bool takeLabelsAlong(const IdList& parts, const AcGeMatrix3d& matrix) {
    for (const AcDbObjectId id : parts) {
        const auto* part = readLive<ZIRNPart>(id);
        for (const AcDbObjectId labelId : part ? referencesOf(*part) : AcDbObjectIdArray()) {
            const auto* label = parts.contains(labelId) ? nullptr : readLive<ZIRNDimLine>(labelId);
            if (!label) {
                continue;
            }
            if (!writeLive<ZIRNDimLine>(labelId)) {
                return false;
            }
            const AcGePoint3d start = label->getAttachPoint(id);
            takeLabelAlong(*label, *part, matrix * start - start);
        }
    }
    return true;
}

/// A run that is listed moves as it is. Only those beside it may give way.
class ListedRuns {
public:
    explicit ListedRuns(const IdList& parts) {
        for (const AcDbObjectId id : parts) {
            if (const auto* run = readLive<ZIRNPathwaySegment>(id)) {
                lengths_.emplace_back(id, run->lengthFactor());
            }
        }
    }

    bool haveKeptLength() const {
        constexpr double kSameLength = 0.1;
        return std::ranges::all_of(lengths_, [](const auto& listed) {
            const auto* run = readLive<ZIRNPathwaySegment>(listed.first);
            return !run || std::abs(run->lengthFactor() - listed.second) < kSameLength;
        });
    }

private:
    std::vector<std::pair<AcDbObjectId, double>> lengths_;
};

std::int32_t moveBy(const IdList& listed, const AcGeMatrix3d& matrix) {
    Transaction transaction;
    const IdList parts = movableAmong(withPackages(listed));
    const bool turns = isTurn(matrix);
    const ListedRuns runs(turns ? parts : IdList());
    NetworkCheck check;
    for (const AcDbObjectId id : parts) {
        if (const auto* part = readLive<ZIRNPathwayObject>(id)) {
            check.watch(*part);
        }
    }
    ZIRNMoveInformation movement;
    transformAndRecord(parts, matrix, movement);
    if ((!turns || takeLabelsAlong(parts, matrix)) && movement.apply(false)) {
        movement.refreshGraphics();
        check.labels().noteAnew();
        forEachWritable<ZIRNPathwayObject>(parts, [turns](ZIRNPathwayObject& part) {
            // The pass has fitted all fittings and devices that it has seen move.
            if (turns || ZIRNPathwaySegment::cast(&part)) {
                part.redimension();
            }
        });
        if (runs.haveKeptLength() && !check.settle()) {
            transaction.commit();
            return ApiError::kNone;
        }
    }
    return setLastErrorText(ApiError::kIllegalValue, "AfterMoveCheck() failed");
}

std::int32_t moveParts(XmlRequestReader& request) {
    if (!request.enterRoot("MovePart") || request.checkPaths(kMoveElements) != ApiError::kNone) {
        return lastErrorCode();
    }
    constexpr std::string_view kPartList = "/MovePart/PartList";
    const ustr handles = request.readText(kPartList);
    if (handles.empty()) {
        return setLastErrorText(ApiError::kElementMissing, kPartList);
    }
    const std::optional<AcGeMatrix3d> from = readFrame(request, "/MovePart/FromPosition");
    const std::optional<AcGeMatrix3d> to =
        from ? readFrame(request, "/MovePart/ToPosition") : std::nullopt;
    return to ? moveBy(idsOf(handles), *to * from->inverse()) : lastErrorCode();
}

}  // namespace

std::int32_t ITAVErasePart(const char16_t* request, std::int32_t* code) {
    return api::runEditRequest(request, code, eraseParts);
}

std::int32_t ITAVMovePart(const char16_t* request, std::int32_t* code) {
    return api::runEditRequest(request, code, moveParts);
}
