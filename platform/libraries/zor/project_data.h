#pragma once

// What the open project holds. While none is open, look-ups find nothing and lists are empty.

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "platform/libraries/util/strings.h"
#include "platform/records/identity_records.h"
#include "platform/records/project_records.h"
#include "platform/records/viewport_records.h"

/// Id, name, street, city, author and three user texts.
std::optional<std::array<ustr, 8>> vyp_getprojectinfo();
std::optional<astr> vyp_get_market_area_code();
bool vyp_can_backup_project_to_dwg();
bool vyp_get_voids_provision(vypvoidprovisiondatatype& options);
/// What stands for an object's all-zero size record.
SizeRecord vyp_defaultSizeRecord();

struct ProjectFloor {
    int id = 0;
    ustr name;
    AcGePoint3d origin;
    AcGeVector3d size;
};

/// At most 100.
std::vector<int> vyp_floorIds();
std::optional<ProjectFloor> vyp_floor(int floorId);
// Of the current drawing's floor; zero without one.
int vyp_currentFloorId();
AcGeVector3d vyp_floorSize();      // 19
AcGePoint3d vyp_referencePoint();  // 23

struct vypstatusdatatype {
    int id = 0;
    ustr name;
    ustr description;
    ustr layerVariable;
    bool inReports = false;
    bool sizesLocked = false;
};

inline constexpr int kNoStatusColour = 304;
inline constexpr int kNoStatusLineweight = -1;

int vyp_status_count();
std::optional<vypstatusdatatype> vyp_status_get_at(int index);
std::optional<vypstatusdatatype> vyp_status_find(int statusId);
/// Negative for an unknown id.
int vyp_status_find_index(int statusId);
// Texts are empty where there is no such status, or it sets no such thing. A status has one style
// for all its line codes (`ser_statusLineCode`).
ustr vyp_status_get_name(int statusId);
ustr vyp_status_get_layerVar(int statusId);
int vyp_status_get_lineColor(int statusId, int lineCode = 0);
astr vyp_status_get_lineType(int statusId, int lineCode = 0);
int vyp_status_get_lineWeight(int statusId, int lineCode = 0);

namespace qmDeviceIdFormat {

/// Sets the record's format id, name and format; its device id stays. False, with the record
/// unchanged, for an unknown id.
bool find(int formatId, deviceIdFormatType& record);
int count();
std::optional<deviceIdFormatType> getAt(int index);

}  // namespace qmDeviceIdFormat

/// Whether the project, and not each drawing, keeps the default viewport options.
bool zor_getdefvppreferenciesfromprj();
// 0 is success. Reading fails until some have been stored.
int zor_getdefviewportpreferencies(vypviewportoptionstype& options);
int zor_setdefviewportpreferencies(const vypviewportoptionstype& options);

// The text formats of running indexes, and their groups. Setting replaces the list and writes the
// project: 0 is success. Ids that repeat or name an unknown group are refused.
int vyp_ritemplate_count();
std::optional<RunningIndexTemplate> vyp_ritemplate_get_at(int index);
int vyp_ritemplate_set(std::span<const RunningIndexTemplate> templates);
int vyp_tgtemplate_count();
std::optional<TextGroupTemplate> vyp_tgtemplate_get_at(int index);
int vyp_tgtemplate_set(std::span<const TextGroupTemplate> templates);
