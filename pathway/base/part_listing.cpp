/*
 * Builds the text that LIST shows for a part. The running index is returned for the caller to
 * print, as it may be absent, while the device id and the position are printed at once. All three
 * only read the part.
 */
#include "pathway/base/part_listing.h"

#include "drawing/coordinates/user_coordinates.h"
#include "drawing/text/messages.h"
#include "parts/part.h"
#include "parts/running_index.h"
#include "platform/records/identity_records.h"

std::optional<ustr> listedRunningIndex(const ZIRNPart& part) {
    RunningIndexRecord index;
    if (!part.getRunningIndex(index)) {
        return std::nullopt;
    }
    return formatText(u"%s %s-%s", index.groupText.str(), index.text.str(),
                      formatRunningNumber(index));
}

void listDeviceId(const ZIRNPart& part) {
    // A manual id is printed alone, without the details of a format.
    if (part.isDeviceIdManual()) {
        printMessage("Device Id manual: %s\n", part.deviceId());
        return;
    }
    deviceIdFormatType format;
    part.getDeviceIdFormat(format);
    printMessage("Device Id format id:   %ld\n", std::int32_t{format.formatId});
    printMessage("Device Id format name: %s\n", format.formatName.str());
    printMessage("Device Id format:      %s\n", format.format.str());
    printMessage("Device Id: %s\n", part.deviceId());
}

void listPositionOf(const ZIRNPart& part) {
    AcGePoint3d position = part.position();
    // Converts the local copy, so the part keeps its world coordinates.
    wcsToUcs(position);
    printMessage("  position, X=%9.4f  Y=%9.4f  Z=%9.4f\n", position.x, position.y, position.z);
}
