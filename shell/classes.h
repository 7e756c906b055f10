#pragma once

/// Makes the module's classes known to the host, which must then build its class hierarchy.
void registerClasses();
void unregisterClasses();
