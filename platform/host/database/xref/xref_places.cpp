/*
 * Works out where a reference shows in the outermost drawing, and whether a file that is already
 * loaded shows the same there. For a nested reference resolveXrefs gets a place from placeOfXref,
 * asks cover about it, and adds the file if it gets loaded. A missing place means that the
 * reference shows nowhere.
 */
#include "platform/host/database/xref/xref_places.h"

#include <algorithm>

#include "platform/host/database/block_record.h"
#include "platform/host/database/database.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/open_object.h"
#include "platform/host/database/symbol_records.h"
#include "platform/windows/code_pages.h"

namespace {

/// Two ways to one place differ by rounding.
constexpr AcGeTol kSamePlace(1e-3, 1e-9);

bool isLayerHidden(AcDbObjectId id) {
    const AcDbObjectPointer<AcDbLayerTableRecord> layer(id);
    return layer && (layer->isOff() || layer->isFrozen());
}

/// The outermost drawing's layers are switched at any time, also in one viewport alone, so they
/// don't count. What lies on layer 0 shows with whatever brings it.
bool isHidden(const AcDbBlockReference& reference) {
    const AcDbDatabase& drawing = *reference.database();
    const bool isNested = drawing.xrefBlockId().isValid();
    return reference.visibility() != AcDb::kVisible ||
           (isNested && reference.layerId() != drawing.layerZero() &&
            isLayerHidden(reference.layerId()));
}

AcGeVector3d baseOf(const AcDbDatabase& drawing) {
    return drawing.header().insertionBase.asVector();
}

}  // namespace

std::optional<XrefPlace> placeOfXref(AcDbObjectId block, const ShownFile& above) {
    const AcDbObjectPointer<AcDbBlockTableRecord> record(block);
    AcDbObjectIdArray references;
    record->getBlockReferenceIds(references);
    std::erase_if(references, [](AcDbObjectId id) {
        return isHidden(*AcDbObjectPointer<AcDbBlockReference>(id));
    });
    if (!above.place || references.empty()) {
        return std::nullopt;
    }
    const AcDbObjectPointer<AcDbBlockReference> first(references.front());
    // Only the outermost drawing's place has a null layer, so a file at any depth carries the
    // layer of that drawing's own reference which brings it in.
    const AcDbObjectId layer = above.place->layer.isNull() ? first->layerId() : above.place->layer;
    const bool showsOnce = references.size() == 1 && first->isA() == AcDbBlockReference::desc() &&
                           first->ownerId() == above.content->modelSpaceId();
    if (!showsOnce) {
        // No single matrix fits here. The block becomes the anchor, so that only files nested in
        // it are compared with each other.
        return XrefPlace{layer, block, {}};
    }
    // A placement tells where a file's base point lands. If the file above lands at x = 50 and has
    // its base at 10, outwards moves by 40. An unscaled reference in it at x = 5 then lands at 45,
    // like one at 45 in the outermost drawing.
    const AcGeMatrix3d outwards =
        above.place->placement * AcGeMatrix3d::translation(-baseOf(*above.content));
    // The record's origin is the base that the file had when it was last read, and may be old.
    return XrefPlace{layer, above.place->anchor,
                     outwards * first->blockTransform() *
                         AcGeMatrix3d::translation(record->origin().asVector())};
}

ShownFiles::ShownFiles(AcDbDatabase& outermost) {
    add({outermost.getFilename(), XrefPlace{{}, {}, AcGeMatrix3d::translation(baseOf(outermost))},
         false, &outermost});
}

void ShownFiles::add(ShownFile file) {
    // byPath_ points into files_, and resolveXrefs holds an entry while it adds more, so files_
    // must not move its elements when it grows.
    files_.push_back(std::move(file));
    byPath_.emplace(win::toUpper(files_.back().path), &files_.back());
}

bool ShownFiles::cover(const ShownFile& nested) const {
    const auto [first, last] = byPath_.equal_range(win::toUpper(nested.path));
    return std::any_of(first, last, [&](const auto& entry) {
        const ShownFile& other = *entry.second;
        // A reference that shows nowhere is covered by the same file at any place. Otherwise
        // anchor and placement have to agree, and the layer too if the other file is nested
        // itself.
        return !nested.place ||
               (other.place && other.place->anchor == nested.place->anchor &&
                other.place->placement.isEqualTo(nested.place->placement, kSamePlace) &&
                (!other.isNested || other.place->layer == nested.place->layer));
    });
}
