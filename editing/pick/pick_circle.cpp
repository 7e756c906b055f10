/*
 * Draws a circle of constant screen size at the cursor and takes held parts along with it. The
 * size follows from the view height and is worked out anew whenever the reactor hears that a
 * command has ended. The reactor registers with the editor when the circle is built and leaves it
 * when the circle goes.
 */
#include "editing/pick/pick_circle.h"

#include "drawing/coordinates/user_coordinates.h"
#include "drawing/user/command_environment.h"
#include "parts/part.h"
#include "platform/host/editor/system_variables.h"
#include "platform/host/graphics/draw.h"
#include "project/project.h"

namespace {

constexpr double kSizeInUnknownView = 50;

// Without a project the default of the options applies.
double preferredPixels() {
    ZIRNProject* project = ZIRNProject::ofDatabase();
    return project ? project->searchCircleSize() : ProjectOptions().searchCircleSize;
}

}  // namespace

ZIRNCircleEditorReactor::ZIRNCircleEditorReactor(ZIRNAbstractCircle& circle) : circle_(circle) {
    acedEditor()->addReactor(this);
}

ZIRNCircleEditorReactor::~ZIRNCircleEditorReactor() {
    acedEditor()->removeReactor(this);
}

void ZIRNCircleEditorReactor::commandEnded(std::string_view /*command*/) {
    circle_.recomputeSize();
}

ZIRNAbstractCircle::ZIRNAbstractCircle(const AcGePoint3d& centre, HeldParts heldParts)
    : centre_(centre),
      firstCentre_(centre),
      heldParts_(std::move(heldParts)),
      pixels_(preferredPixels()) {
    ZIRNAbstractCircle::recomputeSize();
}

void ZIRNAbstractCircle::recomputeSize() {
    resbuf screen{};
    double viewHeight = 0;
    const bool knowsView = acedGetVar("SCREENSIZE", screen) == RTNORM &&
                           screen.resval.rpoint[1] > 0 && getRealVar(u"VIEWSIZE", viewHeight);
    // With 20 pixels, a view 1000 units high and a screen of 500 pixels, the diameter is 40 units.
    // The test above rules out a division by zero.
    size_ = knowsView ? pixels_ * viewHeight / screen.resval.rpoint[1] : kSizeInUnknownView;
    viewAxes(viewXAxis_, viewYAxis_);
}

// Takes the axes anew, as the view may have turned while the circle was hidden; the size stays as
// it is.
void ZIRNAbstractCircle::show() {
    viewAxes(viewXAxis_, viewYAxis_);
    shown_ = true;
}

void ZIRNAbstractCircle::setCentre(const AcGePoint3d& centre) {
    centre_ = centre;
    for (ZIRNPart* part : heldParts_) {
        // Passes the whole way from the first centre, not the last step: after moves to 10 and
        // then to 15 from 0, the parts get 10 and 15.
        part->moveHeldPosition(centre - firstCentre_);
    }
}

void ZIRNAbstractCircle::viewportDraw(AcGiViewportDraw& draw) {
    if (shown_) {
        // The product of the two view axes is the normal that makes the circle face the viewer.
        draw.geometry().circle(centre_, halfSize(), viewXAxis_.crossProduct(viewYAxis_));
    }
    // Held parts are drawn even while the circle is hidden.
    for (ZIRNPart* part : heldParts_) {
        part->viewportDraw(draw);
    }
}
