// How flow nodes find each other, in one drawing and across drawings, and the list of them.

#include <algorithm>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/database_queries.h"
#include "drawing/external_db_array.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "drawing/user/report_dialog.h"
#include "drawing/walkers.h"
#include "pathway/flow_node/flow_node.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/ole2_frame.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/util/classify.h"
#include "platform/libraries/util/file_names.h"
#include "platform/libraries/zor/messages.h"
#include "platform/windows/paths.h"
#include "project/dwg_project.h"
#include "project/working_drawing.h"

namespace {

using FlowNodePointer = AcDbObjectPointer<ZIRNPathwayFlowNode>;

// The limit itself still passes: only a distance above it counts as too far.
constexpr double kFarthestPartner = 1000;
/// The language text of `FlowNodeType::kNone`; those of the other types follow it.
constexpr int kFirstNodeTypeText = 6310;

// Covers a path on a drive as well as one on a network share; what is neither is taken as relative
// to a drawing's folder.
bool isAbsolute(const ustr& path) {
    return FileNameIsLocal(path) || FileNameIsUNC(path);
}

// Opposite types are neighbouring numbers of which the lower one begins a pair. 2 and 3 (up, down)
// pass in either order; 3 and 4 also differ by one, but 3 begins no pair. `kNone` and `kThis` have
// no opposite, so partners within one drawing go through `findThisPartner` instead.
bool areOpposite(int first, int second) {
    // `std::minmax` returns references to its arguments. They are bound to the two parameters
    // here, which outlive the comparison; temporaries in their place would dangle.
    const auto [low, high] = std::minmax(first, second);
    return high == low + 1 &&
           (low == FlowNodeType::kUp || low == FlowNodeType::kLeft || low == FlowNodeType::kFront);
}

// Asked for a ductwork type, it accepts nodes of supply and of extract air alike, so one number
// cannot be given out twice across the two.
bool sharesNodeIdsWith(const ZIRNPathwayFlowNode& node, int systemType) {
    if (Classify::systypeIsDuctwork(systemType)) {
        return node.systemType() == SystemType::kSupplyAir ||
               node.systemType() == SystemType::kExtractAir;
    }
    return systemType == SystemType::kNone || node.systemType() == systemType;
}

/// Hands over each flow node of the working drawing. False when it cannot be searched.
template <class Visit>
bool forEachFlowNode(Visit visit) {
    const AcDbDatabase* database = acdbWorkingDatabase();
    if (!database || database->modelSpaceId().isNull()) {
        return false;
    }
    // The ids are gathered first, then each node is open for read during its own visit only. A
    // node that does not open is passed over without changing the result.
    AcDbObjectIdArray ids;
    collectModelSpaceIds(ids, ZIRNPathwayFlowNode::desc());
    for (const AcDbObjectId id : ids) {
        if (const FlowNodePointer node{id}) {
            visit(*node);
        }
    }
    return true;
}

/// The drawing that a node leads to, for the span of one change: its document's database, locked,
/// or else one that is read from the file.
class DestinationDrawing {
public:
    explicit DestinationDrawing(ustr path)
        : path_(std::move(path)), database_(externalDatabases().newDatabase()) {}
    // A copy would clear the external databases and unlock the document a second time.
    DestinationDrawing(const DestinationDrawing&) = delete;
    DestinationDrawing& operator=(const DestinationDrawing&) = delete;

    ~DestinationDrawing() {
        // An embedded object does not survive its database; the next command releases that.
        if (!hasEmbeddedObject_) {
            externalDatabases().clear();
        }
        // Also reached when `open` got the document but then refused its format, so a failed
        // attempt leaves no lock behind.
        if (document_) {
            acDocManager()->unlockDocument(document_);
        }
    }

    /// Tells the user why not.
    bool open() {
        return openProjectDrawing(path_, database_, document_, true) == Acad::eOk &&
               ZIRNPathwayFlowNode::checkDestinationFormat(database_, path_);
    }

    /// True also when the drawing holds no partner.
    bool unlinkPartnerOf(const ZIRNPathwayFlowNode& node) {
        const AcDbObjectId partnerId = findPartnerOf(node);
        if (partnerId.isNull()) {
            return true;
        }
        // The pointer ends with this statement, so the partner is closed again before the drawing
        // is saved below.
        if (const FlowNodePointer partner{partnerId, AcDb::kForWrite}) {
            partner->setDestination({}, 0);
        } else {
            return false;
        }
        // A change in an open document stays there unsaved. A database read from the file lives
        // only in memory, so without the save the partner's change would be lost; a failed save
        // therefore counts as failure.
        return document_ || database_->saveAs(wideToAstr(path_)) == Acad::eOk;
    }

private:
    AcDbObjectId findPartnerOf(const ZIRNPathwayFlowNode& node) {
        const AcDbObjectPointer<AcDbBlockTableRecord> modelSpace(database_->modelSpaceId());
        if (!modelSpace) {
            return {};
        }
        for (const auto entity : BlockRecordWrapperEx(*modelSpace)) {
            // Noted on the way, for the destructor's decision whether the databases may be
            // cleared.
            hasEmbeddedObject_ |= AcDbOle2Frame::cast(entity.get()) != nullptr;
            const ZIRNPathwayFlowNode* candidate = ZIRNPathwayFlowNode::cast(entity.get());
            // Two equal points make the distance 0, so where the nodes stand plays no part here.
            // The argument order matters: it is the destination of `node` that must name this
            // drawing.
            if (candidate && ZIRNPathwayFlowNode::matchPartner(*candidate, node, path_, {}, {}) ==
                                 PartnerMatch::kPartners) {
                return candidate->objectId();
            }
        }
        return {};
    }

    ustr path_;
    // Not owned: it belongs to `externalDatabases()` or to the open document.
    AcDbDatabase* database_;
    AcApDocument* document_ = nullptr;
    bool hasEmbeddedObject_ = false;
};

// The order of the columns is that of the fields in `viewerRow`; a change to one needs the same
// change in the other.
ReportDefinition viewerColumns() {
    ReportDefinition viewer{{{6, TextId::kFloorX.text()},
                             {6, TextId::kFloorY.text()},
                             {6, TextId::kFloorZ.text()},
                             {25, TextId::kSystem.text()},
                             {12, TextId::kNodeId.text()},
                             {8, TextId::kDescription.text()},
                             {10, TextId::kNodeDirection.text()},
                             {15, TextId::kDestinationDrawing.text()}}};
    // The mark of a text that the language file lacks.
    for (ReportColumn& column : viewer.columns) {
        if (column.heading.starts_with(u'#')) {
            column.heading.erase(0, 1);
        }
    }
    return viewer;
}

// Fields are separated by '|'. The text of the node type is found by offset: a `kUp` node, type 2,
// takes text 6310 + 2 = 6312.
ustr viewerRow(const ZIRNPathwayFlowNode& node) {
    const AcGePoint3d place = toFloorPoint(node.position());
    ustr row = formatText(u"%0.0f|%0.0f|%0.0f|%s : %s|%d|%s|%s", place.x, place.y, place.z,
                          ser_systemUserCode(node.systemId()), ser_systemName(node.systemId()),
                          node.nodeId(), node.description(),
                          Qlg::text(kFirstNodeTypeText + node.flowNodeType()));
    // Without a destination the row ends after its seventh field, with no trailing separator.
    if (!node.getDestination().empty()) {
        row += u'|';
        row += cutAtCharacter(node.getDestination(), ZIRNPathwayFlowNode::kLongestPath);
    }
    return row;
}

}  // namespace

// The destination.

const ustr& ZIRNPathwayFlowNode::getDestination() const {
    assertReadEnabled();
    return destination_;
}

void ZIRNPathwayFlowNode::setDestination(const ustr& path, std::int16_t code) {
    assertWriteEnabled();
    // A node that is in no database has no drawing to be relative to; the path is then stored as
    // given.
    const ustr drawing = database() ? getObjectDrawingFileName(this) : ustr();
    destination_ =
        isAbsolute(path) && isAbsolute(drawing) ? GetFileRelativePath(drawing, path) : path;
    destinationCode_ = code;
}

ustr ZIRNPathwayFlowNode::getDestinationFullPath() const {
    // `getDestination` comes first because it asserts read access, which the direct uses of
    // `destination_` after it rely on. 260 characters still pass, 261 give an empty path.
    if (getDestination().empty() || destination_.size() > kLongestPath) {
        return {};
    }
    // A relative destination is resolved against the folder in which the node's drawing lies now,
    // so the link survives when both drawings are moved together.
    const std::string folder =
        isAbsolute(destination_) ? std::string() : win::folderOf(getObjectDrawingFileName(this));
    return narrowToUstr(win::fullPath(folder + wideToAstr(destination_)));
}

// The checks run from the most basic to the last, and the first that fails decides. Two nodes with
// the same id, opposite types and the same system type, but different systems and 2000 apart, give
// `kOtherSystem`, not `kTooFarApart`. Only the destination of `node` is compared; that of
// `candidate` is not looked at, so the reverse direction takes a second call with the roles
// swapped.
PartnerMatch ZIRNPathwayFlowNode::matchPartner(const ZIRNPathwayFlowNode& candidate,
                                               const ZIRNPathwayFlowNode& node,
                                               const ustr& drawingPath,
                                               const AcGePoint3d& candidatePoint,
                                               const AcGePoint3d& nodePoint) {
    if (candidate.nodeId() != node.nodeId() ||
        !areOpposite(candidate.flowNodeType(), node.flowNodeType()) ||
        candidate.systemType() != node.systemType()) {
        return PartnerMatch::kUnrelated;
    }
    if (candidate.systemId() != node.systemId()) {
        return PartnerMatch::kOtherSystem;
    }
    if (candidatePoint.distanceTo(nodePoint) > kFarthestPartner) {
        return PartnerMatch::kTooFarApart;
    }
    if (node.getDestination().empty()) {
        return PartnerMatch::kNoDestination;
    }
    return FileNamesAreSame(node.getDestinationFullPath(), drawingPath)
               ? PartnerMatch::kPartners
               : PartnerMatch::kOtherDestination;
}

bool ZIRNPathwayFlowNode::checkDestinationFormat(AcDbDatabase* database, const ustr& path) {
    std::int32_t stamp = 0;
    bool legacy = false;
    // A drawing whose data version cannot be read is treated like one that is too old.
    if (getDrawingDataVersion(database, stamp, legacy) && !legacy &&
        stamp >= ReleaseStamp::kProjectRecord) {
        return true;
    }
    vyp_msgbox(adsw_acadMainWnd(), MessageKind::kWarning,
               formatText(u"%s %s.DWG.", TextId::kDrawingInOldFormat.text(),
                          win::toUpper(win::stemOf(path))));
    return false;
}

bool ZIRNPathwayFlowNode::unlinkPartner(bool updatePartner) {
    assertWriteEnabled();
    // `kNone` and `kThis` lie below `kUp`: neither leads to another drawing, so there is nothing
    // to unlink.
    if (nodeType_ < FlowNodeType::kUp || destination_.empty()) {
        return false;
    }
    if (updatePartner) {
        // The partner goes first, while this node still has its destination: `matchPartner` needs
        // it and would otherwise answer `kNoDestination`. It also means that a failure returns
        // before this node is changed. The drawing is released at the end of the block.
        DestinationDrawing drawing(getDestinationFullPath());
        if (!drawing.open() || !drawing.unlinkPartnerOf(*this)) {
            return false;
        }
    }
    setDestination({}, 0);
    return true;
}

// Searches of the working drawing.

bool ZIRNPathwayFlowNode::isNodeIdInUse(int systemType, std::int32_t nodeId, int nodeType,
                                        AcDbObjectId excluded) {
    // Decided before the search, so such a node may have any id, even one that others use.
    if (nodeType == FlowNodeType::kNone) {
        return false;
    }
    const bool pairsHere = nodeType == FlowNodeType::kThis;
    int users = 0;
    const bool searched = forEachFlowNode([&](const ZIRNPathwayFlowNode& node) {
        // For a pair in this drawing the system type must be the same, as in `findThisPartner`;
        // supply and extract air are not pooled as they are for the other node types.
        const bool isOfSystem =
            pairsHere ? systemType == SystemType::kNone || node.systemType() == systemType
                      : sharesNodeIdsWith(node, systemType);
        users += isOfSystem && node.objectId() != excluded && node.nodeId() == nodeId &&
                 node.flowNodeType() == nodeType;
    });
    // With `kThis`, a single node with id 7 leaves 7 free for its partner, and the second one
    // takes it. For the other types one node of the same type is enough; a `kDown` node does not
    // block the id for a `kUp` node, since the two may be partners.
    return !searched || users >= (pairsHere ? 2 : 1);
}

// Looks at nodes of every node type, including `kNone`. The -1 keeps a failed search apart from a
// drawing without nodes.
std::int32_t ZIRNPathwayFlowNode::highestNodeId(int systemType) {
    std::int32_t highest = 0;
    const bool searched = forEachFlowNode([&](const ZIRNPathwayFlowNode& node) {
        if (sharesNodeIdsWith(node, systemType)) {
            highest = std::max(highest, node.nodeId());
        }
    });
    return searched ? highest : -1;
}

bool ZIRNPathwayFlowNode::findThisPartner(std::int32_t nodeId, AcDbObjectId& partner,
                                          AcDbObjectId excluded, int systemType) {
    bool found = false;
    forEachFlowNode([&](const ZIRNPathwayFlowNode& node) {
        // The walk cannot be stopped early, so `found` keeps the first match from being
        // overwritten by later ones. Without a match `partner` keeps the value it came with.
        if (!found && node.objectId() != excluded && node.nodeId() == nodeId &&
            node.flowNodeType() == FlowNodeType::kThis && node.systemType() == systemType) {
            partner = node.objectId();
            found = true;
        }
    });
    return found;
}

void showFlowNodeViewer() {
    // Text and position are copied out during the walk, so no node is still open while the report
    // is on screen.
    std::vector<std::pair<ustr, AcGePoint3d>> rows;
    bool hasNodes = false;
    forEachFlowNode([&](const ZIRNPathwayFlowNode& node) {
        hasNodes = true;
        if (node.flowNodeType() != FlowNodeType::kNone) {
            rows.emplace_back(viewerRow(node), node.position());
        }
    });
    // Nodes that merely end the network count here although they get no row: a drawing with only
    // those shows an empty report, not this message.
    if (!hasNodes) {
        vyp_msgbox(adsw_acadMainWnd(), MessageKind::kInformation, TextId::kNoFlowNodes.text());
        return;
    }
    reportInit(viewerColumns());
    // The row shows floor coordinates, but the report is handed the node's position as the drawing
    // has it.
    for (const auto& [text, position] : rows) {
        reportAddRow(text, position.x, position.y, position.z, true);
    }
    reportShow(adsw_acadMainWnd(), true);
}
