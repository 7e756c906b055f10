// The template of a dimension line, and the format that gives it layers and colours.

#include "annotations/annotation_helpers.h"
#include "annotations/dim_line/dim_line.h"
#include "annotations/void_provision/void_provision.h"
#include "drawing/styles/entity_defaults.h"
#include "drawing/styles/layers.h"
#include "drawing/styles/symbol_tables.h"
#include "parts/part.h"
#include "parts/part_class_letter.h"
#include "parts/part_dwp.h"
#include "pathway/base/style_codes.h"
#include "pathway/classification.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/symbol_records.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "project/project.h"
#include "store/variable_ids.h"

namespace {

// Divides the template into one field for each attached object, in the order of the objects.
constexpr char16_t kSeparator = u';';
// The measure tokens run from {M1} to {M5}.
constexpr int kMeasureCount = 5;
constexpr std::size_t kLongestLayerName = 255;

// A place in the template rather than a copy, so that reading, replacing and erasing a field can
// share the same search.
struct Field {
    std::size_t start = 0;
    std::size_t length = 0;
};

/// Nothing when the text has too few separators.
std::optional<Field> findField(const ustr& text, int index) {
    // In "a;bc;d", index 1 passes one separator and gives start 2 and length 2.
    std::size_t start = 0;
    for (int passed = 0; passed < index; ++passed) {
        const std::size_t separator = text.find(kSeparator, start);
        if (separator == ustr::npos) {
            return std::nullopt;
        }
        start = separator + 1;
    }
    // Behind the last separator find() returns npos, which is larger than any size, so the field
    // ends with the text.
    return Field{start, std::min(text.find(kSeparator, start), text.size()) - start};
}

// With fewer than two objects the whole text is the part, whatever the index, and a separator in
// it is an ordinary character. Otherwise an index outside the objects gives nothing.
std::optional<Field> findTextPart(const ustr& text, int index, int objectCount) {
    if (index == ZIRNDimLine::kWholeText || text.empty() || objectCount < 2) {
        return Field{0, text.size()};
    }
    return index >= 0 && index < objectCount ? findField(text, index) : std::nullopt;
}

bool isDivided(const ustr& text) {
    return text.find(kSeparator) != ustr::npos;
}

/// What has been put in is not searched again.
void replaceAll(ustr& text, std::u16string_view token, std::u16string_view value) {
    // The search goes on behind the inserted value. If it began at the same place, a value that
    // contains the token would be replaced without end.
    for (std::size_t at = text.find(token); at != ustr::npos;
         at = text.find(token, at + value.size())) {
        text.replace(at, token.size(), value);
    }
}

ustr measureToken(int index) {
    return formatText(u"{M%d}", index + 1);
}

// "None" is the largest number to the classifiers, and -1 to the catalogue.

std::int16_t systemIdOf(AcDbObjectId object) {
    // Narrowing to 16 bits makes -1 of a number whose low 16 bits are all set, such as 65535.
    return static_cast<std::int16_t>(partSystemId(object));
}

std::int16_t systemTypeOf(AcDbObjectId object) {
    return static_cast<std::int16_t>(partSystemType(object));
}

bool isPartOfClass(AcDbObjectId object, int systemCode, char classLetter) {
    // A negative group never matches, not even when the caller asks for that same number.
    const int ownCode = static_cast<int>(ser_groupOfSystemType(systemTypeOf(object)));
    const AcDbObjectPointer<ZIRNPart> part{object};
    return ownCode >= 0 && ownCode == systemCode && part &&
           partClassLetter(part.get()) == classLetter;
}

AcDbObjectId textStyleOrStandard(std::u16string_view name) {
    AcDbObjectId style;
    if (getTextStyleId(name, style) != Acad::eOk) {
        getTextStyleId(kStandardTextStyleName, style);
    }
    return style;
}

}  // namespace

// An empty template gives false and leaves the caller's text as it was, although setTextPart can
// still write into an empty one.
bool ZIRNDimLine::getTextPart(ustr& text, int index) const {
    const std::optional<Field> part = findTextPart(text_, index, attachedCount());
    if (!part || text_.empty()) {
        return false;
    }
    text = text_.substr(part->start, part->length);
    return true;
}

// The new text may have any length: putting "xyz" at index 1 of "a;b;c" gives "a;xyz;c". Where the
// part does not exist, nothing changes.
void ZIRNDimLine::setTextPart(const ustr& text, int index) {
    assertWriteEnabled();
    if (const std::optional<Field> part = findTextPart(text_, index, attached_.count())) {
        text_.replace(part->start, part->length, text);
    }
}

// A template without a separator holds for every object. In a divided one, an object without a
// field of its own gets an empty text and not that of another.
ustr ZIRNDimLine::textFieldOf(int index) const {
    if (!isDivided(text_)) {
        return text_;
    }
    const std::optional<Field> field = findField(text_, index);
    return field ? text_.slice(field->start, field->length) : ustr();
}

void ZIRNDimLine::removePointAndTextPart(int index) {
    if (index < std::ssize(attachPoints_)) {
        attachPoints_.erase(attachPoints_.begin() + index);
    }
    // An undivided template belongs to all objects, and in plain text the separators are part of
    // the text, so neither loses anything.
    if (!isDivided(text_) || hasFlag(DimLineFlag::kPlainText)) {
        return;
    }
    // From "a;b;c", index 1 erases two characters from position 1 and leaves "a;c"; index 0 erases
    // two from the start and leaves "b;c". If only "a" remains while several objects are attached,
    // it becomes "a;".
    if (const std::optional<Field> field = findField(text_, index)) {
        // With the separator before it; the first has one behind it instead.
        text_.erase(index == 0 ? 0 : field->start - 1, field->length + 1);
        // A text without any separator would be that of all objects.
        if (attached_.count() > 1 && !text_.empty() && !isDivided(text_)) {
            text_ += kSeparator;
        }
    }
}

// Bit 0 stands for {M1}, bit 1 for {M2} and so on: a template with {M1} and {M3} gives 5.
std::uint32_t ZIRNDimLine::measureTokenMask() const {
    assertReadEnabled();
    std::uint32_t mask = 0;
    if (text_.find(u"{M") == ustr::npos) {
        return mask;
    }
    for (int index = 0; index < kMeasureCount; ++index) {
        if (text_.find(measureToken(index)) != ustr::npos) {
            mask |= 1U << index;
        }
    }
    return mask;
}

// The mask is that of the whole template, not of the text passed in. A token without a stored
// value stays in the text as it is.
void ZIRNDimLine::expandMeasureTokens(ustr& text) const {
    if (measureTokenMask() == 0) {
        return;
    }
    for (int index = 0; index < kMeasureCount; ++index) {
        if (const ustr* value = variables_.find(Var::kFirstMeasureValue.plus(index))) {
            replaceAll(text, measureToken(index), *value);
        }
    }
}

bool ZIRNDimLine::getStringVariable(int id, ustr& text) const {
    assertReadEnabled();
    return variables_.getString(id, text);
}

bool ZIRNDimLine::setStringVariable(int id, const ustr& text) {
    assertWriteEnabled();
    return variables_.setString(id, text);
}

// Gives the raw bytes of the 16-bit states that setCellStates stores, so each cell takes two of
// them. applyCellStates reads them in that form.
std::vector<std::uint8_t> ZIRNDimLine::getCellStates() const {
    assertReadEnabled();
    return variables_.get(Var::kCellStates);
}

void ZIRNDimLine::setCellStates(const std::vector<std::uint16_t>& cellStates) {
    assertWriteEnabled();
    variables_.setRecords(Var::kCellStates, cellStates);
}

// Only the first attached object decides, also when there are several.
bool ZIRNDimLine::measuresVoidProvision() const {
    assertReadEnabled();
    return static_cast<bool>(AcDbObjectPointer<ZIRNVoidProvision>{firstAttached()});
}

ustr ZIRNDimLine::voidProvisionOwnerText() const {
    assertReadEnabled();
    const AcDbObjectPointer<ZIRNVoidProvision> provision{firstAttached()};
    return provision ? provision->ownerText() : ustr();
}

// The first attached object supplies the system, and the class letter chooses the layer. The flag
// for property lines goes before a void provision, and either replaces the letter of an ordinary
// dimension line.
bool ZIRNDimLine::getDimensionFormat(DimFormatRecord& format) const {
    if (attachedCount() == 0) {
        return false;
    }
    const AcDbObjectId object = firstAttached();
    const std::int16_t systemType = systemTypeOf(object);
    char classCode = partSymbolLetter(PartType::kDimensionLine, systemType);
    if (hasPropertyLineFlag()) {
        classCode = LayerClass::kPropertyLine;
    } else if (measuresVoidProvision()) {
        classCode = LayerClass::kVoidProvisionText;
    }

    PartDwp record(object, RecordMode::kGeneral);
    // When the object gives no record, its system and the height of the text still suffice to ask
    // for a layer.
    if (!record.isFilled()) {
        record.systemId = systemIdOf(object);
        record.systemType = systemType;
        record.position = AcGePoint3d(0, 0, position_.z);
    }
    return ser_layerOfPart(classCode, record, format) == 0;
}

// Only the code for the system's colour is looked up. Any other colour, or that code when there is
// no project, comes back unchanged.
std::uint16_t ZIRNDimLine::resolveFormatColor(std::uint16_t color) const {
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    if (color != ColourCode::kOfSystem || !project) {
        return color;
    }
    return project->systemColor(systemIdOf(firstAttached()), SystemType::kSupplyAir);
}

// True only when the main layer was set up. False can also mean that the line has just been given
// the defaults of the database.
bool ZIRNDimLine::applyDimensionFormat(bool useDefaultLayer) {
    if (!ZIRNProject::ofDatabase()) {
        return false;
    }
    assertWriteEnabled();
    applyCurDwgLayerTableChanges();

    DimFormatRecord format;
    if (!getDimensionFormat(format)) {
        // Without a format nothing may remain of an earlier one, so the colours go back to the
        // default and both extra layers are cleared.
        applyDatabaseDefaults(*this);
        ruleColor_ = kDefaultColor;
        textColor_ = kDefaultColor;
        ruleLineWeight_ = AcDb::kLnWtByLwDefault;
        ruleLayer_.setNull();
        lineLayer_.setNull();
        return false;
    }

    // The owner's text can lengthen the name, so it is put in before the name is cut to 255
    // characters. The finished name goes back into the format, from which all three layers are
    // then made.
    ustr mainLayerName = format.layerName.str();
    replaceAll(mainLayerName, u"{VV}", voidProvisionOwnerText());
    format.layerName = mainLayerName.slice(0, kLongestLayerName);
    AcDbObjectId mainLayer;
    const bool placed = ensureLayer(format, LayerKind::kMain, useDefaultLayer, this, mainLayer);
    ensureLayer(format, LayerKind::kSingleLine, false, nullptr, lineLayer_);
    ensureLayer(format, LayerKind::kSolid, false, nullptr, ruleLayer_);

    // A text colour that was chosen explicitly is kept; only the marker for the format's colour is
    // replaced.
    if (textColor_ == kColorOfFormat) {
        textColor_ = resolveFormatColor(format.firstColour2);
    }
    setColorIndex(resolveFormatColor(format.colour));
    ruleColor_ = resolveFormatColor(format.secondColour2);

    setLineWeight(static_cast<AcDb::LineWeight>(format.lineweight));
    textLineWeight_ = static_cast<AcDb::LineWeight>(format.firstLineweight2);
    ruleLineWeight_ = static_cast<AcDb::LineWeight>(format.secondLineweight2);

    setLinetypeOrDefaults(*this, format.linetype.str());
    return placed;
}

// True means that the settings were taken over, even if applying the format afterwards did not
// succeed.
bool ZIRNDimLine::applyTextSettings(const vyldimformattype* settings, int index) {
    assertWriteEnabled();
    if (!settings || index < 0 || index >= attached_.count()) {
        return false;
    }
    // Marker, scale, height, style and colour belong to the line as a whole, so they are taken
    // over only when it has a single object. With several, only the text of the given object
    // changes.
    if (attached_.count() == 1) {
        setEndMarker(settings->endMarker, EndMarker::kDefaultSize);
        setScale(settings->endMarkerScale);
        setDisplayOptions(&settings->display);
        setTextHeight(settings->textHeight);
        setTextStyleId(textStyleOrStandard(settings->textStyle.str()));
        setTextColor(settings->textColour);
    }
    setTextPart(settings->text.str(), index);
    // Has to follow setTextColor, because it replaces the marker for the format's colour that may
    // have just been set.
    applyDimensionFormat();
    return true;
}

// Returns how many attached objects matched and took the settings, so 0 when none did, and -1 when
// there are no settings.
int ZIRNDimLine::applyTextSettingsToMatching(int systemCode, char classLetter,
                                             const vyldimformattype* settings) {
    if (!settings) {
        return -1;
    }
    int applied = 0;
    for (int index = 0; index < attachedCount(); ++index) {
        if (isPartOfClass(attached_[index], systemCode, classLetter) &&
            applyTextSettings(settings, index)) {
            ++applied;
        }
    }
    return applied;
}
