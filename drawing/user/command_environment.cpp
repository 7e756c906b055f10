#include "drawing/user/command_environment.h"

#include "drawing/text/text_conversion.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/system_variables.h"
#include "platform/windows/ui/window.h"

namespace {

std::string runningCommand;

/// Null when the variable cannot be read or has another type.
ResultChain readVariable(std::u16string_view name, int type) {
    ResultChain value(acutNewRb(RTNONE));
    if (acedGetVar(wideToAstr(name), *value) != RTNORM || value->restype != type) {
        value.reset();
    }
    return value;
}

bool writeVariable(std::u16string_view name, const ResultValue& value) {
    return acedSetVar(wideToAstr(name), *acutBuildList({value})) == RTNORM;
}

}  // namespace

bool setShortVar(std::u16string_view name, std::int16_t value) {
    return writeVariable(name, {RTSHORT, int{value}});
}

bool getShortVar(std::u16string_view name, std::int16_t& value) {
    const ResultChain read = readVariable(name, RTSHORT);
    value = read ? read->resval.rint : std::int16_t{0};
    return read != nullptr;
}

bool setRealVar(std::u16string_view name, double value) {
    return writeVariable(name, {RTREAL, value});
}

bool getRealVar(std::u16string_view name, double& value) {
    const ResultChain read = readVariable(name, RTREAL);
    value = read ? read->resval.rreal : 0;
    return read != nullptr;
}

bool getTextVar(std::u16string_view name, ustr& value) {
    const ResultChain read = readVariable(name, RTSTR);
    value = read ? narrowToUstr(makeAstr(read->resval.rstring)) : ustr();
    return read != nullptr;
}

bool VariableHelper::set(std::int16_t value) {
    std::int16_t current = 0;
    if (saved_ || !getShortVar(name_, current) || !setShortVar(name_, value)) {
        return false;
    }
    saved_ = current;
    return true;
}

bool VariableHelper::restore() {
    if (!saved_ || !setShortVar(name_, *saved_)) {
        return false;
    }
    saved_.reset();
    return true;
}

void cmdEchoOff() {
    setShortVar(u"CMDECHO", 0);
}

void cmdEchoOn() {
    setShortVar(u"CMDECHO", 1);
}

void beginUndoGroup() {
    std::int16_t undoControl = 0;
    if (getShortVar(u"UNDOCTL", undoControl) && (undoControl & kUndoGroupOpen) != 0) {
        return;
    }
    cmdEchoOff();
    acedCommand("_UNDO", "_BEGIN");
    cmdEchoOn();
}

void endUndoGroup() {
    cmdEchoOff();
    acedCommand("_REDRAW");
    acedCommand("_UNDO", "_END");
    cmdEchoOn();
}

WaitCursor::WaitCursor(bool showNow, unsigned cursorId) : cursor_(cursorId) {
    if (showNow) {
        show();
    }
}

bool WaitCursor::show() {
    if (shown_) {
        return false;
    }
    previous_ = win::setCursor(cursor_);
    shown_ = true;
    return true;
}

bool WaitCursor::restore() {
    if (!shown_) {
        return false;
    }
    win::setCursor(previous_);
    shown_ = false;
    return true;
}

const std::string& runningCommandName() {
    return runningCommand;
}

void setRunningCommandName(std::string_view name) {
    runningCommand = name;
}

bool readsIntoOtherDatabase(const AcDbEntity* entity) {
    if (!entity || entity->database() == acdbWorkingDatabase() || runningCommand == "COPYCLIP" ||
        runningCommand == "PASTECLIP") {
        return false;
    }
    const AcDbObjectPointer<AcDbBlockTableRecord> owner(entity->ownerId());
    std::string path;
    return owner && owner->pathName(path) == Acad::eOk && !path.empty();
}
