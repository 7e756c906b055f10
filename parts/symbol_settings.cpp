/*
 * Carries the look of parts from a viewport's options to single display records. The constructor
 * copies the options out, keeping the duct and pipe choices side by side, and fillSymbolRecord
 * later lays them over a record of the same type, where the system type settles which of the two
 * applies.
 */
#include "parts/symbol_settings.h"

#include "platform/libraries/util/classify.h"
#include "platform/records/viewport_records.h"

SymbolSettings::SymbolSettings(const za2optionstype& viewportOptions)
    : ductPresentation(viewportOptions.ductPresentation),
      pipePresentation(viewportOptions.pipePresentation),
      ductInsulation(viewportOptions.ductInsulation),
      pipeInsulation(viewportOptions.pipeInsulation),
      centreLines(viewportOptions.centreLines),
      centreLineMinDiameter(viewportOptions.centreLineMinDiameter),
      choice2(viewportOptions.choice2),
      choice1(viewportOptions.choice1),
      symbolSize(viewportOptions.symbolSize),
      realDiameterAbove(viewportOptions.realDiameterAbove),
      options(viewportOptions.options) {}

void fillSymbolRecord(za2optionstype& display, const SymbolSettings& settings, int systemType) {
    // One test settles presentation and insulation together, so a record never mixes the two;
    // whatever is not ductwork gets the pipe values.
    const bool isDuct = Classify::systypeIsDuctwork(systemType);
    display.presentation = isDuct ? settings.ductPresentation : settings.pipePresentation;
    display.insulationMode = isDuct ? settings.ductInsulation : settings.pipeInsulation;
    display.centreLines = settings.centreLines;
    display.centreLineMinDiameter = settings.centreLineMinDiameter;
    display.choice2 = settings.choice2;
    display.choice1 = settings.choice1;
    display.symbolSize = settings.symbolSize;
    display.realDiameterAbove = settings.realDiameterAbove;
    display.options = settings.options;
}
