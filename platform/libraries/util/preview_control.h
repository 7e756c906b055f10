#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "platform/libraries/qgeom/elements.h"
#include "platform/libraries/qgeom/views.h"
#include "platform/windows/handles.h"

/// Shows a geometry model in a control of a dialog. Without a screen it keeps the lines that it
/// would draw, and the control's text tells their number.
class QmGmPreviewCtrl {
public:
    struct Pen {
        std::uint32_t colour = 0;
        int style = 0;  ///< 0 is solid.
    };

    /// Starts afresh in that control, whose present text is the preview's title.
    void attach(HWND control);
    /// For the lines of that `LineKind`.
    void setPen(int lineKind, Pen pen) { pens_[lineKind] = pen; }
    void showModel(const gm_model& model, const ModelView& view);

    const std::map<int, Pen>& pens() const { return pens_; }
    const std::vector<ModelEdge>& lines() const { return lines_; }

private:
    HWND control_ = nullptr;
    std::string title_;
    std::map<int, Pen> pens_;
    std::vector<ModelEdge> lines_;
};
