#pragma once

#include <optional>

#include "editing/radiator/radiator_frame.h"

class NetworkCheck;
struct dwptype;

/// Makes room for a radiator's new size or product: the bottom corner next to its first port stays,
/// and its pipes go to where the ports will be. One without pipes keeps the height of its bottom.
///
/// It measures on a dummy with the new record, which stands in model space until the sizing is
/// destroyed. The radiator is of the working drawing, and closed.
class RadiatorSizing {
public:
    /// `oldRecord` is the radiator's as it is now.
    RadiatorSizing(AcDbObjectId deviceId, const dwptype& oldRecord);
    RadiatorSizing(const RadiatorSizing&) = delete;
    RadiatorSizing& operator=(const RadiatorSizing&) = delete;
    ~RadiatorSizing();

    /// After true the radiator stands at its new place, and the caller is to give it the new record
    /// but for the position. After false, and after the `ProductError` for what does not open,
    /// nothing has changed; the warning list may say why.
    bool run(const dwptype& newRecord);

private:
    void initRadiators(const dwptype& newRecord);
    void eraseDummy();
    void alignHeight();
    /// Brings the dummy's corner onto the radiator's.
    void moveRadiator();
    void moveRealRadiator() const;
    /// Of the port that serves this base system type.
    bool fixConnection(int systemType, NetworkCheck& check) const;
    /// Null when the port has none.
    AcDbObjectId pipeOfType(int systemType) const;
    /// One that leads away from its present port, and would lead back from the new one. Null for
    /// none.
    AcDbObjectId pipeThroughRadiator() const;

    AcDbObjectId deviceId_;
    int systemType_;
    bool hasPipes_;
    AcDbObjectId dummyId_;
    std::optional<RadiatorFrame> realFrame_;
    std::optional<RadiatorFrame> dummyFrame_;
    AcGeVector3d moveVector_;
};
