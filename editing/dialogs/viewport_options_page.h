#pragma once

#include <optional>

#include "drawing/user/dialog.h"

struct ViewportOptions;
struct DrawingPreferences;

/// One page of the viewport options dialog. A click is written into the options at once; number
/// fields only by `readNumbers`.
class CViewPortOptionsDlgTab : public QMDialog {
public:
    /// The numbers are those of the templates.
    enum class Kind { kPresentation = 1201, kHide = 1202, kMisc = 1203, kDimensionTexts = 1205 };

    /// The options must outlive the page.
    CViewPortOptionsDlgTab(Kind kind, ViewportOptions& options);

    /// Makes the page, hidden, and appends its tab.
    void addTo(HWND tabControl);

    /// Shows a record, which need not be the one that is edited.
    void fill(const ViewportOptions& shown) const;
    void disableControls() const;
    /// Enables those that mean something with the choices shown and the drawing's preferences.
    void enableControls(const DrawingPreferences& preferences, bool withFloorAndSections) const;

    /// Stops at the first field that holds no number within its bounds, and answers its id. A page
    /// that was never added reads nothing.
    std::optional<int> readNumbers();

private:
    bool onInitDialog() override;
    void initTexts() override;
    bool onCommand(WPARAM wParam, LPARAM lParam) override;

    void enableDependentControls() const;
    void editSymbolOptions(int button);

    Kind kind_;
    ViewportOptions& options_;
};
