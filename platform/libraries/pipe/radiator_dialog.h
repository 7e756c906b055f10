#pragma once

#include "platform/records/part_record.h"
#include "platform/windows/handles.h"

/// The dialog of one radiator, from its first showing to its last. Entries go into the record at
/// once, also those before a Cancel.
class RadiatorDialog {
public:
    /// What `show` answers.
    static constexpr int kCancelled = 0;
    static constexpr int kOk = 1;
    /// The caller has the running index edited, and shows the dialog again.
    static constexpr int kRunningIndex = 7;

    static constexpr int kNoVariant = -1;

    /// The record, with its position in floor coordinates, must outlive the dialog.
    RadiatorDialog(HWND /*parent*/, dwptype& radiator, bool isEditable)
        : radiator_(radiator), isEditable_(isEditable) {}

    int show();

    /// The quarter turns, 0 to 3, at which a radiator without pipes is to stand; `kNoVariant`
    /// while the user has entered none.
    int variant() const { return variant_; }

private:
    dwptype& radiator_;
    bool isEditable_;
    int variant_ = kNoVariant;
};
