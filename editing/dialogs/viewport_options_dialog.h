#pragma once

#include <array>

#include "editing/dialogs/viewport_options_page.h"
#include "platform/records/viewport_records.h"
#include "project/project_record.h"

/// Edits a copy of one viewport's options, in the working drawing. Run it with
/// `doModalById(kTemplateId)`, and after IDOK ask `getOptions` and `isMainViewport`.
class CViewPortOptionsDlg : public QMDialog {
public:
    static constexpr int kTemplateId = 1200;

    /// Null options start cleared. Either of the two hide flags offers the hide page and the
    /// switches of floor origin and section marks. `initialTab` is 0 to 3; with any other the
    /// dialog stays empty and can only be cancelled.
    CViewPortOptionsDlg(HWND parent, const ViewportOptions* options, bool isMainViewport,
                        bool mainChoiceEnabled, bool withHideOptions, bool withHideOptionsToo,
                        int initialTab = 0);

    /// False for null.
    bool getOptions(ViewportOptions* out) const;
    bool isMainViewport() const { return isMainViewport_; }

private:
    using Page = CViewPortOptionsDlgTab;

    bool onInitDialog() override;
    void initTexts() override;
    bool onCommand(WPARAM wParam, LPARAM lParam) override;
    bool onNotify(WPARAM id, LPARAM header) override;
    void onOK() override;

    /// In the order of their tabs.
    std::array<Page*, 4> pages();
    void showSelectedPage();
    void selectPage(const Page& page);

    void fillControls();
    void fillPages();
    void enableControls(bool on);
    bool validate();
    bool readNumbers(Page& page);

    void loadDefaults();
    void saveAsDefaults();
    void followBoxClicked();
    void mainBoxClicked();

    ViewportOptions options_;
    ViewportOptions mainOptions_;  ///< The defaults, while there is no main viewport.
    DrawingPreferences drawingPreferences_;
    bool isMainViewport_;
    bool mainChoiceEnabled_;
    bool withHideOptions_;
    int initialTab_;
    /// The pages show `mainOptions_`, so their numbers are not this viewport's.
    bool showsMainOptions_ = false;

    Page presentationPage_{Page::Kind::kPresentation, options_};
    Page dimensionTextPage_{Page::Kind::kDimensionTexts, options_};
    Page hidePage_{Page::Kind::kHide, options_};
    Page miscPage_{Page::Kind::kMisc, options_};
};
