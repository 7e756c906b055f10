#pragma once

#include <bitset>

#include "drawing/user/dialog.h"
#include "editing/dialogs/manifold_description.h"
#include "platform/libraries/util/preview_control.h"

struct dwptype;

/// The dialog of a manifold, with a dimensioned and an isometric preview. What the user has entered
/// lasts from one `run` to the next; of a number out of range, its last valid value.
class ManifoldDlg : public QMDialog {
public:
    /// The caller has the running index edited, and runs the dialog again.
    static constexpr int kChangeRunningIndex = 7;

    /// For a new manifold, starting from the default one.
    ManifoldDlg();
    /// For the properties of one that is drawn; its connected outlets can be neither turned nor
    /// dropped. Texts and device id go into the record, which must outlive the dialog.
    ManifoldDlg(dwptype& part, bool isEditable);

    /// Answers IDOK, IDCANCEL or `kChangeRunningIndex`.
    int run();

    const ManifoldDescription& description() const { return description_; }

private:
    bool onInitDialog() override;
    void initTexts() override;
    void initLayout() override;
    void initControls() override;
    void onDestroy() override;
    bool onCommand(WPARAM wParam, LPARAM lParam) override;
    void onSize(unsigned sizeType, int width, int height) override;

    const char* positionKey() const;
    void attachPreviews();
    void fillControls();
    void fillPropertyList() const;
    void readValues();
    void readTexts() const;
    /// False for a control that is none of the buttons that turn or choose a pipe.
    bool turnOrChoosePipe(int button);
    void updateEnabling() const;
    void drawPreviews();

    ManifoldDescription description_;
    dwptype* part_ = nullptr;  ///< Null for a new manifold.
    bool isEditable_ = true;
    std::bitset<Manifold::kMaxOutlets> connectedOutlets_;
    int leastMinorPipeCount_ = 1;
    int currentMinorPipe_ = 0;
    bool isValid_ = true;  ///< Whether the three numbers are in range.
    bool isFilling_ = false;
    QmGmPreviewCtrl dimensionedPreview_;
    QmGmPreviewCtrl isometricPreview_;
};
