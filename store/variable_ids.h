#pragma once

#include "store/variable.h"

/// The variables of all stores, by owner. The numbers stand in drawings and never change. Owners
/// have stores of their own, so one number may mean different things to two of them.
namespace Var {

// Every owner of id lists: what its first list holds beyond the ids that a list files itself.
// The following numbers serve its further lists.
constexpr SoftPointerArrayVariable kListOverflow{26900};

// Data records of a product.
constexpr BytesVariable kProductData{9033};
constexpr BytesVariable kProductGeometry{9034};  ///< geometry records

// Any part, in the store through which it is exchanged.
constexpr ByteVariable kPartType{1000};
constexpr Int32Variable kExtraWord{3000};
constexpr Int32Variable kClassCode{3002};
constexpr StringVariable kSerieId{6000};
constexpr StringVariable kProductCode{6001};
constexpr StringVariable kProductKey{6002};
constexpr StringVariable kShownProductCode{6003};
constexpr StringVariable kDescription{6004};
constexpr StringVariable kUserVariable1{6005};
constexpr StringVariable kUserVariable2{6006};
constexpr PointVariable kPosition{7000};
constexpr VectorVariable kDirection{8000};
constexpr BytesVariable kShape{9000};  ///< 32 bits a value

// Parts that have a store: identity, room, status and product.
constexpr StringVariable kGuidText{6020};
constexpr Int32Variable kDeviceIdFormatId{3061};
constexpr StringVariable kDeviceIdFormatName{6054};
constexpr StringVariable kDeviceIdFormatText{6055};
constexpr StringVariable kDeviceId{6056};
constexpr StringVariable kTextOfOriginalOnly{6057};  ///< a copy of the part loses it
constexpr StringVariable kRoomCode{6051};
constexpr StringVariable kRoomName{6052};
constexpr StringVariable kRoomGuid{6053};
constexpr Int32Variable kStatusId{3071};
constexpr Int16Variable kExternalFunction{2054};  ///< of a stub
constexpr Int16Variable kExtraShort1{2070};
constexpr Int16Variable kExtraShort2{2071};
constexpr Int16Variable kDrawingNumber{2072};
constexpr StringVariable kProductVariable1{6040};
constexpr StringVariable kNationalCode{6041};

// The running index of a part.
constexpr Int32Variable kRunningIndexNumber{3052};
constexpr StringVariable kRunningIndexText{6044};
constexpr StringVariable kRunningIndexDescription{6049};
constexpr Int32Variable kRunningIndexStart{3058};
constexpr Int32Variable kRunningIndexFormatId{3053};
constexpr ByteVariable kRunningIndexDigits{1001};
constexpr ByteVariable kRunningIndexFlag{1004};
constexpr Int32Variable kRunningIndexGroupId{3057};
constexpr StringVariable kRunningIndexGroupText{6045};
constexpr StringVariable kRunningIndexGroupDescription{6046};

// Accessory.
constexpr Int16Variable kAccessoryWord{2006};
constexpr VectorVariable kAccessoryXDirection{8002};

// Pathway object.
constexpr ByteVariable kSecondarySystemType{1005};
constexpr FloatVariable kUserPressureDrop{4028};  ///< Pa
constexpr StringVariable kSerieName{6007};
constexpr StringVariable kProductCode1{6035};
constexpr StringVariable kProductCode2{6036};
constexpr StringVariable kProductCode3{6047};
constexpr StringVariable kPropertiesFunction{6109};  ///< shows the properties of a custom part
constexpr StringVariable kPropertiesModule{6110};    ///< holds that function
constexpr BytesVariable kSerieKey{9001};
constexpr BytesVariable kSizeTriple{9002};
constexpr BytesVariable kSizeRecord{9250};
constexpr StringVariable kIfcClassType{6105};
constexpr StringVariable kCustomPartType{6108};
constexpr StringArrayVariable kCustomAttributes{19001};  ///< "name=value"
constexpr StringArrayVariable kIfcPropertyAttributes{19002};
constexpr Int32Variable kPackageBehaviour{3065};
constexpr HardPointerVariable kPackageMainPart{11011};
constexpr HardPointerArrayVariable kPackageParts{24003};
constexpr BytesVariable kSymbolModel{9014};  ///< geometry records, as are the next two
constexpr BytesVariable kSecondStoredModel{9037};
constexpr BytesVariable kCustomSolidModel{9123};
constexpr DoubleVariable kSymbolLength{5015};
constexpr Int32Variable kSymbolScaling{3051};
constexpr DoubleVariable kValue5016{5016};
constexpr DoubleVariable kValue5017{5017};
constexpr DoubleVariable kBendRd{5020};
constexpr BytesVariable kSoundAttenuation{9056};  ///< eight floats, as are the next two
constexpr BytesVariable kSoundGeneration{9057};
constexpr BytesVariable kFanSoundGeneration{9058};
constexpr BytesVariable kPressureCurve{9120};  ///< one point: flow and pressure drop, as floats
constexpr DoubleVariable kUpperFlowLimit{5050};
constexpr DoubleVariable kLowerFlowLimit{5051};
constexpr DoubleVariable kUpperPressureDropLimit{5052};
constexpr DoubleVariable kLowerPressureDropLimit{5053};
constexpr StringVariable kFlowLimitMessage{6106};
constexpr StringVariable kPressureDropLimitMessage{6107};
constexpr SoftPointerVariable kParentPart{13054};  ///< of a stub

// Its results of a calculation: a run of thirteen. The first five are flows of tap water.
constexpr int kResultCount = 13;
constexpr FloatVariable kResults{4001};
constexpr FloatVariable kWaterFlow1{4001};
constexpr FloatVariable kWaterFlow2{4002};
constexpr FloatVariable kWaterFlow3{4003};
constexpr FloatVariable kWaterFlow4{4004};
constexpr FloatVariable kWaterFlow5{4005};
constexpr FloatVariable kPower{4006};
constexpr FloatVariable kCirculationFlow{4007};
constexpr FloatVariable kResult4008{4008};
constexpr FloatVariable kResult4009{4009};
constexpr FloatVariable kResult4010{4010};
constexpr FloatVariable kResult4012{4012};
constexpr FloatVariable kResult4013{4013};

// The same object in the store through which it is exchanged.
constexpr ByteVariable kExchangedSystemType{1001};
constexpr Int16Variable kExchangedSystemId{2000};
constexpr ByteVariable kExchangedPresentationMode{1002};
constexpr ByteVariable kExchangedInsulationMode{1003};
constexpr FloatVariable kExchangedCalculatedValues{4000};  ///< a run of seven
constexpr FloatVariable kExchangedResults{4011};           ///< a run of thirteen
constexpr DoubleVariable kExchangedReals{5005};  ///< a run of four: 5015, 5016, 5017 and 5020
constexpr Int32Variable kExchangedSymbolScaling{3009};
constexpr Int16Variable kExchangedFirstColour{2001};
constexpr Int16Variable kExchangedSecondColour{2002};
constexpr PointVariable kFloorOrigin{7002};
constexpr VectorVariable kFloorXDirection{8000};  ///< in place of the direction
constexpr DoubleVariable kFloorElevation{5047};

// Its layers and line styles, by display kind. The third line is that of the insulation.
constexpr HardPointerVariable kLayerKind1{11000};
constexpr HardPointerVariable kLayerKind2{11001};
constexpr HardPointerVariable kLayerKind3{11002};
constexpr HardPointerVariable kLayerKind4{11006};
constexpr HardPointerVariable kFirstLinetypeKind1{11003};
constexpr HardPointerVariable kSecondLinetypeKind1{11004};
constexpr HardPointerVariable kSecondLinetypeKind3{11005};
constexpr HardPointerVariable kThirdLinetype{11007};
constexpr Int16Variable kThirdLinetypeMode{2075};
constexpr Int16Variable kFirstLineweightKind1{2060};
constexpr Int16Variable kFirstLineweightKind2{2069};
constexpr Int16Variable kFirstLineweightKind3{2061};
constexpr Int16Variable kSecondLineweightKind1{2062};
constexpr Int16Variable kSecondLineweightKind2{2056};
constexpr Int16Variable kSecondLineweightKind3{2063};
constexpr Int16Variable kThirdLineweight{2058};
constexpr Int16Variable kThirdLineweightKind3{2077};
constexpr Int16Variable kFirstColourKind1{2064};
constexpr Int16Variable kFirstColourKind3{2065};
constexpr Int16Variable kSecondColourKind1{2066};
constexpr Int16Variable kSecondColourKind3{2067};
constexpr Int16Variable kThirdColour{2074};
constexpr Int16Variable kThirdColourKind3{2076};

// Segment.
constexpr Int16Variable kWarningCode{2055};
constexpr Int32Variable kDrawnContinuous{3100};
constexpr StringVariable kSerieProductText{6042};
constexpr StringVariable kInsulationText{6043};

// Connector.
constexpr Int16Variable kTypeLocked{2028};
constexpr Int16Variable kExchangedSubtype{2004};

// Segment and flow node, in the store through which they are exchanged.
constexpr VectorVariable kRunDirection{8001};
constexpr DoubleVariable kRunLength{5000};
constexpr StringVariable kExchangedSerieProductText{6012};
constexpr Int32Variable kNodeId{3001};
constexpr ByteVariable kNodeType{1004};
constexpr StringVariable kNodeDestination{6008};
constexpr Int16Variable kNodeDestinationCode{2003};
constexpr DoubleVariable kNodeFlow{5001};
constexpr DoubleVariable kNodePressureDrop{5002};

// Box and component, in the store through which they are exchanged.
constexpr VectorVariable kXDirection{8001};
constexpr DoubleVariable kBoxLength{5000};
constexpr DoubleVariable kBoxWidth{5003};
constexpr DoubleVariable kBoxHeight{5004};
constexpr Int16Variable kBoxSubtype{2005};
constexpr FloatVariable kComponentSetting{4010};

// Component.
constexpr VectorVariable kDrawnUpDirection{8001};  ///< in place of the direction

// Device.
constexpr Int16Variable kDeviceCarriedShort{2048};
constexpr Int32Variable kDeviceCarriedWord{3049};
constexpr Int32Variable kSegmentMounted{3050};
constexpr FloatVariable kRadiatorValveSize{4029};
constexpr FloatVariable kSprinklerValue1{4030};
constexpr FloatVariable kSprinklerValue2{4031};
constexpr StringVariable kSprinklerText{6048};
constexpr DoubleVariable kGrilleAngle{5045};  ///< degrees
constexpr DoubleVariable kCollarLength{5046};
constexpr DoubleVariable kCollarDiameter{5048};
constexpr BytesVariable kPredefinedPorts{9055};  ///< port records
constexpr BytesVariable kLineStyles{9110};       ///< with the two arrays, element by element
constexpr HardPointerArrayVariable kLineStyleLayers{24001};
constexpr HardPointerArrayVariable kLineStyleLinetypes{24002};

// Its own symbols: runs of three, for single line, double line and solid.
constexpr Int32Variable kSymbolSources{3062};
constexpr HardPointerVariable kSymbolBlocks{11008};
constexpr BytesVariable kSymbolGeometries{9121};
constexpr BytesVariable kSymbolProductModels{9111};
constexpr StringVariable kSymbolParameters{6101};

// The device in the store through which it is exchanged.
constexpr VectorVariable kDeviceXDirection{8001};
constexpr FloatVariable kDeviceSetting{4007};
constexpr FloatVariable kDeviceHeatingPower{4008};
constexpr FloatVariable kDeviceValue4009{4009};
constexpr FloatVariable kExchangedSprinklerValue1{4024};
constexpr FloatVariable kExchangedSprinklerValue2{4025};
constexpr StringVariable kDeviceProductId{6009};
constexpr StringVariable kDeviceLookupCode{6010};
constexpr StringVariable kDeviceThirdText{6011};

// Dimension line. Frame, layers and lineweights are members, and in the store only when filed.
constexpr ByteVariable kEndMarkerStyle{1002};
constexpr DoubleVariable kEndMarkerSize{5001};
constexpr DoubleVariable kEndMarkerScale{5002};
constexpr Int16Variable kAutomaticDimensionMark{2051};
constexpr StringVariable kFirstMeasureValue{6201};  ///< a run of five
constexpr BytesVariable kCellStates{9101};
constexpr Int16Variable kDimFrameState{2050};
constexpr VectorVariable kDimFrameNormal{8050};
constexpr VectorVariable kDimFrameX{8052};
constexpr VectorVariable kDimFrameY{8053};
constexpr HardPointerVariable kDimLineLayer{11000};
constexpr HardPointerVariable kDimRuleLayer{11002};
constexpr Int16Variable kDimTextLineweight{2069};
constexpr Int16Variable kDimRuleLineweight{2056};

// Flow arrow and void provision.
constexpr DoubleVariable kArrowShaftLength{5100};
constexpr Int32Variable kVoidSetting{3066};  ///< for other modules; 1 where a drawing has none

// Section and section mark.
constexpr Int16Variable kSectionBoundaryDrawn{2001};
constexpr Int16Variable kSectionOption3{2002};
constexpr StringVariable kSectionOrigin{6114};  ///< empty when it has come without its mark
constexpr PointVariable kSectionReferencePoint{7000};
constexpr ByteVariable kMarkHasReference{1001};
constexpr DoubleVariable kMarkReferenceLevel{5001};
constexpr PointVariable kMarkReferencePoint{7001};

// Section part. The last two lie among its source's variables, where 1001 is taken.
constexpr ByteVariable kVerticalSection{1001};
constexpr Int16Variable kCutKind{2068};
constexpr Int16Variable kEntityLineweight{2057};
constexpr Int16Variable kHiddenLineweight{2059};
constexpr ByteVariable kSourceRunningIndexDigits{1005};
constexpr ByteVariable kSourceRunningIndexFlag{1006};

// Project.
constexpr Int16Variable kProxyForeignObjects{2073};
constexpr Int32Variable kGuidCounter{3019};
constexpr StringVariable kDrawingGuid{6018};
constexpr StringVariable kSecondProjectName{6111};  ///< in the store of `ZIRNDwgProject` itself
constexpr StringVariable kProjectFile{6112};        ///< as seen from where it was saved last
constexpr StringVariable kProjectFolder{6113};      ///< its folder, as seen from home
constexpr BytesVariable kHideModels{9040};
constexpr StringArrayVariable kSystemNames{19000};
constexpr StringArrayVariable kFilesWithMarks{19003};  ///< "2A3 2B1|\floors\ground.dwg"
constexpr BlobArrayVariable kDimensionFormats{22001};
constexpr Int32Variable kMainViewport{3000};
constexpr BlobArrayVariable kViewportRecords{22000};           ///< in their data record
constexpr SoftPointerArrayVariable kRecordedViewports{26000};  ///< beside them, one for each
constexpr ByteVariable kAwaitsInsulationStyles{1007};
constexpr Int32Variable kHeatingSetting{3068};
constexpr Int32Variable kWaterSetting{3069};
constexpr Int32Variable kSprinklerSetting{3070};
constexpr DoubleVariable kHeatingRealSetting{5054};
constexpr DoubleVariable kWaterRealSetting{5055};
constexpr DoubleVariable kSprinklerRealSetting{5056};
constexpr Int32Variable kLatestIndexValue1{3054};
constexpr Int32Variable kLatestIndexValue2{3055};
constexpr Int32Variable kLatestIndexValue3{3056};
constexpr Int16Variable kLatestIndexWord1{2052};
constexpr Int16Variable kLatestIndexWord2{2053};
constexpr ByteVariable kLatestIndexFlag1{1003};
constexpr ByteVariable kLatestIndexFlag2{1005};

// The data record with the backup of the project's files.
constexpr BytesVariable kProjectBackup{9060};

// What the project took over from the keyed values of 2001.
constexpr FloatVariable kLegacyCentreLineDiameter{4022};
constexpr FloatVariable kLegacyRealDiameter{4027};
constexpr Int16Variable kLegacyFloorRectangle{2025};
constexpr Int16Variable kLegacySectionBoundary{2026};
constexpr Int16Variable kLegacyOverrideColour{2027};
constexpr BytesVariable kLegacyLinetypeName{9102};
constexpr BytesVariable kLegacyTable{9200};

}  // namespace Var
