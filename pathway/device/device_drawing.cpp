// How a device is drawn: from its product, from symbols of its own, and in line styles of its own.

#include <algorithm>
#include <cmath>

#include "drawing/styles/draw_traits_table.h"
#include "drawing/text/text_conversion.h"
#include "gs/cut/volume_breaker.h"
#include "gs/filters/entity_geometry_capture.h"
#include "gs/walker/block_walker.h"
#include "parts/part_dwp.h"
#include "parts/part_line_styles.h"
#include "pathway/device/device.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/a2d/part_drawing.h"
#include "platform/libraries/qgeom/zirn_qgeom.h"
#include "platform/libraries/qmodel/zirn_qmodel.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/records/style_records.h"

namespace {

// Side of the cube that buildSymbolModel puts in place of a custom device that has no geometry to
// show.
constexpr double kDefaultCubeSide = 1000;
// A style with this regen type applies whichever regen type is being drawn; applyCustomLineStyle
// accepts it for outlines alone.
constexpr std::int32_t kEveryRegenType = 0;
constexpr std::int32_t kColourByLayer = 256;
constexpr std::int32_t kLineweightByLayer = -1;

// The presentations are treated as an unbroken run of numbers, as SymbolVariables does when it
// turns one into an offset. Options and callers pass plain ints, so a value has to pass this test
// before an offset is made of it.
bool isPresentation(int value) {
    return value >= Presentation::kSingleLine && value <= Presentation::kSolid;
}

/// The variables that hold a device's symbol for one presentation.
struct SymbolVariables {
    // The presentation must satisfy isPresentation. The offset counts from kSingleLine: single
    // line gives place 0, the next number gives 1. A value outside the range would shift the keys
    // out of their groups.
    explicit SymbolVariables(int presentation) : place(presentation - Presentation::kSingleLine) {}

    // Has to stay the first member: members are initialised in the order of declaration, and the
    // keys below are computed from it.
    int place;
    Int32Variable source = Var::kSymbolSources.plus(place);
    HardPointerVariable block = Var::kSymbolBlocks.plus(place);
    BytesVariable geometry = Var::kSymbolGeometries.plus(place);
    BytesVariable productModel = Var::kSymbolProductModels.plus(place);
    StringVariable parameters = Var::kSymbolParameters.plus(place);
};

/// Its own type tells of a device whose system the open project lacks.
bool isInDuctwork(const ZIRNPathwayDevice& device) {
    return ser_findSystem(device.systemId()) ? Classify::sysIsDuctwork(device.systemId())
                                             : Classify::systypeIsDuctwork(device.systemType());
}

/// Those of the presentation that the options ask of the device's trade.
std::optional<SymbolVariables> shownSymbol(const ZIRNPathwayDevice& device,
                                           const za2optionstype& options) {
    // Ducts and pipes are switched separately, so the same options may show a duct device in one
    // presentation and a pipe device in another.
    const int presentation =
        isInDuctwork(device) ? options.ductPresentation : options.pipePresentation;
    // Without a presentation there is nothing to look up: shownSymbolBlock then returns a null id
    // and buildSymbolModel falls back to the cube.
    return isPresentation(presentation) ? std::optional(SymbolVariables(presentation))
                                        : std::nullopt;
}

/// Runs `change` on the store for one presentation, or for all until it fails.
template <class Change>
bool changeSymbols(ZIRNPathwayDevice& device, int presentation, Change change) {
    // Done before the change is tried, so the cache is gone even when the presentation is refused
    // or the change fails.
    device.dropCachedGeometry();
    const auto run = [&](int each) {
        return change(device.writableVariables(), SymbolVariables(each));
    };
    if (presentation == ZIRNPathwayDevice::kAllPresentations) {
        // The chain stops at the first failure and rolls nothing back: if the double-line change
        // fails, the single-line symbol keeps its new content and the solid one is not touched.
        return run(Presentation::kSingleLine) && run(Presentation::kDoubleLine) &&
               run(Presentation::kSolid);
    }
    return isPresentation(presentation) && run(presentation);
}

/// False without data. Data that are no model leave the geometry as it is.
bool evaluateSymbol(QVar2& store, const SymbolVariables& symbol) {
    const ByteBlock data = store.get(symbol.productModel);
    if (data.empty()) {
        return false;
    }
    if (const std::unique_ptr<ParametricModel> model = ParametricModel::fromBytes(data)) {
        // The parameters have to be in the model before it is evaluated. The result replaces the
        // stored geometry, which is what buildSymbolModel reads, so drawing does not evaluate the
        // product model again.
        model->setParameters(wideToAstr(store.get(symbol.parameters)));
        store.setGeometryRecords(symbol.geometry, model->evaluate());
    }
    return true;
}

// The id starts out null and stays so without a working database or an open block table.
// setSymbolBlock needs no separate check for that, since canBeSymbol refuses an id that opens no
// record.
AcDbObjectId findBlock(std::u16string_view name) {
    AcDbObjectId id;
    if (const AcDbDatabase* database = acdbWorkingDatabase()) {
        if (const AcDbObjectPointer<AcDbBlockTable> table{database->blockTableId()}) {
            table->getAt(wideToAstr(name), id);
        }
    }
    return id;
}

/// A space would hold the device itself, and another drawing is no block to INSERT either.
bool canBeSymbol(AcDbObjectId block) {
    const AcDbObjectPointer<AcDbBlockTableRecord> record{block};
    return record && !record->isLayout() && !record->isFromExternalReference();
}

// Capturing needs a volume, so this one spans 2e9 in each direction around the origin and takes in
// whatever lies within. The identity matrix adds no placement, because buildSymbolModel places the
// model when it draws it.
GeometryModel modelOfBlock(AcDbObjectId block) {
    constexpr double kFar = 1e9;
    VolumeBreaker everything(
        {{kFar, kFar, 0}, {-kFar, kFar, 0}, {-kFar, -kFar, 0}, {kFar, -kFar, 0}}, -kFar, kFar);
    GeometryModel model;
    EntityGeometryCapture(everything).capture(block, model, AcGeMatrix3d());
    return model;
}

// Lengths from about 0.9 to 1.1 pass, and the axis is then returned as it is, not normalised. A
// zero vector or one of length 2 gives the substitute.
AcGeVector3d unitOr(const AcGeVector3d& axis, const AcGeVector3d& substitute) {
    constexpr double kLengthTolerance = 0.1;
    return std::abs(axis.length() - 1) <= kLengthTolerance ? axis : substitute;
}

// Missing styles and arrays that do not fit together both become an empty list, which suits
// callers that just loop. setLineStyles must tell the two apart and compares with lineStyleCount
// for that.
std::vector<DeviceLineStyle> lineStylesOf(const ZIRNPathwayDevice& device) {
    return device.getLineStyles().value_or(std::vector<DeviceLineStyle>());
}

}  // namespace

void ZIRNPathwayDevice::buildBodyModel(gm_model& model, const ModelView& view,
                                       const za2optionstype& options) const {
    if (isCustom()) {
        buildSymbolModel(model, view, options, SymbolForm::kLines);
        return;
    }
    PartDwp record = recordWithModel(*this, RecordMode::kGeometry);
    // The substitutes go into the local record, so the device keeps its stored vectors. A zero X
    // direction, for instance, is drawn along the X axis.
    record.xDirection = unitOr(record.xDirection, AcGeVector3d::kXAxis);
    record.direction = unitOr(record.direction, AcGeVector3d::kZAxis);
    za2_drawDevice(model, view, record, options, setupSymbol());
}

void ZIRNPathwayDevice::buildViewModel(gm_model& model, const ModelView& view,
                                       const za2optionstype& options) const {
    // Unlike in buildBodyModel, the symbol is taken whole, so it is not projected to the view, and
    // the axes of a product's record are used as they come.
    if (isCustom()) {
        buildSymbolModel(model, view, options, SymbolForm::kWhole);
    } else {
        za2_coverDevice(model, view, recordWithModel(*this, RecordMode::kGeometry), options);
    }
}

void ZIRNPathwayDevice::drawSymbol(gm_model& model, const AcGeVector3d& viewDirection,
                                   int presentation, const SymbolSettings& settings) const {
    const ModelView view = gm_makeView(viewDirection);
    // The options are made from the arguments, so a caller can draw a presentation of its choice;
    // the same options then pick the symbol or steer the product drawing.
    const za2optionstype display = symbolDisplay(presentation, settings);
    if (isCustom()) {
        buildSymbolModel(model, view, display, SymbolForm::kWhole);
    } else {
        za2_drawDevice(model, view, recordWithModel(*this, RecordMode::kGeometry), display);
    }
}

// Symbols.

AcDbObjectId ZIRNPathwayDevice::shownSymbolBlock(const za2optionstype& options) const {
    const auto symbol = shownSymbol(*this, options);
    // The source decides, not the block id: setSymbolModel changes the source without erasing the
    // block, so an id from an earlier choice may still be stored.
    if (!symbol || variables().get(symbol->source) != SymbolSource::kBlock) {
        return {};
    }
    const AcDbObjectId block = variables().get(symbol->block);
    // A block may have been erased since it was chosen. The owner is ruled out because a device
    // inside the definition of its own symbol would draw itself again without end.
    return block.isValid() && !block.isErased() && block != ownerId() ? block : AcDbObjectId();
}

bool ZIRNPathwayDevice::drawPresentationSymbol(AcGiViewportDraw* viewportDraw,
                                               AcGiWorldDraw* worldDraw,
                                               const za2optionstype* options) {
    // No options give a null id, which opens no record, so the result is false and nothing is
    // drawn.
    const AcDbObjectId block = options ? shownSymbolBlock(*options) : AcDbObjectId();
    const AcDbObjectPointer<AcDbBlockTableRecord> record(block);
    // The right-hand matrix acts first: it moves the block's base point to the origin, then the
    // frame places it on the device. With a base point of (10, 0, 0), a point of the block at (10,
    // 0, 0) lands on the device's position.
    return record &&
           walkBlockDefinition(worldDraw, viewportDraw, block,
                               gm_frame(position(), xDirection_, direction()) *
                                   AcGeMatrix3d::translation(-record->origin().asVector()));
}

void ZIRNPathwayDevice::buildSymbolModel(gm_model& model, const ModelView& view,
                                         const za2optionstype& options, SymbolForm form) const {
    GeometryModel body;
    auto symbol = shownSymbol(*this, options);
    // The solid symbol stands in for a block. If its source is a block as well, the test below
    // reads no geometry and the cube is drawn.
    if (symbol && variables().get(symbol->source) == SymbolSource::kBlock) {
        symbol.emplace(Presentation::kSolid);  // A block has no body.
    }
    if (symbol) {
        const std::int32_t source = variables().get(symbol->source);
        // Both sources share the geometry variable: setSymbolModel fills it directly,
        // evaluateSymbol from the product model.
        if (source == SymbolSource::kGeometryModel || source == SymbolSource::kProductModel) {
            getVariableGeometryModel(symbol->geometry, body);
        }
    }
    // Reached with no presentation, no source or empty stored geometry, so that a custom device
    // still has a body.
    if (body.empty()) {
        gm_addBox(body, LineKind::kOutline, AcGePoint3d::kOrigin, AcGeVector3d::kXAxis,
                  AcGeVector3d::kZAxis, kDefaultCubeSide, kDefaultCubeSide, kDefaultCubeSide);
    }
    // Stored symbols and the cube are both in the device's own coordinates, so the placement has
    // to follow the fallback to cover either.
    gm_transform(body, gm_frame(position(), xDirection_, direction()));

    // Projection is for line drawings. A solid presentation, or a caller that asks for the whole
    // symbol, gets the body unflattened.
    if (form == SymbolForm::kLines && options.presentation != Presentation::kSolid) {
        gm_project(model, body, view);
    } else {
        gm_append(model, body);
    }
}

// A null model and one with a count of 0 both remove the symbol and its geometry.
bool ZIRNPathwayDevice::setSymbolModel(int presentation, const gm_model* model) {
    return changeSymbols(*this, presentation, [&](QVar2& store, const SymbolVariables& symbol) {
        if (model && model->count > 0) {
            store.set(symbol.source, SymbolSource::kGeometryModel);
            store.setGeometryRecords(symbol.geometry, *model);
        } else {
            store.set(symbol.source, SymbolSource::kNone);
            store.erase(symbol.geometry);
        }
        return true;
    });
}

bool ZIRNPathwayDevice::setSymbolParameters(int presentation, std::string_view parameters) {
    return changeSymbols(*this, presentation, [&](QVar2& store, const SymbolVariables& symbol) {
        // The text is stored whatever the source is. Just a product model can be evaluated with
        // it; for another source the result is true when the text is empty, and otherwise false,
        // which also ends a run over all presentations.
        store.setUnlessBlank(symbol.parameters, narrowToUstr(parameters));
        const bool isParametric = store.get(symbol.source) == SymbolSource::kProductModel;
        return isParametric ? evaluateSymbol(store, symbol) : parameters.empty();
    });
}

bool ZIRNPathwayDevice::setSymbolProductModel(int presentation, std::span<const std::uint8_t> data,
                                              std::string_view parameters) {
    return changeSymbols(*this, presentation, [&](QVar2& store, const SymbolVariables& symbol) {
        // Empty data remove the symbol. Model, parameters and geometry go together, so no geometry
        // outlives the model it was evaluated from.
        if (data.empty()) {
            store.set(symbol.source, SymbolSource::kNone);
            store.erase(symbol.productModel);
            store.erase(symbol.parameters);
            store.erase(symbol.geometry);
            return true;
        }
        // The data and parameters have to be stored before evaluateSymbol runs, since it reads
        // both from the store and not from the arguments.
        store.set(symbol.source, SymbolSource::kProductModel);
        store.set(symbol.productModel, ByteBlock(data.begin(), data.end()));
        store.setUnlessBlank(symbol.parameters, narrowToUstr(parameters));
        return evaluateSymbol(store, symbol);
    });
}

bool ZIRNPathwayDevice::setSymbolBlock(int presentation, std::u16string_view blockName,
                                       bool capture) {
    // An empty name asks for no symbol. A name that leads to no usable block is refused before
    // anything is changed.
    const AcDbObjectId block = blockName.empty() ? AcDbObjectId() : findBlock(blockName);
    if (!blockName.empty() && !canBeSymbol(block)) {
        return false;
    }
    // A captured symbol no longer depends on the block, so later edits to the block do not reach
    // it. If the capture yields no geometry, setSymbolModel sees a count of 0 and removes the
    // symbol.
    if (capture && !block.isNull()) {
        const GeometryModel model = modelOfBlock(block);
        return setSymbolModel(presentation, &model);
    }
    return changeSymbols(*this, presentation, [&](QVar2& store, const SymbolVariables& symbol) {
        store.set(symbol.source, block.isNull() ? SymbolSource::kNone : SymbolSource::kBlock);
        store.setUnlessBlank(symbol.block, block);
        return true;
    });
}

// Line styles. Ids cannot be filed inside a byte block, so layers and linetypes have arrays.

DeviceLineStyle ZIRNPathwayDevice::defaultLineStyle() {
    DeviceLineStyle style;
    style.size = sizeof style;
    style.lineKind = LineKind::kOutline;
    style.colour = kColourByLayer;
    style.lineweight = kLineweightByLayer;
    return style;
}

// Counts the stored records without checking them against layers and linetypes, so it can exceed
// what getLineStyles is able to return.
int ZIRNPathwayDevice::lineStyleCount() const {
    return static_cast<int>(variables().getRecords<DeviceLineStyle>(Var::kLineStyles).size());
}

std::optional<std::vector<DeviceLineStyle>> ZIRNPathwayDevice::getLineStyles() const {
    // No variable gives nullopt, while a stored but empty table gives an empty vector.
    if (!variables().exists(Var::kLineStyles)) {
        return std::nullopt;
    }
    auto styles = variables().getRecords<DeviceLineStyle>(Var::kLineStyles);
    const std::vector<AcDbObjectId> layers = variables().get(Var::kLineStyleLayers);
    const std::vector<AcDbObjectId> linetypes = variables().get(Var::kLineStyleLinetypes);
    // The three arrays are joined by index. Three styles with two layers, say, cannot be matched,
    // so the whole set is refused rather than read past the end of the shorter array.
    if (!styles.empty() && (layers.size() != styles.size() || linetypes.size() != styles.size())) {
        return std::nullopt;
    }
    for (std::size_t index = 0; index < styles.size(); ++index) {
        styles[index].layer = layers[index];
        styles[index].linetype = linetypes[index];
    }
    return styles;
}

void ZIRNPathwayDevice::setLineStyles(std::span<const DeviceLineStyle> styles) {
    QVar2& store = writableVariables();
    // An empty span erases the three arrays together. Any other span is merged into the stored
    // table, so entries it does not mention are kept.
    if (styles.empty()) {
        store.erase(Var::kLineStyles);
        store.erase(Var::kLineStyleLayers);
        store.erase(Var::kLineStyleLinetypes);
        return;
    }
    std::vector<DeviceLineStyle> table = lineStylesOf(*this);
    // The sizes differ when getLineStyles refused the arrays: three stored records then give a
    // table of 0 against a count of 3. Writing on would replace those records with the new entries
    // alone.
    if (std::ssize(table) != lineStyleCount()) {
        return;
    }
    for (const DeviceLineStyle& style : styles) {
        // Regen type and line kind together form the key. A match is overwritten whole, otherwise
        // an entry is appended. The search includes entries just appended, so of two equal keys in
        // the input the later one wins.
        const auto place = std::ranges::find_if(table, [&](const DeviceLineStyle& entry) {
            return entry.regenType == style.regenType && entry.lineKind == style.lineKind;
        });
        (place != table.end() ? *place : table.emplace_back()) = style;
    }

    std::vector<AcDbObjectId> layers;
    std::vector<AcDbObjectId> linetypes;
    // Ids move into their own arrays and are blanked in the record. The order must stay that of
    // the table, since getLineStyles puts them back by index.
    for (DeviceLineStyle& entry : table) {
        layers.push_back(entry.layer);
        linetypes.push_back(entry.linetype);
        entry.layer = entry.linetype = PackedId();
    }
    store.setRecords(Var::kLineStyles, table);
    store.set(Var::kLineStyleLayers, std::move(layers));
    store.set(Var::kLineStyleLinetypes, std::move(linetypes));
}

void ZIRNPathwayDevice::registerLineStyles(DrawTraitsTable& table) const {
    const auto regenType = static_cast<std::int32_t>(table.regenType());
    bool hasStyle = false;
    // Styles for this regen type and those for every type are both entered, in table order.
    for (const DeviceLineStyle& style : lineStylesOf(*this)) {
        if (style.regenType == regenType || style.regenType == kEveryRegenType) {
            table.setEntry(style.lineKind, style.layer, style.linetype, style.colour,
                           style.lineweight);
            hasStyle = true;
        }
    }
    if (!hasStyle) {
        // What the table takes for missing traits, but then it would report every line.
        table.setEntry(LineKind::kOutline, {}, {}, AcDb::kColorWhite, AcDb::kLnWtByLwDefault);
    }
}

void ZIRNPathwayDevice::applyCustomLineStyle(PartStyleRecord& style) const {
    // The first match in table order ends the search. An entry for this display kind matches with
    // any line kind, an entry for every type as an outline only.
    for (const DeviceLineStyle& own : lineStylesOf(*this)) {
        if (own.regenType == style.displayKind ||
            (own.regenType == kEveryRegenType && own.lineKind == LineKind::kOutline)) {
            // The record's fields have 16 bits; the by-layer values of defaultLineStyle, 256 and
            // -1, fit them.
            style.colours.front() = static_cast<std::uint16_t>(own.colour);
            style.lineweights.front() = static_cast<std::int16_t>(own.lineweight);
            return;
        }
    }
}

void ZIRNPathwayDevice::fillDrawTraits(DrawTraitsTable& table) {
    if (isCustom()) {
        // A custom device gets its own styles first. It goes on to the base class when its status
        // is 1 or more, or when the lookup gives an index that is not negative; a product device
        // goes there directly.
        registerLineStyles(table);
        // A status shows on a custom device too.
        if (statusId() < 1 && vyp_status_find_index(statusId()) < 0) {
            return;
        }
    }
    ZIRNPathwayObject::fillDrawTraits(table);
}
