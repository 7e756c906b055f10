#pragma once

#include "platform/host/editor/dynamic_linker.h"

#include <string>

class AcApDocument;
struct LispFunction;

/// What the rest of the editor has to say to the loaded modules.
class ModuleMessages {
public:
    /// Tells every module of a drawing, which is the current one.
    static void announceDrawing(AcApDocument& document);

    /// Fails the running command when the module throws.
    static void invoke(const LispFunction& function);

    /// Loads the module that is listed for a command in capitals. False when that loads nothing.
    static bool loadForCommand(const std::string& command);

    /// Sends `farewell` to all and then unloads them, last loaded first.
    static void unloadAll(AcRx::AppMsgCode farewell);
};
