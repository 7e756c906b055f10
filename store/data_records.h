#pragma once

// Data records (`DataObject2`) live under their names in one dictionary of the drawing. A null
// database is the working one. Failure is the null id, false or the empty name; nothing is printed.

#include <string_view>

#include "platform/host/database/object_id.h"
#include "platform/libraries/util/strings.h"

/// The dictionary's key among the drawing's named objects.
constexpr std::string_view kDataDictionaryKey = "ZIRN_DATADICT";

/// A new, empty record, in place of any that had the name.
AcDbObjectId createDataRecord(const ustr& name, AcDbDatabase* database = nullptr);
AcDbObjectId findDataRecord(const ustr& name, AcDbDatabase* database = nullptr);
bool removeDataRecord(const ustr& name, AcDbDatabase* database = nullptr);
ustr dataRecordName(AcDbObjectId record);

/// The record that stands for this one in the destination: the one of the same name, else a new
/// copy. Ids within the copied store still name objects of the source. Without a destination, and
/// within one database, it is the record itself.
AcDbObjectId copyDataRecordToDatabase(AcDbDatabase* source, AcDbDatabase* destination,
                                      AcDbObjectId record);

/// Replaces each `DataObject` of the working drawing by a `DataObject2` with its name and store.
/// False when the drawing has no such dictionary, or when a record had to stay as it was.
bool upgradeDataRecords();
