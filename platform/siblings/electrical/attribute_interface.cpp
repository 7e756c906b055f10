// What the electrical module answers to the programming interface. A box has an installation code
// and the project a name; there are no systems and no variable sets.

#include "platform/siblings/electrical/attribute_interface.h"
#include "platform/libraries/util/strings.h"
#include "platform/siblings/electrical/electrical_box.h"
#include "platform/siblings/electrical/electrical_module.h"

namespace {

// The programming interface's numbers.
constexpr std::int32_t kInstallationCode = 600905;
constexpr std::int32_t kProjectName = 700032;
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

struct InterfaceState {
    std::int32_t version = kElectricalInterfaceVersion;
    ustr projectName;
} state;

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

std::int32_t setAttribute(AcDbEntity& entity, std::int32_t attribute, ElectricalText& text,
                          ElectricalMessage&) {
    const std::int32_t refusal = refusalOf(entity, attribute);
    if (!refusal) {
        QmeBox::cast(&entity)->setInstallationCode(TCHAR2utf8(text.data()));
    }
    return refusal;
}

std::int32_t accessEmptyList(AcDbDatabase&, std::int32_t, std::int32_t, ElectricalText&,
                             ElectricalMessage&) {
    return kIndexOutOfRange;
}

std::int32_t getProjectData(AcDbDatabase&, std::int32_t attribute, ElectricalText& text,
                            ElectricalMessage&) {
    if (attribute != kProjectName) {
        return kNoProjectData;
    }
    QM_wcscpy_s(text, state.projectName);
    return 0;
}

std::int32_t setProjectData(AcDbDatabase&, std::int32_t attribute, ElectricalText& text,
                            ElectricalMessage&) {
    if (attribute != kProjectName) {
        return kNoProjectData;
    }
    state.projectName = text.data();
    return 0;
}

}  // namespace

void resetAttributeInterface() {
    state = {};
}

int qmeif_connect_interface(ElectricalFunctions* functions, std::int32_t version) {
    if (!functions || version != state.version) {
        return -1;
    }
    *functions = {getEntityType,   getAttribute,   setAttribute,   accessEmptyList,
                  accessEmptyList, getProjectData, setProjectData, accessEmptyList};
    return 0;
}

void qme_set_interface_version(std::int32_t version) {
    state.version = version;
}
