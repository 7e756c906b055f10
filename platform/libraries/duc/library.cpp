/*
 * Logs entries into the library, makes part copies that can be kept, and passes reset and refresh
 * on to the progress dialog and the catalogue.
 */
#include "platform/libraries/duc/internal/library.h"

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/duc/dialogs.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/frame/call_log.h"
#include "platform/libraries/frame/version_protocol.h"
#include "platform/records/part_record.h"

LIBRARY_VERSION(zirnduc, kLibraryRelease)

void enterDucCall(std::string_view name, int ordinal) {
    CallLog::enter(kDucLibrary, name, ordinal);
}

std::shared_ptr<const dwptype> keepRecord(const dwptype& part) {
    auto copy = std::make_shared<dwptype>(part);
    // Emptied in the copy alone; the caller's part keeps both.
    copy->object = nullptr;
    copy->model.clear();
    return copy;
}

void duc_reset() {
    enterDucCall("duc_reset", 21);
    vyldlg_progress_end();
}

void duc_refreshProject() {
    enterDucCall("duc_refreshProject", 97);
    // Without an open catalogue the call is only logged.
    if (Catalogue::current().isOpen()) {
        Catalogue::current().refresh();
    }
}
