#include "editing/draw_operation.h"

#include "drawing/user/command_environment.h"
#include "project/vyl_glob.h"

ZIRNDraw::ZIRNDraw() : glob_(sharedVylGlob()) {
    cmdEchoOff();
}
