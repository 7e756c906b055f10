#pragma once

#include <string>
#include <string_view>
#include <unordered_map>

#include "platform/libraries/catalogue/rows.h"

/// Holds each row against those that were read before it, in all three files: keys are unique,
/// what a row names exists, and values fit the records that carry them. Throws `TableFault`.
class RowChecker {
public:
    /// The line of the row that is checked next.
    void setLine(int line) { line_ = line; }
    /// For a source of products: which formats there are, only the project that takes them knows.
    void acceptAnyDeviceIdFormat() { knowsDeviceIdFormats_ = false; }

    void check(const ProjectRow& row);
    void check(const DrawingDefaultsRow& row);
    void check(const VoidProvisionRow&) {}
    void check(const SystemRow& row);
    void check(const FloorRow& row);
    void check(const DrawingRow& row);
    void check(const StatusRow& row);
    void check(const MediumRow& row);
    void check(const TextGroupRow& row);
    void check(const TextFormatRow& row);
    void check(const DeviceIdFormatRow& row);
    void check(const SerieRow& row);
    void check(const InsulationRow& row);
    void check(const LinetypeRow& row);
    void check(const LayerRow& row);
    void check(const LayerRuleRow& row);
    void check(const ProductClassRow& row);
    void check(const FamilyRow& row);
    void check(const SymbolRow& row);

    /// These come before the row is added to its owner.
    void check(const FloorRow& owner, const RoomRow& row);
    void check(const SerieRow& owner, const SerieSizeRow& row);
    void check(const SerieRow& owner, const FittingRuleRow& row);
    void check(const InsulationRow& owner, const InsulationThicknessRow& row);
    void check(const ProductClassRow& owner, const ProductListRow& row);
    void check(const FamilyRow& owner, const ProductRow& row);
    void check(const SymbolRow&, const GeometryRecord&) {}

    /// What shows only when a file has been read to its end.
    void checkComplete(const CatalogueContent& content);

private:
    void require(bool condition, std::string_view reason) const;
    void requireLength(std::string_view what, std::string_view text, std::size_t longest) const;
    void requireColour(int colour) const;
    void requireDeviceIdFormat(int id) const;
    /// `owner` is for keys that may repeat below another one.
    void declare(std::string_view what, std::string_view key, std::string_view owner = {});
    void declare(std::string_view what, int id);
    void requireKnown(std::string_view what, std::string_view key,
                      std::string_view owner = {}) const;
    void requireKnownOrNone(std::string_view what, std::string_view key) const;
    void requireKnownOrNone(std::string_view what, int id) const;

    int line_ = 0;
    bool knowsDeviceIdFormats_ = true;
    std::unordered_map<std::string, int> linesOfKeys_;
};
