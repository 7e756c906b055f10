/*
 * Resolves a path to a database once, in the constructor, and keeps the outcome as status(). find
 * tries the working drawing, then a document open in the editor, and read loads any other file
 * into a database of its own. The lock and the side drawing are owned here and end with the
 * object.
 */
#include "api/flat/named_drawing.h"

#include "drawing/text/text_conversion.h"
#include "platform/host/database/database.h"
#include "project/dwg_project.h"
#include "store/format_versions.h"

// status_ is declared last, so find runs once database_, sideDrawing_ and lock_ are initialised;
// any earlier, their initialisers would wipe what it stored.
NamedDrawing::NamedDrawing(std::u16string_view path, Purpose purpose)
    : path_(wideToAstr(path)), status_(find(purpose)) {}

NamedDrawing::~NamedDrawing() = default;

int NamedDrawing::find(Purpose purpose) {
    if (path_.empty()) {
        database_ = acdbWorkingDatabase();
        return database_ ? InterfaceResult::kOk : InterfaceResult::kUnreadableDrawing;
    }
    AcApDocument* document = acDocManager()->documentOfFile(path_);
    if (!document) {
        return read(purpose);
    }
    database_ = document->database();
    if (purpose == Purpose::kWriting && document != curDoc() && !lock_.emplace(document)) {
        return InterfaceResult::kWriteFailed;
    }
    return InterfaceResult::kOk;
}

int NamedDrawing::read(Purpose purpose) {
    sideDrawing_ = std::make_unique<AcDbDatabase>(/*buildDefaultDrawing=*/false);
    database_ = sideDrawing_.get();
    const Acad::ErrorStatus status = database_->readDwgFile(
        path_, purpose == Purpose::kWriting ? AcDb::kDenyReadWrite : AcDb::kDenyNone);
    if (status != Acad::eOk) {
        return status == Acad::eFileLockedByOther ? InterfaceResult::kDrawingInUse
                                                  : InterfaceResult::kUnreadableDrawing;
    }
    std::int32_t stamp = 0;
    bool legacy = false;
    // A readable file still fails when it has no stamp or one below kProjectRecord.
    return getDrawingDataVersion(database_, stamp, legacy) && stamp >= ReleaseStamp::kProjectRecord
               ? InterfaceResult::kOk
               : InterfaceResult::kNoProductData;
}

AcDbObjectId NamedDrawing::idOfHandle(std::string_view handle) const {
    return database_->idOfHandle(AcDbHandle(handle));
}

// True without writing anything for a drawing that is not a side drawing.
bool NamedDrawing::saveIfSideDrawing() const {
    return !sideDrawing_ || sideDrawing_->saveAs(path_) == Acad::eOk;
}
