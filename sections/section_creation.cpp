/*
 * Makes a section view from a section mark in one run of create: the mark's volume is read, the
 * user chooses options, parts and section are built about the origin, then dragged to their place,
 * and hidden lines are dealt with last. createSection works inside a transaction, so a failure
 * there leaves no objects behind. Once that is committed, later steps undo by erasing what
 * partIds_ and sectionId_ name. These two members link the steps: createSection fills them, and
 * dragging, hiding and erasing work from them.
 */
#include "sections/section_creation.h"

#include <cmath>
#include <memory>
#include <new>
#include <optional>
#include <utility>

#include "drawing/appending.h"
#include "drawing/modules/optional_modules.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "editing/hide/hide.h"
#include "editing/pick/copy_jig.h"
#include "editing/pick/search_context.h"
#include "platform/host/database/database.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/ser/section_dialogs.h"
#include "platform/libraries/zor/messages.h"
#include "sections/section_jig.h"
#include "sections/section_volume.h"
#include "store/transaction.h"

namespace {

constexpr int kPlacementPrompt = 30701;
constexpr int kMarkPrompt = 30702;

/// Sections stand upright for the user, unless the UCS is tilted.
AcGeVector3d upDirectionOfUser() {
    // The Y axis of a UCS is a unit vector, so its z is the sine of its slope, and 0.01 is a
    // little over half a degree. At z = 0.02 world Y is up; at 0.005 the user's axis is kept.
    constexpr double kGreatestTilt = 0.01;
    const AcGeVector3d userY = acdbWorkingDatabase()->ucsydir();
    return std::abs(userY.z) > kGreatestTilt ? AcGeVector3d::kYAxis : userY;
}

/// The frame about the mark's first point, without what depends on the operation.
SectionDefinition frameOf(const SectionMarkData& mark, const AcGeVector3d& up) {
    SectionDefinition frame;
    frame.position = mark.outline.first();
    // An up of (-1, 0, 0) gives the direction (0, 1, 0), and the angle below, counted
    // counterclockwise from world Y, is a quarter turn.
    frame.direction = up.crossProduct(AcGeVector3d::kZAxis);
    frame.ucsAngle = AcGeVector3d::kYAxis.angleTo(up, AcGeVector3d::kZAxis);
    // createSection hands the same angle to the maker for its own view matrix. Were the two to
    // differ, the parts would be turned against these outlines.
    const AcGeMatrix3d toView = worldToView(mark, frame.ucsAngle);
    frame.upperOutline = sectionLineAt(mark, mark.upperLevel, toView);
    frame.lowerOutline = sectionLineAt(mark, mark.lowerLevel, toView);
    frame.markValue = mark.depth;
    frame.label = mark.label;
    frame.textHeight = mark.textHeight;
    frame.textStyleName = mark.textStyleName;
    frame.planSection = mark.isPolygon;
    frame.lowerLevel = mark.lowerLevel;
    frame.upperLevel = mark.upperLevel;
    return frame;
}

// The jig lives no longer than this function. Its destructor releases the objects it held open for
// read, so the caller can then open them for change.
std::optional<AcGePoint3d> askPlace(const AcDbObjectIdArray& partIds, AcDbObjectId sectionId) {
    SectionJig jig;
    jig.attach(partIds, sectionId);
    jig.setPromptsFromText(kPlacementPrompt);
    jig.hideDragEntity();
    return jig.askPoint();
}

}  // namespace

ZIRNSectionDrawEx::ZIRNSectionDrawEx(SectionStyle style, SectionPartLayers partLayers) {
    // The four layer names count together: with one of them empty both arguments are dropped,
    // colours and linetype included. style_.layer then stays empty, which applyStyle takes as the
    // sign for the project's styles.
    if (!style.layer.empty() && partLayers.areNamed()) {
        style_ = std::move(style);
        partLayers_ = std::move(partLayers);
    }
    if (style_.linetype.empty()) {
        // An empty name would cost the section its layer and colour too.
        style_.linetype = kByLayerLinetypeName;
    }
}

SectionOutcome ZIRNSectionDrawEx::create(AcDbObjectId markId) {
    markId = markId.isNull() ? selectSectionMark() : markId;
    if (markId.isNull()) {
        return SectionOutcome::kCancelled;
    }
    const std::optional<SectionVolume> volume = volumeOfMark(markId);
    if (!volume) {
        return told(SectionOutcome::kRefused);
    }
    if (!askOptions()) {
        return SectionOutcome::kCancelled;
    }
    try {
        if (const SectionOutcome outcome = createSection(markId, *volume);
            outcome != SectionOutcome::kDone) {
            return told(outcome);
        }
    } catch (const CannotChange&) {
        return refuseAtLock();
    }
    if (!execute()) {
        return SectionOutcome::kCancelled;
    }
    // The section is committed and in place by now, so after a failure it has to be erased
    // explicitly.
    if (!runHidePass()) {
        eraseCreated();
        return told(SectionOutcome::kFailed);
    }
    return SectionOutcome::kDone;
}

AcDbObjectId ZIRNSectionDrawEx::selectSectionMark() {
    setJig(std::make_unique<ZIRNCopyJig>());
    jig().setPromptsFromText(kMarkPrompt);
    return pickEntity(*newSectionMarkSearchContext());
}

AcDbObjectId ZIRNSectionDrawEx::pickEntity(ISearchContext& context) {
    AcGePoint3d point;
    int keyword = ZIRNAbstractJig::kNoKeyword;
    while (jig().dragPoint(point, keyword) != DragResult::kCancelled) {
        if (AcDbObjectId id; pickObject(point, id, context) == PickResult::kFound) {
            return id;
        }
    }
    return {};
}

void ZIRNSectionDrawEx::bindOptionalModules() {
    bindAECCollision();
    bindQmeInterface();
}

bool ZIRNSectionDrawEx::askOptions() {
    // Comes before the dialog, which is told whether the collision module is there. The maker
    // later asks the other module which objects are electrical.
    bindOptionalModules();
    return ser_createSectionDialog(adsw_acadMainWnd(), options_, !aecCollision().isAvailable()) ==
           SectionDialog::kOk;
}

SectionOutcome ZIRNSectionDrawEx::createSection(AcDbObjectId markId, const SectionVolume& volume) {
    SectionDefinition frame = frameOf(volume, upDirectionOfUser());
    frame.mark = markId;
    frame.options = options_;

    // It encloses the transaction in which the maker appends the parts, so an early return or a
    // throw from adoptParts takes those back too.
    Transaction transaction;
    SectionMaker maker(volume, {.database = acdbWorkingDatabase(),
                                .filterFlags = filterFlagsOf(options_),
                                .drawingAngle = frame.ucsAngle,
                                .layers = partLayers_});
    // The ids are added to partIds_, which nothing here empties. A second run would move, and on a
    // cancel erase, the first section's parts as well.
    if (const SectionOutcome outcome = maker.make(partIds_); outcome != SectionOutcome::kDone) {
        return outcome;
    }

    // The cursor holds the section by its reference point, else by the mark's first.
    AcGeMatrix3d toOrigin;
    if (volume.referencePoint) {
        // The parts have the mark's first point on the origin. If the reference point lies at
        // (500, 200, 0) among them, toOrigin moves by (-500, -200, 0) and brings it under the
        // cursor. Without one the matrix stays the identity.
        const AcGeVector3d offset = maker.amongParts(*volume.referencePoint).asVector();
        frame.referencePoint = frame.position + offset;
        toOrigin = AcGeMatrix3d::translation(-offset);
    }
    auto section = acdbNewObject<ZIRNSection>(frame);
    section->transformBy(toOrigin);
    // adoptParts reads this matrix back from the section to shift the parts alike, so it must be
    // set before that call.
    section->setPlacementMatrix(toOrigin);
    applyStyle(*section);
    if (appendToModelSpace(sectionId_, section.get()) != Acad::eOk) {
        return SectionOutcome::kFailed;
    }
    section.close();
    adoptParts(sectionId_, partIds_);
    transaction.commit();
    return SectionOutcome::kDone;
}

void ZIRNSectionDrawEx::applyStyle(ZIRNSection& section) const {
    if (style_.layer.empty()) {
        section.applyProjectDisplaySettings();
    } else {
        section.applyExplicitDisplaySettings(style_.layer, style_.linetype, style_.colour,
                                             style_.labelColour, AcDb::kLnWtByLwDefault);
    }
}

bool ZIRNSectionDrawEx::execute() {
    const std::optional<AcGePoint3d> place = askPlace(partIds_, sectionId_);
    if (!place) {
        eraseCreated();
        return false;
    }
    for (const AcDbObjectId id : createdIds()) {
        if (const auto entity = openCopy<AcDbEntity>(id)) {
            entity->transformBy(AcGeMatrix3d::translation(place->asVector()));
        }
    }
    return true;
}

AcDbObjectIdArray ZIRNSectionDrawEx::createdIds() const {
    AcDbObjectIdArray ids = partIds_;
    ids.append(sectionId_);
    return ids;
}

void ZIRNSectionDrawEx::eraseCreated() const {
    for (const AcDbObjectId id : createdIds()) {
        if (const auto entity = openCopy<AcDbEntity>(id)) {
            entity->erase();
        }
    }
}

bool ZIRNSectionDrawEx::runHidePass() const {
    try {
        // A single part has no other to be hidden by.
        if (options_.option8 && partIds_.length() >= 2) {
            QMHide().hideObjects(partIds_);
        }
        return true;
    } catch (const std::bad_alloc&) {
        return false;
    }
}

SectionOutcome ZIRNSectionDrawEx::told(SectionOutcome outcome) {
    const auto tell = [](const LanguageText& text) { printMessage("\n%s\n", text.text()); };
    if (outcome == SectionOutcome::kEmpty) {
        tell(TextId::kSectionIsEmpty);
    } else if (outcome == SectionOutcome::kFailed) {
        tell(TextId::kSectionFailed);
    } else if (outcome == SectionOutcome::kRefused) {
        tell(TextId::kMarkIsUnusable);
    }
    return outcome;
}

SectionOutcome ZIRNSectionDrawEx::refuseAtLock() {
    vyp_msgbox(adsw_acadMainWnd(), MessageKind::kWarning, TextId::kCannotChangeObject.text());
    return SectionOutcome::kRefused;
}
