/*
 * Declares the version of tobrel2d, which follows the shared kLibraryRelease.
 */
#include "platform/libraries/frame/version_protocol.h"

LIBRARY_VERSION(tobrel2d, kLibraryRelease)
