#pragma once

// The external references of the working drawing, and their projects.

#include <map>
#include <optional>
#include <string>

#include "platform/host/database/types.h"
#include "project/viewports/display_settings.h"

class ZIRNProject;

/// Lists the block records of the references, nested ones too, but not those that are unloaded.
class XRefLister {
public:
    /// Both answer whether there are any. The second appends.
    bool collect();
    bool getBlockIds(AcDbObjectIdArray& ids);

    const AcDbObjectIdArray& blockIds() const { return blockIds_; }

private:
    AcDbObjectIdArray blockIds_;
};

using XrefNames = std::map<AcDbObjectId, std::string>;

/// The references that hold product objects.
XrefNames collectProductXrefNames();
/// Those of them that were attached under demand loading; answers their number.
int collectDemandLoadedXrefNames(XrefNames& names);

/// The file that is meant by a path which a drawing has stored, in the form of
/// `toProjectRelativePath`. It counts from where the drawing's project should be, be that away.
/// Null is the working drawing.
ustr fileOfStoredPath(const ustr& stored, const AcDbDatabase* drawing = nullptr);
/// The way back. Where the drawing has no project as yet, both count from the working drawing's.
ustr storedPathOf(const ustr& file, const AcDbDatabase* drawing = nullptr);

/// The references of a drawing by their files, nested ones too. Null for one that is not loaded:
/// what that shows must not be looked for in others.
using References = std::map<ustr, AcDbDatabase*>;
References referencesOf(AcDbDatabase& drawing);
/// The one that shows the file of a stored path; the end for none.
References::const_iterator findReference(const References& references, const ustr& storedFile);
/// The one that has taken the place of such a file, which is no longer among them. It has the name
/// of that, and most of its folders' names, wherever they stand. Null for none, and of equals.
AcDbDatabase* findNextDelivery(const References& references, const ustr& storedFile);
/// The first of these that there is; null for none.
AcDbDatabase* findLoadedReference(AcDbDatabase& drawing, const ustr& storedFile);

/// Who knows an object's systems. The open project may have given their ids to others.
struct SystemOwner {
    /// Keeps their names; null is the working drawing.
    AcDbDatabase* drawing = nullptr;
    bool isInOpenProject = true;

    static SystemOwner of(AcDbDatabase* database);
    /// For what was an object of a reference. `storedFile` is the reference's project-relative
    /// path. Nothing when that is not loaded, and no drawing of the open project.
    static std::optional<SystemOwner> ofReference(const ustr& storedFile);
};

/// The projects of databases other than the working one, each read at the first question and kept
/// until its database is opened anew or destroyed. For null and the working one all answer no.
class XRefProjectCache {
public:
    /// Both null for a drawing without a project. The first reads it again.
    static ZIRNProject* load(AcDbDatabase* database);
    static ZIRNProject* get(AcDbDatabase* database);
    static void onDrawingOpened(AcDbDatabase* database) { load(database); }
    static void forget(const AcDbDatabase* database);
    static void clear();
    static std::size_t size();

    /// Whether the project that the libraries have open lists that drawing.
    static bool isInOpenProject(AcDbDatabase* database);
    static bool systemDrawInfo(AcDbDatabase* database, int systemCode,
                               ProjectDisplaySettings& settings, SystemDrawInfo& system);
    static bool annotationSettings(AcDbDatabase* database, ProjectDisplaySettings& settings);
};
