// The system of a pathway object, and its type.

#include <utility>

#include "annotations/dim_line/dim_line.h"
#include "api/attributes/attribute_context.h"
#include "api/attributes/part_attributes.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "drawing/text/text_conversion.h"
#include "pathway/base/pathway_object.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"

using enum AttributeId;

namespace {

bool areOfOneGroup(int firstType, int secondType) {
    return ser_groupOfSystemType(firstType) == ser_groupOfSystemType(secondType);
}

/// Flow and return, or cold and hot water, share a system: a pipe keeps its type within the trade.
/// The type of a duct's system tells supply from extract air.
void takeTypeOfSystem(ZIRNPathwayObject& object, int systemId) {
    const int type = ser_systemType(systemId);
    // The type tested is the system's, not the part's. Where it is no ductwork the part may keep
    // its own type; where it is ductwork it may do so only if `ser_partKeepsOwnType` says so for
    // this system.
    const bool keepsItsType = !Classify::systypeIsDuctwork(type) || ser_partKeepsOwnType(systemId);
    // Keeping the type also needs both types to be in one group. A part that comes from another
    // group takes the system's type, whatever the line above found.
    if (!keepsItsType || !areOfOneGroup(type, object.systemType())) {
        object.setSystemType(type);
        object.setSecondarySystemType(ser_secondarySystemType(systemId));
    }
}

void refreshDimLines(const ZIRNPart& part) {
    AcDbObjectIdArray references;
    part.getReferenceIds(references);
    for (const AcDbObjectId reference : references) {
        // The references can be objects of other classes. Those, and lines that cannot be opened
        // for writing, make the pointer test false and are passed over.
        if (const AcDbObjectPointer<ZIRNDimLine> line{reference, AcDb::kForWrite}) {
            line->applyDimensionFormat();
            line->recordGraphicsModified();
        }
    }
}

}  // namespace

void getSystemAttribute(AttributeAccessContext& context) {
    const ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    switch (context.id()) {
        case kSystemId:
            return context.setValue(api::integerText(object->systemId()));
        case kSystemName:
            return context.setValue(ser_systemName(object->systemId()));
        case kSystemUserCode:
            return context.setValue(ser_systemUserCode(object->systemId()));
        default:
            return context.refuseAttribute();
    }
}

void setSystemIdAttribute(AttributeAccessContext& context) {
    ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    const int id = api::toInteger(context.value());
    // The system is looked up before anything is written, so an unknown id leaves the part as it
    // was.
    if (!ser_findSystem(id)) {
        setNotInProject(ApiError::kNoSuchSystemId, api::integerText(id));
        return;
    }
    // The order counts: id and type are set first, then the caches are renewed from them, and only
    // then are the dimension lines formatted, since their text may depend on the part. If renewing
    // the caches fails, the new id and type stay set and the error carries the id.
    object->setSystemId(id);
    takeTypeOfSystem(*object, id);
    if (object->invalidateCaches()) {
        refreshDimLines(*object);
    } else {
        setLastErrorInt(ApiError::kTraitsFailed, id);
    }
}

// Custom parts are left out, so a change of type does not renew their caches.
void moveToItsLayer(ZIRNPart& part) {
    if (part.partType() != PartType::kCustom) {
        part.invalidateCaches();
    }
}

void getSystemTypeAttribute(AttributeAccessContext& context) {
    const ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    const int type = object->systemType();
    const int secondary = object->secondarySystemType();
    if (context.id() == kSystemTypeName) {
        context.setValue(narrowToUstr(syli_typeID_to_szID_COM(type, secondary)));
    } else {
        // Ductwork is told apart by its secondary type, so that is the number answered for it;
        // other trades answer the main type. The name above is made from both.
        context.setValue(api::integerText(Classify::systypeIsDuctwork(type) ? secondary : type));
    }
}

void setSystemTypeAttribute(AttributeAccessContext& context) {
    ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    // A name is translated to its number first, so that both attributes go through the same test
    // below.
    const int type = context.id() == kSystemTypeName
                         ? syli_typeID_from_szID(wideToAstr(context.value()))
                         : api::toInteger(context.value());
    // The type is filed as one byte.
    if (std::in_range<std::uint8_t>(type) && areOfOneGroup(type, object->systemType())) {
        object->setSystemType(type);
        moveToItsLayer(*object);
    } else {
        setLastErrorText(ApiError::kIllegalValue, context.value());
    }
}
