/*
 * Answers numbered questions about a part or a drawing by writing into a buffer that the caller
 * supplies. partOperation finds the part, from the pointer or else by its handle, and dispatch
 * picks the answer by code. answerIn then checks that the buffer fits the type belonging to that
 * code, and a small function fills it in. Results go back as status codes, and exceptions stop at
 * partOperation. Nearly all questions only read; the one that tries a record changes the part for
 * a moment and restores it through Trial.
 */
#include "shell/callbacks/part_operations.h"

#include <algorithm>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/database_queries.h"
#include "drawing/text/text_conversion.h"
#include "drawing/walkers.h"
#include "pathway/accessory/accessory.h"
#include "pathway/flow_node/flow_node.h"
#include "platform/host/database/database.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/qmodel/zirn_qmodel.h"
#include "platform/libraries/util/part_operations.h"
#include "platform/libraries/zor/project_data.h"
#include "platform/records/part_record.h"
#include "project/dwg_project.h"
#include "project/working_drawing.h"
#include "store/undo_filer.h"

namespace {

using namespace PartOperation;
using namespace PartOperationResult;

// The operation has a name in two headers. dispatch tests only kProductModel, so the build must
// stop if the numbers ever differ.
static_assert(kProductModel == kGetProductModelOperation);

/// A caller's buffer.
struct Buffer {
    void* data;
    // Counted in bytes when the buffer holds a struct, but in char16_t units when takeText writes
    // to it.
    int size;

    /// Null unless it has the size of one.
    template <class T>
    T* as() const {
        // The size is the only hint of what the untyped pointer refers to, so it must match
        // exactly; a larger buffer is refused too. Null data of the right size also gives null,
        // which lets answerIn cover both cases with one test.
        return size == static_cast<int>(sizeof(T)) ? static_cast<T*>(data) : nullptr;
    }

    int takeText(std::u16string_view text) const {
        // A size below 1 has no room even for the terminator.
        if (!data || size < 1) {
            return kBadBuffer;
        }
        QM_wcscpy_s({static_cast<char16_t*>(data), static_cast<std::size_t>(size)}, text);
        return kOk;
    }
};

int giveModel(const ZIRNPathwayObject& object, int code, gm_model& result) {
    GeometryModel model;
    if (code == kProductGeometry) {
        object.getGeometryModel(model);
    } else {
        // Every code other than the first two ends at the second stored model, so a new model code
        // in dispatch needs its own branch here.
        model = code == kFirstStoredModel ? object.getFirstStoredModel()
                                          : object.getSecondStoredModel();
    }
    // The swap moves the old contents of result into the local model, which is destroyed on
    // return. So result has to be a valid empty model first, whatever the caller's memory held.
    // Afterwards the geometry belongs to the caller.
    gm_init(result);
    model.swap(result);
    return kOk;
}

int giveProductModel(const ZIRNPathwayObject& object, ProductModelRequest& request) {
    request.model = object.productModelValue();
    request.parameters = object.productKey();
    return kOk;
}

int giveSprinklerPort(const ZIRNPathwayObject& object, SprinklerPort& result) {
    // Checked before getPort(0), which needs at least one port.
    if (object.partType() != PartType::kSprinkler || object.getPortCount() == 0) {
        return kNoSuchPart;
    }
    const Port port = object.getPort(0);
    result = {port.point, port.direction, port.normal, object.position(), object.getXDirection()};
    return kOk;
}

int givePropertiesHandler(const ZIRNPathwayObject& object, PropertiesHandler& handler) {
    QM_wcscpy_s(handler.module, object.variables().get(Var::kPropertiesModule));
    QM_wcscpy_s(handler.function, object.variables().get(Var::kPropertiesFunction));
    return kOk;
}

/// Lets a part be changed for a scope, and then puts it back as it was.
class Trial {
public:
    explicit Trial(ZIRNPart& part) : part_(part), wasWritable_(part.isWriteEnabled()) {
        // upgraded_ records that write access was gained here, so that the destructor gives back
        // only what this object took and leaves a part that was already writable as it found it.
        upgraded_ = !wasWritable_ && part.upgradeOpen() == Acad::eOk;
        // Stays false if the part could not be made writable or its state could not be written
        // out. Callers must test this before changing the part, because without a saved state
        // nothing is put back.
        saved_ = (wasWritable_ || upgraded_) && part.dwgOutFields(state_) == Acad::eOk;
    }
    Trial(const Trial&) = delete;
    Trial& operator=(const Trial&) = delete;

    ~Trial() {
        if (saved_) {
            // Writing left the filer at its end, so it must return to the start before the fields
            // are read back. Restoring needs write access and therefore comes before
            // downgradeOpen.
            state_.rewind();
            part_.dwgInFields(state_);
        }
        if (upgraded_) {
            part_.downgradeOpen();
        }
    }

    explicit operator bool() const { return saved_; }

private:
    ZIRNPart& part_;
    MyUndoFiler state_;
    bool wasWritable_;
    bool upgraded_ = false;
    bool saved_ = false;
};

// Takes the port by value, since its three vectors are turned to floor directions in place before
// fromRecord reads them.
PortEntry onFloor(PortRecord port, const ZIRNConnection& connections) {
    port.offset = toFloorVector(port.offset);
    port.direction = toFloorVector(port.direction);
    port.normal = toFloorVector(port.normal);
    PortPlacement placement = PortPlacement::fromRecord(port);
    // The index is looked up among the connections of the same object, by the id of whatever is
    // connected at this port.
    placement.connectionIndex = connections.indexOf(port.connectedId());
    return placement.toEntry();
}

int givePortsWithRecord(ZIRNPathwayObject& object, dwptype& record) {
    // Must outlive every read of the ports below: the part keeps the caller's record only until
    // this goes out of scope, on any return or exception.
    const Trial trial(object);
    if (!trial) {
        return kNoSuchPart;
    }
    object.applyPartRecord(record, RecordMode::kProperties);
    PortArray ports;
    // The record is input first and output afterwards. An object with more ports than
    // kMaxRecordPorts reports just the first ones, which keeps the loop below inside the record's
    // array.
    record.portCount = std::min(object.getConnectionInfos(ports), kMaxRecordPorts);
    for (int index = 0; index < record.portCount; ++index) {
        record.ports[index] = onFloor(ports[index], object.connections());
    }
    return kOk;
}

/// An accessory has no serie.
ustr textOf(const ZIRNPart& part, int code) {
    // Null for a part that is not a pathway object; the cases below then fall back to something
    // the part itself has, or to an empty text.
    const ZIRNPathwayObject* object = ZIRNPathwayObject::cast(&part);
    switch (code) {
        case kProductName:
            return narrowToUstr(object ? object->getProductName() : part.getProductCode());
        case kProductVariable:
            // Asked first, because an accessory brings its own version of this variable.
            if (const ZIRNAccessory* accessory = ZIRNAccessory::cast(&part)) {
                return accessory->getProductVariable1();
            }
            return object ? object->getProductVariable1() : ustr();
        case kDescriptionText:
            return part.getDescriptionText();
        case kSerieProductText:
            return object ? object->getSerieProductText() : ustr();
        case kMaterial:
            return object ? object->getMaterial() : ustr();
        // Of the codes that dispatch sends here, only kStatusLayerVariable is left for this
        // branch.
        default:
            return vyp_status_get_layerVar(part.statusId());
    }
}

int listFlowNodes(const AcDbDatabase* database, FlowNodeRequest& request) {
    // Cleared before anything can fail, so a caller who gets kCannotOpen is not left with nodes of
    // an earlier call.
    request.nodes.clear();
    // No database gives a null id, which cannot be opened, so the single test below covers both
    // that and a failed opening.
    const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace(database ? database->modelSpaceId()
                                                                      : AcDbObjectId());
    if (!modelSpace) {
        return kCannotOpen;
    }
    for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
        if (const ZIRNPathwayFlowNode* node = ZIRNPathwayFlowNode::cast(entity.get())) {
            AcGePoint3d position;
            toFloorCoordinates(node->position(), position, database);
            request.nodes.push_back({node->objectId().handle().ascii(), node->nodeId(),
                                     node->flowNodeType(), node->systemId(), position,
                                     node->getDestination()});
        }
    }
    return kOk;
}

int listFlowNodesOfFile(FlowNodeRequest& request) {
    // Made without default contents because a drawing is to be read into it.
    AcDbDatabase sideDatabase(/*buildDefaultDrawing=*/false);
    AcDbDatabase* database = &sideDatabase;
    // Stays null unless openProjectDrawing had to lock an open document, and then there is nothing
    // to unlock.
    AcApDocument* locked = nullptr;
    if (openProjectDrawing(request.drawingFile, database, locked, /*showMessage=*/false) !=
        Acad::eOk) {
        return kCannotOpen;
    }
    // Reading needs no lock.
    if (locked) {
        acDocManager()->unlockDocument(locked);
    }
    return listFlowNodes(database, request);
}

int listTextStyles(std::vector<ustr>& names) {
    const AcDbDatabase* database = acdbWorkingDatabase();
    const AcDbObjectPointer<AcDbSymbolTable> table(database ? database->textStyleTableId()
                                                            : AcDbObjectId());
    if (!table) {
        return kCannotOpen;
    }
    const ustr standard = u"Standard";
    // Standard leads the list and is skipped in the loop, whatever its case there. A table with
    // ARIAL, STANDARD and Notes gives Standard, ARIAL, Notes. If the table cannot be opened, names
    // keeps its old contents.
    names = {standard};
    for (const auto style : SymbolTableWrapper(*table)) {
        if (style && qm_wcsicmp(narrowToUstr(style->name()), standard) != 0) {
            names.push_back(narrowToUstr(style->name()));
        }
    }
    return kOk;
}

int giveProjectName(ProjectNameRequest& request) {
    const ProjectNameStatus status =
        readProjectNameOfDrawingFile(request.drawingFile, request.projectName);
    // The caller learns only that there is no name; the various reasons are merged into one code.
    return status == ProjectNameStatus::kOk ? kOk : kNoProjectName;
}

// Runs `answer` on the buffer seen as a T, or returns `whenUnfit` without calling it. The model
// questions pass their own code for that.
template <class T, class Answer>
int answerIn(Buffer buffer, Answer answer, int whenUnfit = kBadBuffer) {
    T* result = buffer.as<T>();
    return result ? answer(*result) : whenUnfit;
}

/// `part` may be null.
int dispatch(ZIRNPart* part, int code, Buffer buffer) {
    // Turns an answer that takes an object and a result into one that takes only the result, the
    // form answerIn calls. The part is therefore examined after the buffer: with a wrong size the
    // caller gets the buffer error, even if the part is of the wrong class too.
    const auto ofPathwayObject = [part](auto answer) {
        return [part, answer](auto& result) {
            ZIRNPathwayObject* object = ZIRNPathwayObject::cast(part);
            return object ? answer(*object, result) : kNoSuchPart;
        };
    };
    const auto giveThatModel = [code](const ZIRNPathwayObject& object, gm_model& model) {
        return giveModel(object, code, model);
    };

    switch (code) {
        case kProductGeometry:
        case kFirstStoredModel:
        case kSecondStoredModel:
            return answerIn<gm_model>(buffer, ofPathwayObject(giveThatModel), kBadModelBuffer);
        case kProductModel:
            return answerIn<ProductModelRequest>(buffer, ofPathwayObject(giveProductModel),
                                                 kBadModelBuffer);
        case kSprinklerPort:
            return answerIn<SprinklerPort>(buffer, ofPathwayObject(giveSprinklerPort));
        case kTryRecord:
        case kTryRecordAgain:
            return answerIn<dwptype>(buffer, ofPathwayObject(givePortsWithRecord));
        case kPropertiesHandler:
            return answerIn<PropertiesHandler>(buffer, ofPathwayObject(givePropertiesHandler));
        case kProductName:
        case kProductVariable:
        case kDescriptionText:
        case kSerieProductText:
        case kMaterial:
        case kStatusLayerVariable:
            // Here the part is tested first, so a missing part is reported even when the buffer is
            // unusable.
            return part ? buffer.takeText(textOf(*part, code)) : kNoSuchPart;
        // The questions from here on concern a file or the working drawing and ignore `part`, so
        // they also work when partOperation passes null.
        case kFlowNodesOfFile:
            return answerIn<FlowNodeRequest>(buffer, listFlowNodesOfFile);
        case kFlowNodesOfDrawing:
            return answerIn<FlowNodeRequest>(buffer, [](FlowNodeRequest& request) {
                return listFlowNodes(acdbWorkingDatabase(), request);
            });
        case kTextStyles:
            return answerIn<std::vector<ustr>>(buffer, listTextStyles);
        case kProjectNameOfFile:
            return answerIn<ProjectNameRequest>(buffer, giveProjectName);
        case kDrawingFileName:
            return buffer.takeText(getDrawingFileName(acdbWorkingDatabase()));
        default:
            return kUnknownOperation;
    }
}

}  // namespace

// The try block encloses the whole body so that no exception passes into the library that calls
// this through a plain function pointer.
int partOperation(void* object, const char* handle, int code, void* buffer, int size) try {
    auto* part = static_cast<ZIRNPart*>(object);
    const AcDbHandle named(std::string_view(handle ? handle : ""));
    // An object that is not open for reading is left alone, and the handle is tried instead.
    if (part && part->isReadEnabled()) {
        return dispatch(part, code, {buffer, size});
    }
    // Having no part is not yet an error: questions about a drawing can still be answered, and the
    // others return kNoSuchPart from dispatch.
    if (named.isNull()) {
        return dispatch(nullptr, code, {buffer, size});
    }

    AcDbObjectId id;
    const AcDbDatabase* database = acdbWorkingDatabase();
    if (!database || database->getAcDbObjectId(id, named) != Acad::eOk || id.isNull()) {
        return kNoSuchPart;
    }
    // Keeps the part open until dispatch has returned, and so until any Trial inside it has
    // restored the part; then closes it.
    const AcDbObjectPointer<ZIRNPart> opened(id);
    return opened ? dispatch(opened.get(), code, {buffer, size}) : kCannotOpen;
} catch (...) {
    return kCannotOpen;
}
