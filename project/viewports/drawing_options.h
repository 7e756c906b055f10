#pragma once

// Options that a drawing keeps in data records, so that they last while it has no stored project.
// A null database is the working one. Writing what is there already changes nothing.

#include <span>
#include <vector>

#include "platform/records/viewport_records.h"

/// Ids are not kept, so only tiles come back.
bool storeViewportRecords(std::span<const ViewportRecord> records, std::int32_t mainNumber,
                          AcDbDatabase* database = nullptr);
/// Whether the data record exists, be its list empty.
bool hasViewportRecords(AcDbDatabase* database = nullptr);
/// A damaged record ends the load with false; those before it stay.
bool loadViewportRecords(std::vector<ViewportRecord>& records, std::int32_t& mainNumber,
                         AcDbDatabase* database = nullptr);

AcDbObjectId findDrawingOptionsRecord(bool create, AcDbDatabase* database = nullptr);
/// Whether product objects in external references show as they were saved in model space.
bool readXrefObjectsOption(bool& value, AcDbDatabase* database = nullptr);
bool writeXrefObjectsOption(bool value, AcDbDatabase* database = nullptr);
