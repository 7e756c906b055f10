// BLOCK, WBLOCK and INSERT.

#include "platform/host/commands/entity_edits.h"
#include "platform/host/commands/placing.h"
#include "platform/host/commands/selection_prompt.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/clone/write_block.h"
#include "platform/host/database/database.h"
#include "platform/host/database/file/drawing_file.h"
#include "platform/host/database/unasked_change.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/internal/built_in_command.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

namespace {

/// Before the name that INSERT asks for: the entities themselves, in place of a reference.
constexpr char kExplodedMark = '*';

/// Null when the drawing defines no such block. Spaces and references are no definitions.
AcDbObjectId definitionNamed(std::string_view name) {
    // A name the drawing lacks comes back as a null id and is no failure here; callers decide what
    // it means. Only an id that opens as a layout or an external reference ends the command.
    const AcDbObjectId id = acdbSymbolId(currentDrawing().blockTableId(), name);
    const AcDbObjectPointer<AcDbBlockTableRecord> block(id);
    if (block && (block->isLayout() || block->isFromExternalReference())) {
        failCommand(std::string(name) + " is no block definition.");
    }
    return id;
}

// Settled before the base point and the selection are asked for, so that a bad name costs no
// further answers. A leading `*` is refused because INSERT takes it as its mark: `*DOOR` there
// means the content of DOOR, so a block of that very name could not be reached.
std::string askNewBlockName() {
    const std::string name = askWord("Block name: ");
    if (name.empty() || name.front() == kExplodedMark || name.find('|') != std::string::npos) {
        failCommand("\"" + name + "\" is no name for a block.");
    }
    if (!definitionNamed(name).isNull()) {
        failCommand("The block " + name + " exists already.");
    }
    return name;
}

// The questions all come before the first change, so a command that ends at one of them leaves the
// drawing as it was.
void defineBlock() {
    AcDbDatabase& drawing = currentDrawing();
    const std::string name = askNewBlockName();
    const AcGePoint3d base = askPoint("Base point: ");
    // Proxies are taken out once, here, so that they neither go into the block nor get erased with
    // the originals.
    const std::vector<AcDbObjectId> ids = withoutProxies(askSelection());
    const std::string originals =
        askKeyword("Originals [Erase/Keep/Replace] <Erase>: ", "Erase Keep Replace", "Erase");

    AcDbObjectId block;
    // This must succeed before anything is erased: a failure ends the command here, and the
    // originals stay.
    require(cloneIntoNewBlock(drawing, ids, base, AcDb::kDcBlock, drawing, name, block),
            "Cannot define the block " + name);
    // Both Erase and Replace come through here. `eraseEach` remembers the originals, so OOPS can
    // bring them back beside the new block.
    if (originals != "Keep") {
        eraseEach(ids);
    }
    if (originals == "Replace") {
        // Moving by the base point puts the block's base back where it was picked, so the
        // reference takes the place of the originals.
        placeReference(block, AcGeMatrix3d::translation(base.asVector()));
    }
}

/// `clone` fills `content`. The copies are drawn for the file, which may bring a linetype back in
/// the current drawing.
template <class Clone>
void writeOut(Clone clone, const std::unique_ptr<AcDbDatabase>& content, const std::string& file) {
    const UnaskedChange unasked(currentDrawing());
    // `content` may be null until the clone has run, so it must not be dereferenced before this
    // line has succeeded.
    require(clone(), "Cannot write " + file);
    if (writeDrawingFile(*content, file) != Acad::eOk) {
        failCommand({});
    }
}

void writeDefinition(const std::string& name, const std::string& file) {
    const AcDbObjectId block = definitionNamed(name);
    if (block.isNull()) {
        failCommand("There is no block " + name + ".");
    }
    std::unique_ptr<AcDbDatabase> content;
    // The lambda fills the very pointer that `writeOut` holds by reference. Passing the database
    // itself would not work, since there is none yet.
    writeOut([&] { return currentDrawing().wblock(content, block); }, content, file);
}

void writeBlock() {
    const std::string file = askFileToWrite("File name: ", ".dwg");
    // A name writes that definition and skips the questions below; Enter goes on to a selection.
    if (const std::string name = askWord("Block name, or Enter to select: "); !name.empty()) {
        return writeDefinition(name, file);
    }
    const AcGePoint3d base = askPoint("Base point: ");
    // Entities on locked layers may be written out, since that leaves them unchanged. They are
    // taken out again before the erasing.
    const std::vector<AcDbObjectId> ids = askSelection(LockedLayers::kInclude);
    const bool erasesOriginals = askYesOrNo("Erase the originals? [Yes/No] <No>: ", false);

    std::unique_ptr<AcDbDatabase> content;
    writeOut([&] { return currentDrawing().wblock(content, ids, base); }, content, file);
    // Comes last, because a failed clone or write has ended the command by now and the originals
    // are still there.
    if (erasesOriginals) {
        eraseEach(withoutLocked(ids));
    }
}

std::unique_ptr<AcDbDatabase> readDrawing(const std::string& file) {
    // Made without the default content, since the file brings its own, and without a document.
    // `kDenyNone` below lets others go on using the file while it is read.
    auto content = std::make_unique<AcDbDatabase>(false, true);
    if (content->readDwgFile(file, AcDb::kDenyNone) != Acad::eOk) {
        failCommand({});
    }
    return content;
}

void insertExploded(std::string_view name) {
    // Declared outside the branch because `block` may be the model space of this database, which
    // must live until its content has been placed.
    std::unique_ptr<AcDbDatabase> file;
    AcDbObjectId block = definitionNamed(name);
    AcGePoint3d base;
    // A definition in the drawing goes before a file of the same name. A file has no block origin
    // to offer, so the insertion base in its header serves instead.
    if (block.isNull()) {
        file = readDrawing(fullFileName(name, ".dwg"));
        block = file->modelSpaceId();
        base = file->header().insertionBase;
    } else {
        base = AcDbObjectPointer<AcDbBlockTableRecord>(block)->origin();
    }
    // The right-hand matrix acts first: it takes the base to the origin, and the placement then
    // moves it to its target. With the base at (10, 0, 0) and a placement that only moves by (50,
    // 20, 0), the point (12, 0, 0) goes to (2, 0, 0) and ends at (52, 20, 0).
    placeContentOf(block, askPlacement() * AcGeMatrix3d::translation(-base.asVector()));
}

void insertFile(const std::string& file) {
    const std::string name = win::stemOf(file);
    // Read before the placement is asked for, so that an unreadable file fails without further
    // questions.
    const std::unique_ptr<AcDbDatabase> content = readDrawing(file);
    const AcGeMatrix3d placement = askPlacement();
    // Looked up again, by the stem this time: `parts\bolt` names no block in `insertBlock`, yet a
    // block `bolt` may exist. That one is kept, and what was read from the file is dropped.
    AcDbObjectId block = definitionNamed(name);
    if (block.isNull()) {
        require(currentDrawing().insert(block, name, *content), "Cannot insert " + file);
    } else {
        printLine("The drawing has a block " + name + " already; that one is inserted.");
    }
    placeReference(block, placement);
}

void insertBlock() {
    const std::string name = askWord("Block or file name (* before it explodes): ");
    // A lone `*` is refused too, since nothing would be left after the mark is cut off.
    if (name.empty() || name == std::string(1, kExplodedMark)) {
        failCommand("A block or a file must be named.");
    }
    // The mark is tested first, so `*DOOR` is never looked up with its star. Without a mark, a
    // definition goes before a file.
    if (name.front() == kExplodedMark) {
        insertExploded(name.substr(1));
    } else if (const AcDbObjectId block = definitionNamed(name); !block.isNull()) {
        placeReference(block, askPlacement());
    } else {
        insertFile(fullFileName(name, ".dwg"));
    }
}

const BuiltInCommands kCommands{{"BLOCK", defineBlock},
                                {"WBLOCK", writeBlock},
                                {"INSERT", insertBlock},
                                {"ACDCINSERTBLOCK", insertBlock}};

}  // namespace
