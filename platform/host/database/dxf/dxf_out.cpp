// The numbers in this file are the group codes of the DXF reference.

#include "platform/host/database/dxf/dxf_out.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "platform/host/barrier.h"
#include "platform/host/database/block_record.h"
#include "platform/host/database/dictionary.h"
#include "platform/host/database/dxf/dxf_tables.h"
#include "platform/host/database/entities/layout.h"
#include "platform/host/database/entity.h"
#include "platform/host/database/file/stored_objects.h"
#include "platform/host/database/internal/object_table.h"
#include "platform/host/database/proxy.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/host_context.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"
#include "platform/windows/replace_file.h"

namespace {

constexpr int kAnonymousBlock = 1;
constexpr int kXrefBlock = 4;
constexpr std::string_view kModelLayoutName = "Model";

/// The keys of a dictionary with the handles of their records.
using Entries = std::map<std::string, AcDbHandle, std::less<>>;

// Tests all the numbers without asking for the kind of the group, which works as long as the
// fields a kind does not use keep finite defaults.
bool isFinite(const DxfGroup& group) {
    return std::isfinite(group.real) && std::isfinite(group.point.x) &&
           std::isfinite(group.point.y) && std::isfinite(group.point.z);
}

// The type of each value doubles as its group code and decides which member of the union holds the
// data. Reading another member would give garbage, so values of any other kind are skipped.
void writeExtendedData(DxfText& out, const AcDbObject& object) {
    const ResultChain chain = object.xData();
    for (const resbuf* value = chain.get(); value; value = value->rbnext) {
        const int code = value->restype;
        const auto& data = value->resval;
        switch (resultKindOf(code)) {
            case ResultKind::Text:
                out.text(code, data.rstring);
                break;
            case ResultKind::Real:
                out.real(code, data.rreal);
                break;
            case ResultKind::Point:
                out.point(code, AcGePoint3d(data.rpoint[0], data.rpoint[1], data.rpoint[2]));
                break;
            case ResultKind::Short:
                out.integer(code, data.rint);
                break;
            case ResultKind::Long:
                out.integer(code, data.rlong);
                break;
            default:
                break;
        }
    }
}

// Each key is followed directly by its handle, since only their order ties the two together. The
// map makes the order of the entries that of their keys.
void writeEntries(DxfText& out, const Entries& entries) {
    out.subclass("AcDbDictionary").integer(281, 1);
    for (const auto& [key, handle] : entries) {
        out.text(3, key).handle(350, handle);
    }
}

// Needs both the block record and its layout to open. When either fails, the constructor sets a
// handle aside for a spare layout.
bool isFirstPaperInUse(const AcDbDatabase& database) {
    const AcDbObjectPointer<AcDbBlockTableRecord> paper(database.paperSpaceId());
    return paper && AcDbObjectPointer<AcDbLayout>(paper->getLayoutId());
}

class DxfWriter {
public:
    // Handles for records that exist only in the DXF text start at the next handle of the
    // database, so they do not take those of its objects. The braces evaluate from left to right,
    // which fixes the order in which the handles are taken.
    explicit DxfWriter(const AcDbDatabase& database)
        : database_(database),
          spare_(database.objects().nextHandle()),
          standard_{
              .plotStyle = spare_.take(),
              .modelLayout = spare_.take(),
              .sparePaperLayout = isFirstPaperInUse(database) ? AcDbHandle() : spare_.take()} {}

    // Builds the sections in another order than they stand in the file. Writing the blocks and the
    // objects fills moduleClasses_ and uses up spare handles, so classes() and the handle for the
    // header have to wait until both are done.
    DxfText write() {
        const DxfText tables = dxfTablesOf(database_, standard_, spare_);
        DxfText blocks;
        DxfText entities;
        // memberIds answers with a list of its own, so the block table is closed again before the
        // first block is written.
        for (const AcDbObjectId block :
             AcDbObjectPointer<AcDbBlockTable>(database_.blockTableId())->memberIds()) {
            writeBlock(*AcDbObjectPointer<AcDbBlockTableRecord>(block), blocks, entities);
        }
        DxfText objects;
        // This one call writes the whole tree, since writeDictionary comes back to writeObject for
        // each entry.
        writeObject(objects, database_.namedObjectsDictionaryId());

        DxfText file;
        file.section("HEADER", dxfHeaderOf(database_, spare_.take()));
        file.section("CLASSES", classes()).section("TABLES", tables).section("BLOCKS", blocks);
        file.section("ENTITIES", entities).section("OBJECTS", objects).text(0, "EOF");
        return file;
    }

    /// The first object whose writer failed, in words; empty when there was none.
    const std::string& failure() const { return failure_; }
    /// By class.
    const std::map<std::string, int>& leftOut() const { return leftOut_; }
    /// What modules keep besides shows nothing in any program.
    bool wroteModuleEntities() const {
        return std::ranges::any_of(moduleClasses_, [](const auto& entry) {
            return entry.second.objectClass->isDerivedFrom(AcDbEntity::desc());
        });
    }

private:
    struct ClassUse {
        const AcRxClass* objectClass = nullptr;
        int count = 0;
    };

    /// The entities of the two main spaces stand in a section of their own.
    void writeBlock(const AcDbBlockTableRecord& block, DxfText& blocks, DxfText& entities) {
        const bool isXref = block.isFromExternalReference();
        // Stays empty for a block of this drawing, for which group 1 is then written without text.
        std::string path;
        if (isXref) {
            block.pathName(path);
        }
        blocks.record("BLOCK", spare_.take(), block.handle()).subclass("AcDbEntity").text(8, "0");
        blocks.subclass("AcDbBlockBegin").text(2, block.name());
        // The two constants are bits: an anonymous block gives 1, an external reference 4, and a
        // block that is both gives 5.
        blocks.integer(70, (block.isAnonymous() ? kAnonymousBlock : 0) | (isXref ? kXrefBlock : 0));
        blocks.point(10, block.origin()).text(3, block.name()).text(1, path);

        // A main space still gets its BLOCK and ENDBLK records among the blocks, with nothing
        // between them. Other paper spaces are not main spaces here, so their entities stay inside
        // their block.
        const bool isMainSpace = block.objectId() == database_.modelSpaceId() ||
                                 block.objectId() == database_.paperSpaceId();
        for (const AcDbObjectId entity : block.memberIds()) {
            writeObject(isMainSpace ? entities : blocks, entity);
        }
        blocks.record("ENDBLK", spare_.take(), block.handle()).subclass("AcDbEntity").text(8, "0");
        blocks.subclass("AcDbBlockEnd");
    }

    /// False when the object is left out.
    bool writeObject(DxfText& out, AcDbObjectId id) {
        const AcDbObjectPointer<AcDbObject> object(id);
        // Dictionaries do not pass through fileGroups, because what they list depends on which of
        // their members get written.
        if (const auto* dictionary = AcDbDictionary::cast(object.get())) {
            writeDictionary(out, *dictionary);
            return true;
        }
        AcDbDxfFiler filer;
        // This also takes in an object that did not open, which is counted under the class that
        // its id names. A proxy is counted under the class it stands for, so that the message
        // names something the user can recognise.
        if (!object || !fileGroups(*object, filer)) {
            const AcDbProxy* proxy = AcDbProxy::of(object.get());
            ++leftOut_[std::string(proxy ? proxy->originalClassName() : id.objectClass()->name())];
            return false;
        }
        writeRecord(out, *object, filer.groups());
        if (!isHostClass(*object->isA())) {
            ClassUse& use = moduleClasses_[object->isA()->name()];
            // A class seen for the first time starts from a count of zero. The total ends up in
            // group 91 of its CLASS record.
            use = {object->isA(), use.count + 1};
        }
        return true;
    }

    bool fileGroups(const AcDbObject& object, AcDbDxfFiler& filer) {
        // The call may run code of a module, hence the barrier. Its answer goes into the filer,
        // where the first failure stays, so an error that the object set there but did not return
        // counts as well.
        filer.setFilerStatus(statusBehindBarrier(Callee::of(object), "dxfOutFields",
                                                 [&] { return object.dxfOutFields(filer); }));
        const Acad::ErrorStatus status = filer.filerStatus();
        // These two statuses only mean that the object is left out. Any other failure is also
        // noted in failure_, for which writeDxfFile gives up the whole file; later ones do not
        // replace the first.
        const bool hasNoForm = status == Acad::eInvalidResBuf || status == Acad::eNotApplicable;
        if (status != Acad::eOk && !hasNoForm && failure_.empty()) {
            failure_ = std::string(object.isA()->name()) + " " + object.handle().ascii() +
                       " cannot be written (" + acadErrorStatusText(status) + ")";
        }
        // One number that is not finite leaves out the whole object, as does a class without a DXF
        // name.
        return status == Acad::eOk && !object.isA()->dxfName().empty() &&
               std::ranges::all_of(filer.groups(), isFinite);
    }

    /// A group 0 begins a record that belongs to the object, such as a vertex.
    void writeRecord(DxfText& out, const AcDbObject& object, std::span<const DxfGroup> groups) {
        // With groups 100, 10, 0 and 10, the first two belong to the object and the rest to a
        // record under it. Without a group 0 the end of the groups is found, and the last loop
        // does nothing.
        const auto ownEnd = std::ranges::find(groups, 0, &DxfGroup::code);
        out.record(object.isA()->dxfName(), object.handle(), object.ownerId().handle());
        std::for_each(groups.begin(), ownEnd, [&](const DxfGroup& group) { out.group(group); });
        // Has to stand before the first group 0, or a reader would take it for data of the record
        // that begins there.
        writeExtendedData(out, object);
        std::for_each(ownEnd, groups.end(), [&](const DxfGroup& group) {
            // The text of the group names the kind of record. Such a record has no handle of its
            // own in the groups, so it gets a spare one, with the object as its owner.
            group.code == 0 ? out.record(group.text, spare_.take(), object.handle())
                            : out.group(group);
        });
    }

    /// It lists only the entries that are written, and stands before them.
    void writeDictionary(DxfText& out, const AcDbDictionary& dictionary) {
        // Collected apart, because the list of entries is known only after each member has been
        // tried. Of the entries A, B and C, with B left out, the record lists A and C, and the
        // texts of those two follow it.
        DxfText members;
        Entries entries;
        for (const auto& [key, id] : dictionary.entries()) {
            if (writeObject(members, id)) {
                entries[key] = id.handle();
            }
        }
        // Has to happen before the record is written, since the additions go into its entries as
        // well as behind it.
        if (dictionary.objectId() == database_.namedObjectsDictionaryId()) {
            addStandardDictionaries(members, entries, dictionary.handle());
        } else if (dictionary.objectId() == database_.layoutDictionaryId()) {
            addStandardLayouts(members, entries, dictionary.handle());
        }
        out.record("DICTIONARY", dictionary.handle(), dictionary.ownerId().handle());
        writeEntries(out, entries);
        writeExtendedData(out, dictionary);
        out.append(members);
    }

    /// Readers expect groups and plot styles, of which the host knows nothing.
    void addStandardDictionaries(DxfText& out, Entries& entries, AcDbHandle owner) {
        const AcDbHandle groups = entries["ACAD_GROUP"] = spare_.take();
        writeEntries(out.record("DICTIONARY", groups, owner), {});

        const AcDbHandle styles = entries["ACAD_PLOTSTYLENAME"] = spare_.take();
        // The style is listed under its key, named again as the default and then written as a
        // record owned by this dictionary, all with the same handle.
        writeEntries(out.record("ACDBDICTIONARYWDFLT", styles, owner),
                     {{"Normal", standard_.plotStyle}});
        out.subclass("AcDbDictionaryWithDefault").handle(340, standard_.plotStyle);
        out.record("ACDBPLACEHOLDER", standard_.plotStyle, styles);
    }

    /// In DXF model space is a layout too, and the first paper cannot be without one.
    void addStandardLayouts(DxfText& out, Entries& entries, AcDbHandle owner) {
        const auto add = [&](const std::string& name, AcDbHandle handle, AcDbObjectId block,
                             int tab) {
            entries.emplace(name, handle);
            AcDbDxfFiler filer;
            // This layout is never added to the database and serves only to produce the groups.
            // Its handle and owner come from here, so writeRecord, which asks the object for them,
            // cannot be used.
            AcDbLayout(name, block, tab).dxfOutFields(filer);
            out.record(AcDbLayout::desc()->dxfName(), handle, owner);
            for (const DxfGroup& group : filer.groups()) {
                out.group(group);
            }
        };
        add(std::string(kModelLayoutName), standard_.modelLayout, database_.modelSpaceId(), 0);
        // The handle is null when the first paper has a layout, which is then written like any
        // other entry. The name contains the handle to set it apart from other layouts.
        if (!standard_.sparePaperLayout.isNull()) {
            add("Empty " + standard_.sparePaperLayout.ascii(), standard_.sparePaperLayout,
                database_.paperSpaceId(), 1);
        }
    }

    // Lists only the classes of modules of which at least one object was written, in the order of
    // their names. Calling it before the objects are written would give an empty section.
    DxfText classes() const {
        DxfText out;
        for (const auto& [name, use] : moduleClasses_) {
            out.text(0, "CLASS").text(1, use.objectClass->dxfName()).text(2, name);
            out.text(3, use.objectClass->appName()).integer(90, 0).integer(91, use.count);
            out.integer(280, 0).integer(281, use.objectClass->isDerivedFrom(AcDbEntity::desc()));
        }
        return out;
    }

    // Held by reference, so the database has to outlive the writer.
    const AcDbDatabase& database_;
    // Has to be declared before standard_, whose initialiser takes handles from it; members are
    // initialised in the order of their declaration.
    SpareHandles spare_;
    // Fixed in the constructor, because the tables, which are written first, get the same handles
    // as the objects written later.
    DxfStandardObjects standard_;
    // The keys are views, so the names of the classes have to outlive the writer.
    std::map<std::string_view, ClassUse> moduleClasses_;
    std::string failure_;
    std::map<std::string, int> leftOut_;
};

/// As "2 AcDb3dSolid, 1 AecDbWall".
std::string countsOf(const std::map<std::string, int>& classes) {
    std::string text;
    for (const auto& [name, count] : classes) {
        text += (text.empty() ? "" : ", ") + std::to_string(count) + ' ' + name;
    }
    return text;
}

// Tells the user and supplies the status in one step, so a caller can return its result directly.
Acad::ErrorStatus refuse(const std::string& file, const std::string& reason) {
    hostReport("Cannot write " + file + ": " + reason + ".");
    return Acad::eFileWriteError;
}

}  // namespace

// The whole text is made in memory before the file is replaced, so an object that cannot be
// written leaves an existing file as it was.
Acad::ErrorStatus writeDxfFile(AcDbDatabase& database, std::string_view path) {
    if (database.modelSpaceId().isNull()) {
        return Acad::eNoDatabase;
    }
    const std::string file = win::fullPath(path);
    // The claim is not kept beyond this condition. It finds a file in use before the long work
    // begins, but replaceFile can still fail later and is tested on its own.
    if (!win::FileClaim::take(file, win::FileAccess::Write, win::ShareMode::DenyNone)) {
        return refuse(file, "it is in use");
    }
    DxfWriter writer(database);
    const DxfText text = writer.write();
    // Writing goes on after a failure, so the text may be incomplete here and must not reach the
    // file.
    if (!writer.failure().empty()) {
        return refuse(file, writer.failure());
    }
    const std::string_view lines = text.lines();
    if (const std::error_code error = win::replaceFile(file, {&lines, 1})) {
        return refuse(file, error.message());
    }
    // From here on the file is in place: the messages tell what it lacks, and the result stays
    // eOk.
    if (writer.wroteModuleEntities()) {
        printLine(
            "Objects of modules keep only part of their data in DXF, and other programs cannot "
            "show them.");
    }
    // Objects with such numbers in their groups were already left out by fileGroups. This is about
    // numbers written straight into the text, such as extended data or the origin of a block.
    if (text.notFiniteCount() > 0) {
        printLine("What is not finite was left out.");
    }
    if (!writer.leftOut().empty()) {
        printLine("Left out, since they have no DXF form: " + countsOf(writer.leftOut()) + ".");
    }
    return Acad::eOk;
}
