/*
 * Answers questions about the open project by copying rows of the current catalogue into the
 * records and wide texts that callers use. No project data is kept here, so a change of project or
 * of its rows shows at the next call. Changes go through `store`, which hands an edit to the
 * catalogue and turns the outcome into 0 or -1. Lists of templates are replaced as a whole, but
 * matched by id with the old rows, so that stored values which a record cannot carry survive.
 */
#include "platform/libraries/zor/project_data.h"

#include <algorithm>
#include <utility>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/frame/call_log.h"

namespace {

constexpr std::size_t kMostFloors = 100;

const Catalogue& project() {
    return Catalogue::current();
}

const CatalogueContent& content() {
    return project().content();
}

ustr wide(std::string_view text) {
    return ustr::from8bit(text);
}

// Null for an index below 0 or past the end. The size is compared as a signed number, so -1 does
// not turn into a huge index. The pointer leads into the vector and holds only until its rows
// change.
template <class Row>
const Row* rowAt(const std::vector<Row>& rows, int index) {
    return index >= 0 && index < std::ssize(rows) ? &rows[index] : nullptr;
}

// `call` is the caller's `__func__`, so the log names the public function and not this helper.
// With no project open the edit is not run, and the result is -1 as for a change that fails.
int store(std::string_view call, const std::function<void(CatalogueContent&)>& edit) {
    CallLog::enter("ZirnZor", call);
    return project().isOpen() && Catalogue::current().change(edit) ? 0 : -1;
}

// Passes a null row on as nothing, so look-ups by index and by id can both hand over their result
// unchecked.
std::optional<vypstatusdatatype> recordOf(const StatusRow* row) {
    if (!row) {
        return std::nullopt;
    }
    return vypstatusdatatype{
        row->id,        wide(row->name), wide(row->description), wide(row->layerVariable),
        row->inReports, row->sizesLocked};
}

/// For an unknown id a status that sets nothing.
const StatusRow& statusOrNone(int statusId) {
    // Static because it is returned by reference and must outlive the call.
    static const StatusRow kNone;
    const StatusRow* row = project().status(statusId);
    return row ? *row : kNone;
}

void takeFormat(const DeviceIdFormatRow& row, deviceIdFormatType& record) {
    record.formatId = row.id;
    record.formatName = wide(row.name);
    record.format = wide(row.format);
}

/// What a record brings back, unless that is only what its field could hold of the stored text.
template <class Field>
std::string textOf(const Field& field, const std::string& stored) {
    // A field may hold less than the stored text. If it comes back just as it was cut, the full
    // text stays; otherwise the new text is stored. With room for five characters, "Ground floor"
    // is read as "Groun": bringing back "Groun" keeps "Ground floor", while "Attic" replaces it.
    return field.str() == Field::cutToFit(wide(stored)) ? stored : TCHAR2utf8(field.str());
}

/// Ids and texts of all templates, in their order. What else a row has stays.
template <class Row, class Template>
void replaceTemplates(std::vector<Row>& rows, std::span<const Template> templates) {
    // The old rows are moved aside, so they can still be searched while the list is built anew.
    const std::vector<Row> before = std::exchange(rows, {});
    for (const Template& record : templates) {
        // Matched by id, not by position. With old rows 1, 2, 3 and templates 3, 1, 4, the list
        // becomes 3 and 1 with their other values, then a fresh 4; row 2 is gone.
        const auto old = std::ranges::find(before, record.id, &Row::id);
        Row row = old == before.end() ? Row() : *old;
        row.id = record.id;
        row.text = textOf(record.text, row.text);
        row.description = textOf(record.description, row.description);
        rows.push_back(std::move(row));
    }
}

}  // namespace

std::optional<std::array<ustr, 8>> vyp_getprojectinfo() {
    if (!project().isOpen()) {
        return std::nullopt;
    }
    const ProjectRow& row = content().project;
    return std::array{wide(row.id),           wide(row.name),        wide(row.street),
                      wide(row.city),         wide(row.author),      wide(row.userTexts[0]),
                      wide(row.userTexts[1]), wide(row.userTexts[2])};
}

std::optional<astr> vyp_get_market_area_code() {
    const std::string& code = content().project.marketArea;
    return code.empty() ? std::nullopt : std::optional<astr>(code);
}

bool vyp_can_backup_project_to_dwg() {
    return content().project.backupInDrawings;
}

// The record is filled in either case; only the result tells whether the values come from an open
// project.
bool vyp_get_voids_provision(vypvoidprovisiondatatype& options) {
    const VoidProvisionRow& row = content().voidProvision;
    options.values.assign(row.values);
    options.ventilation = wide(row.ventilation);
    options.piping = wide(row.piping);
    options.plumbing = wide(row.plumbing);
    options.sprinkler = wide(row.sprinkler);
    options.electrical = wide(row.electrical);
    options.separator = wide(row.separator);
    return project().isOpen();
}

SizeRecord vyp_defaultSizeRecord() {
    return {};
}

std::vector<int> vyp_floorIds() {
    std::vector<int> ids;
    for (const FloorRow& floor : content().floors) {
        ids.push_back(floor.id);
    }
    // The minimum keeps `resize` from padding a short list with zeros: 3 floors stay 3, 130 are
    // cut to the first 100.
    ids.resize(std::min(ids.size(), kMostFloors));
    return ids;
}

std::optional<ProjectFloor> vyp_floor(int floorId) {
    const FloorRow* row = project().floor(floorId);
    if (!row) {
        return std::nullopt;
    }
    return ProjectFloor{row->id,
                        wide(row->name),
                        {row->origin[0], row->origin[1], row->origin[2]},
                        {row->size[0], row->size[1], row->size[2]}};
}

int vyp_currentFloorId() {
    return project().currentFloorId();
}

AcGeVector3d vyp_floorSize() {
    return vyp_floor(vyp_currentFloorId()).value_or(ProjectFloor()).size;
}

AcGePoint3d vyp_referencePoint() {
    return vyp_floor(vyp_currentFloorId()).value_or(ProjectFloor()).origin;
}

int vyp_status_count() {
    return std::ssize(content().statuses);
}

std::optional<vypstatusdatatype> vyp_status_get_at(int index) {
    return recordOf(rowAt(content().statuses, index));
}

std::optional<vypstatusdatatype> vyp_status_find(int statusId) {
    return recordOf(project().status(statusId));
}

int vyp_status_find_index(int statusId) {
    const StatusRow* row = project().status(statusId);
    // The distance from the first row is the index, so the third row gives 2. This holds only as
    // long as `status` returns a pointer into this very vector.
    return row ? row - content().statuses.data() : -1;
}

ustr vyp_status_get_name(int statusId) {
    return wide(statusOrNone(statusId).name);
}

ustr vyp_status_get_layerVar(int statusId) {
    return wide(statusOrNone(statusId).layerVariable);
}

int vyp_status_get_lineColor(int statusId, int) {
    return statusOrNone(statusId).colour;
}

astr vyp_status_get_lineType(int statusId, int) {
    return statusOrNone(statusId).linetype;
}

int vyp_status_get_lineWeight(int statusId, int) {
    return statusOrNone(statusId).lineweight;
}

bool qmDeviceIdFormat::find(int formatId, deviceIdFormatType& record) {
    const DeviceIdFormatRow* row = project().deviceIdFormat(formatId);
    if (row) {
        takeFormat(*row, record);
    }
    return row != nullptr;
}

int qmDeviceIdFormat::count() {
    return static_cast<int>(content().deviceIdFormats.size());
}

std::optional<deviceIdFormatType> qmDeviceIdFormat::getAt(int index) {
    if (index < 0 || index >= count()) {
        return std::nullopt;
    }
    // A fresh record, so its device id has the default value; `find` instead leaves the one that
    // the caller's record had.
    deviceIdFormatType record;
    takeFormat(content().deviceIdFormats[index], record);
    return record;
}

bool zor_getdefvppreferenciesfromprj() {
    return content().project.keepsViewportDefaults;
}

int zor_getdefviewportpreferencies(vypviewportoptionstype& options) {
    return readRecord(content().project.viewportDefaults, options) ? 0 : -1;
}

int zor_setdefviewportpreferencies(const vypviewportoptionstype& options) {
    // The options are kept as one run of bytes, not as separate fields, and `readRecord` must be
    // able to turn them back into the same type.
    const auto bytes = bytesOfRecord(options);
    return store(__func__, [&](CatalogueContent& changed) {
        changed.project.viewportDefaults.assign(bytes.begin(), bytes.end());
    });
}

int vyp_ritemplate_count() {
    return std::ssize(content().textFormats);
}

std::optional<RunningIndexTemplate> vyp_ritemplate_get_at(int index) {
    const TextFormatRow* row = rowAt(content().textFormats, index);
    if (!row) {
        return std::nullopt;
    }
    RunningIndexTemplate record;
    record.id = row->id;
    record.text = wide(row->text);
    record.description = wide(row->description);
    record.startingIndex = row->startingIndex;
    record.digits = row->digits;
    record.flag = row->systemSpecific;
    record.groupId = row->group;
    return record;
}

int vyp_ritemplate_set(std::span<const RunningIndexTemplate> templates) {
    return store(__func__, [&](CatalogueContent& changed) {
        replaceTemplates(changed.textFormats, templates);
        // `replaceTemplates` has left exactly one row for each template, in the same order, so one
        // index serves both lists. It must therefore run first.
        for (std::size_t index = 0; index < templates.size(); ++index) {
            const RunningIndexTemplate& record = templates[index];
            TextFormatRow& row = changed.textFormats[index];
            row.digits = record.digits;
            row.startingIndex = record.startingIndex;
            // Stored as yes or no: a flag of 2 is read back as 1.
            row.systemSpecific = record.flag != 0;
            row.group = record.groupId;
        }
    });
}

int vyp_tgtemplate_count() {
    return std::ssize(content().textGroups);
}

std::optional<TextGroupTemplate> vyp_tgtemplate_get_at(int index) {
    const TextGroupRow* row = rowAt(content().textGroups, index);
    if (!row) {
        return std::nullopt;
    }
    TextGroupTemplate record;
    record.id = row->id;
    record.text = wide(row->text);
    record.description = wide(row->description);
    return record;
}

int vyp_tgtemplate_set(std::span<const TextGroupTemplate> templates) {
    // Id, text and description are all that a group's record carries, so nothing is left to set
    // after the replacement.
    return store(__func__, [&](CatalogueContent& changed) {
        replaceTemplates(changed.textGroups, templates);
    });
}
