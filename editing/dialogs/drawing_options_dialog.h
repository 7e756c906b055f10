#pragma once

#include <cstdint>
#include <vector>

#include "drawing/styles/symbol_tables.h"
#include "drawing/user/dialog.h"
#include "project/project_record.h"

/// What the drawing preferences dialog works on.
struct DrawingOptionsContext {
    LinetypeList linetypes;           ///< Those to choose from.
    std::vector<std::int32_t> table;  ///< The project's, packed; for the systems dialog.
    /// Changed as the user acts, and not put back by Cancel.
    DrawingPreferences preferences;
};

/// The drawing preferences. Run it with `doModalById(kTemplateId)`.
class CDrawingOptionsDlg : public QMDialog {
public:
    static constexpr int kTemplateId = 1204;

    /// `systemsLocked` disables the systems button. With neither flag, systems and auto hide are
    /// not offered at all.
    CDrawingOptionsDlg(HWND parent, DrawingOptionsContext& context, bool systemsLocked,
                       bool fullOptions);

private:
    bool onInitDialog() override;
    void initTexts() override;
    bool onCommand(WPARAM wParam, LPARAM lParam) override;

    void chooseLinetype();
    void chooseColour();
    void resetOverrides();

    DrawingOptionsContext& context_;
    bool systemsLocked_;
    bool fullOptions_;
};
