#include "drawing/modules/index_notifications.h"

#include "drawing/database_queries.h"
#include "drawing/modules/optional_modules.h"
#include "platform/records/interface_records.h"
#include "platform/siblings/common/common_module.h"
#include "platform/windows/modules.h"

namespace {

/// Looked up anew each time, since the module may come and go.
template <class... Arguments>
int callCommonModule(const char* name, Arguments... arguments) {
    const HMODULE module = win::moduleByName(kCommonModule);
    const auto function = module ? win::findExport<int(int, Arguments...)>(module, name) : nullptr;
    return function ? function(kDesignApplication, arguments...) : InterfaceResult::kNotSupported;
}

}  // namespace

int riNotifyChange(AcDbObjectId id) {
    if (!id.isValid()) {
        return InterfaceResult::kUnknownObject;
    }
    constexpr const char* kWorkingDrawing = "";
    return callCommonModule("riCommon_objChangeRI", handleOf(id).ascii().c_str(), kWorkingDrawing);
}

int riStartAppCommand(int mode, int option) {
    return callCommonModule("riCommon_startAppCommand", mode, option);
}

int riEndAppCommand(int mode, int option) {
    return callCommonModule("riCommon_endAppCommand", mode, option);
}

int riAbortAppCommand(int mode, int option) {
    return callCommonModule("riCommon_abortAppCommand", mode, option);
}
