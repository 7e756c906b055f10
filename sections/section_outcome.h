#pragma once

/// How the making or updating of a section has ended. After all but the first two, its parts,
/// frame and labels are as they were.
enum class SectionOutcome {
    kDone,
    kEmpty,  ///< Nothing reaches into the volume.
    kCancelled,
    kFailed,
    kRefused,  ///< There is no mark that bounds a volume, or a layer is locked.
};
