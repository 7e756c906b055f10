// What the electrical module answers to the programming interface. A box has an installation code
// and the project its six texts. There is one electric system, and all other lists are empty.

#include "platform/siblings/electrical/attribute_interface.h"

#include <array>
#include <map>

#include "platform/libraries/util/strings.h"
#include "platform/siblings/electrical/electrical_box.h"
#include "platform/siblings/electrical/electrical_module.h"

namespace {

// The programming interface's numbers.
constexpr std::int32_t kInstallationCode = 600905;
constexpr std::int32_t kFirstProjectText = 700031;
// The count opens the list's numbers, and 700799 closes them.
constexpr std::int32_t kElectricSystemCount = 700701;
constexpr std::int32_t kElectricSystemName = 700710;
constexpr std::int32_t kElectricSystemId = 700712;
constexpr std::int32_t kLastOfElectricSystem = 700799;
constexpr std::int32_t kIndexOutOfRange = -1006;
constexpr std::int32_t kNotElectrical = -3011;
constexpr std::int32_t kNoProjectData = -3012;
constexpr std::int32_t kNoSuchAttribute = -3013;

enum InterfaceType : std::int32_t {
    kForeign = 0,
    kCableTraySegment = 3001,
    kCableTrayConnector = 3002,
    kConduit = 3003,
    kDevice = 3021,
    kSwitchboard = 3022,
};

// Shared by all drawings: the functions below take a database but don't look at it. The values
// given here are the ones that `resetAttributeInterface` brings back.
struct InterfaceState {
    std::int32_t version = kElectricalInterfaceVersion;
    std::array<ustr, 6> projectTexts;
    /// By attribute; one that is absent is empty.
    std::map<std::int32_t, ustr> electricSystem{{kElectricSystemId, u"1"},
                                                {kElectricSystemName, u"Lighting"}};
} state;

// Bends and branches share one number here, though the module tells them apart. An entity that is
// no box comes back as foreign.
std::int32_t getEntityType(const AcDbEntity& entity) {
    switch (qme_get_entity_type(&entity)) {
        case QmeType::kCableTray:
            return kCableTraySegment;
        case QmeType::kCableTrayBend:
        case QmeType::kCableTrayBranch:
            return kCableTrayConnector;
        case QmeType::kConduit:
            return kConduit;
        case QmeType::kDevice:
            return kDevice;
        case QmeType::kSwitchboard:
            return kSwitchboard;
        default:
            return kForeign;
    }
}

// Zero lets the caller go on. The entity is tested before the attribute, so a foreign entity gets
// -3011 even when the attribute is unknown too. After a zero the cast to `QmeBox` is sure to
// succeed, and both callers use its result untested.
std::int32_t refusalOf(const AcDbEntity& entity, std::int32_t attribute) {
    if (!QmeBox::cast(&entity)) {
        return kNotElectrical;
    }
    return attribute == kInstallationCode ? 0 : kNoSuchAttribute;
}

std::int32_t getAttribute(AcDbEntity& entity, std::int32_t attribute, ElectricalText& text,
                          ElectricalMessage&) {
    const std::int32_t refusal = refusalOf(entity, attribute);
    if (!refusal) {
        QM_wcscpy_s(text, utf82TCHAR(QmeBox::cast(&entity)->installationCode()));
    }
    return refusal;
}

// The entity must be open for writing, which `setInstallationCode` asserts. A refusal leaves the
// box as it was.
std::int32_t setAttribute(AcDbEntity& entity, std::int32_t attribute, ElectricalText& text,
                          ElectricalMessage&) {
    const std::int32_t refusal = refusalOf(entity, attribute);
    if (!refusal) {
        QmeBox::cast(&entity)->setInstallationCode(TCHAR2utf8(text.data()));
    }
    return refusal;
}

/// Each list has a hundred numbers, and its count is the first of them.
bool isCount(std::int32_t attribute) {
    // 700701 leaves 1 and is a count; 700710 leaves 10 and is not.
    return attribute % 100 == 1;
}

/// Null where there is no such system.
ustr* systemText(std::int32_t index, std::int32_t attribute) {
    // The count itself is left out, so it can be read but not written. The brackets add an empty
    // text for an attribute that is not in the map yet: reading it succeeds with an empty text,
    // and writing it finds a place.
    return index == 0 && attribute > kElectricSystemCount && attribute <= kLastOfElectricSystem
               ? &state.electricSystem[attribute]
               : nullptr;
}

/// Null for what is no text of the project.
ustr* projectText(std::int32_t attribute) {
    // 700031 is place 0 and 700036 place 5. 700037 gives 6 and so null, and a smaller number than
    // the first gives a negative place.
    const std::int32_t place = attribute - kFirstProjectText;
    return place >= 0 && place < std::ssize(state.projectTexts) ? &state.projectTexts[place]
                                                                : nullptr;
}

// The caller chooses the refusal, since a null `kept` means a wrong index for a list but missing
// data for the project. On refusal `text` stays untouched.
std::int32_t read(const ustr* kept, ElectricalText& text, std::int32_t refusal) {
    if (kept) {
        QM_wcscpy_s(text, *kept);
    }
    return kept ? 0 : refusal;
}

// The counterpart of `read`, with the same meaning of null.
std::int32_t write(ustr* kept, const ElectricalText& text, std::int32_t refusal) {
    if (kept) {
        *kept = text.data();
    }
    return kept ? 0 : refusal;
}

std::int32_t getFromList(AcDbDatabase&, std::int32_t index, std::int32_t attribute,
                         ElectricalText& text, ElectricalMessage&) {
    // Counts are answered before the index is looked at, so any index will do. 700701 gives "1",
    // while the count of another list, such as 700801, gives "0".
    if (isCount(attribute)) {
        QM_wcscpy_s(text, attribute == kElectricSystemCount ? u"1" : u"0");
        return 0;
    }
    return read(systemText(index, attribute), text, kIndexOutOfRange);
}

std::int32_t setInList(AcDbDatabase&, std::int32_t index, std::int32_t attribute,
                       ElectricalText& text, ElectricalMessage&) {
    // Unlike reading, this has no case for counts: `systemText` gives null for them, and the
    // answer is -1006.
    return write(systemText(index, attribute), text, kIndexOutOfRange);
}

std::int32_t getProjectData(AcDbDatabase&, std::int32_t attribute, ElectricalText& text,
                            ElectricalMessage&) {
    return read(projectText(attribute), text, kNoProjectData);
}

std::int32_t setProjectData(AcDbDatabase&, std::int32_t attribute, ElectricalText& text,
                            ElectricalMessage&) {
    return write(projectText(attribute), text, kNoProjectData);
}

}  // namespace

void resetAttributeInterface() {
    // Besides the version and the project's texts, this restores the electric system to id "1" and
    // name "Lighting".
    state = {};
}

// The version must equal the one in `state`, not merely be as new. On -1 the table is left as it
// was. `getFromList` fills two places of the table, the fourth and the last.
int qmeif_connect_interface(ElectricalFunctions* functions, std::int32_t version) {
    if (!functions || version != state.version) {
        return -1;
    }
    *functions = {getEntityType, getAttribute,   setAttribute,   getFromList,
                  setInList,     getProjectData, setProjectData, getFromList};
    return 0;
}

// Counts from the next connection on. A table that was handed out earlier keeps working, because
// its functions don't look at the version.
void qme_set_interface_version(std::int32_t version) {
    state.version = version;
}
