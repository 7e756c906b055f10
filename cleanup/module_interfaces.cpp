/*
 * Finds the function by which a module recognises its own entities, and asks it about single
 * entities. Binding looks for the running module, sends its load command when there is none, and
 * then looks the function up by name. The address is kept untyped, and each subclass casts it to
 * its own signature before the call.
 */
#include "cleanup/module_interfaces.h"

#include <cstdint>
#include <string>

#include "platform/host/database/entity.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/siblings/electrical/electrical_module.h"
#include "platform/windows/modules.h"
#include "platform/windows/ui/message_box.h"
#include "platform/windows/ui/window.h"

namespace {

/// Null also for a module that the host has unloaded, and whose code only another module still
/// holds.
HMODULE runningModule(const char* fileName) {
    const HMODULE module = win::moduleByName(fileName);
    return module && acrxDynamicLinker()->isLoaded(win::moduleFileName(module)) ? module : nullptr;
}

void showVersionConflict(const std::string& fileName) {
    const HWND focus = win::focusedWindow();
    // The box takes the keyboard focus, so the window that had it gets it back afterwards.
    win::messageBox(adsw_acadMainWnd(), "Version conflict with " + fileName, {},
                    MB_ICONINFORMATION);
    win::setFocus(focus);
}

}  // namespace

HMODULE CQmInterface::getModule() const {
    if (!runningModule(moduleFileName_)) {
        acedCommand(loadCommand());
    }
    // Whether the command worked is learned only from this second lookup.
    const HMODULE module = runningModule(moduleFileName_);
    if (!module) {
        acutPrintf("\nCan not load \"%s\" to identify Korvex objects.\n", moduleFileName_);
    }
    return module;
}

bool CQmInterface::bind() {
    const HMODULE module = getModule();
    function_ = module ? win::procAddress(module, functionName()) : nullptr;
    // getModule has already reported a module that is not there, so only the lack of the function
    // is told here.
    if (module && !function_) {
        showVersionConflict(moduleFileName_);
    }
    return isReady();
}

bool CQmInterface::isProductEntity(const AcDbEntity& entity) const {
    return isReady() && entityType(function_, entity) != 0;
}

int CTavInterface::entityType(void* function, const AcDbEntity& entity) const {
    return reinterpret_cast<std::int32_t (*)(const AcDbObject*)>(function)(&entity);
}

int CQmeInterface::entityType(void* function, const AcDbEntity& entity) const {
    return reinterpret_cast<decltype(qme_get_entity_type)*>(function)(&entity);
}
