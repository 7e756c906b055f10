// What tells one part from another: GUID, device id, status and running index.

#include "parts/part.h"

#include <algorithm>

#include "drawing/text/text_conversion.h"
#include "parts/running_index.h"
#include "parts/texts/pexa_format.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/libraries/zor/project_link.h"
#include "store/variable_ids.h"
#include "store/variable_store.h"

namespace {

/// Empty unless the store holds a whole one.
astr storedGuidText(const QVar2* store) {
    // A text shorter than `kTextLength` counts as none, so the callers never hand `setGuid` one
    // that it would refuse as too short.
    const astr text = store ? wideToAstr(store->get(Var::kGuidText)) : astr();
    return text.size() >= PartGuid::kTextLength ? text : astr();
}

/// 0 when the part's serie or product names no format.
int deviceIdFormatOf(const ZIRNPart& part) {
    if (Classify::partHasDuctPipeSerie(part.partType())) {
        return ser_serieDeviceIdFormat(serieKindOf(part.baseSystemType()),
                                       part.composedProductCode());
    }
    // The answer of `findProductRecord` can be ignored, because it resets the entry when it finds
    // nothing.
    ProductListEntry entry;
    part.findProductRecord(entry);
    return entry.deviceIdFormat;
}

/// Marks a part for as long as its device id is formatted: the format may ask for that very id.
class DeviceIdInTheMaking {
public:
    // The marks form a stack: a format that asks another part for its id adds a second mark, and
    // scopes end in reverse order, so `pop_back` removes the right one. Copying is barred because
    // a copy would pop a mark that it never pushed.
    explicit DeviceIdInTheMaking(const ZIRNPart& part) { parts_.push_back(&part); }
    ~DeviceIdInTheMaking() { parts_.pop_back(); }
    DeviceIdInTheMaking(const DeviceIdInTheMaking&) = delete;
    DeviceIdInTheMaking& operator=(const DeviceIdInTheMaking&) = delete;

    static bool isOf(const ZIRNPart& part) {
        return std::ranges::find(parts_, &part) != parts_.end();
    }

private:
    static inline std::vector<const ZIRNPart*> parts_;
};

}  // namespace

void ZIRNPart::appendedToDrawing() {
    updateRoom(true, false);
    updateDeviceId();
    ensureGuid();
}

// An empty text is not written, so a part that has no GUID yet does not wipe one that its store
// already holds.
void ZIRNPart::mirrorGuid() {
    QVar2* store = writableStore();
    if (store && !guid_.text().empty()) {
        store->set(Var::kGuidText, narrowToUstr(guid_.text()));
    }
}

// Whether a GUID is missing is judged by the counter, not by the text. A GUID found in the store
// is preferred to a new one, so the part keeps its identity and no number of the project is used
// up. True means that one was looked for; without a project the part may still be unset
// afterwards.
bool ZIRNPart::ensureGuid() {
    assertWriteEnabled();
    if (guid_.isSet()) {
        return false;
    }
    if (const astr stored = storedGuidText(variableStore()); !stored.empty()) {
        setGuid(stored.c_str());
    } else {
        guid_.createFromProject();
        mirrorGuid();
    }
    return true;
}

// Unlike `ensureGuid`, this goes by the text and never takes a new number from the project. It
// answers whether the part has a text in the end, be it an old one or one just loaded.
bool ZIRNPart::loadGuidFromVariable() {
    assertWriteEnabled();
    if (guid_.text().empty()) {
        if (const astr stored = storedGuidText(variableStore()); !stored.empty()) {
            setGuid(stored.c_str());
        }
    }
    return !guid_.text().empty();
}

// Does not look at the stored GUID first, but replaces it. Without a project the old text stays,
// and is what gets mirrored.
bool ZIRNPart::renewGuid() {
    assertWriteEnabled();
    guid_.createFromProject();
    mirrorGuid();
    return true;
}

int ZIRNPart::setGuid(const char* text) {
    assertWriteEnabled();
    // A refused text changes nothing in `guid_`, so the line below then just writes the previous
    // text again.
    const int result = guid_.setFromText(text);
    mirrorGuid();
    return result;
}

// A manual id is returned as it stands; any other is formatted afresh at each call. A call that
// comes while this part's id is being formatted, as through its "DI" property field, gets an empty
// text, which ends the recursion.
ustr ZIRNPart::deviceId() const {
    if (isDeviceIdManual()) {
        return deviceId_.text;
    }
    if (DeviceIdInTheMaking::isOf(*this)) {
        return {};
    }
    const DeviceIdInTheMaking making(*this);
    PexaFormat format;
    format.formatForPart(deviceId_.format, *this, position_, true);
    const DimTextItem* line = format.itemAt(0);
    // When the format yields no line or an empty one, the text saved last stands in.
    return line && !line->text.empty() ? line->text : deviceId_.text;
}

bool ZIRNPart::isDeviceIdManual() const {
    assertReadEnabled();
    // A negative format id is the mark of an id entered by hand; there is no separate flag.
    return deviceId_.formatId < 0;
}

void ZIRNPart::getDeviceIdFormat(deviceIdFormatType& format) const {
    assertReadEnabled();
    format.formatId = deviceId_.formatId;
    format.formatName = deviceId_.formatName;
    format.format = deviceId_.format;
    format.deviceId = deviceId_.text;
}

void ZIRNPart::setDeviceIdFormat(const deviceIdFormatType& format) {
    assertWriteEnabled();
    deviceId_ = {format.formatId, format.formatName.str(), format.format.str(),
                 format.deviceId.str()};
}

void ZIRNPart::loadDeviceId(const QVar2& store) {
    using Record = deviceIdFormatType;
    // A store without this variable gives the format id of a fresh `DeviceId`, so a missing value
    // is read as the default state.
    deviceId_.formatId = store.get(Var::kDeviceIdFormatId, DeviceId().formatId);
    // The texts are cut to the field widths of `deviceIdFormatType`, so that they fit when
    // `getDeviceIdFormat` copies them into such a record.
    deviceId_.formatName =
        decltype(Record::formatName)::cutToFit(store.get(Var::kDeviceIdFormatName));
    deviceId_.format = decltype(Record::format)::cutToFit(store.get(Var::kDeviceIdFormatText));
    deviceId_.text = decltype(Record::deviceId)::cutToFit(store.get(Var::kDeviceId));
}

bool ZIRNPart::findDeviceIdFormat(deviceIdFormatType& format) const {
    const int formatId = deviceIdFormatOf(*this);
    return formatId > 0 && qmDeviceIdFormat::find(formatId, format);
}

// Takes over the format of the serie or product, even in place of a manual id; `refreshDeviceId`
// is the one that spares those. If no format is found, the id is reset, except that an automatic
// id is kept while no project is open.
bool ZIRNPart::updateDeviceId() {
    assertWriteEnabled();
    deviceIdFormatType format;
    if (findDeviceIdFormat(format)) {
        setDeviceIdFormat(format);
        // The new format must be in place before this call, since `deviceId()` formats with the
        // members. The result is saved as the text to fall back on.
        deviceId_.text = decltype(format.deviceId)::cutToFit(deviceId());
    } else if (vyp_isProjectOpen() || isDeviceIdManual()) {
        deviceId_ = {};
    }
    return true;
}

void ZIRNPart::refreshDeviceId() {
    // A manual id survives only if it has a text; an empty one is replaced like an automatic one.
    if (!isDeviceIdManual() || deviceId_.text.empty()) {
        updateDeviceId();
    }
}

void ZIRNPart::clearTextOfOriginalOnly() {
    if (QVar2* store = writableStore()) {
        store->erase(Var::kTextOfOriginalOnly);
    }
}

int ZIRNPart::statusId() const {
    assertReadEnabled();
    const QVar2* store = variableStore();
    return store ? store->get(Var::kStatusId) : 0;
}

// A negative id is handed to the store as 0. The answer is true only for an id above 0, so passing
// 0 or -3 gives false although the store was asked to take 0.
bool ZIRNPart::setStatusId(int id) {
    QVar2* store = writableStore();
    if (store) {
        store->setUnlessBlank(Var::kStatusId, std::max(id, 0));
    }
    return store && id > 0;
}

bool ZIRNPart::hasRunningIndex() const {
    assertReadEnabled();
    const QVar2* store = variableStore();
    // All the variables must exist: one that is missing makes the whole index count as absent,
    // whatever the others hold.
    return store && std::ranges::all_of(kRunningIndexVariables,
                                        [&](std::int32_t id) { return store->exists(id); });
}

// With a store, the record is filled even if the index turns out to be incomplete, so its contents
// count only when the answer is true. Without a store it is left untouched.
bool ZIRNPart::getRunningIndex(RunningIndexRecord& index) const {
    assertReadEnabled();
    const QVar2* store = variableStore();
    if (!store) {
        return false;
    }
    index.number = store->get(Var::kRunningIndexNumber);
    index.text = store->get(Var::kRunningIndexText);
    index.description = store->get(Var::kRunningIndexDescription);
    index.startingIndex = store->get(Var::kRunningIndexStart);
    index.textFormatId = store->get(Var::kRunningIndexFormatId);
    index.digits = store->get(Var::kRunningIndexDigits);
    index.flag = store->get(Var::kRunningIndexFlag);
    index.groupId = store->get(Var::kRunningIndexGroupId);
    index.groupText = store->get(Var::kRunningIndexGroupText);
    index.groupDescription = store->get(Var::kRunningIndexGroupDescription);
    return hasRunningIndex();
}

bool ZIRNPart::setRunningIndex(const RunningIndexRecord& index) {
    QVar2* store = writableStore();
    // Checked before the first write, so a refused index leaves the earlier one as it was.
    if (!store || !isValidRunningIndex(index)) {
        return false;
    }
    store->set(Var::kRunningIndexNumber, index.number);
    store->set(Var::kRunningIndexText, index.text.str());
    store->set(Var::kRunningIndexDescription, index.description.str());
    store->set(Var::kRunningIndexStart, index.startingIndex);
    store->set(Var::kRunningIndexFormatId, index.textFormatId);
    store->set(Var::kRunningIndexDigits, index.digits);
    store->set(Var::kRunningIndexFlag, index.flag);
    store->set(Var::kRunningIndexGroupId, index.groupId);
    store->set(Var::kRunningIndexGroupText, index.groupText.str());
    store->set(Var::kRunningIndexGroupDescription, index.groupDescription.str());
    return true;
}

// Erases a complete index only. If some of its variables are missing, the rest stay in the store
// and the answer is false.
bool ZIRNPart::clearRunningIndex() {
    if (!hasRunningIndex()) {
        return false;
    }
    QVar2& store = *writableStore();
    for (const std::int32_t id : kRunningIndexVariables) {
        store.erase(id);
    }
    return true;
}
