#pragma once

// The editors of parts and labelled entities: each shows its dialog and writes back what the user
// has changed there. Nothing is written in an external reference, nor on a locked layer, and
// nothing is said of that. They work in the caller's transaction, which is to be aborted after a
// cancel.

#include "platform/host/database/object_id.h"

class PartDwp;

enum class EditOutcome {
    kCancelled,
    kConfirmed,
    kCustomProperties,  ///< Confirmed, and the user asks for those of another module.
    kFailed,            ///< The warning list says why.
};

// `record` is the part's `recordForDialog`.

/// `reopened` is for the dialog that comes back after the custom properties.
EditOutcome editPathwayPartProperties(const PartDwp& record, AcDbObjectId id, bool inXref,
                                      bool reopened);
EditOutcome editExternalConnectorProperties(const PartDwp& record, AcDbObjectId id, bool inXref);
EditOutcome editManifoldProperties(const PartDwp& record, AcDbObjectId id, bool inXref);
/// Fails, with the radiator as it was, when its pipes cannot follow.
EditOutcome editRadiatorProperties(const PartDwp& record, AcDbObjectId id, bool inXref);
EditOutcome editAccessoryProperties(const PartDwp& record, AcDbObjectId id, bool inXref);

/// For an entity of the host with a label, or a revision mark or cloud. A changed mark is replaced
/// by a new one.
EditOutcome editLabeledObjectProperties(AcDbObjectId id, bool inXref);
