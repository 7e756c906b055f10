// A connector in streams and in stores of exchange, and the conversion of old ones.

#include <algorithm>

#include "pathway/connector/connector.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/dxf/dxf_filer.h"
#include "platform/host/database/open_object.h"
#include "platform/libraries/zpk/zpk124.h"
#include "store/filing.h"

namespace {

// Written by `dxfOutFields` and looked for by `dxfInFields`. With another text here, the section
// in files already written would no longer be found, and the port offset in it would not be read.
constexpr std::string_view kDxfMarker = "ZIRNPathwayConnector";

/// Old drawings have one code for a collar, whatever the shapes of main and branch.
struct CollarCode {
    // Asked about the size of port 0, while `isBranch` is asked about port 2.
    bool (*isMain)(SizeTriple);
    bool (*isBranch)(SizeTriple);
    std::int16_t old;
    std::int16_t present;
};

// Old code 2 stands in four rows, so only the shapes tell these apart: round on round becomes 902,
// but a round branch on a rectangular main 932. No present code equals an old one, so a converted
// subtype is not converted again.
constexpr CollarCode kCollarCodes[] = {
    {zpk_isRound, zpk_isRound, 2, 902},
    {zpk_isRectangular, zpk_isRectangular, 2, 912},
    {zpk_isRectangular, zpk_isRectangular, 3, 913},
    {zpk_isRectangular, zpk_isRectangular, 4, 914},
    {zpk_isRectangular, zpk_isRectangular, 13, 915},
    {zpk_isRectangular, zpk_isRectangular, 14, 916},
    {zpk_isRound, zpk_isRectangular, 2, 922},
    {zpk_isRectangular, zpk_isRound, 2, 932},
};

/// The subtype of an old reduction is its length, but for these two.
constexpr std::int16_t kOldLengthNotSet = 0;
// Zero already meant that no length was set, so a length of zero was filed as 1.
constexpr std::int16_t kOldLengthZero = 1;

/// The insulation of an old reduction for which no run has been found.
constexpr std::int16_t kWithoutRun = -1;

}  // namespace

// DWG.

Acad::ErrorStatus ZIRNPathwayConnector::writeFields(AcDbDwgFiler& filer,
                                                    StreamLayout layout) const {
    if (const auto status = ZIRNPathwayObject::writeFields(filer, layout); status != Acad::eOk) {
        return status;
    }
    // `dwgInFields` reads these fields in the same order, so a change here needs the same change
    // there, under a new format version.
    filer.writeInt16(subtype_);
    // Unless the filer takes bare ports, old ports are written converted. The object itself keeps
    // them as they are.
    writePortPlacements(filer, filesBarePorts(filer) ? ports_ : presentPorts().ports);
    writeRaw(filer, size_);
    filer.writeVector3d(xDirection_);
    filer.writeInt16(reductionLength_);
    return filer.filerStatus();
}

Acad::ErrorStatus ZIRNPathwayConnector::dwgInFields(AcDbDwgFiler& filer) {
    if (const auto status = ZIRNPathwayObject::dwgInFields(filer); status != Acad::eOk) {
        return status;
    }
    filer.readInt16(subtype_);
    readPortPlacements(filer, formatVersion(), ports_);
    readRaw(filer, size_);
    // These reductions stand in the stream between the size and whatever follows, so they have to
    // be read at this point.
    if (formatVersion() < FormatVersion::kProductCode) {
        takeProductCodeFromSerieId();
        readOldestReductions(filer);
    }
    if (formatVersion() >= FormatVersion::kVariableStore) {
        filer.readVector3d(xDirection_);
        filer.readInt16(reductionLength_);
    } else {
        // Older streams have neither field. The length must be reset before the conversion, which
        // leaves it alone for a reduction without one, and the ports must already be read, since
        // collars are told apart by their sizes.
        xDirection_ = AcGeVector3d::kXAxis;
        reductionLength_ = kNotSet;
        convertLegacySubtype();
    }

    hasLegsOfBranch_ = false;
    if (filer.filerStatus() == Acad::eOk && !connections().droppedPositions().empty()) {
        // Worked out before the dropped positions are forgotten. A collar whose first dropped
        // position is 2 still has its carrier at 0 and keeps its type; if that position is 0, the
        // type letter is updated.
        const bool keepsCarrier =
            partType() == PartType::kCollar && connections().droppedPositions().front() != 0;
        forgetDroppedConnections();
        orderTeePorts();
        // A collar that has lost its branch would be an open end amid the run that it sits on.
        if (!keepsCarrier) {
            updateTypeLetter();
        }
    }
    return filer.filerStatus();
}

// Old drawings.

void ZIRNPathwayConnector::convertLegacySubtype() {
    // An old subtype of 300 becomes a length of 300 and 1 becomes 0, while 0 leaves the length as
    // it was. The subtype is then cleared, so a second conversion changes nothing.
    if (partType() == PartType::kReduction) {
        if (subtype_ != kOldLengthNotSet) {
            reductionLength_ = subtype_ == kOldLengthZero ? 0 : subtype_;
        }
        subtype_ = 0;
    } else if (partType() == PartType::kTee && ports_.size() >= 3) {
        const auto code = std::ranges::find_if(kCollarCodes, [&](const CollarCode& each) {
            return each.old == subtype_ && each.isMain(ports_[0].size) &&
                   each.isBranch(ports_[2].size);
        });
        // A tee whose code and shapes match no row keeps its subtype.
        if (code != std::end(kCollarCodes)) {
            subtype_ = code->present;
        }
    }
}

// Gives copies in either case, so callers may change or move them without touching the connector.
ZIRNPathwayObject::KeptPorts ZIRNPathwayConnector::presentPorts() const {
    return hasBarePorts() ? migrateLegacyPorts() : KeptPorts{ports_, getPortReductions()};
}

void ZIRNPathwayConnector::takePorts(KeptPorts kept) {
    // The ports are moved out first, so the base class gets `kept` without them and can take only
    // the reductions from it.
    ports_ = std::move(kept.ports);
    ZIRNPathwayObject::takePorts(std::move(kept));
}

// Builds ports and reductions from the runs as they lie now, and changes nothing in the connector.
// Each reduction starts out marked as without a run, and loses the mark when its run is found.
ZIRNPathwayObject::KeptPorts ZIRNPathwayConnector::migrateLegacyPorts() const {
    const std::vector<PortReduction>& oldReductions = getPortReductions();
    KeptPorts made{ports_,
                   std::vector<PortReduction>(oldReductions.size(), {.value = kWithoutRun})};
    // The loop below indexes ports by connection, so there must be at least as many ports as
    // connections.
    made.ports.resize(std::max(getPortCount(), connectionCount()));

    bool hasOnlyRuns = true;
    for (std::int16_t index = 0; index < connectionCount(); ++index) {
        PortPlacement& port = made.ports[index];
        port.connectionIndex = index;
        port.size = size_;
        const AcDbObjectPointer<ZIRNPathwaySegment> run(connections()[index]);
        // Such a port keeps the fitting's own size, and its connection costs the fitting all its
        // reductions at the end.
        if (!run) {
            hasOnlyRuns = false;
            continue;
        }
        const Port runEnd = run->getPortNearestTo(position(), true);
        // Must come before the reduction is made, whose offset is measured from this port.
        if (connectionCount() == 1) {
            port.offset = {};
        }
        port.insulation = run->serieKey().thickness;

        const PortReduction* oldReduction = findPortReduction(index);
        if (oldReduction) {
            // The distance between the pointers is the place in the list, so each converted
            // reduction keeps the place of its old one: a pointer to the second gives 1.
            made.reductions[oldReduction - oldReductions.data()] = {
                .portIndex = index,
                .offset = runEnd.point - (position() + port.offset),
                .reducedSize = sizeSeenFrom(direction(), runEnd),
                .value = port.insulation};
        } else if (partType() != PartType::kBend) {
            // A port without a reduction takes over the run's end, facing the other way: a run end
            // along (1, 0, 0) gives a port along (-1, 0, 0). Bends and reduced ports keep their
            // direction and the fitting's size.
            port.size = runEnd.size;
            port.direction = -runEnd.direction;
            port.setNormal(runEnd.normal);
        }
    }

    // A thickness of 0 is a valid value, so only a negative one tells that no run was found.
    const auto lacksRun = [](const PortReduction& reduction) { return reduction.value < 0; };
    // The reductions are kept all together or not at all: one connection that is no run, or one
    // reduction without its run, clears the list.
    if (!hasOnlyRuns || std::ranges::any_of(made.reductions, lacksRun)) {
        made.reductions.clear();
    }
    return made;
}

// DXF.

Acad::ErrorStatus ZIRNPathwayConnector::dxfOutFields(AcDbDxfFiler& filer) const {
    if (const auto status = ZIRNPathwayObject::dxfOutFields(filer); status != Acad::eOk) {
        return status;
    }
    // Only the offset of the first port goes into this section, written as a point. Without ports
    // the marker stands alone.
    return ports_.empty()
               ? filer.writeSubclassMarker(kDxfMarker)
               : dxfOutSection(filer, kDxfMarker, AcGePoint3d::kOrigin + ports_.front().offset);
}

Acad::ErrorStatus ZIRNPathwayConnector::dxfInFields(AcDbDxfFiler& filer) {
    if (ZIRNPathwayObject::dxfInFields(filer) != Acad::eOk || !filer.atSubclassData(kDxfMarker)) {
        return filer.filerStatus();
    }
    // Takes the vector when there is no port to hold it, so that it is still read from the stream
    // and then dropped.
    AcGeVector3d withoutPort;
    return dxfInVector(filer, ports_.empty() ? withoutPort : ports_.front().offset);
}

// Stores of exchange.

bool ZIRNPathwayConnector::writeVariables(QVar2& store, PartStyleRecord* style) const {
    if (!ZIRNPathwayObject::writeVariables(store, style)) {
        return false;
    }
    store.set(Var::kClassCode, PartClassCode::kConnector);
    store.setRecord(Var::kSizeTriple, sizeToShow());
    store.set(Var::kExchangedSubtype, subtype_);
    store.setUnlessBlank(Var::kExchangedSerieProductText, variables().get(Var::kSerieProductText));
    return true;
}

bool ZIRNPathwayConnector::readVariables(const QVar2& store) {
    // When the base class refuses the store, size and subtype stay as they were.
    if (!ZIRNPathwayObject::readVariables(store)) {
        return false;
    }
    size_ = store.getRecord<SizeTriple>(Var::kSizeTriple);
    subtype_ = store.get(Var::kExchangedSubtype);
    // An empty text leaves the present one in place, which matches `writeVariables`, where a blank
    // text is not stored.
    if (ustr text = store.get(Var::kExchangedSerieProductText); !text.empty()) {
        writableVariables().set(Var::kSerieProductText, std::move(text));
    }
    return true;
}
