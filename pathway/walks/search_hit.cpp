/*
 * Lets the user pick one of several search hits from a list. `choose` settles the plain cases
 * itself and otherwise has `askForRow` build one row for each hit through `rowOf`. The rows keep
 * the order of the hits, so the row number that comes back is also the index of the hit.
 */
#include "pathway/walks/search_hit.h"

#include "drawing/coordinates/floor_frame.h"
#include "pathway/accessory/accessory.h"
#include "pathway/flow_node/flow_node.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/duc/dialogs.h"
#include "platform/records/exchange_record.h"

namespace {

void describeSystem(const ZIRNPathwayObject& object, ExchangeRecord& row) {
    row.systemId = object.systemId();
    row.systemType = static_cast<std::int16_t>(object.systemType());
}

ExchangeRecord rowOf(const SearchHit& hit) {
    ExchangeRecord row;
    row.typeCode = hit.partType;
    row.systemId = hit.systemId;
    // Both points start at the hit; only a run replaces them with its ends.
    row.point1 = row.point2 = toFloorPoint(hit.point);

    const AcDbObjectPointer<ZIRNPart> part{hit.id};
    if (const auto* object = ZIRNPathwayObject::cast(part.get())) {
        describeSystem(*object, row);
        row.size = object->getDuctSize();
    }
    if (const auto* run = ZIRNPathwaySegment::cast(part.get())) {
        row.point1 = toFloorPoint(run->startPoint());
        row.point2 = toFloorPoint(run->endPoint());
    } else if (const auto* node = ZIRNPathwayFlowNode::cast(part.get())) {
        row.value = node->nodeId();
        row.longText = node->getDestination();
    } else if (const auto* accessory = ZIRNAccessory::cast(part.get())) {
        // An accessory shows the system of its host. With no host it keeps the system of the hit,
        // and with a host that does not open it gets -1.
        if (const AcDbObjectPointer<ZIRNPathwayObject> host{accessory->hostId()}) {
            describeSystem(*host, row);
        } else if (!accessory->hostId().isNull()) {
            row.systemId = -1;
        }
    }
    return row;
}

int askForRow(const std::vector<SearchHit>& hits) {
    std::vector<ExchangeRecord> rows;
    for (const SearchHit& hit :
         std::span(hits).first(std::min(hits.size(), SearchHitChooser::kMostRows))) {
        rows.push_back(rowOf(hit));
    }
    return duc_chooseFromList(adsw_acadMainWnd(), rows);
}

}  // namespace

int SearchHitChooser::choose(AcDbObjectId& id) const {
    if (!hits_ || hits_->empty()) {
        return kCancelled;
    }
    const int row = hits_->size() == 1 ? 0 : askForRow(*hits_);
    // Guards the index below against a negative answer or one past the end. `id` is left as it
    // was.
    if (row < 0 || row >= std::ssize(*hits_)) {
        return kCancelled;
    }
    id = (*hits_)[row].id;
    return kChosen;
}
