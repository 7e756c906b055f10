// The numbers in this file are the group codes of the DXF reference.

#include "platform/host/database/dxf/dxf_tables.h"
#include "platform/host/database/tables/named_views.h"

#include <cmath>
#include <numbers>

#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/symbol_records.h"

namespace {

// Texts go into the file byte for byte apart from control characters and carets, so the version
// named here must be one whose strings are UTF-8; an older one would need them converted to the
// code page.
constexpr std::string_view kFormatVersion = "AC1021";
/// The texts of this version are UTF-8 whatever it says, but some readers miss it.
constexpr std::string_view kCodePage = "ANSI_1252";
/// Readers expect this application to be registered.
constexpr std::string_view kStandardApplication = "ACAD";

// Bits of group 70 of a layer, joined with |: one that is frozen and locked gives 1 | 4 = 5.
constexpr int kLayerFrozen = 1;
constexpr int kLayerFrozenInNewViewports = 2;
constexpr int kLayerLocked = 4;
// Bits of group 71 of views and viewports; with both clips on, the value is 2 | 16 | 4 = 22.
constexpr int kFrontClipOn = 2;
constexpr int kBackClipOn = 4;
/// Without it, readers clip at the camera and not at the distance given.
constexpr int kFrontClipNotAtEye = 16;

// DXF wants angles in degrees, while the database keeps radians: pi / 2 comes out as 90.
double degrees(double radians) {
    return radians * 180 / std::numbers::pi;
}

/// One table in the making.
class Table {
public:
    // Both names are kept as views, so the text behind them must outlive the table.
    Table(std::string_view type, std::string_view recordClass, AcDbHandle handle)
        : type_(type), recordClass_(recordClass), handle_(handle) {}

    /// Begins a record; its flags and its own groups follow.
    DxfText& add(AcDbHandle handle, std::string_view name) {
        // Counted while adding, because the count stands ahead of the records in the file and
        // finish() can write it only once all of them are in.
        ++count_;
        // Each record names the table as its owner. The reference returned is to the shared text
        // of all records, so the caller must write the groups of one record before it adds the
        // next.
        records_.record(type_, handle, handle_).subclass("AcDbSymbolTableRecord");
        return records_.subclass(recordClass_).text(2, name);
    }

    // Wraps the collected records in the head and end of the table, in a new text; the records
    // themselves stay as they are.
    DxfText finish() const {
        DxfText table;
        // A table belongs to the drawing and to no object in it, hence the null owner.
        table.text(0, "TABLE").text(2, type_).handle(5, handle_).handle(330, {});
        table.subclass("AcDbSymbolTable").integer(70, count_);
        // This table alone carries a second subclass marker, which has to follow the count.
        if (type_ == "DIMSTYLE") {
            table.subclass("AcDbDimStyleTable");
        }
        return table.append(records_).text(0, "ENDTAB");
    }

private:
    std::string_view type_;
    std::string_view recordClass_;
    AcDbHandle handle_;
    DxfText records_;
    int count_ = 0;
};

// Makes a table from an existing one: the class of the records supplies the type name and subclass
// marker, and `write` adds the groups after the name of each record.
template <class Record, class Write>
Table tableOf(AcDbObjectId tableId, Write write) {
    Table table(Record::desc()->dxfName(), Record::desc()->name(), tableId.handle());
    for (const AcDbObjectId id : AcDbObjectPointer<AcDbSymbolTable>(tableId)->memberIds()) {
        const AcDbObjectPointer<Record> record(id);
        // Records keep their handles from the drawing, so that references by handle from elsewhere
        // in the file still find them.
        write(table.add(id.handle(), record->name()), *record);
    }
    return table;
}

/// Readers expect a table that the drawing lacks all the same.
template <class Record, class Write>
Table optionalTableOf(const AcDbDatabase& database, OptionalTable which, SpareHandles& spare,
                      Write write) {
    // A null id means that the drawing has no such table. Only then is a spare handle taken, and
    // the table stays empty.
    const AcDbObjectId id = optionalTableId(database, which);
    return id.isNull() ? Table(Record::desc()->dxfName(), Record::desc()->name(), spare.take())
                       : tableOf<Record>(id, write);
}

void writeView(DxfText& out, const AcDbViewTableRecord& record) {
    const EditorView& view = record.view();
    out.integer(70, 0).real(40, view.height).point(10, view.centre).real(41, view.width);
    // The direction is a vector, but the writer takes points; adding it to the origin gives a
    // point with the same three numbers.
    out.point(11, AcGePoint3d::kOrigin + view.direction).point(12, view.target);
    // A missing clip is written as distance 0. What tells it from a real clip at 0 is its bit in
    // group 71.
    out.real(43, view.frontClip.value_or(0)).real(44, view.backClip.value_or(0));
    out.real(50, degrees(view.twist));
    out.integer(71, (view.frontClip ? kFrontClipOn | kFrontClipNotAtEye : 0) |
                        (view.backClip ? kBackClipOn : 0));
}

void writeUcs(DxfText& out, const AcDbUCSTableRecord& ucs) {
    out.integer(70, 0).point(10, ucs.origin());
    out.point(11, AcGePoint3d::kOrigin + ucs.xAxis()).point(12, AcGePoint3d::kOrigin + ucs.yAxis());
}

void writeViewport(DxfText& out, const AcDbViewportTableRecord& record) {
    const TiledViewport& tile = record.tile();
    out.integer(70, 0).point(10, tile.lowerLeft).point(11, tile.upperRight).point(12, tile.centre);
    out.point(16, AcGePoint3d::kOrigin + tile.direction).point(17, tile.target);
    // Group 41 is the ratio of width to height, not the width as in a view: 20 by 10 gives 2. A
    // height of 0 or less gives 1, which avoids the division.
    out.real(40, tile.height).real(41, tile.height > 0 ? tile.width / tile.height : 1);
    out.real(43, tile.frontClip).real(44, tile.backClip).real(51, degrees(tile.twist));
    out.integer(71, (tile.frontClipOn ? kFrontClipOn | kFrontClipNotAtEye : 0) |
                        (tile.backClipOn ? kBackClipOn : 0));
}

void writeLinetype(DxfText& out, const AcDbLinetypeTableRecord& linetype) {
    // Gaps are negative dashes, so the length adds absolute values: 0.5 and -0.25 make 0.75, where
    // a plain sum would give 0.25.
    double patternLength = 0;
    for (const double dash : linetype.dashes()) {
        patternLength += std::abs(dash);
    }
    // Group 72 holds the alignment as the character code of the letter, so 65 is written and not
    // an A.
    out.integer(70, 0).text(3, linetype.comments()).integer(72, 'A');
    out.integer(73, std::ssize(linetype.dashes())).real(40, patternLength);
    for (const double dash : linetype.dashes()) {
        // Group 49 keeps the sign that tells dash from gap; the 0 in group 74 says that no shape
        // or text is embedded in it.
        out.real(49, dash).integer(74, 0);
    }
}

void writeLayer(DxfText& out, const AcDbLayerTableRecord& layer) {
    const int color = layer.color().colorIndex();
    const AcDbObjectId linetype = layer.linetypeObjectId();
    // The linetype may have been erased while the layer still refers to it. Such a layer, like one
    // with no linetype, is written with the continuous one.
    const bool hasLinetype = linetype.isValid() && !linetype.isErased();
    out.integer(70, (layer.isFrozen() ? kLayerFrozen : 0) | (layer.isLocked() ? kLayerLocked : 0) |
                        (layer.VPDFLT() ? kLayerFrozenInNewViewports : 0));
    // Being off is no bit of group 70 but the sign of the colour: a layer of colour 7 that is off
    // gets -7.
    out.integer(62, layer.isOff() ? -color : color);
    out.text(6, acdbSymbolName(hasLinetype ? linetype : layer.database()->continuousLinetype()));
    out.integer(370, layer.lineWeight());
}

void writeTextStyle(DxfText& out, const AcDbTextStyleTableRecord& style) {
    out.integer(70, 0).real(40, style.textSize()).real(41, style.xScale());
    // The 0 in group 71 means that the text is neither backwards nor upside down.
    out.real(50, degrees(style.obliquingAngle())).integer(71, 0);
    out.text(3, style.fileName()).text(4, "");
}

Table applicationsOf(const AcDbDatabase& database, SpareHandles& spare) {
    Table table = tableOf<AcDbRegAppTableRecord>(
        database.regAppTableId(), [](DxfText& out, const AcDbObject&) { out.integer(70, 0); });
    // Added only if the drawing has not registered it, since a second record of the same name
    // would be a duplicate.
    if (acdbSymbolId(database.regAppTableId(), kStandardApplication).isNull()) {
        table.add(spare.take(), kStandardApplication).integer(70, 0);
    }
    return table;
}

}  // namespace

// The header stands first in the file but must be made late: the handle seed is known only after
// the tables and other records have taken their spare handles.
DxfText dxfHeaderOf(const AcDbDatabase& database, AcDbHandle nextHandle) {
    const HeaderValues& values = database.header();
    DxfText out;
    // Each variable is its name in group 9 followed by its value, which is chained to the text
    // that this returns.
    const auto variable = [&out](std::string_view name) -> DxfText& { return out.text(9, name); };
    variable("$ACADVER").text(1, kFormatVersion);
    variable("$DWGCODEPAGE").text(3, kCodePage);
    variable("$HANDSEED").handle(5, nextHandle);
    variable("$INSBASE").point(10, values.insertionBase);
    variable("$CLAYER").text(8, acdbSymbolName(values.currentLayer));
    variable("$CELTYPE").text(6, acdbSymbolName(values.currentLinetype));
    variable("$CECOLOR").integer(62, values.currentColor.colorIndex());
    variable("$CELWEIGHT").integer(370, values.currentLineWeight);
    variable("$TEXTSTYLE").text(7, acdbSymbolName(values.currentTextStyle));
    variable("$ELEVATION").real(40, values.elevation);
    variable("$ANGBASE").real(50, degrees(values.angleBase));
    variable("$ANGDIR").integer(70, values.anglesClockwise);
    variable("$LIMCHECK").integer(70, values.limitsCheck);
    variable("$TILEMODE").integer(70, values.tileMode);
    variable("$UCSORG").point(10, values.ucsOrigin);
    variable("$UCSXDIR").point(10, AcGePoint3d::kOrigin + values.ucsXAxis);
    variable("$UCSYDIR").point(10, AcGePoint3d::kOrigin + values.ucsYAxis);
    return out;
}

DxfText dxfTablesOf(const AcDbDatabase& database, const DxfStandardObjects& standard,
                    SpareHandles& spare) {
    // Every layer refers to the same plot style, a record that the drawing lacks; so the handle
    // comes from `standard` and not from the layer.
    const auto writeLayerWithPlotStyle = [&](DxfText& out, const AcDbLayerTableRecord& layer) {
        writeLayer(out, layer);
        out.handle(390, standard.plotStyle);
    };
    const auto writeBlock = [&](DxfText& out, const AcDbBlockTableRecord& block) {
        // The block's own layout serves unless replaced below. Model space takes the standard
        // layout in every case, the first paper space only when a spare one was made for it.
        AcDbHandle layout = block.getLayoutId().handle();
        if (block.objectId() == database.modelSpaceId()) {
            layout = standard.modelLayout;
        } else if (block.objectId() == database.paperSpaceId() &&
                   !standard.sparePaperLayout.isNull()) {
            layout = standard.sparePaperLayout;
        }
        out.handle(340, layout);
    };
    // The elements of a braced list are evaluated in order, so spare handles are dealt out in the
    // same order each time. The dimension style table has no records; any would need their handle
    // in group 105, not in the 5 that record() writes.
    const Table tables[] = {
        tableOf<AcDbViewportTableRecord>(database.viewportTableId(), writeViewport),
        tableOf<AcDbLinetypeTableRecord>(database.linetypeTableId(), writeLinetype),
        tableOf<AcDbLayerTableRecord>(database.layerTableId(), writeLayerWithPlotStyle),
        tableOf<AcDbTextStyleTableRecord>(database.textStyleTableId(), writeTextStyle),
        optionalTableOf<AcDbViewTableRecord>(database, OptionalTable::kView, spare, writeView),
        optionalTableOf<AcDbUCSTableRecord>(database, OptionalTable::kUcs, spare, writeUcs),
        applicationsOf(database, spare),
        Table("DIMSTYLE", "AcDbDimStyleTableRecord", spare.take()),
        tableOf<AcDbBlockTableRecord>(database.blockTableId(), writeBlock)};
    DxfText out;
    for (const Table& table : tables) {
        out.append(table.finish());
    }
    return out;
}
