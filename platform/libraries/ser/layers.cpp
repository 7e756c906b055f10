/*
 * Describes the layer on which parts of a class are drawn. The public lookups collect a system,
 * status and revision into a LayerSubject; describeLayer finds the class's row in the current
 * catalogue, fills in its name pattern and copies its styles to the caller's record. Sprinkler
 * colours and drawing defaults are answered here as well.
 */
#include "platform/libraries/ser/zirn_ser.h"

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/records/part_record.h"
#include "platform/records/style_records.h"

namespace {

/// Sprinkler pipes of this DN and more are mains.
constexpr int kSmallestSprinklerMain = 65;

/// What a layer's name may depend on. Each member may be null or empty.
struct LayerSubject {
    const SystemRow* system = nullptr;
    const StatusRow* status = nullptr;
    std::string revision;
};

/// Planners' texts may hold what the host allows in no layer name.
std::string fitForLayerName(std::string text) {
    // One character replaces one, as in "A/C" to "A_C". The listed characters are all ASCII, so
    // the bytes of longer UTF-8 characters are never touched.
    for (char& character : text) {
        if (std::string_view("<>/\\\":;?*|,=`").find(character) != std::string_view::npos) {
            character = '_';
        }
    }
    return text;
}

/// Nothing for a placeholder that is the caller's to fill.
std::optional<std::string> valueOf(std::string_view placeholder, const LayerSubject& subject) {
    // An unknown system is replaced by a default row, so the table below needs no null check for
    // it.
    static const SystemRow noSystem;
    const SystemRow& system = subject.system ? *subject.system : noSystem;
    const std::pair<std::string_view, std::string_view> values[] = {
        {"{SY}", system.code},
        {"{SN}", system.name},
        {"{SV1}", system.layerVariables[0]},
        {"{SV2}", system.layerVariables[1]},
        {"{SV3}", system.layerVariables[2]},
        {"{ST}", subject.status ? std::string_view(subject.status->layerVariable) : ""},
        {"{RV}", subject.revision},
    };
    // A known placeholder with an empty value yields an empty text and so vanishes from the name,
    // whereas an unknown one yields nothing and stays.
    for (const auto& [name, value] : values) {
        if (name == placeholder) {
            return fitForLayerName(std::string(value));
        }
    }
    return std::nullopt;
}

// With the system code "ZL", "{SY}-{VV}" becomes "ZL-{VV}": "{SY}" is replaced, and "{VV}" is
// unknown here and is copied character by character. Inserted values are not searched for
// placeholders again.
ustr layerNameFor(std::string_view pattern, const LayerSubject& subject) {
    std::string name;
    while (!pattern.empty()) {
        // When no '}' follows, npos + 1 wraps to 0 and the placeholder is empty, so a lone '{' is
        // copied like any other character.
        const std::string_view placeholder =
            pattern.substr(0, pattern.front() == '{' ? pattern.find('}') + 1 : 0);
        const auto value = placeholder.empty() ? std::nullopt : valueOf(placeholder, subject);
        name += value ? *value : pattern.substr(0, 1);
        // At least one byte goes in each round, which ends the loop.
        pattern.remove_prefix(value ? placeholder.size() : 1);
    }
    // Converted only when complete, because the loop may copy a UTF-8 character in several pieces.
    return utf82TCHAR(name);
}

/// Callers fill the void's owner into the main layer only, so the others go without it.
void setLayerNames(const ustr& name, vyllayerinfotype& out) {
    constexpr std::u16string_view kVoidOwner = u"{VV}";
    ustr stem = name;
    // For "X{VV}" the main layer stays "X{VV}" while the first of the others becomes "X_1D".
    for (std::size_t at = 0; (at = stem.find(kVoidOwner)) != ustr::npos;) {
        stem.erase(at, kVoidOwner.size());
    }
    out.layerName = name;
    out.layerName1 = stem + u"_1D";
    out.layerName2 = stem + u"_2D";
    out.layerName3 = stem + u"_3D";
    out.layerName4 = stem + u"_INS";
}

// The three groups differ in size: the first has two linetypes but three colours, the third one
// linetype and two colours. The third group's second entries go to the members ending in 3.
void setStyles(const LayerRow& layer, vyllayerinfotype& out) {
    out.linetype = utf82TCHAR(layer.linetype);
    out.colour = layer.colour;
    out.lineweight = layer.lineweight;

    out.firstLinetype1 = utf82TCHAR(layer.firstLinetypes[0]);
    out.firstLinetype2 = utf82TCHAR(layer.firstLinetypes[1]);
    out.firstColour1 = layer.firstColours[0];
    out.firstColour2 = layer.firstColours[1];
    out.firstColour3 = layer.firstColours[2];
    out.firstLineweight1 = layer.firstLineweights[0];
    out.firstLineweight2 = layer.firstLineweights[1];
    out.firstLineweight3 = layer.firstLineweights[2];

    out.secondLinetype1 = utf82TCHAR(layer.secondLinetypes[0]);
    out.secondLinetype2 = utf82TCHAR(layer.secondLinetypes[1]);
    out.secondLinetype3 = utf82TCHAR(layer.secondLinetypes[2]);
    out.secondColour1 = layer.secondColours[0];
    out.secondColour2 = layer.secondColours[1];
    out.secondColour3 = layer.secondColours[2];
    out.secondLineweight1 = layer.secondLineweights[0];
    out.secondLineweight2 = layer.secondLineweights[1];
    out.secondLineweight3 = layer.secondLineweights[2];

    out.thirdLinetype = utf82TCHAR(layer.thirdLinetype);
    out.thirdLinetypeMode = layer.thirdLinetypeMode;
    out.thirdColour = layer.thirdColours[0];
    out.thirdColour3 = layer.thirdColours[1];
    out.thirdLineweight = layer.thirdLineweights[0];
    out.thirdLineweight3 = layer.thirdLineweights[1];
}

int describeLayer(char classCode, const LayerSubject& subject, vyllayerinfotype& out) {
    // Cleared before the lookup, so that a class without a layer does not leave an earlier answer
    // in the record.
    out.clear();
    const LayerRow* layer = Catalogue::current().layerOfClass(classCode);
    if (!layer) {
        return -1;
    }
    setLayerNames(layerNameFor(layer->name, subject), out);
    setStyles(*layer, out);
    return 0;
}

}  // namespace

// The revision stays empty here, so "{RV}" vanishes from the name. The result is 0, or -1 when the
// catalogue has no layer for the class.
int ser_layerOfPart(char classCode, const dwptype& part, vyllayerinfotype& out) {
    return describeLayer(
        classCode, {ser_findSystem(part.systemId), Catalogue::current().status(part.statusId), {}},
        out);
}

int ser_layerOfClass(char classCode, int systemId, double level, vyllayerinfotype& out) {
    return vyllayer_get_layer_rv(classCode, systemId, level, {}, out);
}

// No layer rule goes by height.
int vyllayer_get_layer_rv(char classCode, int systemId, double /*level*/,
                          std::u16string_view revisionVariable, vyllayerinfotype& out) {
    // No status is known on this path, so "{ST}" becomes empty.
    return describeLayer(classCode,
                         {ser_findSystem(systemId), nullptr, TCHAR2utf8(revisionVariable)}, out);
}

// Gives the line kind back unchanged, whatever the system type.
int ser_statusLineCode(int /*systemType*/, int lineKind) {
    return lineKind;
}

int ser_sprinklerColourChoice(std::string_view code, SizeTriple size) {
    // Only the first of the three sizes decides: DN 50 gives 0, DN 65 gives 1.
    return ser_nominalSize(SerieKind::kPipe, code, size.first) >= kSmallestSprinklerMain ? 1 : 0;
}

const DrawingDefaultsRow* ser_drawingDefaults() {
    const Catalogue& catalogue = Catalogue::current();
    // Null while no catalogue is open. Otherwise the pointer leads into the current catalogue's
    // own content and must not outlive it.
    return catalogue.isOpen() ? &catalogue.content().drawingDefaults : nullptr;
}
