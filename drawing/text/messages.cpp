/*
 * Sends texts to the command line, a message box or the log.
 */
#include "drawing/text/messages.h"

#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "platform/host/database/handle.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/util/logging.h"
#include "platform/libraries/zor/messages.h"

int printText(std::string_view text) {
    // The "%s" keeps percent signs in the text from being read as formats, and the copy supplies
    // the closing null that a view may lack.
    return acutPrintf("%s", std::string(text).c_str());
}

void showLayerLockedMessage() {
    vyp_msgbox(nullptr, MessageKind::kWarning, TextId::kLayerUnusable.text());
}

void logEcho(const char16_t* line) {
    if (line) {
        printText(wideToAstr(line));
    }
}

Logging& writeObjectIdToLog(Logging& log, AcDbObjectId id) {
    return log << "ID(" << (id.isNull() ? "null" : id.handle().ascii()) << ")";
}
