// The second block of every pathway object's stream, in all layouts that drawings hold.

#include "pathway/base/pathway_object.h"

#include "drawing/text/text_conversion.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/libraries/util/classify.h"
#include "store/filing.h"
#include "store/legacy_variable_list.h"

namespace {

// This marker opens the section of this class in a DXF file. The same text serves writing and
// reading, and dxfInFields takes the position only when it finds it.
constexpr std::string_view kDxfMarker = "ZIRNPathwayObject";

/// The lists in stream order, behind those of the part.
enum ListNumber { kAccessories, kDevices, kConnectors, kConnections };

// Entry i files productCodes_[i]. The loops that save and load run to the size of the member
// array, so this one must not be shorter.
constexpr std::array kProductCodeVariables{Var::kProductCode1, Var::kProductCode2,
                                           Var::kProductCode3};
// Paired by index with extraShorts_, under the same rule as the product codes above.
constexpr std::array kExtraShortVariables{Var::kExtraShort1, Var::kExtraShort2};

/// The seventh value stands apart, behind the flag word.
constexpr std::array kFirstSixValues{
    &CalculatedValues::sizingFlow,   &CalculatedValues::value2,
    &CalculatedValues::pressureDrop, &CalculatedValues::secondPressureDrop,
    &CalculatedValues::value5,       &CalculatedValues::value6};

// A shape without geometry records takes 4 + 24 + 2 = 30 bytes: the viewport, the view direction
// and the int16 count of its records. The parts are summed because a struct of them could have
// padding that the stream does not have.
constexpr std::size_t kSmallestCachedShape =
    sizeof(std::int32_t) + 3 * sizeof(double) + sizeof(std::int16_t);

/// All that the oldest streams keep of a reduction.
struct [[gnu::packed]] OldestReduction {
    // Read only to keep the stream in step. Packed, an entry is 6 bytes with the port index at
    // offset 2, and readRawArray fills entries of just this form.
    std::int16_t unusedBefore = 0;
    std::int16_t portIndex = 0;
    std::int16_t unusedBehind = 0;
};

}  // namespace

// The order of these calls is the stream's format, and dwgInFields must read in the same order.
// The fixed fields come first, then the attached lists, the variables, the reductions and last the
// neighbours. The layout decides how text is encoded here. A field added in the middle would shift
// everything behind it for readers that do not know it.
Acad::ErrorStatus ZIRNPathwayObject::writeFields(AcDbDwgFiler& filer, StreamLayout layout) const {
    // The part's block lies in front, so nothing of this class is written once that has failed.
    if (const Acad::ErrorStatus status = ZIRNPart::writeFields(filer, layout);
        status != Acad::eOk) {
        return status;
    }
    filer.writeUInt8(lockFlags_);
    filer.writeUInt8(systemType_);
    filer.writeUInt8(fourthByte_);
    writeRaw(filer, serieKey_);
    writeShortString(filer, serieName_, encodingOf(layout));
    filer.writeInt16(systemId_);
    filer.writeUInt8(presentationMode_);
    filer.writeUInt8(insulationDisplayMode_);
    // Only the double-line style has its colours and linetypes among the fixed fields. Its
    // lineweights, and the other styles, travel in the variable store.
    for (const LineStyle& line : {styles_.doubleLine.first, styles_.doubleLine.second}) {
        filer.writeInt16(line.colour);
        filer.writeHardPointerId(line.linetype);
    }

    for (const auto value : kFirstSixValues) {
        writeRaw(filer, calculated_.*value);
    }
    // The flag word lies between the sixth and the seventh value, which is why the seventh is not
    // in the table of the loop.
    filer.writeUInt16(flags_);
    writeRaw(filer, calculated_.value7);

    attachedAccessories_.dwgOutFields(filer);
    attachedDevices_.dwgOutFields(filer);
    attachedConnectors_.dwgOutFields(filer);
    for (const std::int16_t value : insulationShorts_) {
        filer.writeInt16(value);
    }
    // Shapes that were read into cachedShapes_ are not written again. With a count of zero,
    // readCachedShapes goes straight on to the variables.
    filer.writeInt32(0);  // The count of cached shapes, which older releases keep here.

    // The members are filed into a copy. This method is const, and variables_ must not gain
    // entries that loadFromVariableStore keeps out of it.
    QVar2 filedStore = variables_;
    saveToVariableStore(filedStore);
    filedStore.dwgOutFields(filer, encodingOf(layout));
    // Undo keeps bare reductions just as they are held, so that stepping back restores the same
    // state. Other filers get what presentPorts returns.
    writeRawArray<std::uint8_t>(
        filer, filesBarePorts(filer) ? portReductions_ : presentPorts().reductions);
    connections_.dwgOutFields(filer);
    // Undo alone gets this extra flag at the very end. dwgInFields reads it under the same
    // condition, and the two must stay matched.
    return filer.filerType() == AcDb::kUndoFiler ? filer.writeBool(hasBarePorts_)
                                                 : filer.filerStatus();
}

// True only if the reductions are still bare and the stream is for undo, the one stream that can
// also carry the flag that says so.
bool ZIRNPathwayObject::filesBarePorts(const AcDbDwgFiler& filer) const {
    return hasBarePorts_ && filer.filerType() == AcDb::kUndoFiler;
}

// Reads what writeFields writes, and older streams as well, where formatVersion() tells which
// fields exist. The part's block comes first. The results of the single reads are not checked,
// since the filer keeps its status and that is looked at before the variables are unpacked.
Acad::ErrorStatus ZIRNPathwayObject::dwgInFields(AcDbDwgFiler& filer) {
    if (const Acad::ErrorStatus status = ZIRNPart::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    filer.readUInt8(lockFlags_);
    filer.readUInt8(systemType_);
    filer.readUInt8(fourthByte_);
    readRaw(filer, serieKey_);
    // Older streams have no series name. Reading one from them would take the bytes of the system
    // id that follows.
    if (formatVersion() >= FormatVersion::kProductCode) {
        readShortString(filer, serieName_, encodingOfVersion(formatVersion()));
    }
    filer.readInt16(systemId_);
    filer.readUInt8(presentationMode_);
    filer.readUInt8(insulationDisplayMode_);
    for (LineStyle* line : {&styles_.doubleLine.first, &styles_.doubleLine.second}) {
        filer.readInt16(line->colour);
        filer.readHardPointerId(line->linetype);
    }
    readCalculatedValues(filer);

    attachedAccessories_.dwgInFields(filer);
    // Before this version the accessories are the only attached list, and neither the insulation
    // values nor the cached shapes are in the stream.
    if (formatVersion() >= FormatVersion::kVariableStore) {
        attachedDevices_.dwgInFields(filer);
        attachedConnectors_.dwgInFields(filer);
        for (std::int16_t& value : insulationShorts_) {
            filer.readInt16(value);
        }
        readCachedShapes(filer);
    }
    readVariableStore(filer);
    // A failed read ends here, before half-read variables are spread over the members.
    if (filer.filerStatus() != Acad::eOk) {
        return filer.filerStatus();
    }
    loadFromVariableStore();
    loadGuidFromVariable();

    // The neighbours lie behind the variables in the stream. So their overflow is loaded here, and
    // not in loadFromVariableStore with that of the other three lists, which were read before it.
    connections_.dwgInFields(filer);
    connections_.loadOverflow(variables_, kFirstOwnListIndex + kConnections);

    // Streams older than the product code hold no reductions in this place, so the object counts
    // as bare until takePorts gives it some. An undo stream overrides this with the flag it
    // recorded.
    hasBarePorts_ = formatVersion() < FormatVersion::kProductCode;
    return filer.filerType() == AcDb::kUndoFiler ? filer.readBool(hasBarePorts_)
                                                 : filer.filerStatus();
}

// Follows the order of writeFields: six values, the flag word, the seventh value.
void ZIRNPathwayObject::readCalculatedValues(AcDbDwgFiler& filer) {
    for (const auto value : kFirstSixValues) {
        readRaw(filer, calculated_.*value);
    }
    filer.readUInt16(flags_);
    readRaw(filer, calculated_.value7);
}

void ZIRNPathwayObject::readCachedShapes(AcDbDwgFiler& filer) {
    // The old shapes are replaced by blank ones, as many as the stream announces. The smallest
    // size of a shape goes along with the count.
    cachedShapes_.assign(readCount<std::int32_t>(filer, kSmallestCachedShape), {});
    for (CachedShapeRecord& shape : cachedShapes_) {
        filer.readInt32(shape.viewport);
        filer.readVector3d(shape.viewDirection);
        // The records are read as raw bytes straight into the resized model, so the layout of
        // GeometryRecord in memory is also its layout in the stream.
        const std::span<GeometryRecord> records =
            gm_resize(shape.model, readCount<std::int16_t>(filer, sizeof(GeometryRecord)));
        filer.readBytes(records.data(), records.size_bytes());
    }
}

// Both members are emptied first, because an old stream fills neither of them and an object that
// is read again would otherwise keep its former contents.
void ZIRNPathwayObject::readVariableStore(AcDbDwgFiler& filer) {
    variables_.clear();
    portReductions_.clear();
    if (formatVersion() >= FormatVersion::kProductCode) {
        readVariablesOfVersion(filer, variables_, formatVersion());
        readRawArray<std::uint8_t>(filer, portReductions_);
    }
}

template <class Self, class Visit>
void ZIRNPathwayObject::forEachStyleVariable(Self& object, Visit visit) {
    auto& styles = object.styles_;
    // A linetype or layer that was not filed becomes the null id.
    const auto visitId = [&](HardPointerVariable id, auto& member) {
        visit(id, member, AcDbObjectId());
    };
    const auto visitLine = [&](Int16Variable colour, Int16Variable lineweight, auto& line) {
        visit(colour, line.colour, kWhite);
        visit(lineweight, line.lineweight, kDefaultLineweight);
    };

    visitId(Var::kLayerKind1, object.layers_[0]);
    visitId(Var::kLayerKind2, object.layers_[1]);
    visitId(Var::kLayerKind3, object.layers_[2]);
    visitId(Var::kLayerKind4, object.layers_[3]);
    visitId(Var::kFirstLinetypeKind1, styles.singleLine.first.linetype);
    visitId(Var::kSecondLinetypeKind1, styles.singleLine.second.linetype);
    visitId(Var::kSecondLinetypeKind3, styles.solid.second.linetype);
    visitId(Var::kThirdLinetype, styles.insulation.linetype);

    visitLine(Var::kFirstColourKind1, Var::kFirstLineweightKind1, styles.singleLine.first);
    visitLine(Var::kSecondColourKind1, Var::kSecondLineweightKind1, styles.singleLine.second);
    visitLine(Var::kFirstColourKind3, Var::kFirstLineweightKind3, styles.solid.first);
    visitLine(Var::kSecondColourKind3, Var::kSecondLineweightKind3, styles.solid.second);
    visitLine(Var::kThirdColour, Var::kThirdLineweight, styles.insulation);
    visitLine(Var::kThirdColourKind3, Var::kThirdLineweightKind3, styles.solidInsulation);
    // The first two complete the double-line style, whose colours and linetypes are fixed fields
    // of the stream.
    visit(Var::kFirstLineweightKind2, styles.doubleLine.first.lineweight, kDefaultLineweight);
    visit(Var::kSecondLineweightKind2, styles.doubleLine.second.lineweight, kDefaultLineweight);
    visit(Var::kThirdLinetypeMode, styles.insulationLinetypeMode, kDefaultLinetypeMode);
}

// Adds to the given store what has no fixed field, or did not fit into one. The list numbers must
// be those that the loading side uses, as they are the only link between a list and its overflow.
void ZIRNPathwayObject::saveToVariableStore(QVar2& filedStore) const {
    assertReadEnabled();
    savePartVariables(filedStore);
    attachedAccessories_.saveOverflow(filedStore, kFirstOwnListIndex + kAccessories);
    attachedDevices_.saveOverflow(filedStore, kFirstOwnListIndex + kDevices);
    attachedConnectors_.saveOverflow(filedStore, kFirstOwnListIndex + kConnectors);
    connections_.saveOverflow(filedStore, kFirstOwnListIndex + kConnections);

    for (std::size_t index = 0; index < productCodes_.size(); ++index) {
        filedStore.setUnlessBlank(kProductCodeVariables[index], narrowToUstr(productCodes_[index]));
    }
    for (std::size_t index = 0; index < extraShorts_.size(); ++index) {
        filedStore.setUnlessBlank(kExtraShortVariables[index], extraShorts_[index]);
    }
    filedStore.setRecord(Var::kSizeRecord, sizeRecord_);
    filedStore.set(Var::kSecondarySystemType, static_cast<std::uint8_t>(secondarySystemType_));
    // The default is ignored here, so a style is filed even when it equals the value that loading
    // would assume.
    forEachStyleVariable(
        *this, [&](auto id, auto member, auto /*whenAbsent*/) { filedStore.set(id, member); });
}

// The counterpart of saveToVariableStore, run once the store and the first three lists have been
// read. The neighbours are missing here because their list is still unread.
void ZIRNPathwayObject::loadFromVariableStore() {
    loadPartVariables(variables_);
    attachedAccessories_.loadOverflow(variables_, kFirstOwnListIndex + kAccessories);
    attachedDevices_.loadOverflow(variables_, kFirstOwnListIndex + kDevices);
    attachedConnectors_.loadOverflow(variables_, kFirstOwnListIndex + kConnectors);

    for (std::size_t index = 0; index < productCodes_.size(); ++index) {
        productCodes_[index] = wideToAstr(variables_.get(kProductCodeVariables[index]));
    }
    for (std::size_t index = 0; index < extraShorts_.size(); ++index) {
        extraShorts_[index] = variables_.get(kExtraShortVariables[index]);
    }
    sizeRecord_ = variables_.getRecord<SizeRecord>(Var::kSizeRecord);
    // Without the variable, a duct falls back on its own system type. Other systems keep the
    // member as it is. A value of -1 is filed as the byte 255, and the cast to int8_t makes it -1
    // again.
    if (Classify::systypeIsDuctwork(systemType_)) {
        secondarySystemType_ =
            static_cast<std::int8_t>(variables_.get(Var::kSecondarySystemType, systemType_));
    }
    // These leave the store, where they would be a second, ageing copy of the members.
    forEachStyleVariable(*this, [&](auto id, auto& member, auto whenAbsent) {
        member = variables_.get(id, whenAbsent);
        variables_.erase(id);
    });
}

// Takes the reductions that presentPorts returns as the object's own and so ends the bare state.
// The part is upgraded first.
int ZIRNPathwayObject::upgradeVersion() {
    ZIRNPart::upgradeVersion();
    takePorts(presentPorts());
    return 0;
}

// DXF carries only the position for this class, behind the data of the part.
Acad::ErrorStatus ZIRNPathwayObject::dxfOutFields(AcDbDxfFiler& filer) const {
    const Acad::ErrorStatus status = ZIRNPart::dxfOutFields(filer);
    return status == Acad::eOk ? dxfOutSection(filer, kDxfMarker, position()) : status;
}

// A missing marker is not made an error: the filer's status is returned and the position stays as
// it was.
Acad::ErrorStatus ZIRNPathwayObject::dxfInFields(AcDbDxfFiler& filer) {
    if (ZIRNPart::dxfInFields(filer) != Acad::eOk || !filer.atSubclassData(kDxfMarker)) {
        return filer.filerStatus();
    }
    return dxfInPosition(filer);
}

// Each entry yields a reduction with just its port index, and the other fields keep their
// defaults. The count is an int32, but more than 255 entries mark the stream as damaged, and the
// present reductions are then left alone.
void ZIRNPathwayObject::readOldestReductions(AcDbDwgFiler& filer) {
    std::vector<OldestReduction> filed;
    readRawArray<std::int32_t>(filer, filed);
    if (filed.size() > UINT8_MAX) {
        filer.setFilerStatus(Acad::eDamagedData);
        return;
    }
    clearPortReductions();
    for (const OldestReduction& reduction : filed) {
        writablePortReductions().push_back({.portIndex = reduction.portIndex});
    }
}
