/*
 * Gives each status code a short phrase for messages. The phrases are string literals, so they
 * last as long as the program and the caller must not free them.
 */
#include "platform/host/error_status.h"

// Never returns null: a number outside the enum matches no case and reaches the text after the
// switch. There is no default label, so compilers that warn of unhandled enumerators can point to
// a new code that still lacks its phrase. The phrases start in lower case and have no full stop,
// so that they fit behind a prefix.
const char* acadErrorStatusText(Acad::ErrorStatus status) {
    // clang-format off
    switch (status) {
        // Success has a phrase too, so a caller can print a status without testing it first.
        case Acad::eOk:                      return "no error";
        case Acad::eNotImplementedYet:       return "not implemented";
        // Among others the answer of acedMspace and acedPspace while the drawing shows tiles.
        case Acad::eNotApplicable:           return "not applicable";
        case Acad::eInvalidInput:            return "invalid input";
        // Also what acedSetCurrentVPort answers when no active viewport has the wanted number or
        // entity.
        case Acad::eKeyNotFound:             return "no such entry";
        // A DXF reader may return this as a success, so its caller has to sort that case out
        // before it shows the phrase.
        case Acad::eEndOfFile:               return "the data end too early";
        case Acad::eNotThatKindOfClass:      return "the object is of another class";
        case Acad::eInvalidResBuf:           return "unexpected data";
        case Acad::eFileAccessErr:           return "the file is in use";
        case Acad::eFileLockedByOther:       return "the file is in use by another program";
        case Acad::eWasErased:               return "the object is erased";
        case Acad::eOnLockedLayer:           return "the entity is on a locked layer";
        case Acad::eMakeMeProxy:             return "the class cannot read these data";
        // Not a failure either: the explosion worked, and its pieces need another pass.
        case Acad::eExplodeAgain:            return "the pieces are to be exploded again";
        case Acad::eFileSharingViolation:    return "the file cannot be shared";
        case Acad::eNullObjectId:            return "the id is null";
        case Acad::eInvalidObjectId:         return "the id names no object";
        case Acad::eOpenConflict:            return "the object is open elsewhere";
        case Acad::eNotOpenForRead:          return "the object is not open";
        case Acad::eNotOpenForWrite:         return "the object is not open for write";
        case Acad::eNoOwner:                 return "the owner is missing";
        case Acad::eDuplicateRecordName:     return "the name is in use";
        case Acad::eLockViolation:           return "the document is not locked";
        case Acad::eFileNotFound:            return "the file does not exist";
        case Acad::eNotADrawing:             return "the file is not a drawing";
        case Acad::eDamagedData:             return "the data are damaged";
        case Acad::eFileWriteError:          return "the file cannot be written";
        case Acad::eRegappIdNotFound:        return "the application is not registered";
        case Acad::eNoDatabase:              return "there is no database";
        case Acad::eWrongDatabase:           return "the object is in another database";
        case Acad::eAlreadyInDb:             return "the object is in a database already";
        case Acad::eNullObjectPointer:       return "there is no object";
        case Acad::eUnknownHandle:           return "no object has this handle";
        case Acad::eHandleInUse:             return "the handle is in use";
        case Acad::eNoActiveTransactions:    return "no transaction is running";
        case Acad::eNothingToUndo:           return "there is nothing to take back";
        case Acad::eInvalidExtents:          return "the entity has no extents";
        case Acad::eDegenerateGeometry:      return "the geometry is degenerate";
        case Acad::eCannotScaleNonUniformly: return "the entity cannot be scaled unevenly";
        case Acad::eInvalidIndex:            return "the index is out of range";
        // Differs from eNoDatabase above: here the editor has no current document, as when
        // setCurrentView is called too early.
        case Acad::eNoDocument:              return "no drawing is open";
        case Acad::eModuleFailed:            return "a module failed";
    }
    // clang-format on
    return "unknown error";
}
