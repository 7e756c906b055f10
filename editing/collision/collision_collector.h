#pragma once

#include <optional>
#include <vector>

#include "editing/collision/check_volume.h"
#include "editing/collision/collision_record.h"

class AcDbEntity;
class ZIRNPathwayObject;

/// Finds the objects of a check and sorts them into their groups. Its records have no bodies yet,
/// and must not outlive it.
class CollisionCollector {
public:
    CollisionCollector(const CollisionSettings& settings, const CheckWindow& window)
        : settings_(settings), window_(window) {}

    /// Takes what the window crosses in the current viewport. False when the host cannot select.
    bool selectWindow();
    /// What is left of the selection, then what lies in the window of each selected reference.
    std::vector<CollisionRecord> collect() const;

private:
    /// False for what is no external reference.
    bool noteExternalReference(AcDbObjectId id);
    void classifySelection(std::vector<CollisionRecord>& records) const;
    void collectExternalReferences(std::vector<CollisionRecord>& records) const;
    std::optional<CollisionCategory> categoryOf(AcDbEntity& entity) const;
    void addRecord(std::vector<CollisionRecord>& records, const AcDbEntity& entity,
                   CollisionCategory category, const XRefCheckInfo* reference) const;
    bool isSmallPipe(const ZIRNPathwayObject& pipe) const;

    CollisionSettings settings_;
    CheckWindow window_;
    AcDbObjectIdArray selected_;
    std::vector<XRefCheckInfo> references_;  ///< Each drawing once, where it was selected first.
};
