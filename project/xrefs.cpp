/*
 * Finds out to which drawing and project the contents of external references belong. A stored path
 * is resolved against a project folder, matched with the files in the reference graph and turned
 * into an owner; for a referenced database, the cache loads its project once and answers questions
 * about systems and annotation from it. The results lie in static maps, three of them keyed by
 * database address. An entry must therefore be forgotten when its database goes, since a later
 * database may get the same address.
 */
#include "project/xrefs.h"

#include <algorithm>
#include <iterator>
#include <sstream>
#include <vector>

#include "drawing/database_queries.h"
#include "drawing/drawing_paths.h"
#include "drawing/extended_data.h"
#include "drawing/product_entity.h"
#include "drawing/text/text_conversion.h"
#include "drawing/walkers.h"
#include "platform/host/database/database.h"
#include "platform/host/database/proxy.h"
#include "platform/host/database/xref/xref.h"
#include "platform/libraries/util/file_names.h"
#include "platform/libraries/zor/project_binding.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/windows/paths.h"
#include "project/dwg_project.h"
#include "project/project.h"

namespace {

/// An entry without a project stands for a drawing that has none.
std::map<const AcDbDatabase*, std::unique_ptr<ZIRNProject>> cachedProjects;
/// To the project files of each.
std::map<const AcDbDatabase*, ProjectBinding> bindings;

// Each look-up asks the disk, so it is done once a command, not at each draw.

/// By stored path.
std::map<ustr, std::optional<SystemOwner>> referenceOwners;
/// Whether that drawing belongs to the open project.
std::map<const AcDbDatabase*, bool> drawingsOfOpenProject;

// Both maps are emptied whole, even when a single drawing is forgotten, because an owner found by
// path does not tell which drawings it was derived from.
void forgetOwners() {
    referenceOwners.clear();
    drawingsOfOpenProject.clear();
}

bool isOtherDrawing(const AcDbDatabase* database) {
    return database && database != acdbWorkingDatabase();
}

/// Proxies count too: they are what a reference holds while it shows its objects as saved.
bool dependsOnProduct(const AcDbEntity& entity) {
    // A proxy is judged by the name of the class it replaces, so kXDataApplication also has to be
    // the prefix of the product's class names.
    if (const AcDbProxy* proxy = AcDbProxy::of(&entity)) {
        return proxy->originalClassName().starts_with(kXDataApplication);
    }
    using enum EntityKind;
    const EntityKind kind = entityKindOf(&entity);
    return isPartKind(kind) || kind == kDimLine || kind == kSection || kind == kSectionMark ||
           kind == kVoidProvision || hasZirnXData(&entity);
}

bool holdsProductObjects(const AcDbDatabase* database) {
    // A null database gives a null id, which cannot be opened, so the answer is false.
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace{database ? database->modelSpaceId()
                                                                      : AcDbObjectId()};
    if (!modelSpace) {
        return false;
    }
    for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
        if (entity && dependsOnProduct(*entity)) {
            return true;
        }
    }
    return false;
}

bool belongsToOpenProject(const AcDbDatabase& database) {
    const std::string path = wideToAstr(getDrawingOriginalFileName(&database));
    // Made at first use and kept until the drawing is loaded anew or forgotten.
    ProjectBinding& binding = bindings[&database];
    binding.find(path, [&] { return describeDrawing(database, path); });
    return binding.isOpenProject();
}

// Three answers are possible: the owner of a loaded reference; the default owner, the same that
// of() gives for the working drawing, when the project lists the file but no fitting reference is
// loaded; and nothing when neither holds. For a listed file the loaded reference must be that very
// file, while for an unlisted one a match by name alone will do.
std::optional<SystemOwner> findOwnerOfFile(const ustr& storedFile) {
    AcDbDatabase* drawing = acdbWorkingDatabase();
    AcDbDatabase* reference = drawing ? findLoadedReference(*drawing, storedFile) : nullptr;
    const ustr file = fileOfStoredPath(storedFile);
    const bool isListed = vyp_listsDrawing(file);
    // On a sheet, another of that name may be loaded than the one that its section shows.
    if (reference && (!isListed || FileNamesAreSame(getDrawingOriginalFileName(reference), file))) {
        return SystemOwner::of(reference);
    }
    return isListed ? std::optional(SystemOwner()) : std::nullopt;
}

ustr fileOfReference(const AcDbXrefGraphNode& node) {
    // An unloaded reference has no database to ask, so its path comes from the block record.
    return node.database ? getDrawingOriginalFileName(node.database)
                         : narrowToUstr(xrefFileOf(node.btrId));
}

/// In upper case, sorted.
std::vector<std::string> folderNamesOf(const ustr& file) {
    std::istringstream path(win::toUpper(wideToAstr(FileNameSplitLocal(file).folder)));
    std::vector<std::string> names;
    for (std::string name; std::getline(path, name, '\\');) {
        names.push_back(name);
    }
    // set_intersection() needs sorted input. The nesting is lost by it: C:\Job\Arch gives ARCH,
    // C:, JOB.
    std::ranges::sort(names);
    return names;
}

/// Where the drawing's project should be; empty for none.
ustr rememberedProjectFolder(const AcDbDatabase& drawing) {
    const std::string file = wideToAstr(getDrawingFileName(&drawing));
    return narrowToUstr(win::folderOf(rememberedProjectFile(describeDrawing(drawing, file))));
}

// Takes the first that applies: the folder that another drawing remembers for itself, the folder
// of the open project, or, with none open, the one the working drawing remembers. Without a
// working drawing the library's answer is taken as it is.
ustr projectFolderOf(const AcDbDatabase* drawing) {
    const AcDbDatabase* working = acdbWorkingDatabase();
    const ustr own = drawing && drawing != working ? rememberedProjectFolder(*drawing) : ustr();
    if (!own.empty()) {
        return own;
    }
    return vyp_isProjectOpen() || !working ? vyp_projectFolder()
                                           : rememberedProjectFolder(*working);
}

}  // namespace

bool XRefLister::collect() {
    blockIds_ = {};
    for (const AcDbXrefGraphNode& node : acedGetCurDwgXrefGraph()) {
        if (!node.btrId.isNull() && node.xrefStatus != AcDb::kXrfUnloaded) {
            blockIds_.append(node.btrId);
        }
    }
    return !blockIds_.isEmpty();
}

// Appends without clearing. The answer speaks of the references found now, so it can be false
// while `ids` still holds earlier entries.
bool XRefLister::getBlockIds(AcDbObjectIdArray& ids) {
    const bool any = collect();
    for (const AcDbObjectId id : blockIds_) {
        ids.append(id);
    }
    return any;
}

XrefNames collectProductXrefNames() {
    XrefNames names;
    XRefLister lister;
    lister.collect();
    for (const AcDbObjectId id : lister.blockIds()) {
        const AcDbObjectPointer<AcDbBlockTableRecord> block{id};
        if (block && holdsProductObjects(block->xrefDatabase())) {
            names.emplace(id, block->name());
        }
    }
    return names;
}

int collectDemandLoadedXrefNames(XrefNames& names) {
    const AcDbXrefFileLock lock;
    names = collectProductXrefNames();
    // An entry goes when its load control cannot be read or is 0, which means demand loading is
    // off. The lock lives until the return because each entry is asked through it.
    std::erase_if(names, [&lock](const auto& entry) {
        int loadControl = 0;
        return lock.getXloadctlType(entry.first, loadControl) != Acad::eOk || loadControl == 0;
    });
    return static_cast<int>(names.size());
}

SystemOwner SystemOwner::of(AcDbDatabase* database) {
    return isOtherDrawing(database)
               ? SystemOwner{database, XRefProjectCache::isInOpenProject(database)}
               : SystemOwner();
}

ustr fileOfStoredPath(const ustr& stored, const AcDbDatabase* drawing) {
    return fromProjectFolder(projectFolderOf(drawing), stored);
}

// An empty file stays empty, so that "no file" survives being stored. To get the same file back,
// fileOfStoredPath() needs the same drawing and an unchanged project folder.
ustr storedPathOf(const ustr& file, const AcDbDatabase* drawing) {
    return file.empty() ? ustr() : toProjectFolder(projectFolderOf(drawing), file);
}

References referencesOf(AcDbDatabase& drawing) {
    References references;
    for (const AcDbXrefGraphNode& node : xrefGraphOf(drawing)) {
        if (!node.btrId.isNull()) {
            // What one reference has unloaded another may show.
            AcDbDatabase*& database = references[fileOfReference(node)];
            // The look-up above enters a new file with null. A file that is unloaded everywhere
            // thus stays in the map without a database, and once one is found it is kept.
            database = database ? database : node.database;
        }
    }
    return references;
}

References::const_iterator findReference(const References& references, const ustr& storedFile) {
    const ustr file = fileOfStoredPath(storedFile);
    auto found = references.end();
    for (auto reference = references.begin(); reference != references.end(); ++reference) {
        // One file may be there by two paths, of which one is unloaded.
        if (FileNamesAreSame(file, reference->first) &&
            (found == references.end() || reference->second)) {
            // The first match stands until a later one has a database: of an unloaded and a loaded
            // path the loaded one is returned, in whichever order they come.
            found = reference;
        }
    }
    return found;
}

AcDbDatabase* findNextDelivery(const References& references, const ustr& storedFile) {
    const ustr last = fileOfStoredPath(storedFile);
    const std::vector<std::string> lastFolders = folderNamesOf(last);
    AcDbDatabase* next = nullptr;
    // Below zero, so that a sole candidate without any common folder is still accepted.
    std::ptrdiff_t most = -1;
    for (const auto& [file, database] : references) {
        if (!win::equalsIgnoringCase(win::fileNameOf(file), win::fileNameOf(last))) {
            continue;
        }
        std::vector<std::string> shared;
        std::ranges::set_intersection(lastFolders, folderNamesOf(file), std::back_inserter(shared));
        if (std::ssize(shared) >= most) {
            // A tie clears the choice but keeps the count, so only a file that shares more names
            // can be chosen after it.
            next = std::ssize(shared) > most ? database : nullptr;
            most = std::ssize(shared);
        }
    }
    return next;
}

AcDbDatabase* findLoadedReference(AcDbDatabase& drawing, const ustr& storedFile) {
    const References references = referencesOf(drawing);
    const auto reference = findReference(references, storedFile);
    // A file that is referenced but unloaded gives null here; the search by name runs only when
    // the path is not in the graph at all.
    return reference != references.end() ? reference->second
                                         : findNextDelivery(references, storedFile);
}

std::optional<SystemOwner> SystemOwner::ofReference(const ustr& storedFile) {
    const auto known = referenceOwners.find(storedFile);
    // An empty answer is kept too, so a path without an owner does not go to the disk again until
    // the owners are forgotten.
    return known != referenceOwners.end()
               ? known->second
               : referenceOwners[storedFile] = findOwnerOfFile(storedFile);
}

// Reads the project anew, replacing and freeing the cached one. The cache owns the result, so the
// pointer is good only until the next load(), forget() or clear() that concerns this database.
ZIRNProject* XRefProjectCache::load(AcDbDatabase* database) {
    if (!isOtherDrawing(database)) {
        return nullptr;
    }
    bindings.erase(database);
    auto project = std::make_unique<ZIRNProject>(database);
    if (!project->loadFromDatabase(database)) {
        project.reset();
    }
    // A failed load is stored as null. get() then finds an entry and does not try to read the
    // drawing again.
    return (cachedProjects[database] = std::move(project)).get();
}

ZIRNProject* XRefProjectCache::get(AcDbDatabase* database) {
    if (!isOtherDrawing(database)) {
        return nullptr;
    }
    const auto found = cachedProjects.find(database);
    return found == cachedProjects.end() ? load(database) : found->second.get();
}

void XRefProjectCache::forget(const AcDbDatabase* database) {
    cachedProjects.erase(database);
    bindings.erase(database);
    forgetOwners();
}

void XRefProjectCache::clear() {
    cachedProjects.clear();
    bindings.clear();
    forgetOwners();
}

std::size_t XRefProjectCache::size() {
    return cachedProjects.size();
}

// Needs a database, since a first question dereferences it; SystemOwner::of() sorts out null
// beforehand.
bool XRefProjectCache::isInOpenProject(AcDbDatabase* database) {
    auto known = drawingsOfOpenProject.find(database);
    if (known == drawingsOfOpenProject.end()) {
        known = drawingsOfOpenProject.emplace(database, belongsToOpenProject(*database)).first;
    }
    return known->second;
}

bool XRefProjectCache::systemDrawInfo(AcDbDatabase* database, int systemCode,
                                      ProjectDisplaySettings& settings, SystemDrawInfo& system) {
    // The first question about a drawing may load its project here. For null, the working drawing
    // or a drawing without a project the answer is false and both outputs stay untouched.
    const ZIRNProject* project = get(database);
    return project && project->getSystemInfo(systemCode, settings, system);
}

bool XRefProjectCache::annotationSettings(AcDbDatabase* database,
                                          ProjectDisplaySettings& settings) {
    const ZIRNProject* project = get(database);
    return project && project->getAnnotationSettingsIfLoaded(settings);
}
