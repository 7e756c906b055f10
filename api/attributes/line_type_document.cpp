#include "api/attributes/line_type_document.h"

#include <utility>

#include "api/last_error.h"
#include "api/value_text.h"
#include "api/xml_request.h"
#include "drawing/styles/layers.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/text_conversion.h"
#include "pathway/device/device.h"
#include "platform/host/database/symbol_names.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/util/colour_dialog.h"

namespace {

constexpr std::string_view kAllowedPaths[] = {
    "/linetypedef/linetype/layer/name",    "/linetypedef/linetype/layer/color",
    "/linetypedef/linetype/layer/lwt",     "/linetypedef/linetype/layer/linetype/name",
    "/linetypedef/linetype/color",         "/linetypedef/linetype/lwt",
    "/linetypedef/linetype/linetype/name",
};

bool refuse(std::string_view reason) {
    setLastErrorText(ApiError::kIllegalValue, reason);
    return false;
}

std::optional<int> scanLineweight(const ustr& text, int whenEmpty) {
    const std::optional<int> lineweight = text.empty() ? whenEmpty : api::scanInteger(text);
    return lineweight && std::in_range<std::int16_t>(*lineweight) ? lineweight : std::nullopt;
}

/// A layer that exists keeps its properties.
bool readLayer(const XmlRequestReader& definition, DeviceLineStyle& style) {
    const ustr name = definition.readText("/linetype/layer/name");
    AcDbObjectId layer;
    if (getLayerId(name, layer) != Acad::eOk) {
        const int colour = QmColor::parse(definition.readText("/linetype/layer/color"));
        const std::optional<int> lineweight =
            scanLineweight(definition.readText("/linetype/layer/lwt"), AcDb::kLnWtByLwDefault);
        if (!name.empty() && (colour < 0 || !lineweight)) {
            return refuse(colour < 0 ? "Layer color not identified" : "Layer LWT not identified");
        }
        layer = findOrMakeLayer(name);
        if (layer.isNull()) {
            return false;
        }
        applyLayerStyle(layer, colour, definition.readText("/linetype/layer/linetype/name"),
                        *lineweight);
    }
    style.layer = layer;
    return true;
}

bool readLine(const XmlRequestReader& definition, DeviceLineStyle& style) {
    if (const ustr colour = definition.readText("/linetype/color"); !colour.empty()) {
        style.colour = QmColor::parse(colour);
        if (style.colour < 0) {
            return refuse("Color not identified");
        }
    }
    if (const ustr name = definition.readText("/linetype/linetype/name"); !name.empty()) {
        AcDbObjectId linetype;
        if (getLinetypeId(name, linetype) != Acad::eOk) {
            return refuse("Linetype not identified");
        }
        style.linetype = linetype;
    }
    const std::optional<int> lineweight =
        scanLineweight(definition.readText("/linetype/lwt"), AcDb::kLnWtByLayer);
    if (!lineweight) {
        return refuse("LWT not identified");
    }
    style.lineweight = *lineweight;
    return true;
}

bool readLineKind(const XmlRequestReader& definition, DeviceLineStyle& style) {
    const std::optional<std::int32_t> id = api::scanInteger(definition.readAttribute("id"));
    if (!id) {
        setLastErrorText(ApiError::kBadXml, "XML not wellformed");
        return false;
    }
    if (!std::in_range<std::int16_t>(*id)) {
        return refuse(formatText("id = %d", *id));
    }
    // The upper half of the field is reserved.
    style.lineKind = static_cast<std::uint16_t>(*id);
    return true;
}

}  // namespace

std::optional<std::vector<DeviceLineStyle>> readLineTypeDocument(std::u16string_view text,
                                                                 int view) {
    std::optional<XmlRequestReader> document = XmlRequestReader::parse(text);
    if (!document || document->checkPaths(kAllowedPaths) != ApiError::kNone) {
        return std::nullopt;
    }
    document->ignoreCase();
    std::vector<DeviceLineStyle> styles;
    for (const XmlRequestReader& definition : document->childrenOfRoot()) {
        DeviceLineStyle& style = styles.emplace_back(ZIRNPathwayDevice::defaultLineStyle());
        style.regenType = view;
        if (!readLineKind(definition, style) || !readLayer(definition, style) ||
            !readLine(definition, style)) {
            return std::nullopt;
        }
    }
    return styles;
}

AcDbObjectId findOrMakeLayer(std::u16string_view name) {
    if (name.empty()) {
        refuse("You have to give either layer name or layer id (handle) but not both");
        return {};
    }
    if (acdbIsValidSymbolName(wideToAstr(name))) {
        const DocumentLock lock;
        createLayerIfMissing(name);
    }
    AcDbObjectId layer;
    if (getLayerId(name, layer) != Acad::eOk) {
        setLastErrorText(ApiError::kIllegalValue, name);
    }
    return layer;
}
