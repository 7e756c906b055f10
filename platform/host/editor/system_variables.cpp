/*
 * Reads and writes named variables through one table, kVariables. A row joins a name and a result
 * type to a getter and, if the variable can be changed, a setter. The values live elsewhere: in
 * the drawing's database, the document state, the current viewport or the editor state. Most rows
 * use the current document without a check, so acedGetVar and acedSetVar test for one before they
 * call into a row.
 */
#include "platform/host/editor/system_variables.h"

#include "platform/host/database/database.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/database/undo_history.h"
#include "platform/host/editor/coordinates.h"
#include "platform/host/editor/internal/document_state.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/windows/paths.h"

#include <algorithm>
#include <cmath>

namespace {

using Value = decltype(ResultValue::value);

/// The bit of UNDOCTL that tells that changes are recorded.
constexpr int kUndoIsOn = 1;

// The setter may rely on `fits` having passed the value, so it reads the union member that belongs
// to `type` without looking again.
struct Variable {
    std::string_view name;
    int type;
    Value (*get)();
    /// Gets a value of the right type, in range; false refuses it. Null for read only.
    bool (*set)(const resbuf& value) = nullptr;
    /// A short runs from 0 to this.
    short highest = 1;
};

AcDbDatabase& drawing() {
    return *curDoc()->database();
}

DocumentState& settings() {
    return curDoc()->state();
}

bool isOk(Acad::ErrorStatus status) {
    return status == Acad::eOk;
}

// Gives a plain field the same bool result as the database setters. Number is deduced from both
// arguments, so the field must have exactly the type of the resbuf member.
template <class Number>
bool store(Number& setting, Number value) {
    setting = value;
    return true;
}

AcGePoint3d asPoint(const AcGeVector3d& vector) {
    return AcGePoint3d::kOrigin + vector;
}

// With recording on and a group open this is 1 | 8 = 9; with recording on alone it is 1.
Value undoControl() {
    const UndoHistory& history = drawing().undoHistory();
    return (history.isEnabled() ? kUndoIsOn : 0) | (history.isGroupOpen() ? kUndoGroupOpen : 0);
}

// The view keeps its direction in world coordinates, while the variable tells it in those of the
// user.
Value viewDirection() {
    AcGeVector3d direction = currentViewport().view.direction;
    acedTrans(direction, CoordinateSystem::kWorld, CoordinateSystem::kUser, direction);
    return asPoint(direction);
}

// A name that leads to no layer record is refused, and so is a frozen layer. Both tests come
// before the change, so a refusal leaves the current layer as it was.
bool setCurrentLayer(const resbuf& name) {
    const AcDbObjectId id = acdbSymbolId(drawing().layerTableId(), name.resval.rstring);
    const AcDbObjectPointer<AcDbLayerTableRecord> layer(id);
    return layer && !layer->isFrozen() && isOk(drawing().setClayer(id));
}

// Names must be in capitals, because findVariable compares them with a name in capitals. A row
// that gives no upper limit takes 1 and so accepts just 0 and 1 if it is a short. CVPORT lets
// every short from 0 pass, since acedSetCurrentVPort decides which numbers exist.
constexpr Variable kVariables[] = {
    {"ANGBASE", RTREAL, []() -> Value { return drawing().angbase(); },
     [](const resbuf& to) { return isOk(drawing().setAngbase(to.resval.rreal)); }},
    {"ANGDIR", RTSHORT, []() -> Value { return int{drawing().angdir()}; },
     [](const resbuf& to) { return isOk(drawing().setAngdir(to.resval.rint)); }},
    {"CLAYER", RTSTR, []() -> Value { return acdbSymbolName(drawing().clayer()); },
     setCurrentLayer},
    {"CMDECHO", RTSHORT, []() -> Value { return editorState().commandEcho; },
     [](const resbuf& to) { return store(editorState().commandEcho, to.resval.rint); }},
    {"CVPORT", RTSHORT, []() -> Value { return currentViewport().number; },
     [](const resbuf& to) { return isOk(acedSetCurrentVPort(to.resval.rint)); }, INT16_MAX},
    {"DRAGMODE", RTSHORT, []() -> Value { return drawing().dragmode(); },
     [](const resbuf& to) { return isOk(drawing().setDragmode(to.resval.rint)); }, 2},
    {"DWGNAME", RTSTR, []() -> Value { return win::fileNameOf(curDoc()->fileName()); }},
    {"DWGPREFIX", RTSTR, []() -> Value { return win::folderOf(curDoc()->fileName()); }},
    {"ELEVATION", RTREAL, []() -> Value { return drawing().elevation(); },
     [](const resbuf& to) { return isOk(drawing().setElevation(to.resval.rreal)); }},
    {"LIMCHECK", RTSHORT, []() -> Value { return int{drawing().limcheck()}; },
     [](const resbuf& to) { return isOk(drawing().setLimcheck(to.resval.rint)); }},
    {"PROXYGRAPHICS", RTSHORT, []() -> Value { return int{drawing().saveproxygraphics()}; },
     [](const resbuf& to) { return isOk(drawing().setSaveproxygraphics(to.resval.rint)); }},
    {"SCREENSIZE", RTPOINT, []() -> Value { return AcGePoint2d::kOrigin + kScreenSize; }},
    {"SNAPANG", RTREAL, []() -> Value { return settings().snapAngle; },
     [](const resbuf& to) { return store(settings().snapAngle, to.resval.rreal); }},
    {"SNAPMODE", RTSHORT, []() -> Value { return settings().snapMode; },
     [](const resbuf& to) { return store(settings().snapMode, to.resval.rint); }},
    {"TILEMODE", RTSHORT, []() -> Value { return int{drawing().tilemode()}; },
     [](const resbuf& to) { return isOk(drawing().setTilemode(to.resval.rint)); }},
    {"UCSFOLLOW", RTSHORT, []() -> Value { return settings().ucsFollows; },
     [](const resbuf& to) { return store(settings().ucsFollows, to.resval.rint); }},
    {"UCSORG", RT3DPOINT, []() -> Value { return drawing().ucsorg(); }},
    {"UCSXDIR", RT3DPOINT, []() -> Value { return asPoint(drawing().ucsxdir()); }},
    {"UCSYDIR", RT3DPOINT, []() -> Value { return asPoint(drawing().ucsydir()); }},
    {"UNDOCTL", RTSHORT, undoControl},
    {"VIEWDIR", RT3DPOINT, viewDirection},
    {"VIEWSIZE", RTREAL, []() -> Value { return currentViewport().view.height; }},
    {"XLOADCTL", RTSHORT, []() -> Value { return editorState().xrefLoadControl; },
     [](const resbuf& to) { return store(editorState().xrefLoadControl, to.resval.rint); }, 2},
};

const Variable* findVariable(std::string_view name) {
    const auto found = std::find_if(
        std::begin(kVariables), std::end(kVariables),
        [upper = win::toUpper(name)](const Variable& variable) { return variable.name == upper; });
    return found == std::end(kVariables) ? nullptr : found;
}

// The type must match exactly and nothing is converted: a short 5 for ELEVATION is refused, as is
// 3 for DRAGMODE, whose limit is 2.
bool fits(const resbuf& value, const Variable& variable) {
    if (value.restype != variable.type) {
        return false;
    }
    if (variable.type == RTSHORT) {
        return value.resval.rint >= 0 && value.resval.rint <= variable.highest;
    }
    // Infinity and NaN are refused for reals. The other branch reads a text; point variables do
    // not get here, as they have no setter and acedSetVar asks for that first. A settable point
    // would need a branch of its own.
    return variable.type == RTREAL ? std::isfinite(value.resval.rreal)
                                   : value.resval.rstring != nullptr;
}

}  // namespace

int acedGetVar(std::string_view name, resbuf& value) {
    const Variable* variable = findVariable(name);
    // A variable made unreadable fails just like an unknown one.
    if (!variable || !curDoc() || editorState().unreadableVariables.contains(win::toUpper(name))) {
        return RTERROR;
    }
    // The node is copied flat, so for a moment `value` and the chain share one text. The node must
    // lose its text type before `result` goes out of scope, or the text would be released under
    // the caller.
    const ResultChain result = acutBuildList({{variable->type, variable->get()}});
    value = *result;
    result->restype = RTNONE;  // A text is the caller's now.
    return RTNORM;
}

int acedSetVar(std::string_view name, const resbuf& value) {
    const Variable* variable = findVariable(name);
    // The order matters: the row, its setter, the document and the value are checked before the
    // setter runs. A refusal by the setter itself, such as a CVPORT number that no viewport has,
    // also ends in RTERROR.
    const bool isSet =
        variable && variable->set && curDoc() && fits(value, *variable) && variable->set(value);
    return isSet ? RTNORM : RTERROR;
}

std::vector<std::string> systemVariableNames() {
    std::vector<std::string> names;
    for (const Variable& variable : kVariables) {
        names.emplace_back(variable.name);
    }
    return names;
}

// An unknown name gives false too, so false alone does not mean that the variable can be set.
bool isVariableReadOnly(std::string_view name) {
    const Variable* variable = findVariable(name);
    return variable && !variable->set;
}

// Stored in capitals, the form that acedGetVar looks up. The name is not checked against the
// table, and acedSetVar ignores this set, so an unreadable variable can still be written.
void setVariableUnreadable(std::string_view name, bool unreadable) {
    if (unreadable) {
        editorState().unreadableVariables.insert(win::toUpper(name));
    } else {
        editorState().unreadableVariables.erase(win::toUpper(name));
    }
}
