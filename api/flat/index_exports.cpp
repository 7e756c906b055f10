/*
 * Lets sibling modules read, set, clear and list running indexes, pick objects and show an index
 * beside a part. Calls that name an object by handle go through readObject or changeObject, which
 * open the drawing, find the object and hand it to a small callback. The two drawing lists share
 * listIndexes, which walks model space and appends records to the caller's array. The bodies run
 * under the guards of the api namespace, and result codes from deeper calls are mostly passed on
 * unchanged.
 */
#include "api/flat/index_exports.h"

#include <functional>

#include "annotations/dim_line/dim_line_refresh.h"
#include "api/flat/index_records.h"
#include "api/flat/named_drawing.h"
#include "api/flat/project_folder.h"
#include "api/flat_call.h"
#include "api/value_text.h"
#include "drawing/walkers.h"
#include "editing/pick/ri_selector.h"
#include "editing/pick/search_classifiers.h"
#include "editing/properties/display_properties.h"
#include "parts/part.h"
#include "parts/running_index.h"
#include "pathway/component_type.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/util/texts.h"

namespace {

using namespace InterfaceResult;

constexpr int kRunningIndexProperty = 116;
constexpr int kProjectsTextSize = -1;

/// `read` gets null for an object that is erased, or no entity.
int readObject(const char* handle, const char* drawingPath,
               const std::function<int(const AcDbEntity*)>& read) {
    // The checks go from the outside in: null texts give kFailed, a drawing that cannot be had
    // gives its own status, and an unknown handle gives kUnknownObject. Only then is the callback
    // asked.
    return api::runFlat(kFailed, [&] {
        if (!handle || !drawingPath) {
            return kFailed;
        }
        const NamedDrawing drawing(api::callersText(drawingPath), NamedDrawing::Purpose::kReading);
        if (drawing.status() != kOk) {
            return drawing.status();
        }
        const AcDbObjectId id = drawing.idOfHandle(handle);
        // The entity stays open until the callback has returned, so the callback must not keep the
        // pointer.
        return id.isNull() ? kUnknownObject : read(AcDbObjectPointer<AcDbEntity>(id).get());
    });
}

/// `change` gets the null id for an unknown handle.
int changeObject(const char* handle, const char* drawingPath,
                 const std::function<int(AcDbObjectId)>& change) {
    // Works like readObject up to the handle, then changes, refreshes and saves, in that order.
    return api::runFlat(kFailed, [&] {
        if (!handle || !drawingPath) {
            return kFailed;
        }
        const NamedDrawing drawing(api::callersText(drawingPath), NamedDrawing::Purpose::kWriting);
        if (drawing.status() != kOk) {
            return drawing.status();
        }
        const AcDbObjectId id = drawing.idOfHandle(handle);
        // A failed change returns before the save, so a side drawing's file is not rewritten.
        if (const int result = change(id); result != kOk) {
            return result;
        }
        // Dimension lines that refer to the object may show its index, so they are brought up to
        // date, but not in a side drawing.
        if (!drawing.isSideDrawing()) {
            refreshReferencingDimLines(id, /*applyFormat=*/false);
        }
        // Comes last so that the file holds the finished change. If the save fails, the caller
        // gets kWriteFailed although the change itself went through.
        return drawing.saveIfSideDrawing() ? kOk : kWriteFailed;
    });
}

int listIndexes(const AcDbDatabase& drawing, gwarraytype& array) {
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace{drawing.modelSpaceId()};
    if (!modelSpace) {
        return kCannotOpen;
    }
    int result = kOk;
    for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
        RI_InstalledIndexC record;
        // An entity that could not be opened is treated like one without an index and skipped.
        const int read = entity ? readIndexInfo(*entity, record.index) : kNoRunningIndex;
        if (read == kOk) {
            record.handle = api::handleTextOfId(entity->objectId());
            // A failed append is remembered while the walk goes on, and a later success does not
            // wipe it out.
            result = gwarray_append(array, record) ? result : kCannotList;
        } else if (read != kNoRunningIndex) {
            // Records appended before this entity stay in the array, so the caller may get a
            // partial list together with an error code.
            return read;
        }
    }
    return result;
}

}  // namespace

int ri_objHasRI(const char* handle, bool* answer, const char* drawingPath) {
    if (!answer) {
        return kFailed;
    }
    // The answer is written only if the drawing and the handle were found; before that, the result
    // code alone counts.
    return readObject(handle, drawingPath, [&](const AcDbEntity* entity) {
        RunningIndexRecord index;
        *answer = getEntityRunningIndex(entity, index);
        return kOk;
    });
}

int ri_objGetRI(RI_InfoC* index, const char* handle, const char* drawingPath) {
    if (!index) {
        return kFailed;
    }
    return readObject(handle, drawingPath, [&](const AcDbEntity* entity) {
        return entity ? readIndexInfo(*entity, *index) : kNoRunningIndex;
    });
}

int ri_objSetRI(const RI_InfoC* index, const char* handle, const char* drawingPath) {
    if (!index) {
        return kFailed;
    }
    return changeObject(handle, drawingPath, [&](AcDbObjectId id) {
        if (id.isNull()) {
            return kUnknownObject;
        }
        return setObjectRunningIndex(id, runningIndexOf(*index)) ? kOk : kWriteFailed;
    });
}

int ri_objClearRI(const char* handle, const char* drawingPath) {
    // The null id is not singled out here as it is in ri_objSetRI, so the callback has only kOk
    // and kWriteFailed to give.
    return changeObject(handle, drawingPath, [](AcDbObjectId id) {
        return clearObjectRunningIndex(id) ? kOk : kWriteFailed;
    });
}

int ri_getInstalledIndexesInActiveDrawing(gwarraytype* indexes) {
    return api::runFlatOn(indexes, [](gwarraytype& array) {
        const AcDbDatabase* drawing = acdbWorkingDatabase();
        return drawing ? listIndexes(*drawing, array) : kCannotList;
    });
}

int ri_getInstalledIndexesInDrawing(const char* folder, const char* fileName,
                                    gwarraytype* indexes) {
    if (!folder || !fileName) {
        return kFailed;
    }
    return api::runFlatOn(indexes, [&](gwarraytype& array) {
        ustr path;
        if (const int result = findFolderFromProject(api::callersText(folder), path);
            result != kOk) {
            return result;
        }
        // The file name is added without a separator, so the folder has to end in one.
        path += api::callersText(fileName);
        const NamedDrawing drawing(path, NamedDrawing::Purpose::kReading);
        // The database may be used only when the status is kOk, and the drawing object must
        // outlive the listing.
        return drawing.status() == kOk ? listIndexes(drawing.database(), array) : drawing.status();
    });
}

int ri_getComponentTypes(gwarraytype* types) {
    return api::runFlatOn(types, [](gwarraytype& array) {
        int result = kOk;
        // Kept outside the loop because its type number counts on from row to row.
        RI_ComponentTypeC record;
        for (const ComponentTypeRow& row : componentTypeTable()) {
            const ustr name = Qlg::text(row.nameId);
            record.group = row.group;
            record.name = name;
            if (!gwarray_append(array, record)) {
                return kCannotList;
            }
            // A row without a name is still listed, with an empty one, and the code is kept to the
            // end. Dropping the row would not save the caller anything, as the type number must
            // move on with the table.
            result = name.empty() ? kNameMissing : result;
            ++record.type;
        }
        return result;
    });
}

int ri_objGetComponentType(AcDbObjectId id, int* type) {
    return api::runFlatOn(type, [&](int& found) {
        const AcDbObjectPointer<AcDbEntity> entity{id};
        return entity ? classifyComponentType(*entity, found) : kCannotOpen;
    });
}

int ri_selectObject(const char* prompt, const char* keywords, int componentType, int* keywordIndex,
                    AcDbObjectId* id, AcGePoint3d* point, bool* isInXref) {
    if (!prompt || !keywordIndex || !id || !point || !isInXref) {
        return kFailed;
    }
    return api::runFlat(kFailed, [&]() -> int {
        const ustr words = api::callersText(astr(keywords));
        RISelector selector(api::callersText(prompt), words);
        // The first question looks only outside the external references. The keyword X turns this
        // on for the rest of the call.
        bool searchesXrefs = false;
        while (true) {
            const RISelector::Result result = selector.select(
                componentType, IndexMode::kAll, *keywordIndex, *id, *point, searchesXrefs);
            // X is handled here and never returned: if it is the second keyword, index 2 asks
            // again, while index 1 goes back to the caller. A pick that hits nothing also asks
            // again.
            if (result == RISelector::kKeyword && *keywordIndex == keywordPosition(words, u'X')) {
                searchesXrefs = true;
            } else if (result != RISelector::kNothingThere) {
                *isInXref = result == RISelector::kPicked && searchesXrefs;
                return result;
            }
        }
    });
}

int ri_objAddPPL(AcDbObjectId id) {
    return api::runFlat(kFailed, [&] {
        const DocumentLock lock;
        ZIRNDisplayProperties lines;
        // The part is to name its line, so it must not be locked.
        const bool isWritable = AcDbObjectPointer<ZIRNPart>(id, AcDb::kForWrite).get() != nullptr;
        // The write test stands before the removal, so a part that cannot be changed keeps its old
        // lines.
        if (!isWritable || lines.removeLines(id) == ZIRNDisplayProperties::kFailed) {
            return kWriteFailed;
        }
        // Opened only now, after the old lines are gone, and closed when the body ends.
        const AcDbObjectPointer<ZIRNPart> part{id};
        return lines.addLine(part.get(), kRunningIndexProperty, kProjectsTextSize,
                             /*clearFirst=*/false)
                   ? kOk
                   : kWriteFailed;
    });
}

int dwg_clearGarbage() {
    return api::runFlat(kFailed, [] {
        const DocumentLock lock;
        // No result is looked at, so only an exception makes this call fail.
        ZIRNDisplayProperties().clearGarbage();
        return kOk;
    });
}
