// The ports of a pathway object, and its measures.

#include "api/attributes/attribute_context.h"
#include "api/attributes/part_attributes.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "drawing/coordinates/floor_frame.h"
#include "drawing/text/text_ids.h"
#include "parts/part_dwp.h"
#include "pathway/base/serie_parts.h"
#include "pathway/box/box.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/segment/segment.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/zpk/zpk124.h"

using enum AttributeId;

namespace {

// Answers reads of a pathway object's ports and measures. getConnectionAttribute collects the
// ports, picks one by the first index of the request and hands it to getPort, while
// getPathwayGeometryAttribute sends length, width, height and bend coefficient to handlers of
// their own and the rest to getRunGeometry. Shape and size requests for runs, ports and reductions
// meet in getSize, so the same size gives the same answer wherever it is found. A handler passes
// its result to the context or leaves an error, and the object itself is only read.
constexpr double kNoBendCoefficient = -1.0;

// A size that is neither round nor rectangular has no name and ends in kUnknownShape, although
// getSize still gives its shape number.
void answerShapeName(AttributeAccessContext& context, SizeTriple size) {
    if (zpk_isRound(size)) {
        context.setValue(TextId::kCircular.text());
    } else if (zpk_isRectangular(size)) {
        context.setValue(TextId::kRectangular.text());
    } else {
        setLastError(ApiError::kUnknownShape);
    }
}

// The caller builds the text before the shape is tested, so whatever computes the value must also
// cope with sizes that are not round; here the text is then dropped.
void answerIfRound(AttributeAccessContext& context, SizeTriple size, const ustr& value) {
    if (zpk_isRound(size)) {
        context.setValue(value);
    } else {
        setLastError(ApiError::kExpectedCircular);
    }
}

void answerIfRectangular(AttributeAccessContext& context, SizeTriple size, const ustr& value) {
    if (zpk_isRectangular(size)) {
        context.setValue(value);
    } else {
        setLastError(ApiError::kExpectedRectangular);
    }
}

/// Runs, ports and reductions answer alike.
void getSize(AttributeAccessContext& context, SizeTriple size) {
    switch (context.id()) {
        case kShapeId:
        case kPortShapeId:
        case kReductionShapeId:
            return context.setValue(api::integerText(size.shape));
        case kShapeName:
        case kPortShapeName:
            return answerShapeName(context, size);
        case kDiameter:
        case kPortDiameter:
        case kReductionDiameter:
            // Diameter and width both read the first measure, and only the shape tells them apart.
            // A rectangular size of 200 by 100 answers width 200 and height 100, but a diameter
            // request ends in kExpectedCircular.
            return answerIfRound(context, size, api::integerText(size.first));
        case kWidth:
        case kPortWidth:
        case kReductionWidth:
            return answerIfRectangular(context, size, api::integerText(size.first));
        case kHeight:
        case kPortHeight:
        case kReductionHeight:
            return answerIfRectangular(context, size, api::integerText(size.second));
        default:
            return context.refuseAttribute();
    }
}

void getReductionSize(AttributeAccessContext& context, const PortRecord& port) {
    // Tested before the reduced size is read, so a port without a reduction reports that and not a
    // misleading shape error.
    if (port.hasReduction) {
        getSize(context, port.reducedSize);
    } else {
        setLastError(ApiError::kNoReduction);
    }
}

void getPort(AttributeAccessContext& context, const ZIRNPart& part, const PortRecord& port) {
    // The offset counts from the part's own position: a part at (1000, 500, 0) with an offset of
    // (200, 0, 0) has its port at (1200, 500, 0).
    const AcGePoint3d position = part.position() + port.offset.get();
    switch (context.id()) {
        case kConnectedTo:
            return context.setValue(api::handleTextOfId(port.connectedId()));
        case kPortPosition:
            return context.setValue(api::pointText(position));
        case kPortPositionInFloor:
            return context.setValue(api::pointText(toFloorPoint(position)));
        case kPortDirection:
            return context.setValue(api::vectorText(port.direction));
        case kPortDirectionInFloor:
            // Directions and normals take the vector conversion and positions the point
            // conversion, because a direction must not change with the place of the origin.
            return context.setValue(api::vectorText(toFloorVector(port.direction)));
        case kPortNormal:
            return context.setValue(api::vectorText(port.normal));
        case kPortNormalInFloor:
            return context.setValue(api::vectorText(toFloorVector(port.normal)));
        case kReductionExists:
            return context.setValue(api::integerText(port.hasReduction != 0));
        case kReductionShapeId:
        case kReductionDiameter:
        case kReductionWidth:
        case kReductionHeight:
            return getReductionSize(context, port);
        // The port's own shape and size requests land here and use the unreduced size; getSize
        // refuses what it does not know.
        default:
            return getSize(context, port.size);
    }
}

void getLength(AttributeAccessContext& context) {
    if (const auto* run = context.as<ZIRNPathwaySegment>()) {
        context.setValue(api::realText(run->lengthFactor()));
    } else if (const auto* box = context.as<ZIRNPathwayBox>()) {
        context.setValue(api::realText(box->getBoxFrame().length));
    } else if (const auto* component = context.as<ZIRNPathwayComponent>()) {
        context.setValue(api::realText(component->getDimensions().length));
    } else {
        context.refuseClass(u"ZIRNPathwaySegment or ZIRNPathwayBox or ZIRNPathwayComponent");
    }
}

void getWidthOrHeight(AttributeAccessContext& context) {
    if (const auto* run = context.as<ZIRNPathwaySegment>()) {
        // getSize looks at the attribute id again, so a round run is refused with
        // kExpectedRectangular. A box has no such test and answers real numbers instead of whole
        // ones.
        getSize(context, run->getDuctSize());
    } else if (const auto* box = context.as<ZIRNPathwayBox>()) {
        const BoxFrame frame = box->getBoxFrame();
        context.setValue(api::realText(context.id() == kWidth ? frame.width : frame.height));
    } else {
        context.refuseClass(u"ZIRNPathwaySegment or ZIRNPathwayBox");
    }
}

void getBendCoefficient(AttributeAccessContext& context) {
    if (const auto* connector = context.require<ZIRNPathwayConnector>()) {
        // The constant is the fallback for a connector without this variable, so -1 means that
        // there is no coefficient.
        context.setValue(
            api::realText(connector->variables().get(Var::kBendRd, kNoBendCoefficient)));
    }
}

// Where the project lacks the serie, these are as the run itself knows them.

int nominalDiameterOf(const ZIRNPathwaySegment& run) {
    const int listed = PartDwp(run, RecordMode::kReport).dn;
    // Zero or less counts as not listed: a record with 0 on a run whose first measure is 250 gives
    // 250.
    return listed > 0 ? listed : int{run.getDuctSize().first};
}

double outerDiameterOf(const ZIRNPathwaySegment& run) {
    const double listed = PartDwp(run, RecordMode::kReport).outerDiameter;
    // The fallback is the drawn size, which also depends on the base system type, and not the
    // plain duct size that nominalDiameterOf uses.
    return listed > 0 ? listed : 1.0 * drawnSize(run.getDuctSize(), run.baseSystemType()).first;
}

void getRunGeometry(AttributeAccessContext& context) {
    const auto* run = context.require<ZIRNPathwaySegment>();
    if (!run) {
        return;
    }
    const SizeTriple size = run->getDuctSize();
    switch (context.id()) {
        case kStartPoint:
            return context.setValue(api::pointText(run->startPoint()));
        case kEndPoint:
            return context.setValue(api::pointText(run->endPoint()));
        case kNominalDiameter:
            return answerIfRound(context, size, api::integerText(nominalDiameterOf(*run)));
        case kOuterDiameter:
            return answerIfRound(context, size, api::realText(outerDiameterOf(*run)));
        // There is no fallback here, so the record's value goes out as it stands.
        case kInnerDiameter:
            return answerIfRound(context, size,
                                 api::realText(PartDwp(*run, RecordMode::kReport).innerDiameter));
        default:
            return getSize(context, size);
    }
}

}  // namespace

void getConnectionAttribute(AttributeAccessContext& context) {
    const ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    PortArray ports;
    object->getConnectionInfos(ports);
    // Answered before any index is looked at, so the count needs no index and is 0 for an object
    // without ports.
    if (context.id() == kPortCount) {
        return context.setValue(api::integerText(ports.count()));
    }
    // A request without an index means the first port. With three ports, 0 to 2 are accepted, and
    // 3 or -1 ends in kIndexOutOfRange; without ports even the default 0 is out of range.
    const int index = context.indexes().empty() ? 0 : api::toInteger(context.indexes().front());
    if (index < 0 || index >= ports.count()) {
        setLastErrorInt(ApiError::kIndexOutOfRange, index);
    } else {
        getPort(context, *object, ports[index]);
    }
}

void getPathwayGeometryAttribute(AttributeAccessContext& context) {
    // Tests the common base first; the handlers below then narrow it to the classes that have the
    // measure.
    if (!context.require<ZIRNPathwayObject>()) {
        return;
    }
    switch (context.id()) {
        case kLength:
            return getLength(context);
        case kWidth:
        case kHeight:
            return getWidthOrHeight(context);
        case kBendCoefficient:
            return getBendCoefficient(context);
        default:
            return getRunGeometry(context);
    }
}
