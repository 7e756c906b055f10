/*
 * Finds out what the active application calls the disciplines and joins those names into a void's
 * owner text. The design application fills the options itself; for the electrical one they are
 * rebuilt from its own record. selectCommonModuleApp has to bind the modules first, since the
 * readers only use the bindings. The shared record of last entered data also supplies one of the
 * electrical options.
 */
#include "annotations/void_provision/void_provision_data.h"

#include <utility>

#include "drawing/modules/optional_modules.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/siblings/common/common_module.h"
#include "project/project.h"
#include "store/unload_step.h"

namespace {

bool readElectricalOptions(vypvoidprovisiondatatype& options) {
    ElectricalVoidOptions electrical;
    if (!qmeInterface().getVoidProvisionOptions(electrical)) {
        return false;
    }
    const auto& values = electrical.values;
    // The positions count: 0 to 4 come from the module, 5 from the user's last entry (5.0 until
    // changed), 6 and 7 from the module's two settings.
    options.values.assign(std::initializer_list<double>{
        values[0], values[1], values[2], values[3], values[4], lastVoidProvisionData().optionValue,
        static_cast<double>(electrical.setting1), static_cast<double>(electrical.setting2)});
    options.ventilation = electrical.ventilation.str();
    options.piping = electrical.piping.str();
    options.plumbing = electrical.plumbing.str();
    options.sprinkler = electrical.sprinkler.str();
    options.electrical = electrical.electrical.str();
    options.separator = ustr(u"+");
    return true;
}

}  // namespace

VoidProvisionData& lastVoidProvisionData() {
    static VoidProvisionData data;
    return data;
}

const UnloadStep dropAtUnload([] { lastVoidProvisionData() = {}; });

bool selectCommonModuleApp() {
    bindQmeInterface();
    int application = 0;
    return bindQmcInterface().selectApp(application);
}

bool readVoidProvisionOptions(vypvoidprovisiondatatype& options) {
    int application = 0;
    if (!qmcInterface().selectApp(application)) {
        return false;
    }
    if (application == kDesignApplication) {
        return vyp_get_voids_provision(options);
    }
    return application == kElectricalApplication && readElectricalOptions(options);
}

ustr formatVoidProvisionText(std::uint32_t disciplines, const ustr& whenUnknown) {
    vypvoidprovisiondatatype options;
    // Lacking either one is enough for the fallback; disciplines of 0 give an empty text instead.
    if (!ZIRNProject::ofDatabase() || !readVoidProvisionOptions(options)) {
        return whenUnknown;
    }
    // The table's order is the order in the text, whatever the bit values: with names V and P and
    // separator +, disciplines 6 (2 + 4) give V+P.
    const std::pair<std::uint32_t, ustr> names[] = {
        {VoidDiscipline::kVentilation, options.ventilation.str()},
        {VoidDiscipline::kPiping, options.piping.str()},
        {VoidDiscipline::kPlumbing, options.plumbing.str()},
        {VoidDiscipline::kSprinkler, options.sprinkler.str()},
        {VoidDiscipline::kElectrical, options.electrical.str()}};

    ustr text;
    for (const auto& [discipline, name] : names) {
        if (disciplines & discipline) {
            text += text.empty() ? name : ustr(options.separator.str() + name);
        }
    }
    return text;
}
