#include "platform/libraries/util/preview_control.h"

#include "platform/windows/ui/window.h"

void QmGmPreviewCtrl::attach(HWND control) {
    *this = {};
    control_ = control;
    title_ = win::windowText(control);
}

void QmGmPreviewCtrl::showModel(const gm_model& model, const ModelView& view) {
    GeometryModel projected;
    gm_project(projected, model, view);
    gm_tessellate(projected);
    lines_.clear();
    for (const ModelElement& element : gm_elements(projected)) {
        const std::vector<ModelEdge> edges = element.edges();
        lines_.insert(lines_.end(), edges.begin(), edges.end());
    }
    win::setWindowText(control_, title_ + ": " + std::to_string(lines_.size()) + " lines");
}
