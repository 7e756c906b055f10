#include "platform/libraries/duc/collision_dialog.h"

#include <algorithm>
#include <cstdint>

#include "platform/libraries/duc/internal/library.h"
#include "platform/libraries/frame/library_dialog.h"

namespace {

constexpr std::int32_t kLargestClearance = 10'000;

void layOut(DialogForm& form, CollisionSettings& shown) {
    shown.ductworkDuctwork = form.flag("ductworkDuctwork", shown.ductworkDuctwork);
    shown.ductworkPipeLow = form.flag("ductworkPipeLow", shown.ductworkPipeLow);
    shown.ductworkPipeHigh = form.flag("ductworkPipeHigh", shown.ductworkPipeHigh);
    shown.ductworkElectrical = form.flag("ductworkElectrical", shown.ductworkElectrical);
    shown.pipeLowPipeLow = form.flag("pipeLowPipeLow", shown.pipeLowPipeLow);
    shown.pipeLowPipeHigh = form.flag("pipeLowPipeHigh", shown.pipeLowPipeHigh);
    shown.pipeLowElectrical = form.flag("pipeLowElectrical", shown.pipeLowElectrical);
    shown.pipeHighPipeHigh = form.flag("pipeHighPipeHigh", shown.pipeHighPipeHigh);
    shown.pipeHighElectrical = form.flag("pipeHighElectrical", shown.pipeHighElectrical);
    shown.electricalElectrical = form.flag("electricalElectrical", shown.electricalElectrical);
    shown.otherOther = form.flag("otherOther", shown.otherOther);
    shown.architectureArchitecture =
        form.flag("architectureArchitecture", shown.architectureArchitecture);
    shown.architectureOther = form.flag("architectureOther", shown.architectureOther);
    shown.withArchitecture = form.flag("withArchitecture", shown.withArchitecture);
    shown.withExternalReferences =
        form.flag("withExternalReferences", shown.withExternalReferences);
    shown.withOther = form.flag("withOther", shown.withOther);
    shown.useMarkerLayer = form.flag("useMarkerLayer", shown.useMarkerLayer);
    shown.minimumPipeSize = form.number("minimumPipeSize", shown.minimumPipeSize, 0);

    const auto clearance = [&](const char* name, std::int32_t value) {
        return std::clamp(form.number(name, value), 0, kLargestClearance);
    };
    shown.ductworkClearance = clearance("ductworkClearance", shown.ductworkClearance);
    shown.pipeLowClearance = clearance("pipeLowClearance", shown.pipeLowClearance);
    shown.pipeHighClearance = clearance("pipeHighClearance", shown.pipeHighClearance);
    shown.electricalClearance = clearance("electricalClearance", shown.electricalClearance);
}

}  // namespace

void duc_applyAvailability(CollisionSettings& settings, const CollisionAvailability& available) {
    if (!available.architecture) {
        settings.withArchitecture = 0;
    }
    if (!available.externalReferences) {
        settings.withExternalReferences = 0;
    }
    if (!available.electrical) {
        settings.ductworkElectrical = 0;
        settings.pipeLowElectrical = 0;
        settings.pipeHighElectrical = 0;
        settings.electricalElectrical = 0;
    }
}

int duc_collisionSettings(HWND /*parent*/, CollisionSettings& settings,
                          const CollisionAvailability& available) {
    constexpr LibraryDialog kDialog{.library = kDucLibrary,
                                    .name = "duc_collisionSettings",
                                    .title = "Collision check",
                                    .okCode = kCollisionSettingsAccepted};
    CollisionSettings shown = settings;
    duc_applyAvailability(shown, available);
    const int closingCode = kDialog.show([&](DialogForm& form) {
        layOut(form, shown);
        duc_applyAvailability(shown, available);
    });
    if (closingCode == kCollisionSettingsAccepted) {
        settings = shown;
    }
    return closingCode;
}
