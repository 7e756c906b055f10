/*
 * Applies a new size, serie or insulation to drawn parts and makes the surroundings fit.
 * Everything happens in one transaction: first all the given parts change while their neighbours
 * are gathered, then the neighbours are refitted, and last the grilles are fixed and the network
 * check is settled. Each failing return leaves before the commit, which is what undoes the work
 * done so far. The two dialog actions fill the options from a record and come in through
 * `applyOrTell`.
 */
#include "editing/properties/design_change.h"

#include <algorithm>
#include <cstdint>

#include "annotations/dim_line/dim_line_refresh.h"
#include "drawing/text/text_ids.h"
#include "editing/repair/network_check.h"
#include "pathway/segment/grille_fix.h"
#include "pathway/segment/segment.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/duc/part_dialogs.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/zor/messages.h"
#include "project/project.h"
#include "store/transaction.h"

namespace {

/// With the thickness that belongs to the part's size. A key that the catalogue lacks stays.
SerieKey fittedInsulation(const SerieKey& key, const ZIRNPathwayObject& part) {
    // The size is read from the part, so a new size must be set before this is called.
    const SerieKind kind = serieKindOf(part.systemType());
    if (key.isInsulated() && !ser_insulationName(kind, key)) {
        return key;
    }
    return ser_completeInsulationKey(kind, part.getDuctSize(), key);
}

bool hasSerie(const ZIRNPathwayObject& run, const vyldesignoptionstype& options) {
    // The options hold the code in a field of limited length. The part's code is cut the same way,
    // or a longer one would never count as equal.
    return options.serieCode.str() == options.serieCode.cutToFit(run.getProductCode());
}

SerieKey chosenInsulation(const ZIRNPathwayObject& part, const vyldesignoptionstype& options) {
    // With `serieSet` at 0 the empty key is returned, which takes the insulation off.
    return options.serieSet != 0 ? fittedInsulation(options.serieKey, part) : SerieKey();
}

/// Such a part, and what is fitted to it, stays as it is.
bool isSoAlready(const ZIRNPathwayObject& part, const vyldesignoptionstype& options,
                 DesignChange kind) {
    if (kind == DesignChange::kInsulation) {
        // The fitted key is compared, not the one chosen, so a part with the right serie but the
        // thickness of another size still gets changed.
        return chosenInsulation(part, options) == part.serieKey();
    }
    return part.getDuctSize() == options.size && hasSerie(part, options) &&
           part.lockFlags() == options.lockFlags;
}

bool changeSizeAndSerie(ZIRNPathwaySegment& run, const vyldesignoptionstype& options) {
    // Size first: both the insulation below and the final `redimension` work from it. The result
    // of the latter decides whether the whole change stands.
    run.setDuctSize(options.size);
    if (!hasSerie(run, options)) {
        run.setProductCode(options.serieCode.str());
    }
    run.setProductKey({});
    run.setLockFlags(static_cast<std::uint8_t>(options.lockFlags));
    const SerieKey insulation = run.serieKey();
    // The serie of the insulation is kept and only fitted to the new size; a key without
    // insulation is replaced by an empty one.
    run.setSerieKey(insulation.isInsulated() ? fittedInsulation(insulation, run) : SerieKey());
    return run.redimension();
}

void appendNeighbours(const ZIRNPathwayObject& part, AcDbObjectIdArray& neighbours) {
    part.getConnections(neighbours);
    // Collars sit on a run without being among its connections.
    part.getAttachedConnectors(neighbours);
}

void markAttachedAccessoriesModified(const ZIRNPathwayObject& part) {
    AcDbObjectIdArray accessories;
    part.getAttachedAccessories(accessories);
    for (const AcDbObjectId id : accessories) {
        if (auto* accessory = writeLive<AcDbEntity>(id)) {
            accessory->recordGraphicsModified();
        }
    }
}

void refitNeighbour(ZIRNPathwayObject& neighbour, const vyldesignoptionstype& options,
                    DesignChange kind) {
    // With a new size the neighbour takes over the locks of the options; with new insulation it
    // gets its own back.
    const auto locks = static_cast<std::uint8_t>(
        kind == DesignChange::kSizeAndSerie ? options.lockFlags : neighbour.lockFlags());
    // No lock is set while the neighbour adapts, so none can hold it to its old size. If its flags
    // were 3 and only insulation changes, they go from 3 to 0 and back to 3.
    neighbour.setLockFlags(0);
    neighbour.redimension(/*align=*/true);
    neighbour.setLockFlags(locks);
    refreshReferencingDimLines(neighbour.objectId(), /*applyFormat=*/false);
    markAttachedAccessoriesModified(neighbour);
}

bool applyOrTell(AcDbObjectId id, const vyldesignoptionstype& options, DesignChange kind,
                 const LanguageText& failure) {
    const bool isApplied = applyDesignChange({id}, options, kind);
    if (!isApplied) {
        vyp_msgbox(adsw_acadMainWnd(), MessageKind::kWarning, failure.text());
    }
    return isApplied;
}

}  // namespace

bool applyDesignChange(const AcDbObjectIdArray& ids, const vyldesignoptionstype& options,
                       DesignChange kind) {
    // Without a project there is nothing to change, and that counts as success, so no warning
    // appears.
    if (!ZIRNProject::ofDatabase()) {
        return true;
    }
    Transaction transaction;
    FixGrilles grilles;
    NetworkCheck check(NetworkCheck::Runs::kKeepDirection);
    AcDbObjectIdArray neighbours;
    for (const AcDbObjectId id : ids) {
        AcDbEntity* entity = writeLive<AcDbEntity>(id);
        if (!entity) {
            return false;
        }
        ZIRNPathwayObject* part = ZIRNPathwayObject::cast(entity);
        ZIRNPathwaySegment* run = ZIRNPathwaySegment::cast(entity);
        // A size change needs a run, insulation any pathway part. Whatever is skipped here adds no
        // neighbours either.
        if (!(kind == DesignChange::kInsulation ? part : run) ||
            isSoAlready(*part, options, kind)) {
            continue;
        }
        // In both loops the check gets to know a part before the part is altered.
        check.watch(*part);
        if (kind == DesignChange::kInsulation) {
            part->setSerieKey(chosenInsulation(*part, options));
            part->redimension();
        } else if (!changeSizeAndSerie(*run, options)) {
            return false;
        }
        grilles.add(part);
        // Given parts can land in this list too. When runs A and B are connected and both are
        // given, each may be refitted as the neighbour of the other.
        appendNeighbours(*part, neighbours);
        refreshReferencingDimLines(id, /*applyFormat=*/false);
    }
    // A loop of its own, so that a fitting between two given runs meets the new size on both
    // sides.
    for (const AcDbObjectId id : neighbours) {
        // Null for a neighbour that cannot be written or is no pathway part; unlike a given part,
        // it does not stop the change.
        if (auto* neighbour = writeLive<ZIRNPathwayObject>(id)) {
            check.watch(*neighbour);
            refitNeighbour(*neighbour, options, kind);
        }
    }
    grilles.fix();
    // A true answer rejects the change, and the return skips the commit.
    if (check.settle()) {
        return false;
    }
    transaction.commit();
    return true;
}

bool changeSizeAndSeries(const dwptype& record, AcDbObjectId id) {
    vyldesignoptionstype options{.size = record.size, .lockFlags = record.lockFlags};
    options.serieCode = record.productCode.str();
    // A cancel ends the expression here, so the warning is only given for a choice that could not
    // be applied.
    return vyldlg_select_series_and_size(adsw_acadMainWnd(), record.systemType, options) ==
               SelectionCode::kChosen &&
           applyOrTell(id, options, DesignChange::kSizeAndSerie, TextId::kSizeNotChanged);
}

bool changeInsulationSeries(const dwptype& record, AcDbObjectId id) {
    vyldesignoptionstype options{
        .size = record.size, .serieSet = record.serieSet, .serieKey = record.serieKey};
    return vyldlg_select_insu(adsw_acadMainWnd(), record.systemType, options) ==
               SelectionCode::kChosen &&
           applyOrTell(id, options, DesignChange::kInsulation, TextId::kInsulationNotChanged);
}
