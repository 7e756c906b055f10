/*
 * Declares the version of zirnqdraw as a number of its own, independent of kLibraryRelease.
 */
#include "platform/libraries/frame/version_protocol.h"

LIBRARY_VERSION(zirnqdraw, 2005090)
