/*
 * Recolours entities and everything they show through blocks. The given entities get the colour
 * itself, while members of blocks get ByBlock, so that they take the colour of whatever shows the
 * block. Blocks found on the way, nested ones included, wait in a list that is worked off until it
 * is empty.
 */
#include "cleanup/recolorer.h"

#include "platform/host/database/block_record.h"
#include "platform/host/database/entities/annotations/dimension.h"
#include "platform/host/database/entities/annotations/leader.h"
#include "platform/host/database/entities/annotations/mtext.h"
#include "platform/host/database/entities/block_reference.h"
#include "platform/host/database/tables/dim_style.h"

// Copies the text piece by piece and replaces each code up to its semicolon: "a\C1;b" with colour
// 3 becomes "a\C3;b". A code without a semicolon after it is copied as text.
std::string withInlineColor(std::string_view contents, int color) {
    std::string result;
    while (!contents.empty()) {
        const bool startsCode = contents.starts_with("\\C") || contents.starts_with("\\c");
        if (const std::size_t end = startsCode ? contents.find(';') : contents.npos;
            end != contents.npos) {
            result += "\\C" + std::to_string(color) + ';';
            contents.remove_prefix(end + 1);
        } else {
            // A doubled backslash is text, and its second half starts no code.
            const std::size_t length = contents.starts_with("\\\\") ? 2 : 1;
            result += contents.substr(0, length);
            contents.remove_prefix(length);
        }
    }
    return result;
}

void Recolorer::recolor(const AcDbObjectIdArray& entities, int color) {
    for (const AcDbObjectId id : entities) {
        recolorEntity(id, color);
    }
    while (!blocksToDo_.empty()) {
        // The record of an external reference has no members: its drawing is never reached.
        const AcDbObjectPointer<AcDbBlockTableRecord> block(blocksToDo_.back());
        // Taken off before the members are visited, because they can add blocks to the end of the
        // same list.
        blocksToDo_.pop_back();
        for (const AcDbObjectId id : block ? block->memberIds() : AcDbObjectIdArray()) {
            recolorEntity(id, AcDb::kColorByBlock);
        }
    }
}

void Recolorer::recolorEntity(AcDbObjectId id, int color) {
    const AcDbObjectPointer<AcDbEntity> entity(id);
    // Leaving here also means that the blocks of a spared entity are not followed from it.
    if (!entity || spares_(*entity) || entity->upgradeOpen() != Acad::eOk) {
        return;
    }
    entity->setColorIndex(color, /*doSubents=*/true);

    if (const auto* reference = AcDbBlockReference::cast(entity.get())) {
        follow(reference->blockTableRecord());
    } else if (const auto* dimension = AcDbDimension::cast(entity.get())) {
        follow(dimension->dimBlockId());
    } else if (auto* leader = AcDbLeader::cast(entity.get())) {
        // The line of a leader takes its colour from this dimension variable, so ByBlock makes it
        // follow the entity's own colour.
        leader->setDimclrd(AcCmColor(AcDb::kColorByBlock));
        if (const AcDbObjectPointer<AcDbDimStyleTableRecord> style{leader->dimensionStyle()}) {
            follow(style->dimblk1());
            follow(style->dimblk2());
        }
    } else if (auto* text = AcDbMText::cast(entity.get())) {
        text->setContents(withInlineColor(text->contents(), color));
    }
}

void Recolorer::follow(AcDbObjectId block) {
    // A block is queued once in the life of the Recolorer, however many references show it.
    if (blocksMet_.insert(block).second) {
        blocksToDo_.push_back(block);
    }
}
