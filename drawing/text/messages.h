#pragma once

// What the product tells the user and the log.

#include "drawing/text/text_conversion.h"
#include "platform/host/database/object_id.h"
#include "platform/libraries/util/strings.h"

class Logging;

/// Prints on the command line as it stands, and answers what the host does.
int printText(std::string_view text);

/// Prints as `formatText` formats. No line break is added: messages begin with their own.
template <class... Arguments>
int printMessage(std::string_view format, const Arguments&... arguments) {
    return printText(formatText(format, arguments...));
}

/// For texts that users have typed: widths count characters, not bytes.
template <class... Arguments>
int printWideMessage(std::string_view format, const Arguments&... arguments) {
    return printText(wideToAstr(formatText(narrowToUstr(format), arguments...)));
}

/// A message box: the operation cannot go on, since its layer is off, frozen or locked.
void showLayerLockedMessage();

/// The log's echo on the command line.
void logEcho(const char16_t* line);

/// "ID(2F)" with the object's handle, or "ID(null)".
Logging& writeObjectIdToLog(Logging& log, AcDbObjectId id);
