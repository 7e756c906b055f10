#pragma once

#include "platform/host/database/object_id.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/error_status.h"

#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// How the host's own commands are written. A command is a plain function that asks, acts and
// returns; the editor sends the notifications around it and makes its undo record.
//
//     void drawCircle() {
//         const AcGePoint3d centre = askPoint("Centre point: ");
//         ...
//         require(space->appendAcDbEntity(id, circle), "Cannot add the circle");
//     }
//
//     const BuiltInCommands kCommands{{"CIRCLE", drawCircle}};

class AcDbDatabase;

struct BuiltInCommand {
    enum Flags {
        kTransparent = 1,
        kNeedsNoDrawing = 2,
        kUnannounced = 4,  ///< Reactors hear nothing of its start and end.
    };

    const char* name;  ///< In capitals. A second name is a second entry with the same function.
    void (*run)();
    int flags = 0;
};

/// A constant of this type at file scope enters its commands for the life of the process.
struct BuiltInCommands {
    BuiltInCommands(std::initializer_list<BuiltInCommand> commands);
};

/// In the order of the alphabet.
std::vector<std::string> builtInCommandNames();

/// Thrown by the questions below when the user cancels: the command ends as cancelled.
struct CommandCancelled {};

/// Ends the command as failed; a reason that is not empty is printed.
struct CommandFailure {
    std::string reason;
};

[[noreturn]] void failCommand(std::string reason);

/// Fails the command with "`what`: the status in words" unless the status is `eOk`.
void require(Acad::ErrorStatus status, std::string_view what);

/// The database of the current document. Fails the command when there is none.
AcDbDatabase& currentDrawing();

// Questions. Points are typed in user coordinates and answered in world coordinates, like `base`.
// Keywords are given as "Yes No" and answered so; they are typed with or without "_", in full or
// cut short down to their capitals. Where there is a `preset`, Enter takes it.

struct Enter {};

AcGePoint3d askPoint(std::string_view prompt, const AcGePoint3d* base = nullptr);
std::optional<AcGePoint3d> askPointOrEnter(std::string_view prompt,
                                           const AcGePoint3d* base = nullptr);
/// An object id comes only from `acedCommand`, and only with `takesEntity`.
std::variant<Enter, AcGePoint3d, std::string, AcDbObjectId> askPointOrKeyword(
    std::string_view prompt, std::string_view keywords, const AcGePoint3d* base = nullptr,
    bool takesEntity = false);

double askReal(std::string_view prompt, std::optional<double> preset = {});
double askPositiveReal(std::string_view prompt, std::optional<double> preset = {});
/// Typed in degrees, answered in radians like `preset`.
double askAngle(std::string_view prompt, std::optional<double> preset = {});
int askInteger(std::string_view prompt, std::optional<int> preset = {});
std::variant<Enter, double, std::string> askRealOrKeyword(std::string_view prompt,
                                                          std::string_view keywords);

std::string askKeyword(std::string_view prompt, std::string_view keywords,
                       std::optional<std::string_view> preset = {});
bool askYesOrNo(std::string_view prompt, bool preset);

/// Asks Yes or No of a person at the terminal and cancels the command on No. Scripts are taken at
/// their word: false, since nobody was asked.
bool confirm(std::string_view question);

/// One word or a quoted text; empty for Enter.
std::string askWord(std::string_view prompt);
/// The rest of the line or a quoted text; empty for Enter.
std::string askText(std::string_view prompt);
/// A file name as a full Windows path, with `extension` (".dwg") when it was typed without one.
std::string askFileName(std::string_view prompt, std::string_view extension);
/// The same, and `confirm`s that a file of that name may be replaced.
std::string askFileToWrite(std::string_view prompt, std::string_view extension);
/// The same for a name that is already in hand.
std::string fullFileName(std::string_view name, std::string_view extension);
