/*
 * Reduces an entity to one point and lets the user choose among several objects in a list. Each
 * object is described along the line that the caller gives for it, and the chosen row is led back
 * to its id.
 */
#include "editing/pick/object_choice.h"

#include <algorithm>
#include <span>
#include <vector>

#include "annotations/dim_line/dim_line.h"
#include "annotations/section/section.h"
#include "annotations/section/section_mark.h"
#include "annotations/section/section_part.h"
#include "drawing/database_queries.h"
#include "editing/pick/search_area.h"
#include "parts/part.h"
#include "pathway/walks/search_hit.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/duc/dialogs.h"
#include "platform/records/exchange_record.h"

AcGePoint3d referencePointOf(const AcDbEntity& entity) {
    if (const auto* part = ZIRNPart::cast(&entity)) {
        return part->position();
    }
    if (const auto* dimLine = ZIRNDimLine::cast(&entity)) {
        return dimLine->position();
    }
    if (const auto* sectionPart = ZIRNSectionPart::cast(&entity)) {
        // The point of the section part that lies nearest to the world origin stands for it.
        return sectionPart->closestPointTo(AcGePoint3d::kOrigin);
    }
    if (const auto* section = ZIRNSection::cast(&entity)) {
        return section->position();
    }
    if (const auto* mark = ZIRNSectionMark::cast(&entity)) {
        return mark->position();
    }
    return entityBasePoint(entity);
}

AcDbObjectId chooseObject(const AcDbObjectIdArray& ids, const SightOfObject& sightOf) {
    std::vector<ExchangeRecord> rows;
    AcDbObjectIdArray idOfRow;
    // The limit counts ids before they are tested, so an object that cannot be listed still uses
    // up one of the places.
    for (const AcDbObjectId id :
         std::span(ids).first(std::min(ids.size(), SearchHitChooser::kMostRows))) {
        const std::optional<ReferenceLine> sight = sightOf(id);
        if (const auto description = sight ? describeAlong(*sight, id) : std::nullopt) {
            // Record and id are added together, so that a row number is also an index into
            // `idOfRow`. If the second of three objects has no description, row 1 is the third
            // object.
            description->toRecord(rows.emplace_back());
            idOfRow.append(id);
        }
    }
    // Without rows no dialog appears, and -1 leads to the null id just as an answer outside the
    // list does.
    const int row = rows.empty() ? -1 : duc_chooseFromList(adsw_acadMainWnd(), rows);
    return row >= 0 && row < idOfRow.length() ? idOfRow[row] : AcDbObjectId();
}
