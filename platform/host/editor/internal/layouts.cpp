#include "platform/host/editor/internal/layouts.h"

#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/entities/layout.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/editor/internal/editor_state.h"
#include "platform/windows/code_pages.h"

#include <algorithm>
#include <map>

namespace {

using Layout = AcDbObjectPointer<AcDbLayout>;

AcDbObjectId currentLayoutOf(const AcDbDatabase& drawing) {
    if (Layout(drawing.header().currentLayout)) {
        return drawing.header().currentLayout;
    }
    const std::vector<AcDbObjectId> layouts = paperLayouts(drawing);
    return layouts.empty() ? AcDbObjectId() : layouts.front();
}

}  // namespace

std::vector<AcDbObjectId> paperLayouts(const AcDbDatabase& drawing) {
    const AcDbObjectPointer<AcDbDictionary> dictionary(drawing.layoutDictionaryId());
    if (!dictionary) {
        return {};
    }
    std::multimap<int, AcDbObjectId> byTab;
    for (const AcDbObjectId id : dictionary->memberIds()) {
        const Layout layout(id);
        if (layout && layout->getBlockTableRecordId() != drawing.modelSpaceId()) {
            byTab.emplace(layout->tabOrder(), id);
        }
    }
    std::vector<AcDbObjectId> layouts;
    for (const auto& [tab, id] : byTab) {
        layouts.push_back(id);
    }
    return layouts;
}

AcDbObjectId currentPaper(const AcDbDatabase& drawing) {
    const Layout layout(currentLayoutOf(drawing));
    // In a damaged drawing a layout may name anything.
    const AcDbObjectId paper = layout ? layout->getBlockTableRecordId() : AcDbObjectId();
    return AcDbObjectPointer<AcDbBlockTableRecord>(paper) ? paper : drawing.paperSpaceId();
}

Acad::ErrorStatus AcApLayoutManager::setCurrentLayoutId(AcDbObjectId id) {
    if (!curDoc()) {
        return Acad::eNoDocument;
    }
    AcDbDatabase& drawing = *curDoc()->database();
    const Layout layout(id);
    if (!layout) {
        return layout.openStatus();
    }
    if (id.database() != &drawing) {
        return Acad::eWrongDatabase;
    }
    const UnaskedChange look(drawing);
    HeaderValues header = drawing.header();
    header.tileMode = layout->getBlockTableRecordId() == drawing.modelSpaceId();
    if (!header.tileMode) {
        header.currentLayout = id;
    }
    return drawing.setHeader(header);
}

Acad::ErrorStatus AcApLayoutManager::setCurrentLayout(std::string_view name) {
    if (curDoc() && win::equalsIgnoringCase(name, kModelLayoutName)) {
        return curDoc()->database()->setTilemode(true);
    }
    const AcDbObjectId layout = findLayoutNamed(name);
    return layout.isNull() ? Acad::eKeyNotFound : setCurrentLayoutId(layout);
}

AcDbObjectId AcApLayoutManager::currentLayoutId() const {
    return curDoc() ? currentLayoutOf(*curDoc()->database()) : AcDbObjectId();
}

AcDbObjectId AcApLayoutManager::findLayoutNamed(std::string_view name) const {
    if (!curDoc()) {
        return {};
    }
    for (const AcDbObjectId id : paperLayouts(*curDoc()->database())) {
        if (win::equalsIgnoringCase(Layout(id)->layoutName(), name)) {
            return id;
        }
    }
    return {};
}

int AcApLayoutManager::plotRotation() const {
    const Layout layout(currentLayoutId());
    return layout ? layout->plotRotation() : 0;
}

AcApLayoutManager* acLayoutManager() {
    return &editorState().layouts;
}
