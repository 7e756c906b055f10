#pragma once

namespace Acad {

/// What operations of the host answer. Modules pass these numbers on, so they never change.
enum ErrorStatus : int {
    eOk = 0,
    eNotImplementedYet = 1,
    eNotApplicable = 2,  ///< Also a refused clone or explosion, and any edit of a proxy.
    eInvalidInput = 3,
    eKeyNotFound = 22,
    eEndOfFile = 41,  ///< End of the data; from the DXF reader of a class, a success.
    eNotThatKindOfClass = 46,
    eInvalidResBuf = 51,      ///< Unexpected DXF data, or an object that has no DXF form.
    eFileAccessErr = 72,      ///< The file is in use by a document of this process.
    eFileLockedByOther = 76,  ///< The file is in use by another process.
    eWasErased = 80,
    eOnLockedLayer = 87,
    eMakeMeProxy = 301,   ///< From a reader: keep my bytes as they are.
    eExplodeAgain = 313,  ///< Exploded; explode the result again.
    eFileSharingViolation = 433,

    eNullObjectId = 1001,
    eInvalidObjectId,  ///< The id names no object, or its database is gone.
    eOpenConflict,
    eNotOpenForRead,
    eNotOpenForWrite,
    eNoOwner,
    eDuplicateRecordName,
    eLockViolation,  ///< A lock was refused, or a write lacks one.
    eFileNotFound,
    eNotADrawing,
    eDamagedData,
    eFileWriteError,
    eRegappIdNotFound,
    eNoDatabase,
    eWrongDatabase,
    eAlreadyInDb,
    eNullObjectPointer,
    eUnknownHandle,
    eHandleInUse,
    eNoActiveTransactions,
    eNothingToUndo,
    eInvalidExtents,
    eDegenerateGeometry,
    eCannotScaleNonUniformly,
    eInvalidIndex,
    eNoDocument,
    eModuleFailed,  ///< A module threw, and the barrier has reported it.
};

}  // namespace Acad

/// The status in words, for messages: "the object is erased".
const char* acadErrorStatusText(Acad::ErrorStatus status);
