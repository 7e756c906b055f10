#pragma once

class AcDbObject;

/// The letter by which the dialog library knows a kind of part within its discipline. 0 for null,
/// and for what it has no letter for. The object is open.
char partClassLetter(const AcDbObject* object);

/// The same for a `PartType` in a base system type.
char partClassLetter(char type, int systemType);
