/*
 * Lets pathway objects follow the cursor: the drag entity gets plain pointers to them, while
 * `heldParts_` keeps them open.
 */
#include "editing/pick/copy_jig.h"

#include "pathway/segment/segment.h"

using PickCircle = ZIRNCircle<ZIRNPathwaySegment>;

ZIRNCopyJig::ZIRNCopyJig() {
    setDragEntity(std::make_unique<PickCircle>());
}

// Members are destroyed before the base class, so without this call the parts would close ahead of
// the drag entity that was given their pointers.
ZIRNCopyJig::~ZIRNCopyJig() {
    releaseParts();
}

void ZIRNCopyJig::holdParts(const AcGePoint3d& point, const AcDbObjectIdArray& ids) {
    releaseParts();
    PickCircle::HeldParts parts;
    for (const AcDbObjectId id : ids) {
        AcDbObjectPointer<ZIRNPart> part{id};
        if (ZIRNPathwayObject::cast(part.get())) {
            part->holdPosition(true);
            parts.push_back(part.get());
            heldParts_.push_back(std::move(part));
        }
    }
    setDragEntity(std::make_unique<PickCircle>(point, std::move(parts)));
    setCurrentPoint(point);
}

void ZIRNCopyJig::releaseParts() {
    setDragEntity(nullptr);
    for (const AcDbObjectPointer<ZIRNPart>& part : heldParts_) {
        part->holdPosition(false);
    }
    heldParts_.clear();
}
