/*
 * Answers the questions that annotation entities share when they are drawn, picked, styled or
 * listed. The functions keep no state of their own: display choices are read afresh from the
 * viewport options or from the settings of the entity's drawing, and a ShownStyle holds one such
 * reading for as long as it lives. For styling, findProjectStyle fills a layer record from the
 * project, which putOnMainLayer can then apply to the entity.
 */
#include "annotations/annotation_helpers.h"

#include "drawing/coordinates/user_coordinates.h"
#include "drawing/styles/entity_defaults.h"
#include "drawing/styles/layers.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/messages.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/symbol_records.h"
#include "platform/host/graphics/draw.h"
#include "platform/host/graphics/text_style.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "project/project.h"
#include "project/viewports/viewport_options.h"

bool skipsProxyGraphics(const AcDbEntity& entity, const AcGiCommonDraw& draw) {
    if (draw.regenType() != RegenType::kProxyGraphics) {
        return false;
    }
    // An entity that is not yet in a drawing is judged by the working one; with neither, the
    // graphics are skipped.
    const AcDbDatabase* drawing = entity.database() ? entity.database() : acdbWorkingDatabase();
    return !drawing || !drawing->saveproxygraphics();
}

bool drawsWithoutViewport(const AcGiCommonDraw& draw) {
    const RegenType type = draw.regenType();
    return type == RegenType::kRender || type == RegenType::kExplode ||
           type == RegenType::kProxyGraphics;
}

ViewportOptions viewportOptionsOf(AcGiViewportDraw& draw) {
    const int number = draw.viewport().acadWindowId();
    ViewportOptions options;
    findViewportOptions(ViewportKey::inActiveSpace(number, draw.viewportObjectId()), options,
                        /*follow=*/true);
    return options;
}

bool viewportShowsSectionBoundaries(AcGiViewportDraw* draw) {
    ViewportOptions options;
    if (draw) {
        options = viewportOptionsOf(*draw);
    } else {
        getCurrentViewportOptions(options, /*follow=*/true);
    }
    return options.main.drawSectionMarkBoundary != 0;
}

ShownStyle::ShownStyle(const AcDbEntity& entity) {
    ProjectDisplaySettings settings;
    getAnnotationSettings(entity.database(), settings);
    // Both values are taken once, so a later change of the settings shows only in a new
    // ShownStyle.
    overrideColour_ = settings.overrideColour;
    linetype_ =
        settings.overrideLinetypeId.isNull() ? entity.linetypeId() : settings.overrideLinetypeId;
}

int ShownStyle::colour(int own) const {
    return overrideColour_ == kNoOverrideColour ? own : overrideColour_;
}

bool snapsToPosition(AcDb::OsnapMode mode) {
    return mode == AcDb::kOsModeMid || mode == AcDb::kOsModeCen || mode == AcDb::kOsModeIns ||
           mode == AcDb::kOsModeNear;
}

double labelWidth(const AcGiTextStyle& style, std::string_view text) {
    constexpr double kUnmeasured = 0.001;
    constexpr double kGuessedCharacterWidth = 150.0;
    const double width = style.extents(text).x;
    // A text of four characters that measures 0 is taken as 4 * 150 = 600 wide, so the label does
    // not collapse to nothing.
    return width < kUnmeasured ? characterCount(text) * kGuessedCharacterWidth : width;
}

bool isPickable(const AcDbEntity& entity) {
    return entity.visibility() == AcDb::kVisible && isLayerEditable(entity.layerId());
}

bool passesOutline(const AcGeLine3d& line, const std::vector<AcGePoint3d>& outline,
                   double distance) {
    for (std::size_t index = 0; index < outline.size(); ++index) {
        // The remainder closes the outline: with four corners, index 3 joins corner 3 to corner 0.
        // An empty outline has no edge and answers false.
        const AcGeLineSeg3d edge(outline[index], outline[(index + 1) % outline.size()]);
        if (edge.distanceTo(line) < distance) {
            return true;
        }
    }
    return false;
}

void setLinetypeOrDefaults(AcDbEntity& entity, std::u16string_view linetype) {
    if (linetype.empty()) {
        applyDatabaseDefaults(entity);
    } else {
        applyLinetypeOrDefaults(entity, linetype);
    }
}

bool putOnMainLayer(AcDbEntity& entity, const vyllayerinfotype& record) {
    AcDbObjectId layer;
    return ensureLayer(record, LayerKind::kMain, /*forceDefault=*/false, &entity, layer);
}

bool findProjectStyle(AcDbEntity& entity, char layerClass, vyllayerinfotype& record) {
    constexpr int kNoStyle = -1;
    // This way out leaves the entity untouched, while the one below has changed it, so false alone
    // does not tell the caller which happened.
    if (!ZIRNProject::ofDatabase()) {
        return false;
    }
    applyCurDwgLayerTableChanges();
    if (ser_layerOfClass(layerClass, /*systemId=*/0, /*level=*/0.0, record) == kNoStyle) {
        applyDatabaseDefaults(entity);
        return false;
    }
    return true;
}

void listPoint(std::string_view caption, AcGePoint3d point) {
    // The point is a copy, so the caller's stays in world coordinates. listVector does not
    // convert, which lets it print the result as it is.
    wcsToUcs(point);
    listVector(caption, point.asVector());
}

void listVector(std::string_view caption, const AcGeVector3d& vector) {
    // 12.5 prints as 12.5000 behind two blanks; longer numbers widen the column and are not cut.
    printMessage("%s X=%9.4f  Y=%9.4f  Z=%9.4f\n", caption, vector.x, vector.y, vector.z);
}
