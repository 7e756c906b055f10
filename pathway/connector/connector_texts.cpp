// What a fitting knows of its serie, and what it tells property fields, sections and LIST.

#include <numbers>

#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "parts/volume_totals.h"
#include "pathway/base/product_texts.h"
#include "pathway/base/property_fields.h"
#include "pathway/base/serie_parts.h"
#include "pathway/connector/connector.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/records/packed_fields.h"

namespace {

constexpr std::size_t kLongestOpenEndText = 20;

/// The fitting's size, as it lies at its first port; of a bend out of a riser, as its other run
/// lies.
Port sectionOf(const ZIRNPathwayConnector& fitting) {
    Port section = fitting.getPort(0);
    if (fitting.partType() == PartType::kBend && fitting.getPortCount() == 2 &&
        section.direction.isParallelTo(AcGeVector3d::kZAxis)) {
        section = fitting.getPort(1);
    }
    section.size = fitting.sizeToShow();
    return section;
}

/// Nothing for a field that is the base's to answer.
std::optional<ustr> fieldText(const ZIRNPathwayConnector& fitting, PropertyCode code,
                              const PropertyFormat& format) {
    switch (code) {
        case propertyCode("DC"):
        case propertyCode("DD"):
        case propertyCode("Dd"):
            return sizeText(code, fitting.sizeToShow(), format);
        case propertyCode("OE"):
            // A fitting that is no open end answers an empty text rather than nothing, so the base
            // is not asked.
            return fitting.partType() == PartType::kOpenEnd
                       ? ustr(cutAtCharacter(TextId::kOpenEnd.text(), kLongestOpenEndText))
                       : ustr();
        case propertyCode("MA"):
            return fitting.variables().get(Var::kSerieProductText);
        case propertyCode("IM"):
            return fitting.variables().get(Var::kInsulationText);
        default:
            break;
    }
    // Codes left over may name a level; only those that LevelField does not know either go to the
    // base.
    const std::optional<LevelField> field = LevelField::of(code);
    if (!field) {
        return std::nullopt;
    }
    const double half = halfHeightOf(sectionOf(fitting));
    // Half the height serves both above and below: with the centre at 2500 and a height of 200,
    // the choice is among values built from 2500, 100 and 100.
    return field->text(field->pick(fitting.levelAboveFloor(fitting.position()), half, half),
                       fitting.floorElevation());
}

}  // namespace

// The product.

bool ZIRNPathwayConnector::hasProductCode(bool /*flag*/) const {
    return !productCode1().empty();
}

ustr ZIRNPathwayConnector::getProductVariable1() const {
    return productVariable1Of(*this);
}

ustr ZIRNPathwayConnector::getProductText() const {
    // For an unlocked type the text depends on the part type, so it can change as connections come
    // and go and updateTypeLetter runs.
    return isTypeLocked()
               ? ZIRNPathwayObject::getProductText()
               : ser_fittingText(ser_kindOfSystemType(systemType()), getProductCode(), partType());
}

ustr ZIRNPathwayConnector::getDescriptionText() const {
    return descriptionTextOf(*this);
}

ustr ZIRNPathwayConnector::getSerieProductText() const {
    return ser_productText(ser_kindOfSystemType(systemType()), getProductCode());
}

int ZIRNPathwayConnector::reloadSerieData() {
    const int status = ZIRNPathwayObject::reloadSerieData();
    // Runs whatever the base answered, and its own outcome is not reported: the status is the
    // base's.
    recoverSerieData(*this);
    return status;
}

void ZIRNPathwayConnector::updateProductVariable() {
    // The flag belongs to a fitting with two ports; with any other number the stored one is left
    // as it was.
    if (getPortCount() == 2) {
        storeContinuousFlag(*this);
    }
}

void ZIRNPathwayConnector::updateProductRecord() {
    storeSerieProductText(*this);
}

void ZIRNPathwayConnector::updateProductText() {
    storeInsulationText(*this);
}

// Adds an open end's id for its system type, and for any fitting the content of its legs, each a
// cylinder from the position to the port. A bore of 100 and a leg of 200 give 3.1416 / 4 * 100 *
// 100 * 200, about 1570796.
void ZIRNPathwayConnector::collectForSection(VolumeTotals& totals) const {
    const auto type = static_cast<std::int16_t>(systemType());
    if (partType() == PartType::kOpenEnd) {
        totals.addFittingId(objectId(), type);
    }
    double volume = 0;
    for (const PortPlacement& port : ports_) {
        const double bore = ser_innerDiameter(SerieKind::kPipe, getProductCode(), port.size.first);
        volume += std::numbers::pi / 4 * bore * bore * port.offset.length();
    }
    totals.addFittingVolume(volume, type);
}

// Texts.

SizeTriple ZIRNPathwayConnector::sizeToShow() const {
    // A first value of 0 or less means no size of its own. Without ports getPort(0) still answers,
    // with size_.
    const SizeTriple own = getDuctSize();
    return own.first > 0 ? own : getPort(0).size;
}

bool ZIRNPathwayConnector::formatPropertyValue(PropertyCode code, ustr& text,
                                               const PropertyFormat& format) const {
    std::optional<ustr> own = fieldText(*this, code, format);
    if (!own) {
        return ZIRNPathwayObject::formatPropertyValue(code, text, format);
    }
    // An empty text counts as an answer too; only nullopt leads to the base.
    text = std::move(*own);
    return true;
}

void ZIRNPathwayConnector::list() const {
    ZIRNPathwayObject::list();
    printMessage("ZIRNPathwayConnector\n");
    listPosition();
    printMessage("\n");
}
