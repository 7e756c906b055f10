/*
 * Keeps track of which sections show the drawing they stand in, and corrects the drawing's name in
 * them when it is out of date. The project's variables hold the list, which is read once when the
 * helper object is made. A section counts as misnamed if it is listed, names another file, and
 * still finds its mark and something of what it shows here. One function writes the list anew for
 * the working drawing, the other uses the same test on the originals of copied sections and
 * corrects the copies.
 */
#include "sections/own_sections.h"

#include <algorithm>
#include <utility>

#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/section/section_part.h"
#include "drawing/database_queries.h"
#include "drawing/drawing_paths.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/database.h"
#include "platform/libraries/util/file_names.h"
#include "project/database_record.h"
#include "project/dwg_project.h"
#include "project/project.h"
#include "project/xrefs.h"
#include "store/variable_ids.h"

namespace {

std::vector<AcDbObjectId> listedIn(const AcDbDatabase& drawing) {
    // For an open drawing the variables in memory count, as they may be newer than what the file
    // holds. Otherwise the stored project is read, and a drawing without one has no list.
    if (const DatabaseRecord* open = findDatabaseRecord(&drawing)) {
        return open->project->variables().get(Var::kOwnSections);
    }
    const auto stored = openProjectRecord(&drawing);
    return stored ? stored->project().variables().get(Var::kOwnSections)
                  : std::vector<AcDbObjectId>();
}

/// A block keeps its entities when its last insert is erased.
bool isLeft(AcDbObjectId object) {
    // Three cases: an erased entity is not left, one in a layout's block is, and one in another
    // block is only if that block has an insert. A wall in a block whose last insert was erased
    // therefore counts as gone.
    const AcDbObjectPointer<AcDbEntity> entity(object);
    const AcDbObjectPointer<AcDbBlockTableRecord> block(entity ? entity->ownerId()
                                                               : AcDbObjectId());
    AcDbObjectIdArray inserts;
    return block && (block->isLayout() ||
                     (block->getBlockReferenceIds(inserts) == Acad::eOk && !inserts.isEmpty()));
}

/// Also on a locked layer: what the user sees stays as it is.
void nameDrawing(AcDbObjectId id, const AcDbDatabase& drawing) {
    const AcDbObjectPointer<ZIRNSection> section(id, AcDb::kForWrite, /*openErased=*/false,
                                                 /*openOnLockedLayer=*/true);
    if (section) {
        section->setParentDrawing(toProjectRelativePath(getDrawingFileName(&drawing)));
    }
}

}  // namespace

// The list is a snapshot. listOwnSections relies on this, since it tests sections by the former
// list while it gathers the new one. The drawing is kept by reference and must outlive this
// object.
OwnSections::OwnSections(const AcDbDatabase& drawing)
    : drawing_(drawing), listed_(listedIn(drawing)) {}

bool OwnSections::isListed(const ZIRNSection& section) const {
    // The handles of another drawing's objects are those of others here.
    return !section.showsOtherDrawing() &&
           std::ranges::find(listed_, section.objectId()) != listed_.end();
}

bool OwnSections::names(const ZIRNSection& section) const {
    ustr drawing;
    AcDbHandle mark;
    section.getParentInfo(drawing, mark);
    // Stored paths count from the working drawing's project here, just as nameDrawing writes them.
    // The two must go together, or a name just written would seem wrong at the next test.
    return FileNamesAreSame(fileOfStoredPath(drawing), getDrawingFileName(&drawing_));
}

bool OwnSections::isMisnamed(const ZIRNSection& section) {
    // The costly question comes last: it may search the model space for parts, and most sections
    // are settled without that.
    return isListed(section) && !names(section) && hasWhatItShows(section);
}

bool OwnSections::hasWhatItShows(const ZIRNSection& section) {
    ustr drawing;
    AcDbHandle mark;
    section.getParentInfo(drawing, mark);
    // Handles are unique only within a drawing, so an object under this one proves nothing unless
    // it is a section mark.
    if (!AcDbObjectPointer<ZIRNSectionMark>(drawing_.idOfHandle(mark))) {
        return false;
    }
    if (!objectsLeft_) {
        findObjectsLeft();
    }
    const auto known = objectsLeft_->find(section.objectId());
    // A section that is missing from the map has no parts that show this drawing's own entities,
    // so nothing speaks against it. With parts of the handles 2A and 2B it is enough that one of
    // the two is left; if both are gone the answer is no.
    return known == objectsLeft_->end() || known->second;
}

void OwnSections::findObjectsLeft() {
    // Comes before the search, so that a drawing without such parts is not searched again at each
    // question.
    objectsLeft_.emplace();
    AcDbObjectIdArray parts;
    collectModelSpaceIds(parts, ZIRNSectionPart::desc(), false, false, &drawing_);
    for (const AcDbObjectId id : parts) {
        const AcDbObjectPointer<ZIRNSectionPart> part(id);
        ustr file;
        AcDbHandle source;
        if (part) {
            part->getSourceFile(file, source);
        }
        // Parts with a file show entities of references, whose handles mean nothing in this
        // drawing.
        if (part && file.empty()) {
            // The entry is made as false even if nothing is left. That tells a section which has
            // lost everything from one without such parts, which gets no entry.
            bool& isAnyLeft = (*objectsLeft_)[part->section()];
            isAnyLeft = isAnyLeft || isLeft(drawing_.idOfHandle(source));
        }
    }
}

void listOwnSections(bool getsAnotherName) {
    const AcDbDatabase& drawing = *acdbWorkingDatabase();
    OwnSections own(drawing);
    std::vector<AcDbObjectId> listed;
    std::vector<AcDbObjectId> misnamed;
    AcDbObjectPointer<AcDbBlockTableRecord> modelSpace(drawing.modelSpaceId());
    if (!modelSpace) {
        // Without the model space the former list stays, rather than being replaced by an empty
        // one.
        return;
    }
    // An erased one may come back.
    for (const AcDbObjectId id : modelSpace->newIterator(/*skipErased=*/false)) {
        const AcDbObjectPointer<ZIRNSection> section(id, AcDb::kForRead, /*openErased=*/true);
        if (section && own.isBoundTo(*section)) {
            listed.push_back(id);
            if (getsAnotherName && own.isMisnamed(*section)) {
                misnamed.push_back(id);
            }
        }
    }
    modelSpace.close();
    // Waits until the walk is over: there each section is open for read, and could not be opened
    // for write as well.
    for (const AcDbObjectId id : misnamed) {
        nameDrawing(id, drawing);
    }
    ZIRNProject::ofDatabase()->variables().setUnlessBlank(Var::kOwnSections, std::move(listed));
}

void nameDrawingsOfCopies(const AcDbIdMapping& mapping) {
    AcDbDatabase* source = nullptr;
    std::optional<OwnSections> own;
    for (const AcDbIdPair& pair : mapping) {
        AcDbObjectPointer<ZIRNSection> original(pair.key());
        // A mapping holds objects of many kinds, and also pairs that were only referred to and not
        // copied. Both are passed over.
        if (!original || !pair.isCloned() || mapping.origDb(source) != Acad::eOk) {
            continue;
        }
        if (!own) {
            // Made for the first copied section and used for the rest, as the pairs of one mapping
            // come from one drawing. A copy without sections costs no reading of the list.
            own.emplace(*source);
        }
        // Asked of the original, because mark and parts can be found by their handles only in the
        // source. The copy gets the source's name, for that is still the drawing it shows.
        const bool isMisnamed = own->isMisnamed(*original);
        original.close();
        if (isMisnamed) {
            nameDrawing(pair.value(), *source);
        }
    }
}
