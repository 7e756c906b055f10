/*
 * Gives parts and other entities one way to read, set and clear a running index. Each entity
 * function first tries the entity as a `ZIRNPart` and leaves the work to the part's own method;
 * otherwise it goes through a fixed set of extended data keys. The object functions open the
 * entity and pass it on to these. Validity and number formatting are shared by both kinds.
 */
#include "parts/running_index.h"

#include <algorithm>

#include "drawing/extended_data.h"
#include "parts/part.h"
#include "platform/host/database/open_object.h"

namespace {

using namespace XDataKey;

constexpr const char* kIndexKeys[] = {
    kIndexNumber, kIndexText, kIndexDescription, kIndexStart,     kIndexFormatId,
    kIndexDigits, kIndexFlag, kIndexGroupId,     kIndexGroupText, kIndexGroupDescription,
};

bool readFromExtendedData(const AcDbEntity* entity, RunningIndexRecord& index) {
    // Each read below can only turn this to false. Reading goes on after a missing key, so the
    // record is filled as far as possible, but counts only when the answer is true.
    bool complete = true;
    const auto number = [&](const char* key) {
        std::int32_t value = 0;
        complete &= getXDataInt(entity, key, value) > 0;
        return value;
    };
    const auto text = [&](const char* key) {
        ustr value;
        // A text is accepted from 0 upwards, whereas a number needs an answer above 0.
        complete &= getXDataText(entity, key, value) >= 0;
        return value;
    };
    index.number = number(kIndexNumber);
    index.text = text(kIndexText);
    index.description = text(kIndexDescription);
    index.startingIndex = number(kIndexStart);
    index.textFormatId = number(kIndexFormatId);
    index.digits = static_cast<std::uint8_t>(number(kIndexDigits));
    index.flag = static_cast<std::uint8_t>(number(kIndexFlag));
    index.groupId = number(kIndexGroupId);
    index.groupText = text(kIndexGroupText);
    index.groupDescription = text(kIndexGroupDescription);
    return complete && !index.text.empty() && !index.description.empty();
}

bool writeToExtendedData(AcDbEntity* entity, const RunningIndexRecord& index) {
    const auto number = [&](const char* key, std::int32_t value) {
        return setXDataInt(entity, key, value) == 0;
    };
    const auto text = [&](const char* key, const std::u16string& value) {
        return setXDataText(entity, key, value.c_str()) == 0;
    };
    // The order matters only on failure: the chain stops at the first key that can't be written,
    // and the later ones are not tried.
    return number(kIndexNumber, index.number) && text(kIndexText, index.text.str()) &&
           text(kIndexDescription, index.description.str()) &&
           number(kIndexStart, index.startingIndex) && number(kIndexFormatId, index.textFormatId) &&
           number(kIndexDigits, index.digits) && number(kIndexFlag, index.flag) &&
           number(kIndexGroupId, index.groupId) && text(kIndexGroupText, index.groupText.str()) &&
           text(kIndexGroupDescription, index.groupDescription.str());
}

}  // namespace

// The description, flag and starting index are not looked at. Entities that are not parts need a
// description as well, which `setEntityRunningIndex` checks itself.
bool isValidRunningIndex(const RunningIndexRecord& index) {
    return index.number >= 0 && !index.text.empty() && index.textFormatId >= 0 &&
           index.digits > 0 && index.groupId >= 0;
}

ustr formatRunningNumber(const RunningIndexRecord& index) {
    const int digits = index.digits;
    // Width and precision are both the digit count, so the number is filled up with zeros but
    // never cut: with three digits, 7 gives "007" and 1234 gives "1234". Each `*` takes an `int`,
    // hence the local copy.
    return formatText(u"%*.*d", digits, digits, std::int32_t{index.number});
}

astr formatRunningIndex(const RunningIndexRecord& index) {
    return formatText("%s %s-%s", index.groupText.str(), index.text.str(),
                      formatRunningNumber(index));
}

bool getEntityRunningIndex(const AcDbEntity* entity, RunningIndexRecord& index) {
    if (const ZIRNPart* part = ZIRNPart::cast(entity)) {
        return part->getRunningIndex(index);
    }
    return entity && readFromExtendedData(entity, index);
}

// A part checks the index itself and accepts an empty description. For other entities it is
// refused here, since `readFromExtendedData` would report such an index as absent.
bool setEntityRunningIndex(AcDbEntity* entity, const RunningIndexRecord& index) {
    if (ZIRNPart* part = ZIRNPart::cast(entity)) {
        return part->setRunningIndex(index);
    }
    return entity && isValidRunningIndex(index) && !index.description.empty() &&
           writeToExtendedData(entity, index);
}

bool clearEntityRunningIndex(AcDbEntity* entity) {
    if (ZIRNPart* part = ZIRNPart::cast(entity)) {
        return part->clearRunningIndex();
    }
    // Stops at the first key that can't be removed; those before it are gone by then. A part, in
    // contrast, leaves an incomplete index untouched.
    return std::ranges::all_of(kIndexKeys,
                               [&](const char* key) { return removeXDataKey(entity, key) > 0; });
}

bool getObjectRunningIndex(AcDbObjectId id, RunningIndexRecord& index) {
    // The temporary pointer lives until the end of the full expression, so the entity stays open
    // throughout the call and is released right after it. The other object functions rely on the
    // same.
    return getEntityRunningIndex(AcDbObjectPointer<AcDbEntity>(id).get(), index);
}

// Reads the whole index into a scratch record, so that "has" means just what a successful read
// means.
bool hasObjectRunningIndex(AcDbObjectId id) {
    RunningIndexRecord index;
    return getObjectRunningIndex(id, index);
}

bool setObjectRunningIndex(AcDbObjectId id, const RunningIndexRecord& index) {
    return setEntityRunningIndex(AcDbObjectPointer<AcDbEntity>(id, AcDb::kForWrite).get(), index);
}

bool clearObjectRunningIndex(AcDbObjectId id) {
    return clearEntityRunningIndex(AcDbObjectPointer<AcDbEntity>(id, AcDb::kForWrite).get());
}
