#include "project/xrefs.h"

#include "drawing/database_queries.h"
#include "drawing/drawing_paths.h"
#include "drawing/extended_data.h"
#include "drawing/product_entity.h"
#include "drawing/walkers.h"
#include "platform/host/database/database.h"
#include "platform/host/database/proxy.h"
#include "platform/host/database/xref/xref.h"
#include "platform/libraries/util/file_names.h"
#include "platform/libraries/zor/project_link.h"
#include "project/project.h"

namespace {

/// An entry without a project stands for a drawing that has none.
std::map<const AcDbDatabase*, std::unique_ptr<ZIRNProject>> cachedProjects;

// Each look-up asks the disk, so it is done once a command, not at each draw.

/// By stored path.
std::map<ustr, std::optional<SystemOwner>> referenceOwners;
/// Whether the open project lists that drawing.
std::map<const AcDbDatabase*, bool> listedDrawings;

void forgetOwners() {
    referenceOwners.clear();
    listedDrawings.clear();
}

bool isOtherDrawing(const AcDbDatabase* database) {
    return database && database != acdbWorkingDatabase();
}

/// Proxies count too: they are what a reference holds while it shows its objects as saved.
bool dependsOnProduct(const AcDbEntity& entity) {
    if (const AcDbProxy* proxy = AcDbProxy::of(&entity)) {
        return proxy->originalClassName().starts_with(kXDataApplication);
    }
    using enum EntityKind;
    const EntityKind kind = entityKindOf(&entity);
    return isPartKind(kind) || kind == kDimLine || kind == kSection || kind == kSectionMark ||
           kind == kVoidProvision || hasZirnXData(&entity);
}

bool holdsProductObjects(const AcDbDatabase* database) {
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

/// A restored project may do so under another number than the one that the drawing remembers.
bool isListed(AcDbDatabase* database) {
    const ZIRNProject* project = XRefProjectCache::get(database);
    const ustr file = getDrawingOriginalFileName(database);
    return project && (vyp_listsDrawing(project->drawingNumber(), file) || vyp_listsDrawing(file));
}

std::optional<SystemOwner> findOwnerOfFile(const ustr& path) {
    for (const AcDbXrefGraphNode& node : acedGetCurDwgXrefGraph()) {
        if (node.database && !node.btrId.isNull() &&
            FileNamesAreSame(path, getDrawingOriginalFileName(node.database))) {
            return SystemOwner::of(node.database);
        }
    }
    return vyp_listsDrawing(path) ? std::optional(SystemOwner()) : std::nullopt;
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

std::optional<SystemOwner> SystemOwner::ofReference(const ustr& storedFile) {
    const auto known = referenceOwners.find(storedFile);
    return known != referenceOwners.end()
               ? known->second
               : referenceOwners[storedFile] = findOwnerOfFile(fromProjectRelativePath(storedFile));
}

ZIRNProject* XRefProjectCache::load(AcDbDatabase* database) {
    if (!isOtherDrawing(database)) {
        return nullptr;
    }
    auto project = std::make_unique<ZIRNProject>(database);
    if (!project->loadFromDatabase(database)) {
        project.reset();
    }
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
    forgetOwners();
}

void XRefProjectCache::clear() {
    cachedProjects.clear();
    forgetOwners();
}

std::size_t XRefProjectCache::size() {
    return cachedProjects.size();
}

bool XRefProjectCache::isInOpenProject(AcDbDatabase* database) {
    auto known = listedDrawings.find(database);
    if (known == listedDrawings.end()) {
        known = listedDrawings.emplace(database, isListed(database)).first;
    }
    return known->second;
}

bool XRefProjectCache::systemDrawInfo(AcDbDatabase* database, int systemCode,
                                      ProjectDisplaySettings& settings, SystemDrawInfo& system) {
    const ZIRNProject* project = get(database);
    return project && project->getSystemInfo(systemCode, settings, system);
}

bool XRefProjectCache::annotationSettings(AcDbDatabase* database,
                                          ProjectDisplaySettings& settings) {
    const ZIRNProject* project = get(database);
    return project && project->getAnnotationSettingsIfLoaded(settings);
}
