/*
 * Gives an update access to the drawing that a section shows and to the sources of its parts. The
 * constructor settles on a database, locks its document or loads its references, and collects
 * these by file. A part is then traced by its stored file to a drawing, and by its handle to an
 * entity there. The answers for files are kept, so whoever wants to narrow the possible next
 * deliveries must do so before the first such question.
 */
#include "sections/model_drawing.h"

#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/section/section_part.h"
#include "drawing/database_queries.h"
#include "drawing/text/text_ids.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/xref/xref.h"
#include "platform/libraries/zor/messages.h"

namespace {

bool userTakesWorkingDrawing(AcDbHandle mark) {
    // The question is put only if the working drawing has a section mark under that handle;
    // otherwise it would offer a drawing that cannot serve.
    return AcDbObjectPointer<ZIRNSectionMark>(acdbWorkingDatabase()->idOfHandle(mark)) &&
           vyp_msgbox(nullptr, MessageKind::kYesNo, TextId::kUseThisDrawingQuestion.text()) ==
               IDYES;
}

}  // namespace

ModelDrawing::ModelDrawing(const ZIRNSection& section) : database_(shown_.of(section)) {
    ustr parent;
    AcDbHandle mark;
    section.getParentInfo(parent, mark);
    if (AcApDocument* document = acDocManager()->document(database_)) {
        // The lock lasts as long as this object. If it is refused, the drawing counts as not
        // found, and the working one may be offered below.
        database_ = lock_.emplace(document) ? database_ : nullptr;
    } else if (database_) {
        // Reading loads none, and the walls of a floor are as a rule in one.
        resolveXrefs(*database_);
    }
    if (!database_ && userTakesWorkingDrawing(mark)) {
        database_ = acdbWorkingDatabase();
    }
    if (database_) {
        markId_ = database_->idOfHandle(mark);
        references_ = referencesOf(*database_);
        // Starts as a full copy and is only ever narrowed. The references themselves stay
        // complete, since a file that is still among them must be recognised as such.
        deliveries_ = references_;
    }
}

ustr ModelDrawing::fileWithoutOwnMark(const ZIRNSection& section) {
    return getDrawingFileName(shown_.withoutOwnMark(section));
}

AcDbObjectId ModelDrawing::sourceOf(const ZIRNSectionPart& part) {
    ustr file;
    AcDbHandle handle;
    part.getSourceFile(file, handle);
    const auto& [holder, isNextDelivery] = holderOf(file);
    const AcDbObjectId id = holder ? holder->idOfHandle(handle) : AcDbObjectId();
    // Opening it shows whether the entity still exists. In a next delivery the same handle may
    // have gone to something else, so there the part must also find it to be of its like.
    const AcDbObjectPointer<AcDbEntity> source(id);
    return source && (!isNextDelivery || part.showsOneLike(*source)) ? id : AcDbObjectId();
}

AcDbDatabase* ModelDrawing::drawingOf(const ZIRNSectionPart& part) {
    ustr file;
    AcDbHandle handle;
    part.getSourceFile(file, handle);
    return holderOf(file).drawing;
}

const ModelDrawing::Holder& ModelDrawing::holderOf(const ustr& storedFile) {
    // A new entry starts with no drawing. The reference that is returned stays valid when more
    // files are added, as a map does not move its entries.
    const auto [entry, isNew] = holders_.try_emplace(storedFile);
    if (!isNew) {
        return entry->second;
    }
    const auto reference = findReference(references_, storedFile);
    if (storedFile.empty()) {
        // A part without a file shows an entity of the drawing itself.
        entry->second = {database_};
    } else if (reference != references_.end()) {
        // This may be null, for a reference that is not loaded. It is kept as it is, so that no
        // other drawing is searched in its stead.
        entry->second = {reference->second};
    } else {
        entry->second = {findNextDelivery(deliveries_, storedFile), /*isNextDelivery=*/true};
    }
    return entry->second;
}

void ModelDrawing::expectNoDeliveryIn(const std::vector<const ZIRNSectionPart*>& oldParts) {
    // Many parts share a file, and the set has each looked up only once.
    std::set<ustr> files;
    for (const ZIRNSectionPart* part : oldParts) {
        ustr file;
        AcDbHandle handle;
        part->getSourceFile(file, handle);
        files.insert(file);
    }
    for (const ustr& file : files) {
        if (const auto shown = findReference(references_, file); shown != references_.end()) {
            // Erased by the key of the reference found, because the stored path of a part has
            // another form.
            deliveries_.erase(shown->first);
        }
    }
}

void ModelDrawing::expectDeliveriesAmong(const std::set<const AcDbDatabase*>& shownNow) {
    // Works on what is left, so after both calls a reference must have passed both tests to be a
    // candidate.
    std::erase_if(deliveries_,
                  [&](const auto& reference) { return !shownNow.contains(reference.second); });
}
