#pragma once

// The dialogs in which a planner sees and changes one part. Their fields are named like the members
// of the record that they edit. Entries go into that record at once, also those before a Cancel.

#include "platform/libraries/util/labels.h"
#include "platform/records/part_record.h"
#include "platform/records/project_records.h"
#include "platform/windows/handles.h"

/// What the part dialog answers.
namespace PartDialogCode {
inline constexpr int kCancelled = 0;
inline constexpr int kOk = 1;
/// OK, with a collar length that the refit must not take back.
inline constexpr int kOkWithCollar = 2;
// Actions: the caller carries them out, and shows the dialog again.
inline constexpr int kSize = 3;
inline constexpr int kInsulation = 4;
inline constexpr int kMove = 5;
inline constexpr int kApplyDimensions = 6;
inline constexpr int kRunningIndex = 7;
/// OK, and on to the properties that another module keeps of the part.
inline constexpr int kCustom = 8;
}  // namespace PartDialogCode

/// Whether parts of this type letter have a valve's fields: product, size lock and partner flag.
bool duc_hasValveFields(char type);

/// The dialog of one part, from its first showing to its last.
class PartDialog {
public:
    /// The record, with its position in floor coordinates, must outlive the dialog.
    PartDialog(HWND parent, dwptype& part, bool isEditable);

    /// Answers a `PartDialogCode`. `isChanged` says that an action has changed the part. A box's
    /// dimensions count as applied as the record now has them.
    int show(bool isChanged, bool isPlanView);

private:
    dwptype& part_;
    bool isEditable_;
    double firstCollarLength_;
};

/// What the two selections answer.
namespace SelectionCode {
inline constexpr int kChosen = 0;
inline constexpr int kCancelled = -1;
}  // namespace SelectionCode

/// Serie code, size and size lock. A cancel leaves the options as they were, here and below.
int vyldlg_select_series_and_size(HWND parent, int systemType, vyldesignoptionstype& options);
/// Starts at the insulation that the key names, and sets id and key for the options' size.
int vyldlg_select_insu(HWND parent, int systemType, vyldesignoptionstype& options);

/// For a part at which the network meets another application's. Both answer IDOK or 0.
int vyldlg_part_properties_extPartConnector(HWND parent, dwptype& part, bool isEditable);
/// For a revision mark or cloud. The text styles on offer are `ser_textStyles`.
int vyldlg_part_properties_qmobject(HWND parent, CQmRevisionObject& label, bool isEditable);

/// Appends to a list of two columns what the part dialog tells of the part.
void propdlg_fillList(HWND list, const dwptype& part);
/// The rows of this library's lists need no placing.
inline void propdlg_status_posrows(HWND /*list*/, int /*row*/) {}
