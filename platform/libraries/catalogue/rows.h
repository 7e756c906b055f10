#pragma once

// The rows of a catalogue, as docs/catalogue.md describes them. Texts are UTF-8, lengths
// millimetres.

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "platform/records/geometry_records.h"
#include "platform/records/size_records.h"
#include "platform/records/system_types.h"

struct ProjectRow {
    std::string id;
    std::string name;
    std::string street;
    std::string city;
    std::string author;
    std::array<std::string, 3> userTexts;
    std::string marketArea;
    bool backupInDrawings = false;
    bool keepsViewportDefaults = false;
    /// A `vypviewportoptionstype`, or empty while none was stored.
    std::vector<std::uint8_t> viewportDefaults;
};

/// What new entities and texts of a drawing start with.
struct DrawingDefaultsRow {
    std::string linetype;
    int colour = 0;
    std::string textStyle;
    double textHeight = 0;
};

struct VoidProvisionRow {
    std::array<int, 8> values{};
    std::string ventilation;
    std::string piping;
    std::string plumbing;
    std::string sprinkler;
    std::string electrical;
    std::string separator;
};

struct SystemRow {
    std::int16_t id = 0;
    std::string name;
    std::string code;
    std::int16_t type = 0;            ///< A `SystemType`.
    std::int16_t secondaryType = -1;  ///< Of ductwork only.
    /// By `systemLineIndexOf`; 0 and empty where the system has no such line.
    std::array<int, 3> colours{};
    std::array<std::string, 3> linetypes;
    std::array<std::string, 3> layerVariables;
    std::string serie;  ///< The code of its usual series, or empty.
    int medium = 0;     ///< 0 for none.
    /// In °C, by `systemLineIndexOf`: flow and return, or cold, hot and circulation.
    std::array<double, 3> temperatures{};
    bool partKeepsOwnType = false;
    std::string description;

    Discipline discipline() const { return disciplineOf(type); }
};

struct RoomRow {
    std::string name;
    std::string code;
    std::string guid;
    std::vector<double> outline;  ///< x and y of each corner, in floor coordinates.

    /// A point on the outline belongs to the room on its right or above it.
    bool contains(double x, double y) const;
};

struct FloorRow {
    int id = 0;
    std::string name;
    std::array<double, 3> origin{};
    std::array<double, 3> size{};
    std::vector<RoomRow> rooms;
};

struct DrawingRow {
    int number = 0;
    int floor = 0;
    std::string path;  ///< Full, or from the project's folder.
};

struct StatusRow {
    static constexpr int kNoColour = 304;
    static constexpr int kNoLineweight = -1;

    int id = 0;
    std::string name;
    std::string description;
    std::string layerVariable;
    int colour = kNoColour;
    std::string linetype;  ///< Empty for none.
    int lineweight = kNoLineweight;
    bool inReports = true;
    bool sizesLocked = false;
};

/// A liquid that carries heat.
struct MediumRow {
    int id = 0;
    std::string name;
    double density = 0;       ///< kg/m³
    double heatCapacity = 0;  ///< J/(kg K)
    double viscosity = 0;     ///< m²/s
};

struct TextGroupRow {
    int id = 0;
    std::string text;
    std::string description;
};

/// A format of running indexes.
struct TextFormatRow {
    int id = 0;
    std::string text;
    std::string description;
    int digits = 0;
    int startingIndex = 0;
    bool systemSpecific = false;
    int group = 0;  ///< 0 for none.
};

struct DeviceIdFormatRow {
    int id = 0;
    std::string name;
    std::string format;
};

struct SerieSizeRow {
    SizeTriple size;
    double innerDiameter = 0;  ///< Of a rectangular duct: of the round one with the same area.
    double outerDiameter = 0;
    double bendRd = 0;  ///< Radius of a bend's axis over the diameter.
    double fitOnLength = 0;
    int valveDn = 0;
    std::string userField1;
};

/// The product that a series uses for one type of fitting.
struct FittingRuleRow {
    char type = 0;  ///< A `PartType`.
    std::string productKey;
    std::string text;
};

/// A series of ducts, pipes or sewer pipes.
struct SerieRow {
    SerieKind kind = SerieKind::kDuct;
    std::string code;  ///< The product code of its runs; at most 9 bytes.
    std::string id;    ///< Their serie id.
    std::string name;
    std::string userCode;
    std::string nationalCode;
    std::string material;
    double roughness = 0;
    bool continuous = false;          ///< Flexible, and drawn without seams.
    int deviceIdFormat = 0;           ///< 0 for none.
    std::vector<SerieSizeRow> sizes;  ///< Ascending, never empty.
    std::vector<FittingRuleRow> fittings;

    /// The row of a size; for one outside the list the next larger row, else the last.
    const SerieSizeRow& sizeRow(SizeTriple size) const;
    const SerieSizeRow& sizeRow(int firstDimension) const;
};

struct InsulationThicknessRow {
    SizeTriple upTo;  ///< The largest size that gets this thickness.
    std::int16_t thickness = 0;
};

struct InsulationRow {
    int id = 0;
    SerieKind kind = SerieKind::kDuct;
    std::string name;
    std::string userCode;
    std::string nationalCode;
    std::string material;
    int colour = 0;
    std::string linetype;
    int lineweight = 0;
    std::vector<InsulationThicknessRow> thicknesses;  ///< Ascending within each shape.

    /// Above the table that of its last row of this shape; 0 when it has none.
    int thicknessFor(SizeTriple size) const;
};

struct LinetypeRow {
    std::string name;
    std::string description;
    std::vector<double> dashes;  ///< Positive a dash, negative a gap, 0 a dot.
};

/// A layer and its styles. Arrays of three go by display kind 1 to 3; the insulation's two values
/// are those of the plan and of kind 3.
struct LayerRow {
    std::string name;  ///< May hold placeholders.
    std::string linetype;
    int colour = 0;
    int lineweight = 0;
    std::array<std::string, 2> firstLinetypes;
    std::array<int, 3> firstColours{};
    std::array<int, 3> firstLineweights{};
    std::array<std::string, 3> secondLinetypes;
    std::array<int, 3> secondColours{};
    std::array<int, 3> secondLineweights{};
    std::string thirdLinetype;
    int thirdLinetypeMode = 0;
    std::array<int, 2> thirdColours{};
    std::array<int, 2> thirdLineweights{};
};

struct LayerRuleRow {
    char classCode = 0;
    std::string layer;
};

/// A family as the project uses it, under a user code.
struct ProductListRow {
    std::string userCode;  ///< The serie id of its parts.
    std::string family;    ///< The family's key: the product code of its parts.
    std::string productCode;
    std::string text;
    std::string productVariable1;
    std::string nationalCode;
    std::string manufacturer;
    std::string symbol;      ///< Empty for none.
    int deviceIdFormat = 0;  ///< 0 for none.
};

struct ProductClassRow {
    int number = 0;  ///< The product index.
    std::string id;  ///< Such as "ATD".
    std::string name;
    std::vector<ProductListRow> list;
};

struct ProductRow {
    std::string key;
    std::string shownCode;
    SizeTriple size;
    std::vector<std::int16_t> shape;
    std::string connectionSide;  ///< Of a water device: "CC" cold only, "CW" hot only.
    std::string note;
};

struct FamilyRow {
    std::string productClass;  ///< Its id.
    std::string key;
    std::string name;
    int sizingMode = 0;
    std::string parametricModel;  ///< Its text for ZirnQmodel, or empty.
    std::vector<ProductRow> products;
};

struct SymbolRow {
    std::string name;
    double length = 0;
    int mode = 0;  ///< How it is scaled: 0 uniformly, 1 not at all, 2 per axis, 3 by length.
    std::vector<GeometryRecord> elements;
};

/// All that a project's three files hold, in file order.
struct CatalogueContent {
    ProjectRow project;
    DrawingDefaultsRow drawingDefaults;
    VoidProvisionRow voidProvision;
    std::vector<SystemRow> systems;
    std::vector<FloorRow> floors;
    std::vector<DrawingRow> drawings;
    std::vector<StatusRow> statuses;
    std::vector<MediumRow> media;
    std::vector<TextGroupRow> textGroups;
    std::vector<TextFormatRow> textFormats;
    std::vector<DeviceIdFormatRow> deviceIdFormats;
    std::vector<SerieRow> series;
    std::vector<InsulationRow> insulations;

    std::vector<LinetypeRow> linetypes;
    std::vector<LayerRow> layers;
    std::vector<LayerRuleRow> layerRules;

    std::vector<ProductClassRow> productClasses;
    std::vector<FamilyRow> families;
    std::vector<SymbolRow> symbols;
};
