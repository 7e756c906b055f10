#pragma once

// Which collectors follow which of the host's editing commands, and what they do at its end.
// Commands go by their global names, in capitals. Others than those that edit are passed over.

#include <string_view>

class AcDbIdMapping;
struct DatabaseRecord;

/// Makes the command's collectors.
void beginEdit(DatabaseRecord& record, std::string_view command);
/// Has them repair the networks, or else take the edit back, and drops them.
void finishEdit(DatabaseRecord& record, std::string_view command);
/// For a command that was cancelled or has failed: nothing is repaired.
void abandonEdit(DatabaseRecord& record, std::string_view command);

/// False when the host must give the clone up.
bool beginClone(DatabaseRecord& record, AcDbIdMapping& mapping);
void finishClone(DatabaseRecord& record, AcDbIdMapping& mapping);
void abandonClone(DatabaseRecord& record);
