/*
 * Gives the editing tests an entity that reports its own movements, a transcript of what reactors
 * hear, and a way to type commands. The fixture's constructor points `listening` at its transcript
 * and attaches that to a new drawing and to the editor; from then on host events and the probes'
 * own methods add words to one string, which `take` hands over and empties. Names given by
 * `addProbe` serve twice: `type` turns them into handles, and `note` uses them to tell originals
 * from copies.
 */
#include "tests/platform/host/edit_commands/editing_fixture.h"

#include <sstream>

#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/id_mapping.h"
#include "platform/host/database/dwg_filer.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/entities/layout.h"
#include "platform/host/database/entities/viewport.h"
#include "platform/host/editor/command_call.h"
#include "platform/host/editor/documents.h"
#include "platform/host/graphics/draw.h"

ACRX_DXF_DEFINE_MEMBERS(Probe, AcDbEntity, "PROBE", "Tests");

namespace {

// Probes write through this without a check, so a fixture must have been built before a probe is
// moved.
Transcript* listening = nullptr;

}  // namespace

bool Probe::worldDraw(AcGiWorldDraw& draw) {
    draw.geometry().polyline(ends);
    return true;
}

Acad::ErrorStatus Probe::transformBy(const AcGeMatrix3d& matrix) {
    assertWriteEnabled();
    listening->note("t", *this);
    for (AcGePoint3d& end : ends) {
        end.transformBy(matrix);
    }
    return Acad::eOk;
}

Acad::ErrorStatus Probe::getGripPoints(AcDbGripDataArray& grips, double, int, const AcGeVector3d&,
                                       int) const {
    for (const AcGePoint3d& end : ends) {
        // Each grip carries the address of its end. moveGripPointsAt subtracts `ends` from it to
        // get the index, 0 or 1, so the address must lie in the very probe being moved.
        grips.append({end, const_cast<AcGePoint3d*>(&end)});
    }
    return Acad::eOk;
}

Acad::ErrorStatus Probe::moveGripPointsAt(const AcDbVoidPtrArray& appData,
                                          const AcGeVector3d& offset, int) {
    return moveStretchPointsAt(
        {static_cast<int>(static_cast<AcGePoint3d*>(appData.first()) - ends)}, offset);
}

Acad::ErrorStatus Probe::getStretchPoints(AcGePoint3dArray& points) const {
    points.append(AcGePoint3dArray{ends[0], ends[1]});
    return Acad::eOk;
}

Acad::ErrorStatus Probe::moveStretchPointsAt(const AcDbIntArray& indices,
                                             const AcGeVector3d& offset) {
    assertWriteEnabled();
    listening->note("s", *this);
    for (const int index : indices) {
        ends[index] += offset;
    }
    return Acad::eOk;
}

Acad::ErrorStatus Probe::explode(AcDbEntitySet& pieces) const {
    const AcDbObjectId block = acdbSymbolId(database()->blockTableId(), "PIECES");
    if (block.isNull()) {
        return Acad::eNotApplicable;
    }
    pieces.push_back(std::make_unique<AcDbBlockReference>(ends[0], block));
    return Acad::eExplodeAgain;
}

Acad::ErrorStatus Probe::dwgOutFields(AcDbDwgFiler& filer) const {
    AcDbEntity::dwgOutFields(filer);
    // dwgInFields must read in the same order and sizes: base fields, one byte of name, then both
    // ends as raw bytes.
    filer.writeBytes(&name, sizeof name);
    return filer.writeBytes(ends, sizeof ends);
}

Acad::ErrorStatus Probe::dwgInFields(AcDbDwgFiler& filer) {
    AcDbEntity::dwgInFields(filer);
    filer.readBytes(&name, sizeof name);
    return filer.readBytes(ends, sizeof ends);
}

std::string Transcript::take() {
    return std::exchange(words_, {});
}

void Transcript::note(const std::string& word) {
    words_ += (words_.empty() ? "" : " ") + word;
}

void Transcript::note(const std::string& word, const AcDbObject& object) {
    if (const Probe* probe = Probe::cast(&object)) {
        // An id missing from `names` is taken for a copy and gets the apostrophe, as would a probe
        // appended without addProbe.
        note(word + ':' + probe->name + (names.contains(object.objectId()) ? "" : "'"));
    } else if (AcDbBlockReference::cast(&object)) {
        note(word + ":reference");
    } else if (AcDbViewport::cast(&object)) {
        note(word + ":viewport");
    } else if (AcDbLayout::cast(&object)) {
        note(word + ":layout");
    }
}

void Transcript::beginDeepClone(AcDbDatabase*, AcDbIdMapping& mapping) {
    note("begin" + std::to_string(mapping.deepCloneContext()));
}

void Transcript::beginDeepCloneXlation(AcDbIdMapping&, Acad::ErrorStatus& status) {
    note("xlate");
    status = refusesClones ? Acad::eNotApplicable : status;
}

void Transcript::endDeepClone(AcDbIdMapping& mapping) {
    const std::string context = std::to_string(mapping.deepCloneContext());
    // Folds the clone only if nothing was noted since its start: `begin0 xlate` at the very end
    // becomes `D0`, while a word in between keeps the long form and `end` is added.
    if (const std::string before = "begin" + context + " xlate"; words_.ends_with(before)) {
        words_.replace(words_.size() - before.size(), before.size(), "D" + context);
    } else {
        note("end");
    }
}

EditingFixture::EditingFixture() {
    listening = &transcript;
    // Registration comes first, as acrxBuildClassHierarchy links the classes registered by then.
    Probe::rxInit();
    acrxBuildClassHierarchy();
    acDocManager()->newDocument()->database()->addReactor(&transcript);
    acedEditor()->addReactor(&transcript);
}

EditingFixture::~EditingFixture() {
    restartHost();  // While the transcript can still hear the drawing being closed.
}

AcDbObjectId EditingFixture::addProbe(char name, const AcGePoint3d& start, const AcGePoint3d& end) {
    const AcDbObjectId id = appendNew<Probe>(name, start, end);
    // The braces make a string of two characters, such as `$a`.
    transcript.names[id] = {'$', name};
    return id;
}

bool EditingFixture::type(const std::string& words) {
    std::vector<CommandItem> items;
    std::istringstream stream(words);
    // Splits at white space, so no single answer can contain a space.
    for (std::string word; stream >> word;) {
        for (const auto& [id, name] : listening->names) {
            if (word == name) {
                word = id.handle().ascii();
            }
        }
        items.emplace_back(word == ";" ? "" : word);
    }
    return acedCommandItems(std::move(items)) == RTNORM;
}

AcDbObjectIdArray EditingFixture::modelSpace() {
    return openForRead<AcDbBlockTableRecord>(acdbWorkingDatabase()->modelSpaceId())->memberIds();
}
