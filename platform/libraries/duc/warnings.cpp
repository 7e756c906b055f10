/*
 * Keeps one list of warnings and shows it in a dialog. `warn_setType` with `kNewWarning` appends
 * an entry stamped with the current command and drawing, and the other setters fill it in by its
 * number, which is its index in the list. So the command and drawing must be set before a warning
 * is entered, and the coordinate systems and floor before rows or points are asked for. The
 * dialog's filters and points outlive it, which is how `warn_isEnabled`, `warn_dialogRows` and
 * `warn_ownPoints` can answer for the last one shown.
 */
#include "platform/libraries/duc/warnings.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <set>
#include <sstream>

#include "platform/libraries/duc/internal/library.h"
#include "platform/libraries/frame/library_dialog.h"
#include "platform/libraries/util/texts.h"
#include "platform/records/part_record.h"

namespace {

/// What the dialog was told, and what was set in it.
struct DialogState {
    AcGeMatrix3d floorToWorld;
    AcGeMatrix3d ucsToWorld;
    int floor = 0;
    int firstCommand = 0;
    std::set<int> hiddenTypes;
    std::vector<AcGePoint3d> ownPoints;
};

std::vector<Warning> warnings;
// Atomic because `warn_hasNewWarnings` may be asked from any thread.
std::atomic<bool> hasNew = false;
int currentCommand = 0;
AcDbObjectId currentDrawing;
DialogState dialog;

// The lower bound matters: `kNewWarning` is -1 and is also what a failed `warn_setType` answers,
// so setters given it do nothing.
Warning* find(int number) {
    return number >= 0 && number < warn_count() ? &warnings[number] : nullptr;
}

// The setters share this: a pointer to member picks the field, and a number without a warning
// changes nothing and answers false.
template <class Field, class Value>
bool set(int number, Field Warning::*field, Value&& value) {
    Warning* warning = find(number);
    if (warning != nullptr) {
        warning->*field = std::forward<Value>(value);
    }
    return warning != nullptr;
}

void enterOwnPoint(std::string numbers) {
    std::ranges::replace(numbers, ',', ' ');
    AcGePoint3d point;
    // "100,200,0" becomes "100 200 0" and is read as three numbers. With fewer than three it
    // throws before anything is stored, so a refused entry leaves the points as they were.
    if (!(std::istringstream(numbers) >> point.x >> point.y >> point.z)) {
        throw DialogRefusal("it takes x,y,z");
    }
    dialog.ownPoints.push_back(dialog.floorToWorld * point);
}

ustr rowOf(const Warning& warning) {
    const int floor = warning.part ? warning.part->floorId : 0;
    // The place is told only when it means something in the current drawing. A warning without a
    // part, or with floor 0, is tied to no floor and passes on any.
    if (!warning.position || warning.drawing != currentDrawing ||
        (floor != 0 && floor != dialog.floor)) {
        return warning.text();
    }
    // Goes from floor to world and from there to user coordinates. With a floor raised by 3000 and
    // a user origin at x 1000, the position (1000, 0, 0) is shown as (0, 0, 3000).
    const AcGePoint3d place = dialog.ucsToWorld.inverse() * dialog.floorToWorld * *warning.position;
    // Adding 0 drops the sign of a negative zero.
    const auto rounded = [](double value) { return std::round(value) + 0.0; };
    return formatText(u"%s (%.0f, %.0f, %.0f)", warning.text(), rounded(place.x), rounded(place.y),
                      rounded(place.z));
}

}  // namespace

ustr Warning::text() const {
    return message.empty() ? Qlg::text(messageId) : message;
}

int warn_setType(int number, int type) {
    enterDucCall("warn_setType");
    // Giving an existing warning another type keeps its command and drawing, and does not count as
    // new.
    if (number != kNewWarning) {
        return set(number, &Warning::type, type) ? number : -1;
    }
    warnings.push_back({.type = type, .command = currentCommand, .drawing = currentDrawing});
    hasNew = true;
    return warn_count() - 1;
}

int warn_setTypeMsgDwp(int number, int type, std::u16string_view message, const dwptype* part) {
    const int entered = warn_setType(number, type);
    // When the number was not in the list, `entered` is -1 and both setters below pass over it.
    warn_setMsg(entered, message);
    if (part != nullptr) {
        warn_setDwp(entered, *part);
    }
    return entered;
}

bool warn_setDwp(int number, const dwptype& part) {
    return set(number, &Warning::part, keepRecord(part));
}

bool warn_setPosition(int number, const AcGePoint3d& floorPoint) {
    return set(number, &Warning::position, floorPoint);
}

bool warn_setPoints(int number, std::span<const AcGePoint3d> points) {
    return set(number, &Warning::points, std::vector(points.begin(), points.end()));
}

bool warn_setMsgID(int number, int textId) {
    return set(number, &Warning::messageId, textId);
}

bool warn_setMsg(int number, std::u16string_view message) {
    return set(number, &Warning::message, ustr(message));
}

// The command counter and the current drawing are kept. Numbers start from 0 again, and pointers
// from `warn_at` are no longer valid.
void warn_reset() {
    enterDucCall("warn_reset");
    warnings.clear();
    hasNew = false;
    dialog = {};
}

void warn_startNewCommand() {
    enterDucCall("warn_startNewCommand");
    ++currentCommand;
}

void warn_setDrawing(AcDbObjectId modelSpace) {
    currentDrawing = modelSpace;
}

int warn_count() {
    return static_cast<int>(warnings.size());
}

const Warning* warn_at(int number) {
    return find(number);
}

bool warn_isEnabled(int number) {
    const Warning* warning = find(number);
    // `firstCommand` is 0 until a dialog is shown, so until then no warning is left out for its
    // command.
    return warning != nullptr && warning->command >= dialog.firstCommand &&
           !dialog.hiddenTypes.contains(warning->type);
}

bool warn_hasNewWarnings() {
    return hasNew;
}

void warn_setCoordinateSystems(const AcGeMatrix3d& floor, const AcGeMatrix3d& ucs) {
    dialog.floorToWorld = floor;
    dialog.ucsToWorld = ucs;
}

void warn_setFloorNumber(int floor) {
    dialog.floor = floor;
}

int warn_showDialog(HWND /*parent*/, int mode, int& chosen) {
    // If the current command is 3, warnings of commands 0 to 2 are listed only with
    // `kShowAllWarnings`.
    dialog.firstCommand = (mode & kShowAllWarnings) != 0 ? 0 : currentCommand;
    dialog.hiddenTypes.clear();
    dialog.ownPoints.clear();
    hasNew = false;
    constexpr LibraryDialog kDialog{.library = kDucLibrary,
                                    .name = "warn_showDialog",
                                    .title = "Warnings",
                                    .okCode = WarningDialogResult::kClosed,
                                    .cancelCode = WarningDialogResult::kClosed,
                                    .isReport = true};
    // The form may be laid out many times while the dialog is open, so what must last between
    // layouts is kept in `dialog` and `chosen`.
    return kDialog.show([&](DialogForm& form) {
        for (int number = 0; number < warn_count(); ++number) {
            if (warn_isEnabled(number)) {
                // The row carries the warning's number in the whole list, which is what "index"
                // takes. Hidden warnings therefore leave gaps in the numbering.
                form.row(formatText(u"%d: %s", number, rowOf(warnings[number])));
            }
        }
        chosen = form.number("index", chosen, 0, warn_count() - 1);
        const int hiddenType = form.number("hideType", 0);
        // The field always shows 0, so the value alone cannot tell an entered type 0 from no
        // entry. The rows above are already laid out, so the type is missing from the next layout
        // on.
        if (form.wasEntered("hideType")) {
            dialog.hiddenTypes.insert(hiddenType);
        }
        // The field's present value is always empty, so entering the same point again counts as a
        // change and adds it once more.
        if (const auto point = form.custom("point", "", "x,y,z")) {
            enterOwnPoint(*point);
        }
        form.button("MarkAll", WarningDialogResult::kMarkAll);
        form.button("MarkChosen", WarningDialogResult::kMarkChosen);
    });
}

std::vector<ustr> warn_dialogRows() {
    std::vector<ustr> rows;
    for (int number = 0; number < warn_count(); ++number) {
        if (warn_isEnabled(number)) {
            rows.push_back(rowOf(warnings[number]));
        }
    }
    return rows;
}

std::span<const AcGePoint3d> warn_ownPoints() {
    return dialog.ownPoints;
}
