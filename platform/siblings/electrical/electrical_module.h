#pragma once

// The exports of the electrical module, whose objects are all boxes of some type. The command
// ZIRNLOADE makes the host load it. Nobody links to it; bind the exports by name:
//
//     win::findExport<decltype(qme_get_entity_type)>(module, "qme_get_entity_type")

#include <string_view>

#include "platform/host/database/object_id.h"
#include "platform/records/electrical_interface.h"
#include "platform/records/geometry_records.h"
#include "platform/records/project_records.h"
#include "platform/windows/exports.h"

class AcDbDatabase;
class AcDbEntity;
class AcGeBoundBlock3d;

namespace QmeType {
constexpr int kForeign = 0;
constexpr int kCableTray = 11;
constexpr int kCableTrayBend = 12;
constexpr int kCableTrayBranch = 13;
constexpr int kDevice = 21;
constexpr int kSwitchboard = 32;
constexpr int kConduit = 33;
}  // namespace QmeType

/// An entity by its id, or by pointer for a caller that holds it open.
struct QmeEntity {
    QmeEntity(AcDbObjectId id) : id(id) {}
    QmeEntity(const AcDbEntity* entity) : entity(entity) {}

    AcDbObjectId id;
    const AcDbEntity* entity = nullptr;
};

/// A `QmeType`.
MODULE_EXPORT int qme_get_entity_type(QmeEntity entity);

// Above 0 is yes. To touch counts as to be inside.
MODULE_EXPORT int qme_is_ctray_entity(QmeEntity entity);
/// Cable trays and conduits: they draw their sections themselves.
MODULE_EXPORT int qme_is_section_entity(QmeEntity entity);
MODULE_EXPORT int qme_entity_inside(QmeEntity entity, const AcGeBoundBlock3d& volume);
MODULE_EXPORT int qme_ctray_inside(QmeEntity entity, const AcGeBoundBlock3d& volume);
/// Trays that touch without overlapping.
MODULE_EXPORT int qme_ctrays_are_connected(QmeEntity first, QmeEntity second);

// These append the six faces of the box as polygons, in world coordinates. 0 is success.
MODULE_EXPORT int qme_get_collision_model(QmeEntity entity, gm_model& model);
MODULE_EXPORT int qme_get_section_model(QmeEntity entity, gm_model& model);
MODULE_EXPORT int qme_get_ctray_for_qmcc(QmeEntity entity, gm_model& model);

/// The open project's options, in this module's form.
MODULE_EXPORT void qme_get_voidprovision_options_uc(ElectricalVoidOptions& options);

/// Fills the table for the programming interface and answers 0, if that is the module's version.
MODULE_EXPORT int qmeif_connect_interface(ElectricalFunctions* functions, std::int32_t version);
/// Lets the module play another release, which refuses the main module, until it is unloaded.
MODULE_EXPORT void qme_set_interface_version(std::int32_t version);

/// Puts a box into model space. The id is null when the type is none of the module's or the drawing
/// refuses.
MODULE_EXPORT void qme_add_box(AcDbDatabase& database, int type, const AcGeBoundBlock3d& box,
                               AcDbObjectId& id);

/// All of the above, for who must know that a name means one of them.
inline constexpr std::string_view kElectricalModuleExports[] = {
    "qme_get_entity_type",
    "qme_is_ctray_entity",
    "qme_is_section_entity",
    "qme_entity_inside",
    "qme_ctray_inside",
    "qme_ctrays_are_connected",
    "qme_get_collision_model",
    "qme_get_section_model",
    "qme_get_ctray_for_qmcc",
    "qme_get_voidprovision_options_uc",
    "qmeif_connect_interface",
    "qme_set_interface_version",
    "qme_add_box",
};
