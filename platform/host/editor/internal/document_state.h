#pragma once

#include "platform/host/editor/viewports.h"
#include "platform/windows/file_lock.h"
#include "platform/windows/file_watch.h"
#include "platform/windows/files.h"
#include "platform/windows/handles.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

struct LispFunction {
    HMODULE module;
    int code;
};

struct AutomaticSave {
    std::string path;
    std::optional<win::FileStamp> stamp;
};

/// What the editor keeps for an open drawing beside its database. Undo does not reach it.
struct DocumentState {
    /// Tells readers that the file may be written at any time.
    std::optional<win::FileClaim> claim;
    /// The same for other processes. They may still open the drawing, and then share the lock.
    std::optional<win::FileLock> lock;
    /// Of its file, as it was read or written last.
    std::optional<win::FileStamp> fileStamp;
    /// Of the files to which it was saved under other names, as it has left them.
    std::vector<win::FileStamp> copies;
    /// The drawing has all that is in them, so they go with its next save.
    std::vector<AutomaticSave> automaticSaves;
    /// A person at the terminal has changed the drawing, and no save has taken that yet.
    bool hasTypedChanges = false;
    /// The modules have been told of the drawing.
    bool isAnnounced = false;
    /// Its first lock began an undo record, which the last unlock ends.
    bool lockHoldsRecord = false;

    /// By ascending number. Empty until first needed, then read from the viewport table.
    std::vector<EditorViewport> tiles;
    int currentTile = 0;

    EditorView paperView;
    /// The viewport entity that was last current, and whether it still is, instead of the paper.
    AcDbObjectId floatingViewport;
    bool isInFloatingViewport = false;

    std::map<std::string, LispFunction> functions;  ///< By name in capitals.

    std::vector<AcDbObjectId> pickfirst;
    /// The running command has set it, so it is kept for the next one.
    bool pickfirstIsNew = false;

    short ucsFollows = 0;
    short snapMode = 0;
    double snapAngle = 0;
};
