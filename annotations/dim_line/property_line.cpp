/*
 * Shows one framed line of text for a part and files it with its height. The constructor fixes
 * text, part and height; layoutText later puts the text into the draw object's table as its one
 * cell. applyDimensionFormat moves the line to the garbage layer once the base has applied its own
 * format. DWG filing carries both fields, DXF neither.
 */
#include "annotations/dim_line/property_line.h"

#include "annotations/dim_line/dim_line_draw.h"
#include "drawing/database_queries.h"
#include "drawing/styles/layers.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "project/project.h"
#include "store/filing.h"

ACRX_DXF_DEFINE_MEMBERS(ZIRNPropertyLine, ZIRNDimLine, "ZIRNPROPERTYLINE", "\"Korvex\"");

namespace {

constexpr double kLeastTextHeight = 0.1;

}  // namespace

ZIRNPropertyLine::ZIRNPropertyLine(ustr text, const AcGePoint3d& attachPoint,
                                   const AcGePoint3d& position, AcDbObjectId part,
                                   double textHeight)
    : propertyText_(std::move(text)), textHeight_(textHeight) {
    setAttachPoints({attachPoint});
    setPosition(position);
    appendAttached(part);
    const ZIRNProject* project = ZIRNProject::ofDatabase();
    // Without a project the small height stays as passed.
    if (textHeight < kLeastTextHeight && project) {
        textHeight_ = project->record().textHeight;
    }
    // Toggling gives a known result only from a known state, so the flags are cleared first.
    clearFlags();
    toggleFlags(DimLineFlag::kRectangle | DimLineFlag::kHasVersion);
    setLeaderMode(LeaderMode::kDimension);
}

double ZIRNPropertyLine::textHeight() const {
    assertReadEnabled();
    return textHeight_;
}

bool ZIRNPropertyLine::layoutText(ZIRNDimLineDraw& draw) const {
    DimTextItem line;
    line.text = propertyText_;
    line.object = firstAttached();
    line.lineIndex = 0;
    line.isFirstLine = true;
    line.isLastLine = true;
    draw.table.addItem(0, std::move(line));
    return true;
}

bool ZIRNPropertyLine::applyDimensionFormat(bool) {
    if (!ZIRNProject::ofDatabase()) {
        return false;
    }
    // The base runs first, so that the layer and colour set below win over its choice. The
    // caller's argument is not used, as the layer is fixed here.
    ZIRNDimLine::applyDimensionFormat(false);

    AcDbObjectId garbageLayer;
    addLayer(kGarbageLayerName);
    getLayerId(kGarbageLayerName, garbageLayer);
    setLayer(garbageLayer);

    if (DimFormatRecord format; getDimensionFormat(format)) {
        setTextColor(resolveFormatColor(format.firstColour2));
    }
    return isLayerEditable(garbageLayer);
}

void ZIRNPropertyLine::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    ZIRNDimLine::writeFields(filer, layout);
    writeUString(filer, propertyText_, encodingOf(layout));
    filer.writeDouble(textHeight_);
}

Acad::ErrorStatus ZIRNPropertyLine::readFields(AcDbDwgFiler& filer) {
    if (const Acad::ErrorStatus status = ZIRNDimLine::readFields(filer); status != Acad::eOk) {
        return status;
    }
    // The encoding depends on formatVersion(), so the base fields must be read before the text.
    readUString(filer, propertyText_, encodingOfVersion(formatVersion()));
    return filer.readDouble(textHeight_);
}

Acad::ErrorStatus ZIRNPropertyLine::dxfOutFields(AcDbDxfFiler& filer) const {
    ZIRNDimLine::dxfOutFields(filer);
    filer.writeSubclassMarker(desc()->name());
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNPropertyLine::dxfInFields(AcDbDxfFiler& filer) {
    if (ZIRNDimLine::dxfInFields(filer) != Acad::eOk || !filer.atSubclassData(desc()->name())) {
        return filer.filerStatus();
    }
    // Reached only when the marker is there: dxfOutFields files nothing behind it, so there is no
    // line to restore.
    return Acad::eInvalidResBuf;
}
