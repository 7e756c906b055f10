/*
 * Keeps viewport records and one drawing option as variables in two named data records of a
 * drawing. Storing finds or creates the record, merges the new values with those it has and writes
 * only if something differs. Loading never creates a record and reports a missing one as false.
 */
#include "project/viewports/drawing_options.h"

#include <algorithm>

#include "platform/host/database/open_object.h"
#include "store/data_object.h"
#include "store/data_records.h"
#include "store/variable_ids.h"

namespace {

constexpr char16_t kViewportsRecordName[] = u"ZIRN_VIEWPORTS_OPTIONS";
constexpr char16_t kDrawingOptionsRecordName[] = u"DRAWING_OPTIONS";

AcDbObjectId findRecord(const ustr& name, bool create, AcDbDatabase* database) {
    const AcDbObjectId id = findDataRecord(name, database);
    return id.isNull() && create ? createDataRecord(name, database) : id;
}

/// Leaves the drawing unmodified when the record has those values already.
bool setVariables(AcDbObjectId recordId, QVar2 values) {
    const AcDbObjectPointer<DataObject2> record{recordId};
    if (!record) {
        return false;
    }
    // The store is replaced as a whole below, so the variables that `values` does not mention are
    // brought along first.
    values.insertCopies(record->store());
    if (values == record->store()) {
        return true;
    }
    // The record is opened for writing only now that a change is certain.
    if (record->upgradeOpen() != Acad::eOk) {
        return false;
    }
    record->storeForWrite() = std::move(values);
    return true;
}

}  // namespace

bool storeViewportRecords(std::span<const ViewportRecord> records, std::int32_t mainNumber,
                          AcDbDatabase* database) {
    std::vector<ByteBlock> blocks;
    std::vector<AcDbObjectId> viewports;
    for (ViewportRecord record : records) {
        viewports.push_back(record.viewport);
        // The id is taken out of the copy before it becomes bytes, and travels in a list of its
        // own with the same index.
        record.viewport = {};
        const auto bytes = bytesOfRecord(record);
        blocks.emplace_back(bytes.begin(), bytes.end());
    }
    QVar2 values;
    values.set(Var::kViewportRecords, std::move(blocks));
    if (!std::ranges::all_of(viewports, &AcDbObjectId::isNull)) {
        values.set(Var::kRecordedViewports, std::move(viewports));
    }
    values.set(Var::kMainViewport, mainNumber);
    return setVariables(findRecord(kViewportsRecordName, true, database), std::move(values));
}

bool hasViewportRecords(AcDbDatabase* database) {
    return !findDataRecord(kViewportsRecordName, database).isNull();
}

// On false `mainNumber` is unchanged, and `records` hold only what was read before the block that
// failed.
bool loadViewportRecords(std::vector<ViewportRecord>& records, std::int32_t& mainNumber,
                         AcDbDatabase* database) {
    records.clear();
    const AcDbObjectPointer<DataObject2> data{findDataRecord(kViewportsRecordName, database)};
    if (!data) {
        return false;
    }
    std::vector<AcDbObjectId> viewports = data->store().get(Var::kRecordedViewports);
    const std::vector<ByteBlock> blocks = data->store().get(Var::kViewportRecords);
    // Brings the ids to the number of blocks: missing ones become null, surplus ones are dropped.
    viewports.resize(blocks.size());
    for (std::size_t index = 0; index < blocks.size(); ++index) {
        ViewportRecord record;
        if (!readRecord(blocks[index], record)) {
            return false;
        }
        record.viewport = viewports[index];
        records.push_back(record);
    }
    // A record without a main viewport gives -1.
    mainNumber = data->store().get(Var::kMainViewport, -1);
    return true;
}

AcDbObjectId findDrawingOptionsRecord(bool create, AcDbDatabase* database) {
    return findRecord(kDrawingOptionsRecordName, create, database);
}

// Leaves `value` alone when nothing is stored, so the caller can tell a stored false from a
// missing option.
bool readXrefObjectsOption(bool& value, AcDbDatabase* database) {
    const AcDbObjectPointer<DataObject2> data{findDrawingOptionsRecord(false, database)};
    const std::int16_t* stored = data ? data->store().find(Var::kProxyForeignObjects) : nullptr;
    if (stored) {
        value = *stored != 0;
    }
    return stored != nullptr;
}

bool writeXrefObjectsOption(bool value, AcDbDatabase* database) {
    QVar2 values;
    values.set(Var::kProxyForeignObjects, value);
    return setVariables(findDrawingOptionsRecord(true, database), std::move(values));
}
