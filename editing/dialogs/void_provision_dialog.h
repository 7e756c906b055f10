#pragma once

#include <cstdint>

#include "annotations/void_provision/void_provision_data.h"
#include "drawing/user/dialog.h"

/// The data of a provision for void. The caller sets `data` before `run` and reads it after an OK.
/// A value that the user leaves as it is shown stays exactly as it was.
class VoidProvisionDlg : public QMDialog {
public:
    enum class Mode {
        kCreate,      ///< What is confirmed is what the next dialog starts with.
        kProperties,  ///< Shows the levels too.
    };

    explicit VoidProvisionDlg(Mode mode);

    /// Answers IDOK or IDCANCEL.
    int run();

    VoidProvisionData data = lastVoidProvisionData();

private:
    bool onInitDialog() override;
    void initTexts() override;
    void initControls() override;
    void onDestroy() override;
    bool onCommand(WPARAM wParam, LPARAM lParam) override;
    void onOK() override;

    void fillControls();
    void showShape();
    std::uint32_t tickedDisciplines() const;
    /// False, with the focus on the control, when it holds no such length.
    bool readLength(int control, double& length) const;

    Mode mode_;
    bool filling_ = false;
};
