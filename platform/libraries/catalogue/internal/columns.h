/*
 * Names the cells of each row type once, as pairs of a column name and a reference to a field, and
 * hands them to a callable that the caller brings. `describeTables` does the same one level up: it
 * hands a file object the tables of one `CatalogueFile`, each with the container in
 * `CatalogueContent` that holds its rows. The references are mutable, so one description can serve
 * to fill a row as well as to print it. Calls are made in the order written here, and a nested
 * table follows the table of its owners, whose keys it is matched with.
 */
#pragma once

// Which tables each file has, and which columns each table. Reader and writer both walk these
// descriptions, so they cannot disagree. A table comes after those whose rows it names.

#include "platform/libraries/catalogue/rows.h"

// The three user texts are one array in the row but a column each in the file, so a longer array
// would need further columns here. `RowChecker` takes `viewportDefaults` only when they are empty
// or as long as the whole structure they stand for.
void describeColumns(auto&& column, ProjectRow& row) {
    column("id", row.id);
    column("name", row.name);
    column("street", row.street);
    column("city", row.city);
    column("author", row.author);
    column("user1", row.userTexts[0]);
    column("user2", row.userTexts[1]);
    column("user3", row.userTexts[2]);
    column("marketArea", row.marketArea);
    column("backupInDrawings", row.backupInDrawings);
    column("keepsViewportDefaults", row.keepsViewportDefaults);
    column("viewportDefaults", row.viewportDefaults);
}

// The linetype must be known to the checker, and linetypes are a table of the layers file. That
// file therefore has to go through the same checker before the project file does.
void describeColumns(auto&& column, DrawingDefaultsRow& row) {
    column("linetype", row.linetype);
    column("colour", row.colour);
    column("textStyle", row.textStyle);
    column("textHeight", row.textHeight);
}

void describeColumns(auto&& column, VoidProvisionRow& row) {
    column("values", row.values);
    column("ventilation", row.ventilation);
    column("piping", row.piping);
    column("plumbing", row.plumbing);
    column("sprinkler", row.sprinkler);
    column("electrical", row.electrical);
    column("separator", row.separator);
}

// The colours share one cell, while the linetypes and layer variables have a column for each
// element. The checker goes through colours and linetypes by the same index, so `linetype1`
// belongs with the first colour. An empty linetype means none.
void describeColumns(auto&& column, SystemRow& row) {
    column("id", row.id);
    column("name", row.name);
    column("code", row.code);
    column("type", row.type);
    column("secondaryType", row.secondaryType);
    column("colours", row.colours);
    column("linetype1", row.linetypes[0]);
    column("linetype2", row.linetypes[1]);
    column("linetype3", row.linetypes[2]);
    column("sv1", row.layerVariables[0]);
    column("sv2", row.layerVariables[1]);
    column("sv3", row.layerVariables[2]);
    column("serie", row.serie);
    column("medium", row.medium);
    column("temperatures", row.temperatures);
    column("partKeepsOwnType", row.partKeepsOwnType);
    column("description", row.description);
}

// The rooms are a field of the floor too, but no column: they have a table of their own, whose
// rows find their floor by `id`.
void describeColumns(auto&& column, FloorRow& row) {
    column("id", row.id);
    column("name", row.name);
    column("origin", row.origin);
    column("size", row.size);
}

// The floor is not described here, because a room does not hold it. It is the first column of the
// nested table, named in `describeTables`. The outline holds x and y in turn, so a triangle has
// six numbers.
void describeColumns(auto&& column, RoomRow& row) {
    column("name", row.name);
    column("code", row.code);
    column("guid", row.guid);
    column("outline", row.outline);
}

// `floor` is the id of a floor that must exist; unlike other references, it has no value for none.
void describeColumns(auto&& column, DrawingRow& row) {
    column("number", row.number);
    column("floor", row.floor);
    column("path", row.path);
}

void describeColumns(auto&& column, StatusRow& row) {
    column("id", row.id);
    column("name", row.name);
    column("description", row.description);
    column("layerVariable", row.layerVariable);
    column("colour", row.colour);
    column("linetype", row.linetype);
    column("lineweight", row.lineweight);
    column("inReports", row.inReports);
    column("sizesLocked", row.sizesLocked);
}

void describeColumns(auto&& column, MediumRow& row) {
    column("id", row.id);
    column("name", row.name);
    column("density", row.density);
    column("heatCapacity", row.heatCapacity);
    column("viscosity", row.viscosity);
}

void describeColumns(auto&& column, TextGroupRow& row) {
    column("id", row.id);
    column("text", row.text);
    column("description", row.description);
}

// `group` is the id of a text group, or 0 for none. The checker keeps `digits` between 0 and 255.
void describeColumns(auto&& column, TextFormatRow& row) {
    column("id", row.id);
    column("text", row.text);
    column("description", row.description);
    column("digits", row.digits);
    column("startingIndex", row.startingIndex);
    column("systemSpecific", row.systemSpecific);
    column("group", row.group);
}

void describeColumns(auto&& column, DeviceIdFormatRow& row) {
    column("id", row.id);
    column("name", row.name);
    column("format", row.format);
}

// Nested tables find their series by `code`, not by `id`. Sizes and fitting rules are missing here
// since each is a table of its own; the rules even come with the products, not with the series.
void describeColumns(auto&& column, SerieRow& row) {
    column("kind", row.kind);
    column("code", row.code);
    column("id", row.id);
    column("name", row.name);
    column("userCode", row.userCode);
    column("nationalCode", row.nationalCode);
    column("material", row.material);
    column("roughness", row.roughness);
    column("continuous", row.continuous);
    column("deviceIdFormat", row.deviceIdFormat);
}

// The size is one cell, such as 300x200 for a rectangular one or 100 for a round one. Rows of a
// series must come in ascending order, so a writer has to keep the order of the vector.
void describeColumns(auto&& column, SerieSizeRow& row) {
    column("size", row.size);
    column("innerDiameter", row.innerDiameter);
    column("outerDiameter", row.outerDiameter);
    column("bendRd", row.bendRd);
    column("fitOnLength", row.fitOnLength);
    column("valveDn", row.valveDn);
    column("userField1", row.userField1);
}

void describeColumns(auto&& column, FittingRuleRow& row) {
    column("type", row.type);
    column("productKey", row.productKey);
    column("text", row.text);
}

void describeColumns(auto&& column, InsulationRow& row) {
    column("id", row.id);
    column("kind", row.kind);
    column("name", row.name);
    column("userCode", row.userCode);
    column("nationalCode", row.nationalCode);
    column("material", row.material);
    column("colour", row.colour);
    column("linetype", row.linetype);
    column("lineweight", row.lineweight);
}

void describeColumns(auto&& column, InsulationThicknessRow& row) {
    column("upTo", row.upTo);
    column("thickness", row.thickness);
}

void describeColumns(auto&& column, LinetypeRow& row) {
    column("name", row.name);
    column("description", row.description);
    column("dashes", row.dashes);
}

// The file says edge, detail and insulation where the row says first, second and third. The text
// in each call is what stands in existing files, so a field can be renamed freely, but a column
// cannot.
void describeColumns(auto&& column, LayerRow& row) {
    column("name", row.name);
    column("linetype", row.linetype);
    column("colour", row.colour);
    column("lineweight", row.lineweight);
    column("edgeLinetype1", row.firstLinetypes[0]);
    column("edgeLinetype2", row.firstLinetypes[1]);
    column("edgeColours", row.firstColours);
    column("edgeLineweights", row.firstLineweights);
    column("detailLinetype1", row.secondLinetypes[0]);
    column("detailLinetype2", row.secondLinetypes[1]);
    column("detailLinetype3", row.secondLinetypes[2]);
    column("detailColours", row.secondColours);
    column("detailLineweights", row.secondLineweights);
    column("insulationLinetype", row.thirdLinetype);
    column("insulationLinetypeMode", row.thirdLinetypeMode);
    column("insulationColours", row.thirdColours);
    column("insulationLineweights", row.thirdLineweights);
}

// The class is a single character here, not the id of a product class, and its case counts.
void describeColumns(auto&& column, LayerRuleRow& row) {
    column("class", row.classCode);
    column("layer", row.layer);
}

void describeColumns(auto&& column, ProductClassRow& row) {
    column("number", row.number);
    column("id", row.id);
    column("name", row.name);
}

// The class that owns the entry is the first column of the nested table. `family` must be a family
// of that same class, and a user code may come only once for each family.
void describeColumns(auto&& column, ProductListRow& row) {
    column("userCode", row.userCode);
    column("family", row.family);
    column("productCode", row.productCode);
    column("text", row.text);
    column("pv1", row.productVariable1);
    column("nationalCode", row.nationalCode);
    column("manufacturer", row.manufacturer);
    column("symbol", row.symbol);
    column("deviceIdFormat", row.deviceIdFormat);
}

void describeColumns(auto&& column, FamilyRow& row) {
    column("class", row.productClass);
    column("key", row.key);
    column("name", row.name);
    column("sizingMode", row.sizingMode);
    column("parametricModel", row.parametricModel);
}

// A key has to be unique within its family only, so two families may both have a product with the
// same key.
void describeColumns(auto&& column, ProductRow& row) {
    column("key", row.key);
    column("shownCode", row.shownCode);
    column("size", row.size);
    column("shape", row.shape);
    column("connectionSide", row.connectionSide);
    column("note", row.note);
}

void describeColumns(auto&& column, SymbolRow& row) {
    column("name", row.name);
    column("length", row.length);
    column("mode", row.mode);
}

void describeColumns(auto&& column, GeometryRecord& record) {
    // The record is packed, so its fields go through copies.
    std::int16_t code = record.code;
    std::int16_t attribute = record.attribute;
    std::array<double, 3> point = {record.point.x, record.point.y, record.point.z};
    column("code", code);
    column("attribute", attribute);
    column("point", point);
    // Brings back what the callable put into the copies; without this, values read from a file
    // would be lost. When a record is printed, it stores the same values again.
    record = {code, attribute, {point[0], point[1], point[2]}};
}

/// A project's three in the order of reading; then a source of products, which stands alone.
enum class CatalogueFile { kLayers, kProject, kProducts, kSource };

/// `file.single` is a table of exactly one row. The rows of `file.nested` belong to rows of an
/// earlier table, which their first column names.
void describeTables(auto& file, CatalogueFile which, CatalogueContent& content) {
    switch (which) {
        // Layers name linetypes, and layer rules name layers, so the three can be checked only in
        // this order.
        case CatalogueFile::kLayers:
            file.table("linetypes", content.linetypes);
            file.table("layers", content.layers);
            file.table("layerRules", content.layerRules);
            break;
        case CatalogueFile::kProject:
            file.single("project", content.project);
            file.single("drawingDefaults", content.drawingDefaults);
            file.single("voidProvision", content.voidProvision);
            file.table("floors", content.floors);
            // The two member pointers say which field of the owner the first column is compared
            // with, and which vector takes the row. A room whose `floor` cell is 2 goes into
            // `rooms` of the floor with the id 2.
            file.nested("rooms", "floor", content.floors, &FloorRow::id, &FloorRow::rooms);
            file.table("drawings", content.drawings);
            file.table("statuses", content.statuses);
            file.table("media", content.media);
            file.table("textGroups", content.textGroups);
            file.table("textFormats", content.textFormats);
            file.table("deviceIdFormats", content.deviceIdFormats);
            // Series name a device-id format, so the formats stand before them.
            file.table("series", content.series);
            file.nested("sizes", "serie", content.series, &SerieRow::code, &SerieRow::sizes);
            file.table("insulations", content.insulations);
            file.nested("thicknesses", "insulation", content.insulations, &InsulationRow::id,
                        &InsulationRow::thicknesses);
            // Last, since a system may name a series and a medium, and both must be known by then.
            file.table("systems", content.systems);
            break;
        case CatalogueFile::kSource:
            // A source has no project file to bring the series, yet its fitting rules belong to
            // them. So it starts with series and sizes, then goes on with the same tables as a
            // project's products.
            file.table("series", content.series);
            file.nested("sizes", "serie", content.series, &SerieRow::code, &SerieRow::sizes);
            [[fallthrough]];
        case CatalogueFile::kProducts:
            file.table("classes", content.productClasses);
            file.table("symbols", content.symbols);
            file.nested("symbolElements", "symbol", content.symbols, &SymbolRow::name,
                        &SymbolRow::elements);
            // A family names its class, so classes come first; products in turn need their family.
            file.table("families", content.families);
            file.nested("products", "family", content.families, &FamilyRow::key,
                        &FamilyRow::products);
            // An entry names a family and perhaps a symbol, so this table waits for both, although
            // its owners were complete long before.
            file.nested("productLists", "class", content.productClasses, &ProductClassRow::id,
                        &ProductClassRow::list);
            // For a project, the owners come from the project file, so `content` must hold its
            // series already when the products are read.
            file.nested("fittingRules", "serie", content.series, &SerieRow::code,
                        &SerieRow::fittings);
            break;
    }
}
