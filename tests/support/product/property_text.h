#pragma once

#include "parts/part.h"
#include "tests/support/host/host_fixture.h"

/// What a part answers for a property field: `field(duct, "DD")`.
inline std::string field(AcDbObjectId part, const char (&code)[3],
                         const PropertyFormat& format = {}) {
    ustr text;
    openForRead<ZIRNPart>(part)->formatPropertyValue(propertyCode(code), text, format);
    return TCHAR2utf8(text);
}
