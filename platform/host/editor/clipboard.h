#pragma once

#include <memory>

class AcDbDatabase;

/// What was last copied or cut; null while the clipboard is empty.
AcDbDatabase* clipboardDatabase();
void setClipboard(std::unique_ptr<AcDbDatabase> content);
/// Also done before a module is unloaded, since its objects may lie there.
void emptyClipboard();
