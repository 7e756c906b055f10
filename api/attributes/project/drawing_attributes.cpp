// The working drawing: its file, its identity and its floor.

#include "api/attributes/attribute_context.h"
#include "api/attributes/project/project_attributes.h"
#include "api/call_frame.h"
#include "api/last_error.h"
#include "api/value_text.h"
#include "drawing/coordinates/floor_frame.h"
#include "drawing/database_queries.h"
#include "drawing/text/text_conversion.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/libraries/zor/project_link.h"
#include "project/floor_origin.h"
#include "project/project.h"
#include "project/working_drawing.h"

using enum AttributeId;

namespace {

/// Empty until the drawing has been saved.
ustr workingDrawingFile() {
    // The file name is held back only for a document that exists and has no name yet. A database
    // without a document, where the lookup gives null, still goes to getDrawingFileName.
    const AcDbDatabase* drawing = acdbWorkingDatabase();
    const AcApDocument* document = acDocManager()->document(drawing);
    return document && !document->isNamed() ? ustr() : getDrawingFileName(drawing);
}

// A read that can write: the guid is asked for first and storeChanges follows, so that a new one
// is kept. The project is dereferenced without a test, so call this only after the check for a
// project record, as getAttributeOfConnectedDrawing does.
ustr workingDrawingGuid() {
    ZIRNProject& project = *ZIRNProject::ofDatabase();
    const astr guid = project.drawingGuid();
    // It may have been made just now.
    project.storeChanges();
    return narrowToUstr(guid);
}

/// The project's answer, or what the drawing knows while that is away.
int workingDrawingFloorId() {
    const AcDbObjectPointer<ZIRNFloorOrigo> origin{floorOriginId()};
    // The floor kept in the drawing counts only when the project is closed and the origin object
    // could be opened. With neither at hand, the answer is again vyp_currentFloorId.
    return vyp_isProjectOpen() || !origin ? vyp_currentFloorId() : origin->floorId();
}

void getAttributeOfConnectedDrawing(AttributeAccessContext& context) {
    // Asks for the record only, not for an open project. That lets the floor id be answered from
    // the drawing while the project is closed.
    if (!api::workingDrawingHasProjectRecord()) {
        setLastError(ApiError::kProjectFileMissing);
        return;
    }
    AcGePoint3d origin;
    AcGeVector3d xDirection;
    findFloorOrigin(origin, xDirection);
    switch (context.id()) {
        case kDrawingGuid:
            return context.setValue(workingDrawingGuid());
        case kFloorName:
            return context.setValue(vyp_floor(vyp_currentFloorId()).value_or(ProjectFloor()).name);
        case kFloorId:
            return context.setValue(api::integerText(workingDrawingFloorId()));
        case kFloorPosition:
            return context.setValue(api::pointText(origin));
        case kFloorXDirection:
            return context.setValue(api::vectorText(xDirection));
        case kFloorYDirection:
            // Z cross X gives Y in a right-handed system: X (1,0,0) yields (0,1,0), and X (0,1,0)
            // yields (-1,0,0). Swapping the operands would turn the axis round.
            return context.setValue(api::vectorText(AcGeVector3d::kZAxis.crossProduct(xDirection)));
        default:
            return context.refuseAttribute();
    }
}

}  // namespace

void getDrawingAttribute(AttributeAccessContext& context) {
    // The cases named here work without a project record in the drawing. The rest go on to the
    // function that demands one.
    switch (context.id()) {
        case kDrawingFile:
            return context.setValue(workingDrawingFile());
        case kProjectFile:
            if (!vyp_isProjectOpen()) {
                setNotInProject(ApiError::kProjectNotOpen);
            }
            return context.setValue(vyp_projectFilePath());
        case kFloorSize:
            return context.setValue(api::vectorText(vyp_floorSize()));
        // This one can be written but not read. Left to the default, it would be reported as a
        // missing project file in a drawing without a record.
        case kSkipOpenMessage:
            return context.refuseAttribute();
        default:
            return getAttributeOfConnectedDrawing(context);
    }
}

void setDrawingAttribute(AttributeAccessContext& context) {
    if (context.id() != kSkipOpenMessage) {
        return context.refuseAttribute();
    }
    // Zero switches it off and every other number on, so 2 and -1 do the same as 1.
    setSkipOpenMessage(api::toInteger(context.value()) != 0);
}
