#pragma once

#include <string_view>

class AcRxObject;

// A service is a name in the system registry's "ServiceDictionary" by which modules tell each other
// that they are there. The entry belongs to the host and outlasts the module.

/// Registering a name again answers the same entry. Null for an empty name.
AcRxObject* acrxRegisterService(std::string_view name);
bool acrxServiceIsRegistered(std::string_view name);
bool acrxDeleteService(std::string_view name);
