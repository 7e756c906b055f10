/*
 * Reads a system's id and optional type from a creation request, and looks up the types that
 * belong to the id.
 */
#include "api/requests/requested_system.h"

#include <algorithm>
#include <limits>

#include "api/value_text.h"
#include "api/xml_request.h"
#include "platform/libraries/ser/zirn_ser.h"

namespace {

constexpr int kTypesOfADiscipline = 10;

}  // namespace

std::optional<RequestedSystem> readSystem(const XmlRequestReader& request) {
    const std::optional<int> given =
        api::scanInteger(request.readText("/CreatePart/Part/System/ID"));
    if (!given || *given < 0) {
        return std::nullopt;
    }
    // An id of 40000 becomes 32767.
    const int id = std::min<int>(*given, std::numeric_limits<std::int16_t>::max());
    RequestedSystem system{id, ser_systemType(id), ser_secondarySystemType(id)};

    const std::optional<int> type =
        api::scanInteger(request.readText("/CreatePart/Part/System/Type/ID"));
    // Integer division compares the tens: for a system type of 12, a requested 17 is taken, while
    // 21 is ignored.
    if (type && *type / kTypesOfADiscipline == system.type / kTypesOfADiscipline) {
        system.type = *type;
    }
    return system;
}
