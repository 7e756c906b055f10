#include "sections/section_updater.h"

#include <algorithm>
#include <limits>
#include <set>
#include <unordered_set>
#include <utility>

#include "annotations/dim_line/dim_line.h"
#include "annotations/section/section.h"
#include "drawing/database_queries.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_ids.h"
#include "editing/repair/relink.h"
#include "gs/cut/vertical_volume.h"
#include "parts/part.h"
#include "parts/running_index.h"
#include "platform/host/database/database.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/records/identity_records.h"
#include "store/transaction.h"

namespace {

/// Distances in the picture that differ by no more are the same.
constexpr double kSamePlace = 1;
/// Forgives the rounding of what was turned far from the origin.
constexpr AcGeTol kSameDirection(1e-6);
/// Half a silencer, and more. A label where one now stands goes to the run beside it.
constexpr double kLongestGap = 1000;

/// In the picture. What shows no part of the product has no place for labels, only its extents.
double distanceTo(const ZIRNSectionPart& part, const AcGePoint3d& point) {
    AcGePoint3d nearest = part.closestPointTo(point);
    if (!part.fromTav()) {
        GeometryModel model;
        part.copyModel(model);
        if (const std::optional<AcDbExtents> box = gm_extents(model)) {
            nearest.x = std::clamp(point.x, box->minPoint().x, box->maxPoint().x);
            nearest.y = std::clamp(point.y, box->minPoint().y, box->maxPoint().y);
        }
    }
    return nearest.convert2d().distanceTo(point.convert2d());
}

struct PlaceForLabel {
    ZIRNSectionPart* part = nullptr;
    double distance = std::numeric_limits<double>::infinity();
};

/// Of parts in the same place it is the first.
PlaceForLabel nearestPlace(const std::vector<ZIRNSectionPart*>& parts, const AcGePoint3d& point) {
    PlaceForLabel nearest;
    for (ZIRNSectionPart* part : parts) {
        const double distance = distanceTo(*part, point);
        if (!nearest.part || distance < nearest.distance - kSamePlace) {
            nearest = {part, distance};
        }
    }
    return nearest;
}

void moveLabel(ZIRNDimLine& label, AcDbObjectId oldPart, ZIRNSectionPart& successor) {
    if (!successor.addReference(label.objectId())) {
        // It measured two inserts of a block, or two runs, of which one is left.
        label.removeAttached(oldPart);
        return;
    }
    const AcGePoint3d attachPoint = label.getAttachPoint(oldPart);
    label.replaceAttached(oldPart, successor.objectId());
    if (successor.fromTav()) {
        label.setAttachPoint(successor.objectId(), successor.closestPointTo(attachPoint));
    }
}

/// Whether the frame of a polygon section lies as the mark does, though the section was turned.
bool isTurnedWith(const SectionMarkData& mark, const ZIRNSection& section) {
    const AcGePoint3dArray& frame = section.lowerOutline();
    if (frame.length() < 2) {
        return false;
    }
    const AcGeVector3d side = mark.outline[1] - mark.outline[0];
    const AcGeVector3d turned = section.placementMatrix() * side;
    return (frame[1] - frame[0]).isCodirectionalTo(side, kSameDirection) &&
           !turned.isCodirectionalTo(side, kSameDirection);
}

/// A label shows its part's values, so it is drawn anew even where it stays.
void refreshLabels(const ZIRNSectionPart& part) {
    for (const AcDbObjectId id : referencesOf(part)) {
        if (ZIRNDimLine* label = writeLive<ZIRNDimLine>(id, OnLock::kRefuse)) {
            label->setAttachPoint(part.objectId(),
                                  part.closestPointTo(label->getAttachPoint(part.objectId())));
            label->recordGraphicsModified();
        }
    }
}

/// The user may expect the drawing that is open.
void tellSource(const ModelDrawing& model) {
    if (model.database() != acdbWorkingDatabase()) {
        printMessage("\n%s\n",
                     formatText(TextId::kUpdatedFrom.text(), getDrawingFileName(model.database())));
    }
}

}  // namespace

SectionUpdater::SectionUpdater(AcDbObjectId sectionId, const SectionUpdateOptions& options,
                               SectionPartLayers layers)
    : sectionId_(sectionId), options_(options), layers_(std::move(layers)) {}

SectionOutcome SectionUpdater::run() {
    Transaction transaction;
    ZIRNSection* section = writeLive<ZIRNSection>(sectionId_, OnLock::kRefuse);
    if (!section) {
        return SectionOutcome::kRefused;
    }
    ModelDrawing model(*section);
    const std::optional<SectionVolume> volume = volumeOfMark(model.markId());
    // The frame of a section cannot become one of the other kind.
    if (!volume || volume->isPolygon != section->isPlanSection()) {
        return SectionOutcome::kRefused;
    }
    mark_ = *volume;

    const bool isTurnedBack = options_.rebuildParts && section->isMirrored();
    SectionOutcome outcome = SectionOutcome::kDone;
    if (options_.rebuildParts) {
        outcome = rebuild(*section, model);
    } else {
        refresh(model);
    }
    if (outcome == SectionOutcome::kDone || outcome == SectionOutcome::kEmpty) {
        if (outcome == SectionOutcome::kEmpty || lostLabelCount_ > 0) {
            fileWithoutOwnMark_ = model.fileWithoutOwnMark(*section);
        }
        noteShownDrawing(*section, *model.database());
        if (options_.updateFromMark) {
            section->setLabel(mark_.label);
        }
        if (isTurnedBack) {
            section->resetPositions();  // The title is centred by its width.
        }
        transaction.commit();
        tellSource(model);
    }
    return outcome;
}

SectionUpdater::OldParts SectionUpdater::findParts() const {
    AcDbObjectIdArray ids;
    collectModelSpaceIds(ids, ZIRNSectionPart::desc());
    OldParts parts;
    for (const AcDbObjectId id : ids) {
        if (const auto* part = readLive<ZIRNSectionPart>(id);
            part && part->section() == sectionId_) {
            parts.push_back(part);
        }
    }
    return parts;
}

std::vector<SectionUpdater::PartAndSource> SectionUpdater::withSources(const OldParts& parts,
                                                                       ModelDrawing& model) {
    model.expectNoDeliveryIn(parts);
    std::vector<PartAndSource> found;
    for (const ZIRNSectionPart* part : parts) {
        found.push_back({part, model.sourceOf(*part), model.drawingOf(*part)});
    }
    return found;
}

SectionOutcome SectionUpdater::rebuild(ZIRNSection& section, ModelDrawing& model) {
    const OldParts oldParts = findParts();
    // A lock is to be told before the long work, not after it.
    for (const ZIRNSectionPart* old : oldParts) {
        mustChange(*old);
    }
    SectionMaker maker(mark_, {.database = model.database(),
                               .filterFlags = filterFlagsOf(section.getOptions()),
                               .drawingAngle = section.ucsAngle(),
                               .layers = layers_});
    const SectionOutcome outcome = maker.make(partIds_);
    if (outcome != SectionOutcome::kDone && outcome != SectionOutcome::kEmpty) {
        return outcome;
    }

    const bool wasMirrored = turnBack(section);
    holdInPlace(section);
    section.setLevels(mark_.depth, mark_.lowerLevel, mark_.upperLevel);
    if (options_.updateFromMark || wasMirrored) {
        section.setOutlines(sectionLineAt(mark_, mark_.upperLevel, worldToPlace(section)),
                            sectionLineAt(mark_, mark_.lowerLevel, worldToPlace(section)));
    }
    if (mark_.referencePoint) {
        section.setReferencePoint(section.placementMatrix() *
                                  maker.amongParts(*mark_.referencePoint));
    } else {
        section.clearReferencePoint();
    }
    adoptParts(sectionId_, partIds_);
    const SectionPartsBySource newParts = newPartsBySource(model);
    std::set<const AcDbDatabase*> shownNow;
    for (const auto& [source, parts] : newParts) {
        shownNow.insert(source.database());
    }
    model.expectDeliveriesAmong(shownNow);
    replace(withSources(oldParts, model), newParts);
    return outcome;
}

SectionPartsBySource SectionUpdater::newPartsBySource(ModelDrawing& model) const {
    SectionPartsBySource parts;
    for (const AcDbObjectId id : partIds_) {
        ZIRNSectionPart& part = *actrWrite<ZIRNSectionPart>(id);
        if (const AcDbObjectId source = model.sourceOf(part); !source.isNull()) {
            parts[source].push_back(&part);
        }
    }
    return parts;
}

void SectionUpdater::replace(const std::vector<PartAndSource>& oldParts,
                             SectionPartsBySource newParts) {
    const ContinuedRuns runs(newParts);
    std::unordered_set<AcDbObjectId> shownBefore;
    for (const PartAndSource& old : oldParts) {
        shownBefore.insert(old.source);
    }
    for (const auto& [part, source, drawing] : oldParts) {
        const Parts& successors = newParts[source];
        Parts heirs = successors;
        Parts pieces;
        for (const AcDbObjectId id : runs.of(*part, source, drawing)) {
            const Parts& ofPiece = newParts[id];
            pieces.insert(pieces.end(), ofPiece.begin(), ofPiece.end());
            if (!shownBefore.contains(id)) {
                heirs.insert(heirs.end(), ofPiece.begin(), ofPiece.end());
            }
        }
        bequeath(*part, heirs);
        retire(*part, successors, pieces);
    }
}

void SectionUpdater::bequeath(const ZIRNSectionPart& old, const Parts& heirs) const {
    for (ZIRNSectionPart* heir : heirs) {
        if (!options_.takeNewSourceData && old.fromTav()) {
            heir->setSourceVariables(old.getSourceVariables());
        }
        if (!layers_.areNamed() && !vyp_isProjectOpen()) {
            heir->takeLookOf(old);
        }
    }
}

/// Erases an old part. Its labels go over to the pieces that its run has become, else to the new
/// parts of its source, or go with it.
void SectionUpdater::retire(const ZIRNSectionPart& old, const Parts& successors,
                            const Parts& pieces) {
    AcDbObjectIdArray lost;
    for (const AcDbObjectId id : referencesOf(old)) {
        ZIRNDimLine* label = writeLive<ZIRNDimLine>(id, OnLock::kRefuse);
        if (!label) {
            continue;
        }
        const AcGePoint3d attachPoint = label->getAttachPoint(old.objectId());
        PlaceForLabel place = nearestPlace(pieces, attachPoint);
        if (place.distance > kLongestGap) {
            place = nearestPlace(successors, attachPoint);
        }
        if (place.part) {
            moveLabel(*label, old.objectId(), *place.part);
        } else {
            lost.append(id);
        }
    }
    eraseDimLines(lost, OnLock::kRefuse);
    lostLabelCount_ += lost.length();
    mustChange(old).erase();
}

void SectionUpdater::refresh(ModelDrawing& model) {
    for (const auto& [part, source, drawing] : withSources(findParts(), model)) {
        if (source.isNull()) {
            continue;
        }
        partIds_.append(part->objectId());
        if (AcDbObjectPointer<ZIRNPart>(source)) {
            mustChange(*part).copySourceData(source);
            refreshLabels(*part);
        }
        if (RunningIndexRecord index; getObjectRunningIndex(source, index)) {
            mustChange(*part).setRunningIndex(index);
        }
    }
}

AcGeMatrix3d SectionUpdater::worldToPlace(const ZIRNSection& section) const {
    return section.placementMatrix() *
           AcGeMatrix3d::translation(-mark_.outline.first().asVector()) *
           worldToView(mark_, section.ucsAngle());
}

/// What is cut shows already that the mark was mirrored and, seen from above, that it was turned.
/// The section must not do the same again. True after a reflection.
bool SectionUpdater::turnBack(ZIRNSection& section) const {
    const bool wasMirrored = section.isMirrored();
    if (mark_.isPolygon && (wasMirrored || isTurnedWith(mark_, section))) {
        // One that was enlarged stays so.
        section.setPlacementMatrix(AcGeMatrix3d::scaling(section.placementMatrix().scale()));
    } else if (wasMirrored) {
        section.mirrorBack();
    }
    return wasMirrored;
}

/// The mark may have been raised, turned or mirrored since the last update. The middle of its first
/// side stays where the frame has it, and all that is cut comes to lie about that.
void SectionUpdater::holdInPlace(ZIRNSection& section) const {
    const AcGePoint3dArray& frame = section.lowerOutline();
    if (frame.length() < 2) {
        return;
    }
    const AcGePoint3dArray line = sectionLineAt(mark_, section.lowerLevel(), worldToPlace(section));
    const AcGeVector3d offset = midpoint(frame[0], frame[1]) - midpoint(line[0], line[1]);
    if (offset.length() > VerticalVolume::kSkin) {
        section.setPlacementMatrix(AcGeMatrix3d::translation(offset) * section.placementMatrix());
    }
}
