#pragma once

#include "platform/records/part_record.h"

class ZIRNPart;

/// A part record that owns its geometry model, and goes wherever a `dwptype` is asked for.
///
/// Its `object` is good only while the part stays open: who keeps the record longer clears that.
class PartDwp : public dwptype {
public:
    /// A cleared record.
    PartDwp() = default;
    /// Filled for a `RecordMode`.
    PartDwp(const ZIRNPart& part, int mode);
    /// Opens the part only to fill the record, which stays cleared when the id names no part.
    PartDwp(AcDbObjectId partId, int mode);
    /// A copy has a model of its own, and no `object`.
    PartDwp(const PartDwp& other);
    PartDwp& operator=(const PartDwp&) = delete;
    ~PartDwp();

    /// Whether a part has filled the record.
    bool isFilled() const { return typeCode != 0; }
};
