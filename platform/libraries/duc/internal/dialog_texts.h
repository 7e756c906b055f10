#pragma once

// Values as the library's dialogs show them.

#include <string>

#include "platform/records/size_records.h"

/// "315", "400x200" or a pipe's DN; empty for no size.
std::string sizeText(SizeTriple size);
/// "x,y,z", to a tenth of a millimetre.
std::string pointText(const AcGePoint3d& point);
/// To a tenth of a millimetre.
std::string lengthText(double length);
