// AUDIT: finds the entities that name a table record which is gone.

#include <functional>
#include <string>
#include <vector>

#include "platform/host/commands/property_prompts.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/annotations/dimension.h"
#include "platform/host/database/entities/annotations/mtext.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"

namespace {

struct Fault {
    std::string what;
    /// Gets the entity of the block, open for write.
    std::function<Acad::ErrorStatus(AcDbEntity&)> fix;
};
using Faults = std::vector<Fault>;

template <class Record>
bool isGone(AcDbObjectId record) {
    return record.database() != &currentDrawing() || !AcDbObjectPointer<Record>(record);
}

/// Null stands for ByLayer or Standard.
template <class Record>
bool isNamedButGone(AcDbObjectId record) {
    return !record.isNull() && isGone<Record>(record);
}

// The setters of `AcDbEntity` itself are called, since a module's override would go on to change
// its own fields.
void checkCommonData(const AcDbEntity& entity, Faults& faults) {
    if (isGone<AcDbLayerTableRecord>(entity.layerId())) {
        faults.push_back({"layer", [](AcDbEntity& faulty) {
                              return faulty.AcDbEntity::setLayer(currentDrawing().layerZero());
                          }});
    }
    if (isNamedButGone<AcDbLinetypeTableRecord>(entity.linetypeId())) {
        faults.push_back({"linetype", [](AcDbEntity& faulty) {
                              const AcDbObjectId byLayer = currentDrawing().byLayerLinetype();
                              return faulty.AcDbEntity::setLinetype(byLayer);
                          }});
    }
}

template <class Text>
void checkTextStyle(const AcDbEntity& entity, Faults& faults) {
    const Text* text = Text::cast(&entity);
    if (text && isNamedButGone<AcDbTextStyleTableRecord>(text->textStyle())) {
        faults.push_back({"text style", [](AcDbEntity& faulty) {
                              const AcDbObjectId styles = currentDrawing().textStyleTableId();
                              Text::cast(&faulty)->setTextStyle(acdbSymbolId(styles, "Standard"));
                              return Acad::eOk;
                          }});
    }
}

bool hasLostItsBlock(const AcDbEntity& entity) {
    if (const auto* reference = AcDbBlockReference::cast(&entity)) {
        return isGone<AcDbBlockTableRecord>(reference->blockTableRecord());
    }
    const auto* dimension = AcDbDimension::cast(&entity);
    return dimension && isGone<AcDbBlockTableRecord>(dimension->dimBlockId());
}

Faults faultsOf(const AcDbEntity& entity) {
    if (hasLostItsBlock(entity)) {
        return {{"block", [](AcDbEntity& faulty) { return faulty.erase(); }}};
    }
    Faults faults;
    checkCommonData(entity, faults);
    checkTextStyle<AcDbText>(entity, faults);
    checkTextStyle<AcDbMText>(entity, faults);

    const auto* reference = AcDbBlockReference::cast(&entity);
    for (std::size_t index = 0; reference && index < reference->attributeCount(); ++index) {
        for (const Fault& fault : faultsOf(reference->attributeAt(index))) {
            faults.push_back({"attribute's " + fault.what, [=](AcDbEntity& owner) {
                                  auto* holder = AcDbBlockReference::cast(&owner);
                                  return fault.fix(holder->editAttributeAt(index));
                              }});
        }
    }
    return faults;
}

Faults faultsOf(AcDbObjectId id) {
    const AcDbObjectPointer<AcDbEntity> entity(id);
    return entity && !entity->isAProxy() ? faultsOf(*entity) : Faults();
}

bool fix(AcDbObjectId id, const Fault& fault) {
    const AcDbObjectPointer<AcDbEntity> entity(id, AcDb::kForWrite, /*openErased=*/false,
                                               /*openOnLockedLayer=*/true);
    return entity && fault.fix(*entity) == Acad::eOk;
}

void audit() {
    const bool fixes = askYesOrNo("Fix any errors detected? [Yes/No] <No>: ", false);
    std::size_t found = 0;
    std::size_t fixed = 0;
    for (const AcDbObjectId block : recordsOf(currentDrawing().blockTableId())) {
        const AcDbObjectIdArray entities = AcDbObjectPointer<AcDbObject>(block)->memberIds();
        for (const AcDbObjectId id : entities) {
            for (const Fault& fault : faultsOf(id)) {
                printLine(std::string(id.objectClass()->name()) + ' ' + id.handle().ascii() +
                          ": its " + fault.what + " is gone.");
                ++found;
                fixed += fixes && fix(id, fault);
            }
        }
    }
    printLine(std::to_string(found) + (found == 1 ? " fault found, " : " faults found, ") +
              std::to_string(fixed) + " fixed.");
}

const BuiltInCommands kCommands{{"AUDIT", audit}};

}  // namespace
