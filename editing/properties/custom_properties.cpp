#include "editing/properties/custom_properties.h"

#include <algorithm>
#include <sstream>
#include <string>

#include "drawing/database_queries.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "parts/part.h"
#include "parts/part_dwp.h"
#include "platform/host/barrier.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/libraries/util/callbacks.h"
#include "platform/libraries/zor/messages.h"
#include "platform/siblings/common/common_module.h"
#include "platform/siblings/electrical/electrical_module.h"
#include "platform/windows/faults.h"
#include "platform/windows/modules.h"
#include "store/open_guards.h"
#include "store/product_error.h"

namespace {

void tell(const ustr& text) {
    vyp_msgbox(adsw_acadMainWnd(), MessageKind::kWarning, text);
}

/// The names come from the drawing, which must not get at just any library of the process.
std::string firstLoadedApplication(const ustr& modules) {
    std::istringstream names(wideToAstr(modules));
    for (std::string name; std::getline(names, name, ';') && !name.empty();) {
        if (acrxDynamicLinker()->isLoaded(name)) {
            return name;
        }
    }
    return {};
}

/// The main module has no such function, and its exports take other arguments.
bool isMainModule(HMODULE module) {
    return module == win::moduleAt(reinterpret_cast<const void*>(&tell));
}

/// Whether an export of that name is known to take other arguments. It would read the window and
/// the handle as something else, and not every fault can be survived.
bool isDeclaredOtherwise(std::string_view function) {
    constexpr std::string_view kStartOfCompilersNames = "_Z";
    return function.starts_with(kStartOfCompilersNames) ||
           std::ranges::count(kCommonModuleExports, function) > 0 ||
           std::ranges::count(kElectricalModuleExports, function) > 0;
}

/// A frame of its own, so that a fault anywhere in it unwinds to the caller's handler.
[[gnu::noinline]] void callTranslated(CustomPropertiesExport& function, const dwptype& part) {
    const win::FaultTranslator translator;
    function(adsw_acadMainWnd(), part.handle.str().c_str());
}

void call(CustomPropertiesExport& function, const dwptype& part) {
    AcDbTransactionManager& transactions = *currentTransactionManager();
    const int depth = transactions.numActiveTransactions();
    try {
        callTranslated(function, part);
    } catch (...) {
        closeLeftOpenObjects({part.objectId.get()});
        while (transactions.numActiveTransactions() > depth) {
            transactions.abortTransaction();
        }
        throw;
    }
}

}  // namespace

void runCustomPropertiesFunction(AcDbObjectId id) {
    const PartDwp part(id, RecordMode::kGeneral);
    const auto [modules, functionName] = getCustomPropertiesFunction(part);
    if (modules.empty() || functionName.empty()) {
        return tell(TextId::kNoCustomFunction.text());
    }
    const std::string module = firstLoadedApplication(modules);
    if (module.empty()) {
        return tell(formatText(u"%s: \n %s", TextId::kModuleNotLoaded.text(), modules));
    }
    const HMODULE handle = win::moduleByName(module);
    const astr name = wideToAstr(functionName);
    auto* function = win::findExport<CustomPropertiesExport>(handle, name.c_str());
    if (!function || isMainModule(handle) || isDeclaredOtherwise(name)) {
        return tell(
            formatText(u"%s: \n %s / %s", TextId::kFunctionNotFound.text(), module, functionName));
    }
    try {
        call(*function, part);
    } catch (...) {
        throw ProductError(wideToAstr(formatText(TextId::kCustomFunctionFailed.text(), module,
                                                 functionName, currentExceptionText())));
    }
}
