#pragma once

#include <cstdint>
#include <memory>

#include "platform/host/database/types.h"
#include "platform/host/result_buffer.h"

class AcDbEntity;
class ISearchArea;
class ZIRNPart;
class ZIRNPathwayObject;

/// What a pick may take.
class ISearchContext {
public:
    virtual ~ISearchContext() = default;

    /// For the host's selection; null admits all. It stays the context's.
    virtual const resbuf* buildFilter() = 0;
    virtual bool acceptObject(AcDbObjectId id) const = 0;
    /// Judges the accepted objects together; may replace them.
    virtual void filterCandidates(AcDbObjectIdArray& ids, const ISearchArea& area) const = 0;
    /// Whether it may be taken for a `SystemType`, which may be `kNone`.
    virtual bool isConnectable(AcDbObjectId id, int systemType) const = 0;
    virtual void addPicked(AcDbObjectId id) = 0;
    virtual bool optionFlag() const { return false; }
};

/// What a `CircleSearchContext` looks for.
namespace SearchOption {
inline constexpr std::uint32_t kSegments = 0x1;
inline constexpr std::uint32_t kConnectors = 0x2;
inline constexpr std::uint32_t kDevices = 0x4;
inline constexpr std::uint32_t kComponents = 0x8;
inline constexpr std::uint32_t kBoxes = 0x10;
inline constexpr std::uint32_t kAccessories = 0x40;
inline constexpr std::uint32_t kWithoutOpenEnds = 0x80;  ///< Narrows `kConnectors`.
inline constexpr std::uint32_t kTypedFlowNodes = 0x100;
inline constexpr std::uint32_t kOffsetSystemTypes = 0x200;  ///< See `SystemType::kOffset`.
inline constexpr std::uint32_t kUntypedFlowNodes = 0x400;
inline constexpr std::uint32_t kDimLines = 0x800;
inline constexpr std::uint32_t kSectionParts = 0x1000;
inline constexpr std::uint32_t kSections = 0x2000;
inline constexpr std::uint32_t kSectionMarks = 0x4000;
/// Those that continue in a direction, and no others whatever else is set.
inline constexpr std::uint32_t kDirectedFlowNodes = 0x8000;
/// Those that show a part of the product, likewise.
inline constexpr std::uint32_t kOwnSectionParts = 0x10000;
inline constexpr std::uint32_t kEverything = 0x20000;
inline constexpr std::uint32_t kElectricalObjects = 0x40000;
inline constexpr std::uint32_t kOpenEnds = 0x80000;
inline constexpr std::uint32_t kLabelledEntities = 0x100000;
inline constexpr std::uint32_t kPlainEntities = 0x200000;
inline constexpr std::uint32_t kVoidProvisions = 0x400000;
}  // namespace SearchOption

/// Accepts objects by kind and system. The first part that is picked with a context sets the kind
/// of all later ones, so unrelated picks each need a new one.
class CircleSearchContext : public ISearchContext {
public:
    static constexpr int kAnySystem = -1;

    /// `options` are `SearchOption`s. With a `reference`, a candidate stands for the neighbour of
    /// that object to which it leads without a branch.
    explicit CircleSearchContext(std::uint32_t options, int systemId = kAnySystem,
                                 AcDbObjectId reference = {}, AcDbObjectIdArray exclusions = {});

    const resbuf* buildFilter() override;
    bool acceptObject(AcDbObjectId id) const override;
    /// A run that is seen along its length loses to a part at its end.
    void filterCandidates(AcDbObjectIdArray& ids, const ISearchArea& area) const override;
    bool isConnectable(AcDbObjectId id, int systemType) const override;
    void addPicked(AcDbObjectId id) override { picked_.append(id); }

private:
    bool has(std::uint32_t anyOf) const { return (options_ & anyOf) != 0; }
    bool acceptsKindOf(const ZIRNPart& part) const;
    bool acceptsFlowNode(int nodeType) const;
    bool acceptsSystemOf(const ZIRNPart& part) const;
    bool acceptsOther(const AcDbEntity& entity) const;
    bool isSameKindAsFirstPick(const ZIRNPart& candidate) const;

    std::uint32_t options_;
    int systemId_;
    AcDbObjectId reference_;
    AcDbObjectIdArray exclusions_;
    AcDbObjectIdArray picked_;
    ResultChain filter_;
};

using SearchContextPtr = std::unique_ptr<CircleSearchContext>;

/// Pathway objects but for flow nodes, and the electrical module's objects.
SearchContextPtr newPathwayAndModuleSearchContext();
/// Parts, void provisions and labelled entities.
SearchContextPtr newPartSearchContext();
/// Parts, dimension lines, and sections with their parts and marks.
SearchContextPtr newDrawingObjectSearchContext();
/// Pathway objects; the second those in the system of the given one.
SearchContextPtr newNetworkPartSearchContext();
SearchContextPtr newSameSystemSearchContext(AcDbObjectId id);
SearchContextPtr newSectionMarkSearchContext();
SearchContextPtr newSectionSearchContext();
SearchContextPtr newConnectorSearchContext();
/// Runs, each standing for the neighbour of the given object to which it leads.
SearchContextPtr newAdjacentSegmentSearchContext(AcDbObjectId id);
SearchContextPtr newUnfilteredSearchContext();
