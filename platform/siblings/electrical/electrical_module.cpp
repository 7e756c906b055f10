/*
 * Registers the electrical module with the host and answers its exported questions about boxes.
 * Nearly all questions go through `readBox`, which accepts an id or an open entity and yields
 * nothing for what is no box; each export turns that into its own kind of no: foreign, 0 or -1.
 * The narrower exports first test the type and then hand over to the general ones. Loading must
 * come first, since it registers the class that the casts and new boxes depend on.
 */
#include "platform/siblings/electrical/electrical_module.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_stack.h"
#include "platform/host/editor/dynamic_linker.h"
#include "platform/libraries/qgeom/building.h"
#include "platform/libraries/qgeom/intersection.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/siblings/electrical/attribute_interface.h"
#include "platform/siblings/electrical/electrical_box.h"

namespace {

// Unloading removes the commands by this name, so both places must use the same one.
constexpr std::string_view kCommandGroup = "KorvexElectrical";

bool isCableTray(int type) {
    // Relies on the tray types having adjoining numbers, 11 to 13.
    return type >= QmeType::kCableTray && type <= QmeType::kCableTrayBranch;
}

bool isKnown(int type) {
    // `kForeign` is missing on purpose: it is the answer for entities that are no box, so no box
    // may carry it.
    return isCableTray(type) || type == QmeType::kDevice || type == QmeType::kSwitchboard ||
           type == QmeType::kConduit;
}

/// What `read` makes of the box; nothing for any other entity.
template <class Read>
auto readBox(QmeEntity entity, Read read) {
    // Opened only for an id; an entity that the caller already holds is used as it is. The pointer
    // closes the box when this function ends.
    AcDbObjectPointer<QmeBox> opened;
    if (!entity.entity) {
        opened.open(entity.id);
    }
    const QmeBox* box = entity.entity ? QmeBox::cast(entity.entity) : opened.get();
    // `std::optional` deduces a plain value here, so a block that `read` returns by reference is
    // copied and outlives the closing of the box.
    return box ? std::optional(std::invoke(read, *box)) : std::nullopt;
}

/// The block without its skin.
AcGeBoundBlock3d coreOf(const AcGeBoundBlock3d& block) {
    AcGePoint3d base = block.base();
    auto edges = block.edges();
    for (AcGeVector3d& edge : edges) {
        // Half the edge is the most that can go from each end, so a thin edge shrinks to nothing
        // instead of turning round. Were the depth 1, an edge of 10 would become 8 and one of 1.5
        // would become 0.
        const AcGeVector3d skin = edge.normal() * std::min(kTouchingDepth, edge.length() / 2);
        base += skin;
        edge -= 2 * skin;
    }
    return {base, edges[0], edges[1], edges[2]};
}

/// They meet, but neither reaches into the other.
bool touch(const AcGeBoundBlock3d& first, const AcGeBoundBlock3d& second) {
    // The tolerance lets blocks with a tiny gap still meet, and the core lets them overlap by no
    // more than the skin.
    return !first.isDisjoint(second, AcGeTol(kTouchingDepth)) && coreOf(first).isDisjoint(second);
}

/// Its work is done once the host has loaded the module to find it.
void loadCommand() {}

}  // namespace

MODULE_EXPORT AcRx::AppRetCode acrxEntryPoint(AcRx::AppMsgCode message, void* packet) {
    if (message == AcRx::kInitAppMsg) {
        acrxUnlockApplication(packet);
        acrxRegisterAppMDIAware(packet);
        // Done before anyone can connect, so that a new load starts with the default version and
        // texts.
        resetAttributeInterface();
        QmeBox::rxInit();
        // The host's class tree has to be rebuilt after `rxInit`, or the new class would not take
        // part in casts.
        acrxBuildClassHierarchy();
        acedRegCmds()->addCommand(kCommandGroup, "ZIRNLOADE", "ZIRNLOADE", ACRX_CMD_MODAL,
                                  loadCommand);
    } else if (message == AcRx::kUnloadAppMsg) {
        // Command and class point into this module's code, so both must go before the host drops
        // it.
        acedRegCmds()->removeGroup(kCommandGroup);
        deleteAcRxClass(QmeBox::desc());
    }
    return AcRx::kRetOK;
}

int qme_get_entity_type(QmeEntity entity) {
    return readBox(entity, &QmeBox::type).value_or(QmeType::kForeign);
}

int qme_is_ctray_entity(QmeEntity entity) {
    return isCableTray(qme_get_entity_type(entity));
}

int qme_is_section_entity(QmeEntity entity) {
    const int type = qme_get_entity_type(entity);
    return isCableTray(type) || type == QmeType::kConduit;
}

int qme_entity_inside(QmeEntity entity, const AcGeBoundBlock3d& volume) {
    const auto block = readBox(entity, &QmeBox::block);
    // Blocks that merely touch are not disjoint, which is why touching counts as inside.
    return block && !block->isDisjoint(volume);
}

int qme_ctray_inside(QmeEntity entity, const AcGeBoundBlock3d& volume) {
    return qme_is_ctray_entity(entity) && qme_entity_inside(entity, volume);
}

int qme_ctrays_are_connected(QmeEntity first, QmeEntity second) {
    // The type tests come first because only a box can pass them; that makes it valid to
    // dereference both results of `readBox`.
    return qme_is_ctray_entity(first) && qme_is_ctray_entity(second) &&
           touch(*readBox(first, &QmeBox::block), *readBox(second, &QmeBox::block));
}

int qme_get_collision_model(QmeEntity entity, gm_model& model) {
    const auto faces = readBox(entity, &QmeBox::faces);
    // Leaves the model untouched when there is no box.
    if (!faces) {
        return -1;
    }
    for (const QmeBox::Face& face : *faces) {
        gm_addFace(model, face);
    }
    return 0;
}

int qme_get_section_model(QmeEntity entity, gm_model& model) {
    return qme_is_section_entity(entity) ? qme_get_collision_model(entity, model) : -1;
}

int qme_get_ctray_for_qmcc(QmeEntity entity, gm_model& model) {
    return qme_is_ctray_entity(entity) ? qme_get_collision_model(entity, model) : -1;
}

void qme_get_voidprovision_options_uc(ElectricalVoidOptions& options) {
    vypvoidprovisiondatatype project;
    vyp_get_voids_provision(project);
    options.clear();
    // Takes as many leading values as the target holds. Places 6 and 7 go to fields of their own
    // below, so the project's list must have at least eight.
    options.values.assign(project.values.first(options.values.size()));
    options.setting1 = project.values[6];
    options.setting2 = project.values[7];
    options.ventilation = project.ventilation.str();
    options.piping = project.piping.str();
    options.plumbing = project.plumbing.str();
    options.sprinkler = project.sprinkler.str();
    options.electrical = project.electrical.str();
}

void qme_add_box(AcDbDatabase& database, int type, const AcGeBoundBlock3d& box, AcDbObjectId& id) {
    // Cleared first, so that each way out without a box leaves a null id.
    id = {};
    const AcDbObjectPointer<AcDbBlockTableRecord> space(database.modelSpaceId(), AcDb::kForWrite);
    if (space && isKnown(type)) {
        const auto entity = acdbNewObject<QmeBox>(type, box);
        // The defaults come from the target database and are set before the box joins it;
        // appending then fills in the id.
        entity->setDatabaseDefaults(&database);
        space->appendAcDbEntity(id, entity.get());
    }
}
