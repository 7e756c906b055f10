#include "api/flat/index_exports.h"

#include <functional>

#include "annotations/dim_line/dim_line_refresh.h"
#include "api/flat/index_records.h"
#include "api/flat/named_drawing.h"
#include "api/flat_call.h"
#include "parts/running_index.h"
#include "pathway/component_type.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/open_object.h"

namespace {

using namespace InterfaceResult;

/// `read` gets null for an object that is erased, or no entity.
int readObject(const char* handle, const char* drawingPath,
               const std::function<int(const AcDbEntity*)>& read) {
    return api::runFlat(kFailed, [&] {
        if (!handle || !drawingPath) {
            return kFailed;
        }
        const NamedDrawing drawing(api::callersText(drawingPath), NamedDrawing::Purpose::kReading);
        if (drawing.status() != kOk) {
            return drawing.status();
        }
        const AcDbObjectId id = drawing.idOfHandle(handle);
        return id.isNull() ? kUnknownObject : read(AcDbObjectPointer<AcDbEntity>(id).get());
    });
}

/// `change` gets the null id for an unknown handle.
int changeObject(const char* handle, const char* drawingPath,
                 const std::function<int(AcDbObjectId)>& change) {
    return api::runFlat(kFailed, [&] {
        if (!handle || !drawingPath) {
            return kFailed;
        }
        const NamedDrawing drawing(api::callersText(drawingPath), NamedDrawing::Purpose::kWriting);
        if (drawing.status() != kOk) {
            return drawing.status();
        }
        const AcDbObjectId id = drawing.idOfHandle(handle);
        if (const int result = change(id); result != kOk) {
            return result;
        }
        if (!drawing.isSideDrawing()) {
            refreshReferencingDimLines(id, /*applyFormat=*/false);
        }
        return drawing.saveIfSideDrawing() ? kOk : kWriteFailed;
    });
}

}  // namespace

int ri_objHasRI(const char* handle, bool* answer, const char* drawingPath) {
    if (!answer) {
        return kFailed;
    }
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
    return changeObject(handle, drawingPath, [](AcDbObjectId id) {
        return clearObjectRunningIndex(id) ? kOk : kWriteFailed;
    });
}

int ri_objGetComponentType(AcDbObjectId id, int* type) {
    return api::runFlat(kFailed, [&] {
        if (!type) {
            return kFailed;
        }
        const AcDbObjectPointer<AcDbEntity> entity{id};
        return entity ? classifyComponentType(*entity, *type) : kCannotOpen;
    });
}
