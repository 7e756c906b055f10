#pragma once

#include "platform/records/geometry_records.h"
#include "platform/records/identity_records.h"
#include "platform/records/port_records.h"

/// The drawing-part record: one part as the maker's libraries see it. It is never filed.
/// A field ending in "Set" says whether the one before it holds a value.
struct [[gnu::packed]] dwptype {
    char typeCode = 0;                ///< part type letter
    PackedId objectId;                ///< the part's id; 0 when not in a database
    int16_t systemId = 0;             ///< project system
    int16_t systemType = 0;           ///< base system type (below 100)
    int16_t secondarySystemType = 0;  ///< -1 for pipes
    int32_t identifier = 0;           ///< value the dialog library hands out for labelled objects
    RunningIndexRecord runningIndex;
    uint8_t hasRunningIndex = 0;  ///< 1 when present
    WideText<1025> deviceId;      ///< at most 99 characters when entered by hand
    uint8_t deviceIdManual = 0;   ///< 1: entered by hand, so the dialog may edit it
    NarrowText<50> roomCode;
    WideText<50> roomName;
    NarrowText<50> roomGuid;
    NarrowText<50> partGuid;  ///< 40 hex digits
    WideText<77> storeyName;  ///< floor name; filled by the base in mode 3
    int16_t connectionCount = 0;
    int16_t accessoryCount = 0;  ///< attached accessories
    WideText<261> drawingFile;   ///< mode 3
    uint8_t reserved3343[1080] = {};
    NarrowText<24> handle;  ///< hexadecimal text, empty without handle
    /// Neighbour record of a connector: index of the asking segment.
    int16_t connectionIndex = 0;
    /// The part, only while its filler holds it open; else null, and the handle counts.
    void* object = nullptr;
    /// Flow node: destination code; neighbour record: presentation mode, written last.
    int16_t neighbourPresentation = 0;
    /// Passed to the 2D library's element lookup; the base sets -1 (all).
    int16_t elementNumber = 0;
    int16_t floorId = 0;      ///< the project's number of the drawing
    int16_t nodeType = 0;     ///< flow node
    int32_t nodeId = 0;       ///< flow node
    PackedPoint position;     ///< world coordinates; floor coordinates for dialogs and warnings
    PackedVector xDirection;  ///< X or run direction; zero for a connector of type 'E'
    PackedVector direction;   ///< part direction (up axis)
    PortEntry ports[kMaxRecordPorts];  ///< in port order
    int16_t portCount = 0;             ///< the box sets it in mode 1 only
    PackedArray<float, 4> dimensions;  ///< length, width, height, spare
    int16_t dimensionCount = 0;        ///< segment 1, box 3
    float bendAngle = 0;               ///< degrees, type 'E'
    int16_t bendAngleSet = 0;
    SizeTriple size;
    int16_t sizeSet = 0;
    int16_t dn = 0;           ///< mode 3
    float innerDiameter = 0;  ///< mode 3
    float outerDiameter = 0;  ///< mode 3
    uint16_t lockFlags = 0;   ///< bit 0: size locked
    /// Connector: the first 2 only; component, device: all.
    PortReduction reductions[kMaxRecordPorts];
    int16_t reductionCount = 0;
    SerieKey serieKey;           ///< insulation
    int16_t serieSet = 0;        ///< 1 when insulated
    WideText<21> serieName;      ///< insulation name
    NarrowText<32> productCode;  ///< of a duct or pipe: its series code
    NarrowText<32> productKey;
    WideText<80> shownProductCode;
    WideText<21> serieId;
    NarrowText<32> lookupCode;      ///< radiator
    WideText<32> thirdProductText;  ///< radiator
    WideText<21> productId;         ///< radiator
    uint16_t flags = 0;             ///< the object's flag word; 0x10, 0x200 edited
    float nodeFlow = 0;             ///< flow node
    float userPressureDrop = 0;     ///< flow node: its pressure drop
    float sizingFlow = 0;           ///< also the external part's flow
    float value4001 = 0;            ///< variable 4001 when present, else the calculated value
    float value4002 = 0;            ///< pressure drop at sizing flow; variable 4002 when present
    float value4003 = 0;            ///< second pressure drop
    float value4004 = 0;            ///< calculated value 5
    float value4005 = 0;            ///< calculated value 6
    float value4006 = 0;            ///< calculated value 7
    /// System types 30 to 32: first present of variables 4001 to 4005, 4007.
    float waterFlow = 0;
    int16_t waterFlowKind = 0;  ///< its number 1 to 6; 0 none
    float settingValue = 0;     ///< setting of a component; variable 4007 of a device
    int16_t settingSet = 0;     ///< 1 when the value is -9999.9 or more
    uint8_t reserved10099[30] = {};
    float deviceValue4009 = 0;  ///< device, mode 3
    int16_t deviceValue4009Set = 0;
    uint8_t reserved10135[4] = {};
    /// Set by the libraries: device takes part with its user pressure drop.
    int16_t pressureDropEnabled = 0;
    float heatingPower = 0;  ///< radiator: heating power; else variable 4006
    int16_t heatingPowerSet = 0;
    float value4013 = 0;  ///< types 'y', 'B', '+'
    int16_t value4013Set = 0;
    int16_t sizingFlowSet = 0;  ///< radiator
    int16_t subtype = 0;        ///< connector, box
    int16_t subtypeSet = 0;
    PackedArray<int16_t, kMaxShapeValues> shape;
    int16_t shapeCount = 0;
    int32_t reductionLength = 0;
    int16_t reductionLengthSet = 0;
    WideText<62> description;
    WideText<62> userVariable1;
    WideText<62> userVariable2;
    WideText<261> destination;  ///< flow node, as stored
    float value5016 = 0;        ///< double variable 5016 or 0
    float value5017 = 0;
    int16_t extraShort1 = 0;  ///< variable 2070
    int16_t extraShort2 = 0;  ///< variable 2071
    int16_t fourthByte = 0;   ///< at most 49
    int16_t hasProductCode = 0;
    int16_t shapeOnly = 0;             ///< no product code, at least one shape value
    int16_t isCustom = 0;              ///< type '!'
    int16_t shapeOnlyInUse = 0;        ///< box and component
    int16_t hasSymbolLength = 0;       ///< double variable 5015 above 0
    int16_t typeW1 = 0;                ///< type 'w': set by the libraries
    int16_t typeW2 = 0;                ///< set with it
    uint16_t variableMask = 0;         ///< bit n: float variable 4001 + n is present
    PackedArray<float, 13> variables;  ///< float variables 4001 to 4013
    uint8_t reserved11207[17] = {};
    double bendRd = 0;  ///< 1.0 when variable 5020 is absent
    /// Segment or two-port connector drawn continuous; on apply: bendRd counts.
    uint16_t continuous = 0;
    uint8_t reserved11234[132] = {};
    gm_model model;  ///< set by the drawing code only; owned
    uint8_t reserved11378[4] = {};
    double collarLength = 0;     ///< air device
    double collarDiameter = 0;   ///< air device
    double grilleAngle = 0;      ///< air device
    int16_t segmentMounted = 0;  ///< device sits on a segment
    uint8_t filledBySegment = 0;
    uint8_t filledByBox = 0;
    uint8_t filledByFlowNode = 0;
    uint8_t filledByConnector = 0;
    uint8_t filledByComponent = 0;
    uint8_t filledByDevice = 0;
    WideText<32> nationalCode;       ///< mode 3: getDescriptionText (variable 6041)
    WideText<32> productVariable1;   ///< mode 3
    WideText<32> serieProductText;   ///< mode 3
    WideText<32> serieNationalCode;  ///< mode 3: getNationalCode (of the insulation serie)
    WideText<32> serieMaterial;      ///< mode 3
    WideText<64> customPartType;     ///< modes 3, 4: string variable 6108
    uint16_t typeLocked = 0;         ///< connector
    uint8_t reserved11864[2] = {};
    /// Variable 2054: external-connector kind, predefined ports.
    int16_t externalFunction = 0;
    int16_t soundBlock1Length = 0;      ///< in 4-byte values: 8 = present
    PackedArray<float, 8> soundBlock1;  ///< variable 9056
    int16_t soundBlock2Length = 0;
    PackedArray<float, 8> soundBlock2;  ///< variable 9057
    int16_t soundBlock3Length = 0;
    PackedArray<float, 8> soundBlock3;  ///< variable 9058
    SizeRecord sizeRecord;              ///< connector
    int16_t sizeRecordSet = 0;
    int16_t warningCode = 0;      ///< variable 2055
    int16_t curveLength = 0;      ///< in 8-byte values: 1 = present
    PackedArray<float, 2> curve;  ///< variable 9120: flow, pressure drop
    int32_t statusId = 0;

    void clear() { *this = {}; }
};
static_assert(sizeof(dwptype) == 12006);
