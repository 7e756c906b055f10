#include "drawing/drawing_state.h"

namespace {

DrawingState* drawingState = nullptr;

bool* explodeFlag() {
    return drawingState ? drawingState->explodeFlag() : nullptr;
}

}  // namespace

void setDrawingState(DrawingState* state) {
    drawingState = state;
}

bool workingDrawingHasProject() {
    return drawingState && drawingState->hasProject();
}

bool isExplodeCommandRunning() {
    const bool* flag = explodeFlag();
    return flag && *flag;
}

void setExplodeCommandRunning(bool running) {
    if (bool* flag = explodeFlag()) {
        *flag = running;
    }
}

void recordErasedObject(const AcDbObject& object) {
    if (drawingState) {
        drawingState->recordErasedObject(object);
    }
}
