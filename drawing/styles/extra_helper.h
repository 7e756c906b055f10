#pragma once

class AcDbEntity;
struct vyllayerinfotype;

/// Gives new entities the layer, colour, linetype and lineweight of a style record. The layer is
/// made when it is missing.
class ExtraHelper {
public:
    /// The record must outlive the helper. `useContinuous` replaces the record's linetype.
    ExtraHelper(const vyllayerinfotype& style, bool useContinuous, bool requireProject)
        : style_(&style), useContinuous_(useContinuous), requireProject_(requireProject) {}

    /// False without a project where one is required, and for a layer that is locked, off or
    /// frozen.
    bool checkLayer() const;

    /// The entity is new or open for write, and is closed in any case. Refused as `checkLayer` is;
    /// on a layer that cannot be used it then has that layer and nothing else.
    bool applyStyle(AcDbEntity* entity) const;

private:
    bool lacksProject() const;

    const vyllayerinfotype* style_;
    bool useContinuous_;
    bool requireProject_;
};
