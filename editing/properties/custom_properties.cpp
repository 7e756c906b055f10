#include "editing/properties/custom_properties.h"

#include <sstream>
#include <string>

#include "drawing/database_queries.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "parts/part.h"
#include "parts/part_dwp.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/libraries/util/callbacks.h"
#include "platform/libraries/zor/messages.h"
#include "platform/windows/modules.h"
#include "store/open_guards.h"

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

void call(CustomPropertiesExport& function, const dwptype& part) {
    AcDbTransactionManager& transactions = *currentTransactionManager();
    const int depth = transactions.numActiveTransactions();
    try {
        function(adsw_acadMainWnd(), part.handle.str().c_str());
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
    auto* function = win::findExport<CustomPropertiesExport>(win::moduleByName(module),
                                                             wideToAstr(functionName).c_str());
    if (!function) {
        return tell(
            formatText(u"%s: \n %s / %s", TextId::kFunctionNotFound.text(), module, functionName));
    }
    call(*function, part);
}
