/*
 * Declares the version of zirnvent, which follows the shared kLibraryRelease.
 */
#include "platform/libraries/frame/version_protocol.h"

LIBRARY_VERSION(zirnvent, kLibraryRelease)
