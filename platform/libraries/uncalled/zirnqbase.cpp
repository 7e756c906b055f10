/*
 * Declares the version of zirnqbase as a number of its own, independent of kLibraryRelease.
 */
#include "platform/libraries/frame/version_protocol.h"

LIBRARY_VERSION(zirnqbase, 2005090)
