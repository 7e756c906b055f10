#pragma once

// The working drawing and its project; the other drawings of that project.

#include <string_view>

#include "platform/host/error_status.h"
#include "platform/libraries/util/strings.h"

class AcApDocument;
class AcDbDatabase;
struct LanguageText;

/// Folder and file name of the working drawing.
ustr getDrawingFullName();

/// Has the libraries work with the working drawing's project and floor, or with none; see
/// `ProjectBinding`. Every way into the module does this first: the host's notifications, the
/// bracket of a command, the frames of the interface. It is cheap and never asks. While a side
/// database is the working one, it switches nothing.
void followWorkingDrawing();

/// The same, but for a drawing without a project the user chooses one. 0, or -1, also when the
/// files of its own project are refused.
int selectProject();
/// For a drawing that is not connected. Who cancels is not asked again while it stays open.
void selectProjectOnce();

/// Why the working drawing has none, and what helps.
const LanguageText& reasonForNoProject();

/// The answers of `isConnectedToCurrentProject`. Mind that "connected" is 0.
namespace ProjectConnection {
inline constexpr int kNoDrawing = -1;
inline constexpr int kConnected = 0;
inline constexpr int kOtherOrNone = 1;
}  // namespace ProjectConnection

/// Whether the drawing names a project, and the project library has its project open.
int isConnectedToCurrentProject();

/// Reads the file into `database`, which stays the caller's. When the editor has that file open,
/// `database` is set to the document's instead, and the caller must unlock `lockedDocument`.
Acad::ErrorStatus openProjectDrawing(std::u16string_view path, AcDbDatabase*& database,
                                     AcApDocument*& lockedDocument, bool showMessage);

bool hasFloorOrigin();
/// The first one; the project forgets its floor.
void eraseFloorOrigin();
/// Erases the floor origin and, unless product objects remain, the product's dictionary. False
/// when that should go and cannot.
bool removeProjectDataFromDrawing();

/// Silences the warning boxes of the next drawing that is opened.
void setSkipOpenMessage(bool skip);
/// For each open: whether it is silenced. Only the first after the request is.
bool takeSkipOpenMessage();
