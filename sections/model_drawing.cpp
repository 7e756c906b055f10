#include "sections/model_drawing.h"

#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/section/section_part.h"
#include "drawing/database_queries.h"
#include "drawing/external_db_array.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/xref/xref.h"
#include "platform/libraries/util/file_names.h"
#include "platform/libraries/zor/messages.h"
#include "project/xrefs.h"
#include "sections/own_sections.h"

namespace {

bool hasMark(const AcDbDatabase* drawing, AcDbHandle mark) {
    return drawing && AcDbObjectPointer<ZIRNSectionMark>(drawing->idOfHandle(mark));
}

bool userTakesWorkingDrawing(AcDbHandle mark) {
    return hasMark(acdbWorkingDatabase(), mark) &&
           vyp_msgbox(nullptr, MessageKind::kYesNo, TextId::kUseThisDrawingQuestion.text()) ==
               IDYES;
}

}  // namespace

ModelDrawing::ModelDrawing(const ZIRNSection& section) {
    ustr storedPath;
    AcDbHandle mark;
    section.getParentInfo(storedPath, mark);
    database_ = OwnSections(*acdbWorkingDatabase()).contains(section)
                    ? acdbWorkingDatabase()
                    : open(fileOfStoredPath(storedPath));
    if (!hasMark(database_, mark) && userTakesWorkingDrawing(mark)) {
        database_ = acdbWorkingDatabase();
    }
    if (database_) {
        markId_ = database_->idOfHandle(mark);
    }
}

ModelDrawing::~ModelDrawing() {
    externalDatabases().clear();
}

AcDbDatabase* ModelDrawing::open(const ustr& path) {
    const astr file = wideToAstr(path);
    if (AcApDocument* document = acDocManager()->documentOfFile(file)) {
        return lock_.emplace(document) ? document->database() : nullptr;
    }
    AcDbDatabase* database = externalDatabases().newDatabase();
    if (database->readDwgFile(file, AcDb::kDenyWrite) != Acad::eOk) {
        return nullptr;
    }
    // Reading loads none, and the walls of a floor are as a rule in one.
    resolveXrefs(*database);
    return database;
}

AcDbObjectId ModelDrawing::sourceOf(const ZIRNSectionPart& part) {
    ustr file;
    AcDbHandle handle;
    part.getSourceFile(file, handle);
    const AcDbDatabase* holder = drawingOf(part);
    const AcDbObjectId id = holder ? holder->idOfHandle(handle) : AcDbObjectId();
    return AcDbObjectPointer<AcDbEntity>(id) ? id : AcDbObjectId();
}

AcDbDatabase* ModelDrawing::drawingOf(const ZIRNSectionPart& part) {
    ustr file;
    AcDbHandle handle;
    part.getSourceFile(file, handle);
    if (file.empty()) {
        return database_;
    }
    const auto [entry, isNew] = references_.try_emplace(file);
    if (isNew) {
        entry->second = findLoadedReference(*database_, file);
    }
    return entry->second;
}
