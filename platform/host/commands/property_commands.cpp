/*
 * Changes properties of the selected entities in two phases. First each answer becomes a function
 * that holds the value to set, until Enter ends the questions. Then every entity that editEach
 * passes on gets these functions in the order of the answers. A wrong answer thus fails the
 * command before any entity has been touched.
 */
#include "platform/host/commands/entity_edits.h"
#include "platform/host/commands/property_prompts.h"
#include "platform/host/commands/selection_prompt.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/arc.h"
#include "platform/host/database/entities/circle.h"
#include "platform/host/database/entities/line.h"
#include "platform/host/database/entities/point.h"
#include "platform/host/database/entities/polyline.h"
#include "platform/host/database/entities/text.h"
#include "platform/host/editor/internal/built_in_command.h"

// CHPROP, which changes the common properties of entities.

namespace {

using Change = std::function<Acad::ErrorStatus(AcDbEntity&)>;

/// An entity of none of these classes stays as it is.
template <class... Extruded>
Change thicknessChange(double thickness) {
    // The fold tries a cast to each listed class in turn, and a cast to the wrong class gives
    // null, which `set` passes over. An arc takes its thickness through the AcDbArc cast.
    return [thickness](AcDbEntity& entity) {
        const auto set = [&](auto* extruded) {
            if (extruded) {
                extruded->setThickness(thickness);
            }
        };
        (set(Extruded::cast(&entity)), ...);
        // Success even if no class matched, so that the changes after this one still reach the
        // entity.
        return Acad::eOk;
    };
}

// The value is asked for while the function is being made, once for the whole selection and not
// per entity. The comparisons need the exact spelling of the keywords in askProperty.
Change askChange(const std::string& property) {
    if (property == "Color") {
        return [color = askColor(Inheritance::kAllowed)](AcDbEntity& entity) {
            return entity.setColor(color);
        };
    }
    if (property == "LAyer") {
        const AcDbObjectId layer =
            existingRecord(currentDrawing().layerTableId(), askWord("Layer: "), "layer");
        return [layer](AcDbEntity& entity) { return entity.setLayer(layer); };
    }
    if (property == "LType") {
        return [linetype = askLinetype(Inheritance::kAllowed)](AcDbEntity& entity) {
            return entity.setLinetype(linetype);
        };
    }
    if (property == "LWeight") {
        return [weight = askLineWeight(Inheritance::kAllowed)](AcDbEntity& entity) {
            return entity.setLineWeight(weight);
        };
    }
    if (property == "Thickness") {
        return thicknessChange<AcDbLine, AcDbPolyline, AcDbArc, AcDbCircle, AcDbPoint, AcDbText>(
            askReal("Thickness: "));
    }
    // Reached without a test, for ltScale. A keyword added to askProperty needs its own branch
    // above, or it would end up here.
    return [scale = askPositiveReal("Linetype scale: ")](AcDbEntity& entity) {
        return entity.setLinetypeScale(scale);
    };
}

std::string askProperty() {
    // The last argument is the answer for Enter; the empty text ends the loop in changeProperties.
    return askKeyword("Property [Color/LAyer/LType/ltScale/LWeight/Thickness] <end>: ",
                      "Color LAyer LType ltScale LWeight Thickness", "");
}

void changeProperties() {
    const auto selection = askSelection();
    std::vector<Change> changes;
    for (std::string property = askProperty(); !property.empty(); property = askProperty()) {
        changes.push_back(askChange(property));
    }
    if (changes.empty()) {
        return;
    }
    editEach(selection, "a property setter", [&](AcDbEntity& entity) {
        for (const Change& change : changes) {
            // The first refusal ends the work on this entity: its status goes to editEach and the
            // remaining changes are not tried on it.
            if (const Acad::ErrorStatus status = change(entity); status != Acad::eOk) {
                return status;
            }
        }
        return Acad::eOk;
    });
}

const BuiltInCommands kCommands{{"CHPROP", changeProperties}};

}  // namespace
