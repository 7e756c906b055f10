// Under the file name Tobrel2D.dll it passes for that library of the next release.

#include "platform/libraries/frame/version_protocol.h"

LIBRARY_VERSION(tobrel2d, 20080600)
