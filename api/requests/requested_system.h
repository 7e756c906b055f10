#pragma once

#include <optional>

class XmlRequestReader;

/// The system that a creation request names. It need not exist: its types are then
/// `SystemType::kNone`.
struct RequestedSystem {
    int id;
    int type;
    int secondaryType;
};

/// Nothing when the request names none. A type of its own counts only where it lies in the same ten
/// as the system's, as the return does for a heating system.
std::optional<RequestedSystem> readSystem(const XmlRequestReader& request);
