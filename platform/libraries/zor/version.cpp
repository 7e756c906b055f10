/*
 * Gives the library names zirnzor and zirnepj the same release number.
 */
#include "platform/libraries/frame/version_protocol.h"

LIBRARY_VERSION(zirnzor, kLibraryRelease)
LIBRARY_VERSION(zirnepj, kLibraryRelease)
