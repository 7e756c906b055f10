#pragma once

// The list of warnings, and the dialog that shows it. Warnings are numbered from 0. A setter
// answers false for a number that the list lacks.

#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "platform/host/database/object_id.h"
#include "platform/host/geometry/matrix.h"
#include "platform/libraries/util/strings.h"
#include "platform/windows/handles.h"

struct dwptype;

struct Warning {
    int type = 0;
    int messageId = 0;
    ustr message;
    /// In floor coordinates.
    std::optional<AcGePoint3d> position;
    /// Drawn in pairs, as lines.
    std::vector<AcGePoint3d> points;
    /// A copy without the object pointer and the geometry model; null for none.
    std::shared_ptr<const dwptype> part;
    /// Counts the host's commands: see `warn_startNewCommand`.
    int command = 0;
    /// See `warn_setDrawing`.
    AcDbObjectId drawing;

    /// The message, or else the language text of its id.
    ustr text() const;
};

/// In place of a number: make a new warning.
inline constexpr int kNewWarning = -1;

/// Both answer the warning's number, or -1 when the list lacks the given one.
int warn_setType(int number, int type);
int warn_setTypeMsgDwp(int number, int type, std::u16string_view message, const dwptype* part);

bool warn_setDwp(int number, const dwptype& part);
bool warn_setPosition(int number, const AcGePoint3d& floorPoint);
bool warn_setPoints(int number, std::span<const AcGePoint3d> points);
bool warn_setMsgID(int number, int textId);
bool warn_setMsg(int number, std::u16string_view message);

/// Empties the list.
void warn_reset();
/// What is entered from now on belongs to another command.
void warn_startNewCommand();
/// What is entered from now on is about the drawing with that model space, and has a place there
/// only.
void warn_setDrawing(AcDbObjectId modelSpace);

int warn_count();
/// Null for a number that the list lacks. Valid until the list changes.
const Warning* warn_at(int number);
/// Whether the dialog, as it was last shown, lists this warning.
bool warn_isEnabled(int number);
/// Whether any warning was entered since the dialog was last shown. Any thread may ask.
bool warn_hasNewWarnings();

/// Floor and user coordinates, each as the transform into the world, and the drawing's floor.
void warn_setCoordinateSystems(const AcGeMatrix3d& floor, const AcGeMatrix3d& ucs);
void warn_setFloorNumber(int floor);

/// The bits of the dialog's answer.
namespace WarningDialogResult {
inline constexpr int kClosed = 1;
inline constexpr int kMarkAll = 2;
inline constexpr int kMarkChosen = 4;
}  // namespace WarningDialogResult

/// The bit of the dialog's mode that lists the warnings of earlier commands too.
inline constexpr int kShowAllWarnings = 8;

/// Its fields are "index", the chosen warning; "hideType", a type not to list; and "point", once
/// for each end of a line to be drawn, as "x,y,z" in floor coordinates.
int warn_showDialog(HWND parent, int mode, int& chosen);

/// The rows that the dialog lists: text, and the place in user coordinates when it lies in the
/// drawing, on its floor.
std::vector<ustr> warn_dialogRows();

/// The ends of the lines that were asked for in the dialog, in world coordinates.
std::span<const AcGePoint3d> warn_ownPoints();
