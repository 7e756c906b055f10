#include "shell/application.h"

#include "drawing/coordinates/floor_frame.h"
#include "drawing/extended_data.h"
#include "drawing/external_db_array.h"
#include "drawing/modules/optional_modules.h"
#include "drawing/text/messages.h"
#include "editing/properties/section_services.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/services.h"
#include "platform/libraries/duc/message_centre.h"
#include "platform/libraries/pmv/zirn_pmv.h"
#include "platform/libraries/util/logging.h"
#include "platform/libraries/util/texts.h"
#include "platform/libraries/util/user_settings.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/settings.h"
#include "platform/siblings/com_server/com_server.h"
#include "project/database_record.h"
#include "sections/section_mark_creation.h"
#include "sections/section_update.h"
#include "shell/callbacks/library_callbacks.h"
#include "shell/classes.h"
#include "shell/commands/commands.h"
#include "shell/events/edit_collector_makers.h"
#include "shell/events/editor_reactor.h"
#include "shell/open_save/drawing_open.h"
#include "shell/versions.h"
#include "store/unload_step.h"

namespace {

constexpr std::string_view kServiceName = "Korvex";

/// The ids under which the product's text files are numbered.
constexpr int kFirstLanguageId = 1500;
constexpr int kLastLanguageId = 1599;

void chooseLanguage() {
    const int language = Reg_GetActiveLanguageID();
    if (language >= kFirstLanguageId && language <= kLastLanguageId) {
        Qlg::setLanguage(std::to_string(language));
    }
}

void registerXdataApp() {
    if (!acdbTblSearch("APPID", kXDataApplication) && acdbRegApp(kXDataApplication) != RTNORM) {
        printMessage("Can't register XDATA for %s.", kXDataApplication);
    }
}

void installSectionServices() {
    sectionServices() = {
        .updateById = [](AcDbObjectId section) { ZIRNSectionUpdateEx().updateById(section); },
        .askReferencePoint = ZIRNSectionMarkDrawEx::askReferencePoint};
}

/// Side drawings take their projects along, and a project that goes still asks for its floor origin
/// and the optional modules.
void dropModuleState() {
    runUnloadSteps();
    externalDatabases().clear();
    shutDownProjects();
    forgetFloorOrigins();
    releaseOptionalModules();
}

}  // namespace

void ZIRNApplication::init() {
    Logging::getGlobal().Init({}, logEcho, false);
    registerLibraryCallbacks();
    registerClasses();
    vyp_openSettings("Saldera", "Korvex TAV 16", "CurVer");
    chooseLanguage();
    registerCommands();
    acrxBuildClassHierarchy();
    installEditCollectorMakers();
    installSectionServices();
    attachEditorReactor();
    acrxRegisterService(kServiceName);
    pmv_startUp();
    vyp_setMainWindow(adsw_acadMainWnd());
    createComObjects();
    MsgCenter::startDialog(adsw_acadMainWnd());
    checkLibraryVersions();
}

void ZIRNApplication::unload() {
    MsgCenter::stopDialog();
    detachEditorReactor();
    unregisterCommands();
    vyp_closeSettings();
    vyp_setMainWindow(nullptr);
    unregisterLibraryCallbacks();
    dropModuleState();
    unregisterClasses();
    releaseComObjects();
    Logging::getGlobal().Init({}, nullptr, false);
}

void ZIRNApplication::loadDrawing() {
    createDatabaseRecord();
    defineLispFunctions();
    takeInDrawingIfNew();
    registerXdataApp();
}

void ZIRNApplication::createComObjects() {
    for (const ComServerClass& serverClass : kComServerClasses) {
        comObjects_.emplace_back(serverClass.progId, serverClass.classId);
    }
}
