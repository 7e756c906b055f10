/*
 * Answers yes-or-no questions about an open part by passing the library's classifiers what each
 * one needs: the part type, the shape values or a whole part record. The facts are taken from the
 * part at each call and nothing is kept between calls. Predefined ports are the one question that
 * consults the part's store before the shape.
 */
#include "parts/part_classify.h"

#include "parts/part.h"
#include "parts/part_dwp.h"
#include "platform/libraries/util/classify.h"
#include "platform/records/external_function.h"
#include "store/variable_ids.h"
#include "store/variable_store.h"

namespace PartClassify {

bool isAirDevice(const ZIRNPart& part) {
    return Classify::partIsAirDevice(part.partType());
}

bool isAirComponent(const ZIRNPart& part) {
    return Classify::partIsAirComponent(part.partType());
}

bool isPipeComponent(const ZIRNPart& part) {
    return Classify::partIsPipeComponent(part.partType());
}

bool isDuctPipeObject(const ZIRNPart& part) {
    return Classify::partIsDuctPipeObject(part.partType());
}

bool canHaveSymbol(const ZIRNPart& part) {
    return Classify::partCanHaveSymbol(part.partType());
}

bool canHaveAdjustableCollar(const ZIRNPart& part) {
    return Classify::partCanHaveAdjustableCollar(part.partType());
}

bool canBeConnectedToNSystems(const ZIRNPart& part) {
    // The record is a temporary that lives until the full expression ends, so its model outlasts
    // the library call and is freed right after.
    return Classify::partCanBeConnectedToNSystems(PartDwp(part, RecordMode::kGeometry));
}

bool needsSegmentsAdjusted(const ZIRNPart& part) {
    return Classify::partNeedsSegmentsAdjusted(part.hasProductCode(), part.partType());
}

bool hasAutoAdjustPortDs(const ZIRNPart& part) {
    std::int16_t shape[kMaxShapeValues];
    // Only as many values as getShape reports are passed on; the rest of the array is
    // uninitialised.
    return Classify::partHasAutoAdjustPortDs(std::span(shape, part.getShape(shape)));
}

bool hasAutoAdjustDir(const ZIRNPart& part) {
    return Classify::partHasAutoAdjustDir(PartDwp(part, RecordMode::kGeometry));
}

bool hasStraightPorts(const ZIRNPart& part) {
    return Classify::partHasStraightPorts(PartDwp(part, RecordMode::kGeometry));
}

bool hasPredefinedPorts(const ZIRNPart& part) {
    const QVar2* store = part.variableStore();
    const int function = store ? store->get(Var::kExternalFunction) : ExternalFunction::kNone;
    // A known function settles the answer, and the shape is then not read.
    if (ExternalFunction::isKnown(function)) {
        return ExternalFunction::hasPredefinedPorts(function);
    }
    // Starts at 0 so that the library gets a defined value for a part without a shape.
    std::int16_t firstShapeValue = 0;
    part.getShape({&firstShapeValue, 1});
    return Classify::partHasPredefinedPorts(firstShapeValue);
}

}  // namespace PartClassify
