// The fields that any part gives to a property text.

#include "parts/part.h"

#include "drawing/text/text_conversion.h"
#include "parts/running_index.h"

namespace {

/// Empty for a code that is none of the running index's, and for a part without one.
ustr runningIndexField(const ZIRNPart& part, PropertyCode code) {
    RunningIndexRecord index;
    // An incomplete index gives an empty field for each code here, even though the record may have
    // been partly filled.
    if (!part.getRunningIndex(index)) {
        return {};
    }
    switch (code) {
        case propertyCode("RI"):
            return formatRunningNumber(index);
        case propertyCode("RT"):
            return index.text.str();
        case propertyCode("TC"):
            // With group 3 named "G1", text "TK", number 7 and three digits this gives "G1
            // TK-007". With group id 0 the group and its blank are left out: "TK-007".
            return (index.groupId > 0 ? index.groupText.str() + u" " : u"") + index.text.str() +
                   u"-" + formatRunningNumber(index);
        case propertyCode("TD"):
            return index.groupDescription.str();
        case propertyCode("TG"):
            return index.groupText.str();
        default:
            return {};
    }
}

ustr fieldOf(const ZIRNPart& part, PropertyCode code) {
    switch (code) {
        case propertyCode("DI"):
            // Empty while this part's own device id is being formatted, so a format that contains
            // the id does not run forever.
            return part.deviceId();
        case propertyCode("NT"):
            return part.description();
        case propertyCode("NX"):
            // Decimal, unlike the counter in the GUID text: counter 26 is "26" here but "1A000000"
            // there.
            return formatText(u"%d", static_cast<std::int32_t>(part.guidCounter()));
        case propertyCode("Nc"):
            return part.getDescriptionText();
        // The shown code takes precedence; the product key stands in for it when there is none.
        case propertyCode("PC"):
            return part.shownProductCode().empty() ? narrowToUstr(part.productKey())
                                                   : part.shownProductCode();
        case propertyCode("PI"):
            return part.serieId();
        case propertyCode("RC"):
            return part.roomCode();
        case propertyCode("RN"):
            return part.roomName();
        case propertyCode("RG"):
            return part.roomGuid();
        case propertyCode("U1"):
            return part.userVariable1();
        case propertyCode("U2"):
            return part.userVariable2();
        default:
            // Codes not handled above are tried as fields of the running index, which settles
            // unknown ones with an empty text.
            return runningIndexField(part, code);
    }
}

}  // namespace

// The answer is true even for an unknown code, so a caller can't tell that from a field that is
// merely empty.
bool ZIRNPart::formatPropertyValue(PropertyCode code, ustr& text,
                                   const PropertyFormat& /*format*/) const {
    text = fieldOf(*this, code);
    return true;
}
