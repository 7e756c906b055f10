/*
 * Turns a part record into named text facts and lays these out in a dialog form, where some of
 * them can be edited. ser_partFacts composes the facts in the order in which they appear;
 * ser_layOutPart walks them, hands them to the form, and may replace the product fact by a choice
 * before it adds the free texts. What the user enters is written straight into the caller's part
 * record during the layout. Names of systems, statuses and families come from the catalogue that
 * is current at that moment.
 */
#include "platform/libraries/ser/part_fields.h"

#include <algorithm>
#include <cmath>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"

namespace {

constexpr std::string_view kProductField = "product";
constexpr std::size_t kLongestText = 61;
constexpr std::size_t kLongestManualDeviceId = 99;

// Rounds to one decimal before the text is made: 12.34 becomes 123.4, is rounded to 123 and gives
// 12.3.
std::string lengthText(double length) {
    return DialogForm::textOf(std::round(length * 10) / 10);
}

// An id that the catalogue does not know is told as its number. Zero and negative ids give an
// empty text, and the same holds for statuses.
std::string systemText(int systemId) {
    const SystemRow* system = ser_findSystem(systemId);
    return system ? system->name : systemId > 0 ? std::to_string(systemId) : "";
}

std::string statusText(int statusId) {
    const StatusRow* status = Catalogue::current().status(statusId);
    return status ? status->name : statusId > 0 ? std::to_string(statusId) : "";
}

// The blank stands only between two texts that are both there: "12" and "Office" give "12 Office",
// while "12" alone stays "12".
std::string roomText(const dwptype& part) {
    const std::string code = part.roomCode.str();
    const std::string name = win::toUtf8(part.roomName.str());
    return code + (code.empty() || name.empty() ? "" : " ") + name;
}

// The precision in the format pads the number with zeros: group "A", text "B", 3 digits and number
// 7 give "A B-007". A part without a running index gives an empty text.
std::string runningIndexText(const dwptype& part) {
    const RunningIndexRecord index = part.runningIndex;
    return part.hasRunningIndex ? formatText("%s %s-%.*d", index.groupText.str(), index.text.str(),
                                             +index.digits, +index.number)
                                : astr();
}

// A part without insulation answers "none" and not an empty text, so the fact stays in the list of
// a pathway object. If no name is found for the key, the key's own id stands in for it.
std::string insulationText(const dwptype& part) {
    const SerieKey key = part.serieKey;
    if (!key.isInsulated()) {
        return "none";
    }
    const ustr name =
        ser_insulationName(serieKindOf(part.systemType), key).value_or(win::toUtf16(key.id.str()));
    return formatText("%s %d", name, +key.thickness);
}

// Answers a pointer to the family's own row, or null when no product has the key in any case.
const ProductRow* productOf(const FamilyRow& family, const std::string& key) {
    const auto found = std::ranges::find_if(family.products, [&](const ProductRow& product) {
        return win::equalsIgnoringCase(product.key, key);
    });
    return found != family.products.end() ? &*found : nullptr;
}

/// Of several that hold the part's key, the one that it names.
const FamilyRow* familyOf(const dwptype& part) {
    const FamilyRow* holder = nullptr;
    for (const FamilyRow& family : Catalogue::current().content().families) {
        const bool isNamed = win::equalsIgnoringCase(family.key, part.productCode.str());
        // The first holder is taken, and a later one replaces it only when the part's product code
        // names it. If A and B both hold the key and the part names B, A is taken first and gives
        // way to B; if it names neither, A stays.
        if ((!holder || isNamed) && productOf(family, part.productKey.str())) {
            holder = &family;
        }
    }
    return holder;
}

bool layOutProduct(DialogForm& form, dwptype& part, const FamilyRow& family) {
    std::vector<DialogChoice> choices;
    for (const ProductRow& product : family.products) {
        choices.push_back({product.key});
    }
    const std::string present = part.productKey.str();
    const std::string chosen = form.choice(std::string(kProductField), present, choices);
    // Choosing the present key again, in any case, leaves the record untouched and reports no new
    // product.
    if (win::equalsIgnoringCase(chosen, present)) {
        return false;
    }
    // The dereference needs `chosen` to be a key of this family, which is what the choices above
    // are made of.
    const ProductRow& product = *productOf(family, chosen);
    // These fields all describe the product and have to change together; otherwise the record
    // would pair one product's key with the size or shape of another.
    part.productKey = product.key;
    part.shownProductCode = win::toUtf16(product.shownCode);
    part.size = product.size;
    part.shapeCount = static_cast<std::int16_t>(part.shape.assign(product.shape));
    return true;
}

void layOutTexts(DialogForm& form, dwptype& part) {
    part.description = form.text("description", part.description.str(), kLongestText);
    part.userVariable1 = form.text("userVariable1", part.userVariable1.str(), kLongestText);
    part.userVariable2 = form.text("userVariable2", part.userVariable2.str(), kLongestText);
    // Only a manual device id can be edited. Any other is just shown, and the record keeps it.
    if (part.deviceIdManual) {
        part.deviceId = form.text("deviceId", part.deviceId.str(), kLongestManualDeviceId);
    } else {
        form.shown("deviceId", part.deviceId.str());
    }
}

}  // namespace

std::string ser_sizeText(SizeTriple size) {
    // A first dimension of 0 means no size, whatever the second holds, and ser_partFacts then
    // leaves the size out.
    if (size.first == 0) {
        return {};
    }
    const std::string first = std::to_string(size.first);
    return size.isRectangular() ? first + 'x' + std::to_string(size.second) : first;
}

std::string ser_pointText(const AcGePoint3d& point) {
    return lengthText(point.x) + ',' + lengthText(point.y) + ',' + lengthText(point.z);
}

// One set flag is enough. ser_partFacts tells the insulation only of parts for which this is true.
bool ser_isPathwayObject(const dwptype& part) {
    return part.filledBySegment || part.filledByBox || part.filledByFlowNode ||
           part.filledByConnector || part.filledByComponent || part.filledByDevice;
}

std::vector<PartFact> ser_partFacts(const dwptype& part, const win::Text& typeName) {
    // These seven are listed even when their value is empty. The later ones pass through addIfAny,
    // which drops empty values.
    std::vector<PartFact> facts = {{"type", typeName},
                                   {"handle", part.handle.str()},
                                   {"system", systemText(part.systemId)},
                                   {"status", statusText(part.statusId)},
                                   {"room", roomText(part)},
                                   {"runningIndex", runningIndexText(part)},
                                   {"position", ser_pointText(part.position)}};
    const auto addIfAny = [&](std::string_view name, std::string value) {
        if (!value.empty()) {
            facts.push_back({std::string(name), std::move(value)});
        }
    };
    const bool hasSerie = Classify::partHasDuctPipeSerie(part);
    addIfAny("serie", hasSerie ? part.productCode.str() : "");
    addIfAny("size", ser_sizeText(part.size));
    // The first dimension is read as a length only when a segment filled the record.
    addIfAny("length", part.filledBySegment ? lengthText(part.dimensions[0]) : "");
    // Without a product key, a part that has no serie shows its serie id instead. A part with a
    // serie but no key gives an empty value, so it has no product fact and is offered no choice of
    // products either.
    addIfAny(kProductField, !part.productKey.empty() || hasSerie ? part.productKey.str()
                                                                 : win::toUtf8(part.serieId.str()));
    addIfAny("insulation", ser_isPathwayObject(part) ? insulationText(part) : "");
    return facts;
}

bool ser_layOutPart(DialogForm& form, dwptype& part, const win::Text& typeName,
                    bool offersProducts) {
    // When products are not offered, or no family holds the part's key, the product is shown like
    // the other facts.
    const FamilyRow* family = offersProducts ? familyOf(part) : nullptr;
    bool hasNewProduct = false;
    // The facts are composed once, before the loop. A product chosen during it changes the record,
    // but not the size text that this pass has already shown.
    for (const PartFact& fact : ser_partFacts(part, typeName)) {
        if (family && fact.name == kProductField) {
            hasNewProduct = layOutProduct(form, part, *family);
        } else {
            form.shown(fact.name, fact.value);
        }
    }
    layOutTexts(form, part);
    return hasNewProduct;
}
