// What a section part keeps of the object that it shows.

#include <algorithm>

#include "annotations/section/section_part.h"
#include "drawing/styles/symbol_tables.h"
#include "drawing/text/text_conversion.h"
#include "parts/part_line_styles.h"
#include "pathway/accessory/accessory.h"
#include "pathway/box/box.h"
#include "pathway/component/component.h"
#include "pathway/connector/connector.h"
#include "pathway/device/device.h"
#include "pathway/flow_node/flow_node.h"
#include "pathway/segment/segment.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/geometry/polygon.h"
#include "platform/records/identity_records.h"
#include "store/variable_ids.h"

namespace {

// Builds a part of the class that the class code names, owned by the caller. A code that is not
// listed gives null, which makeSourceProxy passes on.
std::unique_ptr<ZIRNPart> partFromVariables(const QVar2& variables) {
    switch (variables.get(Var::kClassCode)) {
        case PartClassCode::kAccessory:
            return std::make_unique<ZIRNAccessory>(variables);
        case PartClassCode::kBox: {
            // The box is created empty and reads the variables afterwards, where the other classes
            // take them in their constructors.
            auto box = std::make_unique<ZIRNPathwayBox>();
            box->readVariables(variables);
            return box;
        }
        case PartClassCode::kConnector:
            return std::make_unique<ZIRNPathwayConnector>(variables);
        case PartClassCode::kComponent:
            return std::make_unique<ZIRNPathwayComponent>(variables);
        case PartClassCode::kDevice:
            return std::make_unique<ZIRNPathwayDevice>(variables);
        case PartClassCode::kFlowNode:
            return std::make_unique<ZIRNPathwayFlowNode>(variables);
        case PartClassCode::kSegment:
            return std::make_unique<ZIRNPathwaySegment>(variables);
        default:
            return nullptr;
    }
}

// Gives a null id if there is no working drawing.
AcDbObjectId idInWorkingDrawing(AcDbHandle handle) {
    const AcDbDatabase* drawing = acdbWorkingDatabase();
    return drawing ? drawing->idOfHandle(handle) : AcDbObjectId();
}

/// What the variables of a section part do not tell of an object that can be asked.
void takeFromSource(ZIRNPart& proxy, const ZIRNPart& source) {
    proxy.setStatusId(source.statusId());
    proxy.setProductDataRecordId(source.productDataRecordId());
    proxy.setProductGeometryRecordId(source.productGeometryRecordId());
    proxy.setGuid(source.guidText().c_str());

    auto* object = ZIRNPathwayObject::cast(&proxy);
    const auto* original = ZIRNPathwayObject::cast(&source);
    // The rest exists only in pathway objects, so both sides must be one. For other parts the
    // status, the records and the GUID are all that is taken.
    if (!object || !original) {
        return;
    }
    object->setProductCodes(original->productCode1(), original->productCode2(),
                            original->productCode3());
    for (const AcDbObjectId id : original->connections()) {
        object->addConnection(id);
    }
    for (const StringVariable text : {Var::kSprinklerText, Var::kInsulationText}) {
        object->writableVariables().setUnlessBlank(text, original->variables().get(text));
    }
}

/// Reads variables, and remembers whether all were there.
class CompleteReading {
public:
    explicit CompleteReading(const QVar2& store) : store_(store) {}

    template <VariableKind Kind>
    VariableValue<Kind> operator()(Variable<Kind> id) {
        // Once a variable is missing, the reading stays incomplete. The value is still fetched, so
        // callers get whatever the store returns for it and must ask isComplete before they use
        // it.
        isComplete_ = isComplete_ && store_.exists(id);
        return store_.get(id);
    }
    bool isComplete() const { return isComplete_; }

private:
    // Only a reference: the store must outlive the reading.
    const QVar2& store_;
    bool isComplete_ = true;
};

/// In the store of a run, or in one that remembers where it lay.
std::optional<AcGeLineSeg3d> axisIn(const QVar2& store) {
    CompleteReading read(store);
    const AcGePoint3d middle = read(Var::kPosition);
    // The stored position is the middle of the run, and the direction is taken to have length 1.
    // Position (100, 0, 0), direction X and length 60 give an axis from (70, 0, 0) to (130, 0, 0).
    const AcGeVector3d half = read(Var::kRunDirection) * (read(Var::kRunLength) / 2);
    const AcGeLineSeg3d axis(middle - half, middle + half);
    // Variables can exist and still hold numbers that are not finite. Such an axis counts as
    // unknown, just like a missing one.
    const bool isKnown =
        read.isComplete() && AcGe::isFinite(axis.startPoint()) && AcGe::isFinite(axis.endPoint());
    return isKnown ? std::optional(axis) : std::nullopt;
}

}  // namespace

bool ZIRNSectionPart::fromTav() const {
    assertReadEnabled();
    return fromTav_;
}

bool ZIRNSectionPart::fromQme() const {
    assertReadEnabled();
    return fromQme_;
}

void ZIRNSectionPart::getSourceFile(ustr& file, AcDbHandle& handle) const {
    assertReadEnabled();
    file = sourceFile_;
    handle = sourceHandle_;
}

void ZIRNSectionPart::setSource(AcDbHandle handle) {
    assertWriteEnabled();
    sourceHandle_ = handle;
}

// Takes over variables, colours, linetype and lineweights from the object with this id. If it
// cannot be opened as a part, the source variables stay empty and the other fields keep their
// values.
void ZIRNSectionPart::copySourceData(AcDbObjectId source) {
    assertWriteEnabled();
    // Must come before the clearing, since the run is read from the source variables.
    rememberRun();  // One of an older release has it only there.
    sourceVariables_.clear();
    const AcDbObjectPointer<ZIRNPart> part(source);
    if (!part) {
        return;
    }
    // The style works in both directions: it carries the cut kind into writeVariables and is read
    // afterwards for colours, linetype name and lineweights.
    PartStyleRecord style;
    style.displayKind = cutKind_;
    part->writeVariables(sourceVariables_, &style);
    std::copy(style.colours.begin(), style.colours.end(), colours_.begin());
    getLinetypeId(style.linetypeName, linetype_);
    lineweights_ = style.lineweights;
    // Set only after a source was really read; other methods take it as the sign that the part has
    // one.
    fromTav_ = true;
}

const QVar2& ZIRNSectionPart::getSourceVariables() const {
    assertReadEnabled();
    return sourceVariables_;
}

// Replaces the whole store. Colours, lineweights and linetype are not derived from it again.
void ZIRNSectionPart::setSourceVariables(QVar2 variables) {
    assertWriteEnabled();
    sourceVariables_ = std::move(variables);
}

bool ZIRNSectionPart::showsOneLike(const AcDbEntity& object) const {
    const auto* part = ZIRNPart::cast(&object);
    // An object that is no ZIRNPart matches a section part without a source. If just one of the
    // two conditions holds, the answer is false.
    if (!part || !fromTav()) {
        return !part && !fromTav();
    }
    QVar2 variables;
    // Without a style, as only the variables are compared.
    part->writeVariables(variables, nullptr);
    const auto sameIn = [&](const auto& id) {
        return variables.get(id) == sourceVariables_.get(id);
    };
    // The system type is compared without its offset on both sides, since sourceCode removes it
    // too.
    return sameIn(Var::kClassCode) && sameIn(Var::kExchangedSystemId) &&
           SystemType::withoutOffset(variables.get(Var::kExchangedSystemType)) == sourceCode();
}

std::unique_ptr<ZIRNPart> ZIRNSectionPart::makeSourceProxy() const {
    std::unique_ptr<ZIRNPart> proxy = partFromVariables(getSourceVariables());
    if (!proxy) {
        return nullptr;
    }
    // An incomplete index is not passed on at all, rather than with some of its values missing.
    if (RunningIndexRecord index; getRunningIndex(index)) {
        proxy->setRunningIndex(index);
    }
    // The handle of an object in an external reference names something else here.
    if (sourceFile_.empty()) {
        // If the source cannot be opened, the proxy keeps what the variables gave it.
        if (const AcDbObjectPointer<ZIRNPart> source{idInWorkingDrawing(sourceHandle_)}) {
            takeFromSource(*proxy, *source);
        }
    } else if (auto* object = ZIRNPathwayObject::cast(proxy.get())) {
        object->setReferenceFile(sourceFile_);
    }
    return proxy;
}

std::optional<SectionPartRun> ZIRNSectionPart::sourceRun() const {
    const QVar2& source = getSourceVariables();
    if (source.get(Var::kClassCode) != PartClassCode::kSegment) {
        return std::nullopt;
    }
    // The remembered axis goes before that of the source variables, which copySourceData may have
    // replaced since. The system id and code still come from the source variables.
    const std::optional<AcGeLineSeg3d> shown = axisIn(ownVariables_);
    const std::optional<AcGeLineSeg3d> axis = shown ? shown : axisIn(source);
    if (!axis) {
        return std::nullopt;
    }
    return SectionPartRun{*axis, source.get(Var::kExchangedSystemId), sourceCode()};
}

// Copies the place of the run into the part's own variables, where clearing the source variables
// does not reach it. The caller must already have write access.
void ZIRNSectionPart::rememberRun() {
    // A place once remembered is never overwritten here. Without an own position sourceRun can
    // only have used the source variables, so all three values below are known to exist there.
    if (ownVariables_.exists(Var::kPosition) || !sourceRun()) {
        return;
    }
    ownVariables_.set(Var::kPosition, sourceVariables_.get(Var::kPosition));
    ownVariables_.set(Var::kRunDirection, sourceVariables_.get(Var::kRunDirection));
    ownVariables_.set(Var::kRunLength, sourceVariables_.get(Var::kRunLength));
}

int ZIRNSectionPart::sourceCode() const {
    return SystemType::withoutOffset(getSourceVariables().get(Var::kExchangedSystemType));
}

// Fills the record even when it returns false, so the result decides whether the record may be
// used. One missing variable is enough for false.
bool ZIRNSectionPart::getRunningIndex(RunningIndexRecord& index) const {
    CompleteReading read(getSourceVariables());
    index.number = read(Var::kRunningIndexNumber);
    index.text = read(Var::kRunningIndexText);
    index.description = read(Var::kRunningIndexDescription);
    index.startingIndex = read(Var::kRunningIndexStart);
    index.textFormatId = read(Var::kRunningIndexFormatId);
    index.digits = read(Var::kSourceRunningIndexDigits);
    index.flag = read(Var::kSourceRunningIndexFlag);
    index.groupId = read(Var::kRunningIndexGroupId);
    index.groupText = read(Var::kRunningIndexGroupText);
    index.groupDescription = read(Var::kRunningIndexGroupDescription);
    return read.isComplete();
}

// Sets the same variables that getRunningIndex asks for, so that a later reading finds all of
// them. One left out here would make each such reading incomplete.
void ZIRNSectionPart::setRunningIndex(const RunningIndexRecord& index) {
    assertWriteEnabled();
    QVar2& store = sourceVariables_;
    store.set(Var::kRunningIndexNumber, index.number);
    store.set(Var::kRunningIndexText, index.text.str());
    store.set(Var::kRunningIndexDescription, index.description.str());
    store.set(Var::kRunningIndexStart, index.startingIndex);
    store.set(Var::kRunningIndexFormatId, index.textFormatId);
    store.set(Var::kSourceRunningIndexDigits, index.digits);
    store.set(Var::kSourceRunningIndexFlag, index.flag);
    store.set(Var::kRunningIndexGroupId, index.groupId);
    store.set(Var::kRunningIndexGroupText, index.groupText.str());
    store.set(Var::kRunningIndexGroupDescription, index.groupDescription.str());
}

// As with the running index, the fields are filled in either case, and only true means that all
// four were stored.
bool ZIRNSectionPart::getDeviceId(deviceIdFormatType& format) const {
    CompleteReading read(getSourceVariables());
    format.formatId = read(Var::kDeviceIdFormatId);
    format.formatName = read(Var::kDeviceIdFormatName);
    format.format = read(Var::kDeviceIdFormatText);
    format.deviceId = read(Var::kDeviceId);
    return read.isComplete();
}

// Lets a temporary proxy compose the text, so that the running index and the data of a source that
// can be opened are taken into account. Without a proxy the text is empty.
astr ZIRNSectionPart::deviceIdText() const {
    const std::unique_ptr<ZIRNPart> proxy = makeSourceProxy();
    return proxy ? wideToAstr(proxy->deviceId()) : astr();
}
