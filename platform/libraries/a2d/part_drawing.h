#pragma once

#include "platform/libraries/qgeom/views.h"
#include "platform/records/fitting_records.h"
#include "platform/records/part_record.h"

// The za2_draw functions append a part's body to `model`, in world coordinates and in the
// presentation and insulation mode of `options`. The same calls give a part's section symbol.
// Outlines are those of one view: another view needs another call.
//
// The za2_cover functions append its view model: the surfaces with which it covers other parts.
//
// Sizes are drawn as the records give them, so a caller that wants clearance enlarges them first.
// Only a stored model, which has no sizes, gets the clearance of `options` here: as the box round
// it. Records may hold anything that a damaged drawing does.

/// How a product's symbol is fitted to its part.
enum class SymbolScaling : int32_t {
    kUniform = 0,   ///< As long as the part.
    kNone = 1,      ///< As it is.
    kPerAxis = 2,   ///< As long and as wide as the part.
    kByLength = 3,  ///< As long as ProductSymbol::length.
};

/// A product's own symbol, in the part's axes. Unless it is empty it stands for the body in the
/// single-line and the double-line presentation.
struct ProductSymbol {  // 68
    static constexpr double kDefaultLength = 140;

    GeometryModel model;
    double length = kDefaultLength;  ///< 0 means the default.
    SymbolScaling scaling = SymbolScaling::kUniform;
};

/// `atStart` and `atEnd` are the run's neighbours; a cleared record stands for none.
void za2_drawSegment(gm_model& model, const ModelView& view, const dwptype& atStart,
                     const dwptype& run, const dwptype& atEnd, const za2optionstype& options);
void za2_coverSegment(gm_model& model, const ModelView& view, const dwptype& run,
                      const za2optionstype& options);

/// The shape follows from the ports. Their sizes come as they are, and are enlarged here by the
/// clearance of `options`.
void za2_drawFitting(gm_model& model, const ModelView& view, const FittingGeometryRecord& fitting,
                     const za2optionstype& options, const dwptype& part);  // 7
void za2_coverFitting(gm_model& model, const ModelView& view, const FittingGeometryRecord& fitting,
                      const za2optionstype& options, const dwptype& part);  // 8

void za2_drawBox(gm_model& model, const ModelView& view, const dwptype& box,
                 const za2optionstype& options);  // 3
void za2_coverBox(gm_model& model, const ModelView& view, const dwptype& box,
                  const za2optionstype& options);  // 4

/// The body is the record's model when that has one, else the solid that its shape values name.
void za2_drawComponent(gm_model& model, const ModelView& view, const dwptype& component,
                       const za2optionstype& options, const ProductSymbol& symbol = {});  // 5
void za2_coverComponent(gm_model& model, const ModelView& view, const dwptype& component,
                        const za2optionstype& options);  // 6

/// Likewise. The clearance of `options` is added here.
void za2_drawDevice(gm_model& model, const ModelView& view, const dwptype& device,
                    const za2optionstype& options, const ProductSymbol& symbol = {});
void za2_coverDevice(gm_model& model, const ModelView& view, const dwptype& device,
                     const za2optionstype& options);

void za2_drawFlowNode(gm_model& model, const ModelView& view, const dwptype& node,
                      const za2optionstype& options);
void za2_coverFlowNode(gm_model& model, const ModelView& view, const dwptype& node,
                       const za2optionstype& options);

/// Its size is the accessory symbol size of `options`, 70 when that is below 1.
void za2_drawAccessory(gm_model& model, const ModelView& view, const dwptype& accessory,
                       const za2optionstype& options);
void za2_coverAccessory(gm_model& model, const ModelView& view, const dwptype& accessory,
                        const za2optionstype& options);

/// Supply air for a secondary system type whose air leaves the ducts, else extract air.
int16_t za2_convert_to_incoming_outgoing(int secondarySystemType);

/// The outer height of a run, with its insulation when that is shown. A pipe that is no larger than
/// the `realDiameterAbove` of `options` has the diameter of its symbol instead.
int za2_real_vertical_diameter_1D(const dwptype& run, const za2optionstype& options);
