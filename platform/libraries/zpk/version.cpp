/*
 * Announces the library zpk124 with the version number 124.
 */
#include "platform/libraries/frame/version_protocol.h"

LIBRARY_VERSION(zpk124, 124)
