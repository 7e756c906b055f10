// The look that a caller gives to a custom part, and the symbol and shape of any other.

#include <algorithm>
#include <utility>
#include <vector>

#include "api/attributes/attribute_context.h"
#include "api/attributes/attribute_owner.h"
#include "api/attributes/line_type_document.h"
#include "api/attributes/part_attributes.h"
#include "api/binary_variables.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "drawing/text/text_conversion.h"
#include "parts/part_classify.h"
#include "parts/part_dwp.h"
#include "pathway/device/device.h"
#include "platform/libraries/a2d/part_drawing.h"
#include "platform/libraries/qgeom/directions.h"
#include "platform/libraries/qgeom/elements.h"
#include "platform/libraries/qmodel/zirn_qmodel.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/windows/files.h"
#include "store/transaction.h"

using enum AttributeId;

namespace {

constexpr std::string_view kParametersOfModelFile = "CAT=0";
constexpr double kDefaultSymbolLength = 100;
constexpr double kShortestSymbol = 1;
constexpr double kLongestSymbol = 100000;

/// Null, with the last error set, for any other entity.
ZIRNPathwayDevice* requireCustomDevice(const AttributeAccessContext& context) {
    auto* device = context.as<ZIRNPathwayDevice>();
    if (!device || device->partType() != PartType::kCustom) {
        context.refuseClass(u"ZIRNPathwayDevice of type VYLPART_CUSTOM");
        return nullptr;
    }
    return device;
}

/// A `Presentation`, or 0 for all. Nothing, with the last error set, for any other index.
std::optional<int> readView(const AttributeAccessContext& context) {
    const int view = api::toInteger(context.index());
    if (view < ZIRNPathwayDevice::kAllPresentations || view > Presentation::kSolid) {
        setLastErrorText(ApiError::kIllegalViewMode, context.index());
        return std::nullopt;
    }
    return view;
}

// Sources.

bool takeParametricModel(ZIRNPathwayDevice& device, int view, std::span<const std::uint8_t> data,
                         std::string_view parameters) {
    return !data.empty() && ParametricModel::fromBytes(data) &&
           device.setSymbolProductModel(view, data, parameters);
}

bool takeSource(const AttributeAccessContext& context, ZIRNPathwayDevice& device, int view) {
    const ustr& value = context.value();
    switch (context.id()) {
        case kParametricModelBuffer: {
            const auto data = getBinaryVariable(api::toInteger(value));
            return data && takeParametricModel(device, view, *data, {});
        }
        case kParametricModelFile: {
            const std::string text = win::readFile(value).value_or("");
            return takeParametricModel(device, view, ByteBlock(text.begin(), text.end()),
                                       kParametersOfModelFile);
        }
        case kModelParameters:
            return device.setSymbolParameters(view, wideToAstr(value));
        case kGeometryModelBuffer: {
            GeometryModel model;
            return copyBinaryVariableToModel(api::toInteger(value), model) && !model.empty() &&
                   device.setSymbolModel(view, &model);
        }
        default:
            return device.setSymbolBlock(view, value, /*capture=*/false);
    }
}

void setGeometrySourceAttribute(AttributeAccessContext& context) {
    ZIRNPathwayDevice* device = requireCustomDevice(context);
    const std::optional<int> view = device ? readView(context) : std::nullopt;
    if (!view) {
        return;
    }
    if (context.id() == kBlockId) {
        return context.refuseAttribute();
    }
    // The last of three views may refuse what the first has taken.
    Transaction transaction;
    if (takeSource(context, *device, *view)) {
        transaction.commit();
    } else if (lastErrorCode() != ApiError::kIllegalValue) {
        setLastError(context.id() == kModelParameters ? ApiError::kModelParametersFailed
                                                      : ApiError::kGeometrySourceFailed);
    }
}

// Styles and shape.

void setLineTypeDefinitionAttribute(AttributeAccessContext& context) {
    ZIRNPathwayDevice* device = requireCustomDevice(context);
    const std::optional<int> view = device ? readView(context) : std::nullopt;
    if (const auto styles = view ? readLineTypeDocument(context.value(), *view) : std::nullopt) {
        device->setLineStyles(*styles);
    }
}

void setCustomLayerAttribute(AttributeAccessContext& context) {
    ZIRNPathwayDevice* device = requireCustomDevice(context);
    const AcDbObjectId layer = device ? findOrMakeLayer(context.value()) : AcDbObjectId();
    if (!layer.isNull() && device->setLayer(layer) != Acad::eOk) {
        setLastErrorText(ApiError::kIllegalValue, context.value());
    }
}

void getShapeAttribute(AttributeAccessContext& context) {
    if (const ZIRNPart* part = context.require<ZIRNPart>()) {
        std::vector<std::int16_t> shape(kMaxShapeValues);
        shape.resize(part->getShape(shape));
        context.setValue(api::listText(shape, api::integerText));
    }
}

void setShapeAttribute(AttributeAccessContext& context) {
    ZIRNPart* part = context.require<ZIRNPart>();
    if (!part) {
        return;
    }
    std::vector<std::int16_t> shape;
    std::u16string_view rest = context.value();
    // An empty field ends the list.
    while (!rest.empty() && rest.front() != u' ' && std::ssize(shape) < kMaxShapeValues) {
        const std::u16string_view field = rest.substr(0, rest.find(u' '));
        const std::int32_t number = api::toInteger(field);
        if (!std::in_range<std::int16_t>(number)) {
            setLastErrorText(ApiError::kIllegalValue, field);
            return;
        }
        shape.push_back(static_cast<std::int16_t>(number));
        rest.remove_prefix(std::min(field.size() + 1, rest.size()));
    }
    part->setShape(shape);
}

// Connection points.

ustr textOfConnectionPoint(AttributeId id, const ConnectionPoint& point, const ZIRNPart& part) {
    const AcGeMatrix3d toWorld = gm_frame(part.position(), part.getXDirection(), part.direction());
    switch (id) {
        case kModelPointPosition:
            return api::pointText(toWorld * point.position);
        case kModelPointDirection:
            return api::vectorText(toWorld * point.direction);
        case kModelPointNormal:
            return api::vectorText(toWorld * point.normal);
        case kModelPointDimensions:
            return api::listText(point.dimensions, api::realText);
        default:
            return api::integerText(point.typeCode);
    }
}

void getQModelConnectionPointAttribute(AttributeAccessContext& context) {
    const ZIRNPathwayObject* object = context.require<ZIRNPathwayObject>();
    if (!object) {
        return;
    }
    GeometryModel model;
    if (!object->getGeometryModel(model) || model.empty()) {
        setLastErrorText(ApiError::kAttributeNotInObject, context.path());
        return;
    }
    if (context.id() == kModelPointIds) {
        const auto idText = [](const ConnectionPoint& point) { return api::integerText(point.id); };
        return context.setValue(api::listText(gm_connectionPoints(model), idText));
    }
    const int id = api::toInteger(context.index());
    const std::optional<ConnectionPoint> point = gm_findConnectionPoint(model, id);
    if (id <= 0) {
        setLastErrorText(ApiError::kIndexOutOfRange, context.index());
    } else if (context.id() == kModelPointExists) {
        context.setValue(api::integerText(point.has_value()));
    } else if (!point) {
        setLastErrorText(ApiError::kAttributeNotInObject, context.path());
    } else {
        context.setValue(textOfConnectionPoint(context.id(), *point, *object));
    }
}

// The symbol of a product.

void setSymbolModel(const ustr& buffer, ZIRNPathwayObject& object) {
    GeometryModel model;
    if (!copyBinaryVariableToModel(api::toInteger(buffer), model) || model.empty()) {
        if (lastErrorCode() != ApiError::kIllegalValue) {
            setLastErrorText(ApiError::kBufferEmpty, buffer);
        }
        return;
    }
    object.setVariableGeometryModel(Var::kSymbolModel, model);
    PartDwp record(object, RecordMode::kGeneral);
    sym2D_convertShape(record);
    object.applyPartRecord(record, RecordMode::kProperties);
    if (!object.variables().exists(Var::kSymbolLength)) {
        object.writableVariables().set(Var::kSymbolLength, kDefaultSymbolLength);
    }
}

void setSymbolAttribute(AttributeAccessContext& context) {
    auto* object = context.as<ZIRNPathwayObject>();
    if (!object || !PartClassify::canHaveSymbol(*object)) {
        setLastErrorText(ApiError::kNotSupportedForPart, context.path());
        return;
    }
    const ustr& value = context.value();
    const double length = api::toDouble(value);
    const std::int32_t scaling = api::scanInteger(value).value_or(-1);
    if (context.id() == kSymbolBuffer) {
        setSymbolModel(value, *object);
    } else if (context.id() == kSymbolLength && length >= kShortestSymbol &&
               length <= kLongestSymbol) {
        object->writableVariables().set(Var::kSymbolLength, length);
    } else if (context.id() == kSymbolScaling && scaling >= 0 &&
               scaling <= static_cast<std::int32_t>(SymbolScaling::kByLength)) {
        object->writableVariables().set(Var::kSymbolScaling, scaling);
    } else {
        setLastErrorText(ApiError::kIllegalValue, value);
    }
}

constexpr AttributeOwner kOwners[] = {
    ownerOfRange(kParametricModelBuffer, kBlockName, nullptr, setGeometrySourceAttribute),
    ownerOf(kLineTypeDefinitions, nullptr, setLineTypeDefinitionAttribute),
    ownerOf(kCustomLayer, nullptr, setCustomLayerAttribute),
    ownerOf(kShapeValues, getShapeAttribute, setShapeAttribute),
    ownerOfRange(kModelPointIds, kModelPointTypeCode, getQModelConnectionPointAttribute),
    ownerOfRange(kSymbolBuffer, kSymbolScaling, nullptr, setSymbolAttribute),
};

}  // namespace

void getCustomGeometryAttribute(AttributeAccessContext& context) {
    routeGet(kOwners, context);
}

void setCustomGeometryAttribute(AttributeAccessContext& context) {
    routeSet(kOwners, context);
    if (ZIRNPart* part = context.as<ZIRNPart>(); part && lastErrorCode() == ApiError::kNone) {
        part->dropCachedGeometry();
        part->recordGraphicsModified();
    }
}
