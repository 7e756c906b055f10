#pragma once

#include "drawing/text/text_conversion.h"
#include "parts/part.h"
#include "tests/support/host/host_fixture.h"

/// What a part answers for a property field: `field(duct, "DD")`.
inline std::string field(AcDbObjectId part, const char (&code)[3],
                         const PropertyFormat& format = {}) {
    ustr text;
    openForRead<ZIRNPart>(part)->formatPropertyValue(propertyCode(code), text, format);
    return wideToAstr(text);
}
