/*
 * Runs the host's selection prompt and lets typed keywords add objects through further picks.
 * While the host is selecting, a keyword callback creates a second `ZIRNSelect`, runs one of its
 * pick loops and hands the collected ids back as a chain of entity names, which the host adds to
 * the running selection. When the host is done, `select` records the outcome in `succeeded_` and
 * then thins `selectedIds_` by the mask. The pick loops share `pickOne` for asking and `add` for
 * storing and highlighting, and they do not touch `succeeded_`.
 */
#include "editing/pick/select.h"

#include <utility>

#include "drawing/database_queries.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_conversion.h"
#include "editing/pick/copy_jig.h"
#include "pathway/classification.h"
#include "pathway/connector/connector.h"
#include "pathway/segment/segment.h"
#include "pathway/walks/collect.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/selection.h"
#include "platform/libraries/duc/dialogs.h"
#include "platform/libraries/util/texts.h"

namespace {

constexpr int kBranchFittingPrompt = 8964;
constexpr int kBranchRunPrompt = 8966;
constexpr int kOptionsPrompt = 8979;
constexpr int kSystemPrompt = 30732;
constexpr int kNetworkPrompt = 30734;
constexpr int kSinglePrompt = 30736;
constexpr int kModesPrompt = 30738;
constexpr int kPathStartPrompt = 30910;
constexpr int kPathEndPrompt = 30912;

constexpr bool kUseEndPoints = true;

/// Those of the selection that is running: the host's callback carries no context.
struct {
    bool lineSpecificLayers = false;
    bool setZToZero = false;
} options;

// Returns no chain, so the keyword changes the two options without adding objects.
// `selectWithOptions` copies them back once the selection has ended.
ResultChain onOptionsKeyword(std::string_view keyword) {
    if (keyword.starts_with('O')) {
        duc_explodeOptions(adsw_acadMainWnd(), options.lineSpecificLayers, options.setZToZero);
    }
    return nullptr;
}

// The first character picks the mode: "3" gives '3' - '1' = 2, which is `pickPath`. An empty
// keyword gives -1 and adds nothing, as does a character outside 1 to 5.
ResultChain onModeKeyword(std::string_view keyword) {
    constexpr void (ZIRNSelect::*kModes[])() = {&ZIRNSelect::pickBranch, &ZIRNSelect::pickSystem,
                                                &ZIRNSelect::pickPath, &ZIRNSelect::pickNetwork,
                                                &ZIRNSelect::pickSingle};
    const int mode = keyword.empty() ? -1 : keyword.front() - '1';
    if (mode < 0 || mode >= std::ssize(kModes)) {
        return nullptr;
    }
    // A separate object, because the outer one is still inside `acedSSGet`, which is filling its
    // `selectedIds_`. The outer mask is applied to these objects later, when that call returns.
    ZIRNSelect picks(SelectMask::kUnfiltered);
    (picks.*kModes[mode])();
    AcDbObjectIdArray ids;
    // The answer is ignored: it reports on `select`, which this object has not run, so it is false
    // even when there are ids.
    picks.getResult(ids);

    ResultChainBuilder names;
    for (const AcDbObjectId id : ids) {
        names.add({RTENAME, id});
    }
    return names.take();
}

// Installs a callback for one selection and puts the earlier one back on every way out. Copying is
// barred because each copy would restore it again.
class ScopedKeywordCallback {
public:
    explicit ScopedKeywordCallback(SelectionKeywordCallback callback) {
        acedSSSetKwordCallbackPtr(callback);
    }
    ~ScopedKeywordCallback() { acedSSSetKwordCallbackPtr(previous_); }
    ScopedKeywordCallback(const ScopedKeywordCallback&) = delete;
    ScopedKeywordCallback& operator=(const ScopedKeywordCallback&) = delete;

private:
    // This initializer runs before the constructor's body, so it reads the earlier callback before
    // the new one replaces it.
    SelectionKeywordCallback previous_ = acedSSGetKwordCallbackPtr();
};

std::uint32_t maskOf(EntityKind kind) {
    constexpr std::pair<EntityKind, std::uint32_t> kMasks[] = {
        {EntityKind::kSegment, SelectMask::kSegments},
        {EntityKind::kConnector, SelectMask::kConnectors},
        {EntityKind::kDevice, SelectMask::kDevices},
        {EntityKind::kComponent, SelectMask::kComponents},
        {EntityKind::kDimLine, SelectMask::kDimLines},
        {EntityKind::kBox, SelectMask::kBoxes},
        {EntityKind::kFloorOrigin, SelectMask::kFloorOrigins},
        {EntityKind::kFlowNode, SelectMask::kFlowNodes},
        {EntityKind::kAccessory, SelectMask::kAccessories},
        {EntityKind::kFlowArrow, SelectMask::kFlowArrows},
        {EntityKind::kSectionPart, SelectMask::kSectionParts},
        {EntityKind::kSection, SelectMask::kSections},
        {EntityKind::kSectionMark, SelectMask::kSectionMarks},
        {EntityKind::kVoidProvision, SelectMask::kVoidProvisions},
    };
    for (const auto& [each, mask] : kMasks) {
        if (each == kind) {
            return mask;
        }
    }
    // Without a bit of its own, a kind matches no mask and `filterByMask` drops it.
    return 0;
}

/// False for another class, and on a locked layer.
template <class Part>
bool canBeChanged(AcDbObjectId id) {
    // The temporary pointer closes the object at the end of the expression, so the collector can
    // open it again afterwards.
    return static_cast<bool>(AcDbObjectPointer<Part>(id, AcDb::kForWrite));
}

AcDbObjectIdArray resultOf(const ZIRNCollect& collector) {
    AcDbObjectIdArray ids;
    collector.result(ids);
    return ids;
}

}  // namespace

ZIRNSelect::ZIRNSelect(std::uint32_t filterMask, bool highlightPicked)
    : filterMask_(filterMask), highlightPicked_(highlightPicked) {
    setJig(std::make_unique<ZIRNCopyJig>());
}

bool ZIRNSelect::runSelection() {
    return select(kModesPrompt, {}, onModeKeyword);
}

bool ZIRNSelect::selectWithOptions(bool& lineSpecificLayers, bool& setZToZero) {
    // Must be loaded before the selection, since the callback reads and changes them while it
    // runs. They are written back even after a cancelled selection.
    options = {lineSpecificLayers, setZToZero};
    // The underscore separates the localized keywords from the global ones. The host reports the
    // global "O", so the callback does not depend on the language of the prompt.
    select(kOptionsPrompt, u" _ O", onOptionsKeyword);
    lineSpecificLayers = options.lineSpecificLayers;
    setZToZero = options.setZToZero;
    return succeeded_;
}

bool ZIRNSelect::select(int promptId, std::u16string_view globalKeywords,
                        KeywordCallback callback) {
    highlight_.clear();
    const Qlg::Prompt prompt = Qlg::readPrompt(promptId);
    const std::string text = wideToAstr(prompt.text) + "\n";
    const std::string keywords = wideToAstr(prompt.keywords) + wideToAstr(globalKeywords);

    // Needs a name: a temporary would restore the earlier callback before `acedSSGet` runs.
    const ScopedKeywordCallback scope(callback);
    succeeded_ = acedSSGet({text, keywords}, selectedIds_) == RTNORM;
    filterByMask();
    return succeeded_;
}

void ZIRNSelect::filterByMask() {
    // `kUnfiltered` is 0xFFFF and so contains `kAnyObject` (0x1000). It therefore also keeps void
    // provisions, whose bit 0x20000 lies outside it.
    if (filterMask_ & (SelectMask::kAnyObject | SelectMask::kAnyEntity)) {
        return;
    }
    // With a mask of 0x5, segments and devices, a connector gives 0x5 & 0x2 = 0 and is erased.
    std::erase_if(selectedIds_, [this](AcDbObjectId id) {
        return !(filterMask_ & maskOf(entityKindOf(AcDbObjectPointer<AcDbEntity>(id).get())));
    });
}

bool ZIRNSelect::getResult(AcDbObjectIdArray& ids) const {
    ids.append(selectedIds_);
    return succeeded_;
}

// A point that hits nothing asks again with the same context, which this call owns until it
// returns. Callers pass a new context for each pick, so that one pick does not restrict the kind
// of the next.
std::optional<AcDbObjectId> ZIRNSelect::pickOne(int promptId, SearchContextPtr context,
                                                bool useEndPoints) {
    jig().setPromptsFromText(promptId);
    while (true) {
        printText("\n");
        std::optional<AcGePoint3d> point = jig().askPoint();
        if (!point) {
            return std::nullopt;
        }
        if (AcDbObjectId id; pickObject(*point, id, *context, useEndPoints) == PickResult::kFound) {
            return id;
        }
    }
}

void ZIRNSelect::add(const AcDbObjectIdArray& ids) {
    selectedIds_.append(ids);
    if (highlightPicked_) {
        highlight_.add(ids);
    }
}

// Giving up at the fitting ends the loop, while giving up at the run only goes back to the
// fitting. Branches added earlier stay in the result either way.
void ZIRNSelect::pickBranch() {
    while (const auto fitting =
               pickOne(kBranchFittingPrompt, newConnectorSearchContext(), kUseEndPoints)) {
        const auto run = pickOne(kBranchRunPrompt, newAdjacentSegmentSearchContext(*fitting));
        if (!run) {
            continue;
        }
        const auto collector = ZIRNCollect::createBranch(*fitting, *run);
        // Both ends are tested for class and write access before the collector walks, so a locked
        // layer stops the pick before anything is added.
        if (!canBeChanged<ZIRNPathwayConnector>(*fitting) ||
            !canBeChanged<ZIRNPathwaySegment>(*run) || !collector->collectBranch()) {
            return;
        }
        add(resultOf(*collector));
    }
}

void ZIRNSelect::pickSystem() {
    while (const auto part = pickOne(kSystemPrompt, newPartSearchContext())) {
        // Narrowing to 16 bits turns 65535 into -1, which is skipped. System 0 passes and makes
        // `collectSystem` take all pathway objects.
        if (const auto systemId = static_cast<std::int16_t>(partSystemId(*part)); systemId >= 0) {
            collectSystem(systemId);
        }
    }
}

bool ZIRNSelect::collectSystem(int systemId) {
    AcDbObjectIdArray ids;
    collectModelSpaceIds(ids, ZIRNPathwayObject::desc());
    std::erase_if(ids,
                  [&](AcDbObjectId id) { return systemId != 0 && partSystemId(id) != systemId; });
    add(ids);
    // Looks at the whole result, so earlier picks make this true even if the system itself added
    // nothing.
    return !selectedIds_.empty();
}

void ZIRNSelect::pickPath() {
    while (const auto start =
               pickOne(kPathStartPrompt, newNetworkPartSearchContext(), kUseEndPoints)) {
        // The second pick is limited to the system of the start.
        const auto end = pickOne(kPathEndPrompt, newSameSystemSearchContext(*start));
        if (!end) {
            continue;
        }
        const auto collector = ZIRNCollect::createBranch(*start, *end);
        // Tests for the common base class, unlike `pickBranch`, because either end may be any kind
        // of pathway object.
        if (!canBeChanged<ZIRNPathwayObject>(*start) || !canBeChanged<ZIRNPathwayObject>(*end) ||
            !collector->collectPath()) {
            return;
        }
        add(resultOf(*collector));
    }
}

void ZIRNSelect::pickNetwork() {
    while (const auto part = pickOne(kNetworkPrompt, newPartSearchContext())) {
        const auto collector = ZIRNCollect::createForNetwork();
        // Needs no second pick, and no write access is tested here. Whatever the collector holds
        // afterwards is added.
        collector->collectNetwork(*part);
        add(resultOf(*collector));
    }
}

void ZIRNSelect::pickSingle() {
    while (const auto object = pickOne(kSinglePrompt, newDrawingObjectSearchContext())) {
        add({*object});
    }
}
