#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "editing/draw_operation.h"
#include "editing/pick/highlight.h"
#include "editing/pick/search_context.h"

/// The kinds of objects that a `ZIRNSelect` keeps.
namespace SelectMask {
inline constexpr std::uint32_t kSegments = 0x1;
inline constexpr std::uint32_t kConnectors = 0x2;
inline constexpr std::uint32_t kDevices = 0x4;
inline constexpr std::uint32_t kComponents = 0x8;
inline constexpr std::uint32_t kDimLines = 0x10;
inline constexpr std::uint32_t kBoxes = 0x20;
inline constexpr std::uint32_t kFloorOrigins = 0x40;
inline constexpr std::uint32_t kFlowNodes = 0x80;
inline constexpr std::uint32_t kAccessories = 0x100;
inline constexpr std::uint32_t kFlowArrows = 0x200;
inline constexpr std::uint32_t kAnyObject = 0x1000;
inline constexpr std::uint32_t kSectionParts = 0x2000;
inline constexpr std::uint32_t kSections = 0x4000;
inline constexpr std::uint32_t kSectionMarks = 0x8000;
inline constexpr std::uint32_t kAnyEntity = 0x10000;
inline constexpr std::uint32_t kVoidProvisions = 0x20000;

inline constexpr std::uint32_t kParts =
    kSegments | kConnectors | kDevices | kComponents | kBoxes | kFlowNodes | kAccessories;
inline constexpr std::uint32_t kUnfiltered = 0xFFFF;
}  // namespace SelectMask

/// The host's selection, with keywords that add a branch (1), a system (2), a path (3), a network
/// (4) or single objects (5) by the product's own pick.
class ZIRNSelect : public ZIRNDraw {
public:
    /// With `highlightPicked`, what the picks below add is highlighted while the operation lives.
    explicit ZIRNSelect(std::uint32_t filterMask, bool highlightPicked = true);

    /// False when the user cancels or selects nothing. True also when the mask leaves nothing.
    bool runSelection();
    /// The same with one keyword instead of the five, which opens the dialog of the two options.
    bool selectWithOptions(bool& lineSpecificLayers, bool& setZToZero);
    /// Appends, and answers as the last selection did.
    bool getResult(AcDbObjectIdArray& ids) const;

    // Each adds to the result until the user ends it. A branch or a path that cannot be collected
    // ends it too.
    void pickBranch();
    void pickSystem();
    void pickPath();
    void pickNetwork();
    void pickSingle();

    /// Adds the pathway objects of model space in that system; with 0, all. Answers whether the
    /// result holds anything.
    bool collectSystem(int systemId);

private:
    using KeywordCallback = ResultChain (*)(std::string_view keyword);

    bool select(int promptId, std::u16string_view globalKeywords, KeywordCallback callback);
    void filterByMask();
    /// Asks until an object is picked; nothing when the user gives up.
    std::optional<AcDbObjectId> pickOne(int promptId, SearchContextPtr context,
                                        bool useEndPoints = false);
    void add(const AcDbObjectIdArray& ids);

    std::uint32_t filterMask_;
    bool highlightPicked_;
    bool succeeded_ = false;
    AcDbObjectIdArray selectedIds_;
    Highlight highlight_;
};
