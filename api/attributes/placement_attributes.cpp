// Where a part lies, and which way it points.

#include "api/attributes/attribute_context.h"
#include "api/attributes/part_attributes.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "drawing/coordinates/floor_frame.h"
#include "pathway/box/box.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/flow_node/flow_node.h"
#include "pathway/segment/segment.h"
#include "platform/windows/text.h"

using enum AttributeId;

namespace {

bool isInFloorCoordinates(const AttributeAccessContext& context) {
    const AttributeId id = context.id();
    return id == kPositionInFloor || id == kDirectionInFloor || id == kNormalInFloor;
}

bool isBlank(const AttributeAccessContext& context) {
    return win::trimmed(context.value()).empty();
}

/// The entity, when it is of one of those classes.
template <class... Classes>
ZIRNPart* partAmong(const AttributeAccessContext& context) {
    return (context.as<Classes>() || ...) ? context.as<ZIRNPart>() : nullptr;
}

/// Nothing, with the last error set, for a value that is no good.
std::optional<AcGePoint3d> readCoordinates(const AttributeAccessContext& context) {
    const std::optional<AcGePoint3d> point = api::scanPoint(context.value());
    if (!point) {
        setLastErrorText(ApiError::kBadPointFormat, context.path());
    } else if (!api::isWithinLimits(*point)) {
        setLastErrorText(ApiError::kIllegalPoint, win::trimmed(context.value()));
        return std::nullopt;
    }
    return point;
}

/// The same for an axis, which comes back in world coordinates and of unit length.
std::optional<AcGeVector3d> readAxis(const AttributeAccessContext& context) {
    const std::optional<AcGePoint3d> coordinates = readCoordinates(context);
    if (!coordinates) {
        return std::nullopt;
    }
    const AcGeVector3d axis = coordinates->asVector();
    if (axis.isZeroLength()) {
        setLastErrorText(ApiError::kIllegalPoint, win::trimmed(context.value()));
        return std::nullopt;
    }
    return (isInFloorCoordinates(context) ? fromFloorVector(axis) : axis).normal();
}

void answerAxis(AttributeAccessContext& context, const AcGeVector3d& axis) {
    context.setValue(api::vectorText(isInFloorCoordinates(context) ? toFloorVector(axis) : axis));
}

}  // namespace

void getPositionAttribute(AttributeAccessContext& context) {
    if (const ZIRNPart* part = context.require<ZIRNPart>()) {
        const AcGePoint3d world = part->position();
        context.setValue(
            api::pointText(isInFloorCoordinates(context) ? toFloorPoint(world) : world));
    }
}

void setPositionAttribute(AttributeAccessContext& context, bool redraw) {
    ZIRNPart* part = context.require<ZIRNPart>();
    if (!part) {
        return;
    }
    if (isBlank(context)) {
        part->setPosition(AcGePoint3d::kOrigin);
    } else if (const std::optional<AcGePoint3d> point = readCoordinates(context)) {
        part->setPosition(isInFloorCoordinates(context) ? fromFloorPoint(*point) : *point);
        if (redraw) {
            part->recordGraphicsModified();
        }
    }
}

void getDirectionAttribute(AttributeAccessContext& context) {
    const ZIRNPart* part = partAmong<ZIRNPathwayBox, ZIRNPathwayComponent, ZIRNPathwayDevice,
                                     ZIRNPathwayFlowNode, ZIRNPathwaySegment>(context);
    if (!part) {
        return context.refuseClass(
            u"ZIRNBox, ZIRNPathwayComponent, ZIRNPathwayDevice, ZIRNFlownode, ZIRNPathwaySegment");
    }
    answerAxis(context, part->getXDirection());
}

void setDirectionAttribute(AttributeAccessContext& context, bool redraw) {
    const std::optional<AcGeVector3d> axis =
        isBlank(context) ? AcGeVector3d::kXAxis : readAxis(context);
    if (!axis) {
        return;
    }
    ZIRNPart* part = partAmong<ZIRNPathwayBox, ZIRNPathwayComponent, ZIRNPathwayConnector,
                               ZIRNPathwayDevice, ZIRNPathwaySegment>(context);
    if (!part) {
        return context.refuseClass(
            u"ZIRNBox, ZIRNPathwayComponent, ZIRNPathwayConnector, "
            u"ZIRNPathwayDevice, ZIRNPathwaySegment");
    }
    part->setXDirection(*axis);
    if (redraw) {
        part->recordGraphicsModified();
    }
}

void getNormalAttribute(AttributeAccessContext& context) {
    if (const ZIRNPart* part = context.require<ZIRNPart>()) {
        answerAxis(context, part->direction());
    }
}

void setNormalAttribute(AttributeAccessContext& context, bool redraw) {
    ZIRNPart* part = context.require<ZIRNPart>();
    if (!part) {
        return;
    }
    if (isBlank(context)) {
        part->setDirection(AcGeVector3d::kZAxis);
    } else if (const std::optional<AcGeVector3d> axis = readAxis(context)) {
        part->setDirection(*axis);
        if (redraw) {
            part->recordGraphicsModified();
        }
    }
}

void setSpecialAttribute(AttributeAccessContext& context) {
    switch (context.id()) {
        case kDraggedPosition:
            return setPositionAttribute(context, /*redraw=*/false);
        case kDraggedDirection:
            return setDirectionAttribute(context, /*redraw=*/false);
        case kDraggedNormal:
            return setNormalAttribute(context, /*redraw=*/false);
        case kCancelDraw:
            if (ZIRNPart* part = context.as<ZIRNPart>()) {
                part->setCancelDraw(api::toInteger(context.value()) != 0);
            }
            return;
        default:
            return context.refuseAttribute();
    }
}
