#include "pathway/segment/run_joining.h"

#include <algorithm>

#include "parts/running_index.h"
#include "pathway/segment/segment.h"
#include "platform/libraries/util/room_db.h"

namespace {

/// Between unit vectors.
constexpr AcGeTol kSameUpSide(0.01);

/// What a caller writes on any object, beside the attributes that he names himself.
constexpr std::int32_t kEnteredVariables[] = {
    Var::kUserPressureDrop,   Var::kIfcClassType,     Var::kCustomPartType,
    Var::kPropertiesFunction, Var::kPropertiesModule,
};

/// A rectangular run that is turned about its axis is as wide as the other one is high.
bool lieAlike(const ZIRNPathwaySegment& first, const ZIRNPathwaySegment& second) {
    return !first.getDuctSize().isRectangular() ||
           first.direction().isParallelTo(second.direction(), kSameUpSide);
}

/// Without any, whatever their keys still say.
bool areInsulatedAlike(const SerieKey& first, const SerieKey& second) {
    return first == second || (!first.isInsulated() && !second.isInsulated());
}

void takeMissingTexts(ZIRNPathwaySegment& run, const ZIRNPathwaySegment& next) {
    if (run.description().empty()) {
        run.setDescription(next.description());
    }
    if (run.userVariable1().empty()) {
        run.setUserVariable1(next.userVariable1());
    }
    if (run.userVariable2().empty()) {
        run.setUserVariable2(next.userVariable2());
    }
    if (run.isDeviceIdManual() && run.deviceId().empty() && next.isDeviceIdManual()) {
        deviceIdFormatType entered;
        next.getDeviceIdFormat(entered);
        run.setDeviceIdFormat(entered);
    }
}

void takeMissingVariables(QVar2& store, const QVar2& next, std::span<const std::int32_t> ids) {
    for (const std::int32_t id : ids) {
        const QVar2::dataType* value =
            store.exists(id) ? nullptr : next.findTyped(id, QVar2::typeOf(id));
        if (value) {
            *store.createTyped(id, QVar2::typeOf(id)) = *value;
        }
    }
}

/// An index is one thing, even when a caller has written only some of its fields.
void takeMissingIndex(QVar2& store, const QVar2& next) {
    if (std::ranges::none_of(kRunningIndexVariables,
                             [&](std::int32_t id) { return store.exists(id); })) {
        takeMissingVariables(store, next, kRunningIndexVariables);
    }
}

/// Together they may be more than a caller could write: none is lost.
void takeMissingAttributes(ZIRNPathwaySegment& run, const ZIRNPathwaySegment& next,
                           StringArrayVariable list,
                           int (ZIRNPathwayObject::*find)(std::u16string_view, ustr&) const) {
    std::vector<ustr> entries = run.variables().get(list);
    for (const ustr& entry : next.variables().get(list)) {
        const std::u16string_view text = entry;
        ustr own;
        if ((run.*find)(text.substr(0, text.find(u'=')), own) == UserAttributeResult::kNotFound) {
            entries.push_back(entry);
        }
    }
    run.writableVariables().setUnlessBlank(list, std::move(entries));
}

}  // namespace

bool areAlike(const ZIRNPathwaySegment& first, const ZIRNPathwaySegment& second) {
    return first.hasSameSize(&second) && lieAlike(first, second) &&
           first.getProductCode() == second.getProductCode() &&
           areInsulatedAlike(first.serieKey(), second.serieKey()) &&
           first.systemId() == second.systemId() && first.systemType() == second.systemType() &&
           first.statusId() == second.statusId();
}

void growOver(ZIRNPathwaySegment& run, const ZIRNPathwaySegment& next) {
    run.moveNearerEnd(next.position(), next.farEnd(run.position()));
    // A drawing that was sent alone keeps the rooms that it came with.
    if (RoomDb::canAccessFloor()) {
        run.updateRoom(/*clearFirst=*/true, /*requireFloorAccess=*/false);
    }
    takeMissingTexts(run, next);
    takeMissingVariables(run.writableVariables(), next.variables(), kEnteredVariables);
    takeMissingIndex(run.writableVariables(), next.variables());
    takeMissingAttributes(run, next, Var::kCustomAttributes,
                          &ZIRNPathwayObject::getCustomAttribute);
    takeMissingAttributes(run, next, Var::kIfcPropertyAttributes,
                          &ZIRNPathwayObject::getIfcPropertyAttribute);
}
