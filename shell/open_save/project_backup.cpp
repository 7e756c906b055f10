/*
 * Keeps a copy of the project's files inside the drawing and writes them back beside it on
 * request. Saving packs the three files into a ZIP archive, frames its bytes with two markers and
 * stores them in a data record; restoring goes the other way through unpackProject and leaves it
 * to vyp_restoreProject to say which step is due. Both directions use temporary files, because the
 * archive functions take paths. A file that fails along the way gives up the whole operation, so
 * neither a partial backup nor a partial project is passed on.
 */
#include "shell/open_save/project_backup.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <optional>

#include "drawing/coordinates/floor_frame.h"
#include "drawing/database_queries.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/editor/documents.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/libraries/zor/project_restore.h"
#include "platform/siblings/common/common_module.h"
#include "platform/windows/files.h"
#include "platform/windows/module_names.h"
#include "platform/windows/modules.h"
#include "platform/windows/paths.h"
#include "platform/windows/temporary_file.h"
#include "project/database_record.h"
#include "project/dwg_project.h"
#include "project/project.h"
#include "project/working_drawing.h"
#include "store/data_object.h"
#include "store/data_records.h"
#include "store/variable_ids.h"

namespace {

// Both markers are 16 bytes without a zero among them, which matters because a string_view made
// from a plain literal ends at the first zero.
constexpr std::string_view kStartMarker =
    "\xc6\xe7\x37\xe6\xd4\xe8\x7c\x4f\xbb\xf8\x69\x63\xdc\x6b\xec\xb5";
constexpr std::string_view kEndMarker =
    "\xa5\x1f\x4f\x19\xc2\x56\x42\x42\xae\xdf\xf2\xbc\x64\x0e\x56\x1a";
/// What stands in the record of a drawing whose backup was removed.
constexpr std::string_view kNoBackup{"\0", 1};
/// Project, layers and products.
constexpr std::array<std::string_view, 3> kProjectExtensions = {".epj", ".lin", ".zpk"};
// Inclusive, and applied to the files to be packed, to the archive itself and to what comes out of
// it.
constexpr std::uint64_t kLargestFile = 100 * 1024 * 1024;

constexpr std::string_view kTemporaryPrefix = "qmpb";

/// False too when the common module is not loaded, or lacks the function.
template <class Function, class... Arguments>
bool callCommonModule(const char* name, Arguments... arguments) {
    const HMODULE module = win::moduleByName(win::namesOf(win::KnownModule::Common).front());
    // The caller gives the type by decltype and the export by a string, so the two must be changed
    // together. Arguments go by value, hence the pointer for a size to be filled in.
    Function* function = module ? win::findExport<Function>(module, name) : nullptr;
    return function && function(arguments...);
}

bool addToArchive(const ustr& archive, const ustr& file, int mode) {
    return callCommonModule<decltype(ZipArchive_AddFileW)>("ZipArchive_AddFileW", archive.c_str(),
                                                           u"", file.c_str(), mode);
}

bool extractEntry(const ustr& archive, const ustr& entry, const ustr& target) {
    return callCommonModule<decltype(ZipArchive_GetFileW)>("ZipArchive_GetFileW", archive.c_str(),
                                                           entry.c_str(), target.c_str());
}

/// None when the archive cannot be read.
std::vector<ustr> entryNames(const ustr& archive) {
    std::uint32_t size = 0;
    if (!callCommonModule<decltype(ZipArchive_GetFileListSizeW)>("ZipArchive_GetFileListSizeW",
                                                                 archive.c_str(), &size)) {
        return {};
    }
    std::u16string list(size, u'\0');
    if (!callCommonModule<decltype(ZipArchive_GetFileListW)>("ZipArchive_GetFileListW",
                                                             archive.c_str(), list.data(), size)) {
        return {};
    }
    std::vector<ustr> names;
    // The list is a run of names that each end in a zero, closed by an empty name or the end of
    // the buffer. For a.epj, a.lin and a.zpk the offsets are 0, 6, 12 and then 18, where it stops,
    // since a name takes 5 characters and its zero.
    for (std::size_t at = 0; at < list.size() && list[at] != 0; at += names.back().size() + 1) {
        names.emplace_back(&list[at]);
    }
    return names;
}

bool hasPackableSize(const std::string& path) {
    // An empty file is refused like one whose size cannot be had, so a project with an empty .lin
    // gets no backup.
    const std::optional<std::uint64_t> size = win::fileSize(path);
    return size && *size > 0 && *size <= kLargestFile;
}

/// The entries of an archive in that order, if they are the files of one project. Anything else may
/// lead out of the folder, replace a drawing or be loaded as a module.
std::optional<std::array<std::string, 3>> asProjectFiles(std::span<const ustr> entries) {
    std::array<std::string, 3> files;
    for (const ustr& entry : entries) {
        const auto kind = std::ranges::find_if(kProjectExtensions, [&](auto extension) {
            return win::equalsIgnoringCase(win::extensionOf(entry), extension);
        });
        if (kind == kProjectExtensions.end() || entry.findFirstOf(u"/\\:") != ustr::npos) {
            return std::nullopt;
        }
        // The slot follows from the extension, not from the order in the archive, so files.front()
        // is the .epj. A second entry of the same kind finds its slot filled and rejects the
        // archive.
        std::string& file = files[kind - kProjectExtensions.begin()];
        if (!file.empty()) {
            return std::nullopt;
        }
        file = wideToAstr(entry);
    }
    const std::string stem = win::stemOf(files.front());
    // A kind that is missing leaves an empty name, whose stem cannot equal one that is not empty.
    // Thus a.epj, A.lin and a.zpk pass, while a.epj with a.lin alone, or with b.zpk, does not.
    const bool isWhole = !stem.empty() && std::ranges::all_of(files, [&](const auto& file) {
        return win::equalsIgnoringCase(win::stemOf(file), stem);
    });
    return isWhole ? std::optional(files) : std::nullopt;
}

struct UnpackedFile {
    std::string bytes;
    std::uint64_t date = 0;
};

std::optional<UnpackedFile> unpack(const ustr& archive, const std::string& entry) {
    const win::TemporaryFile file(kTemporaryPrefix);
    // The size is tested on disk before the bytes are read into memory, so an entry that unpacks
    // to more than the limit is not loaded.
    if (!file || !extractEntry(archive, narrowToUstr(entry), narrowToUstr(file.path())) ||
        !hasPackableSize(file.path())) {
        return std::nullopt;
    }
    std::optional<std::string> bytes = win::readFile(file.path());
    const auto date = win::lastChangeTime(file.path());
    return bytes && date ? std::optional(UnpackedFile{std::move(*bytes), *date}) : std::nullopt;
}

/// ZIRNDPRJ takes the floor origin and leaves the backup.
std::optional<DrawingOfProject> describeConnected(const AcDbDatabase& drawing,
                                                  const std::string& path) {
    return floorOriginId(&drawing).isNull() ? std::nullopt
                                            : std::optional(describeDrawing(drawing, path));
}

/// Of a file that cannot be read nobody knows whether it is connected.
std::optional<DrawingOfProject> describeFile(const std::string& path) {
    // An open document is described from its database in memory, which may differ from the file on
    // disk.
    if (const AcApDocument* document = acDocManager()->documentOfFile(path)) {
        return describeConnected(*document->database(), path);
    }
    AcDbDatabase drawing(/*buildDefaultDrawing=*/false);
    // An answer with only the path stands for a file that could not be read; nullopt would say
    // that the drawing is not connected.
    return drawing.readDwgFile(path, AcDb::kDenyNone) == Acad::eOk
               ? describeConnected(drawing, path)
               : DrawingOfProject{.path = path};
}

DrawingOfProject workingDrawing() {
    return describeDrawing(*acdbWorkingDatabase(),
                           wideToAstr(getDrawingFileName(acdbWorkingDatabase())));
}

/// The project file, its linetypes and its products.
std::vector<std::string> projectFiles(const std::string& projectFile) {
    // The companions are sought by the project file's stem in the same folder: house.epj brings
    // house.lin and house.zpk.
    const std::string withoutExtension = win::folderOf(projectFile) + win::stemOf(projectFile);
    return {projectFile, withoutExtension + ".lin", withoutExtension + ".zpk"};
}

bool storeBlob(AcDbObjectId recordId, std::string_view blob) {
    // The result is false when the record cannot be opened for writing. None is created here, so
    // backupProjectToDrawing does that beforehand, and removeProjectBackup adds no record to a
    // drawing that lacks one.
    const AcDbObjectPointer<DataObject2> record(recordId, AcDb::kForWrite);
    if (record) {
        record->storeForWrite().set(Var::kProjectBackup, ByteBlock(blob.begin(), blob.end()));
    }
    return static_cast<bool>(record);
}

/// Empty when the working drawing has none.
std::string storedBlob() {
    const AcDbObjectPointer<DataObject2> record(findDataRecord(kProjectBackupRecord));
    const ByteBlock* bytes = record ? record->store().find(Var::kProjectBackup) : nullptr;
    // The mark for a removed backup is one byte long, so a block of 0 or 1 bytes counts as no
    // backup.
    return bytes && bytes->size() > kNoBackup.size() ? std::string(bytes->begin(), bytes->end())
                                                     : std::string();
}

/// The English of the language files says more than the code's own.
ustr errorText(const LanguageText& error) {
    const ustr text = Qlg::text(error.id);
    return text.empty() ? ustr(error.english) : text;
}

void showBackupMessage(const LanguageText& error) {
    printWideMessage("%s", errorText(error));
}

int showBackupMessageBox(const ustr& text, MessageKind kind = MessageKind::kInformation) {
    return vyp_msgbox(adsw_acadMainWnd(), kind, text);
}

ustr withFolder(const LanguageText& message, const std::string& folder) {
    return formatText(u"%s\n%s", message.text(), folder);
}

/// Tells what Yes will do.
bool isAgreedTo(const RestoreResult& restore, const std::string& folder) {
    ustr question;
    // The default asks about overwriting, so a step added to RestoreStep would be presented that
    // way until it gets a case of its own, here and in outcomeOf.
    switch (restore.step) {
        case RestoreStep::kKeepFiles:
            question = withFolder(TextId::kKeepProjectFiles, folder);
            break;
        case RestoreStep::kListDrawing:
            question = withFolder(TextId::kConnectToNewerProject, folder);
            break;
        default:
            question = withFolder(TextId::kOverwriteProjectFiles, folder);
            for (const std::string& file : restore.presentFiles) {
                question += u'\n' + narrowToUstr(win::fileNameOf(file));
            }
    }
    question += u'\n' + formatText(TextId::kDatesOfProjectFiles.text(),
                                   win::fileTimeText(restore.presentDate),
                                   win::fileTimeText(restore.packedDate));
    // Equal dates count as well: files as old as the backup, or newer, bring the extra line when
    // they are to be replaced.
    if (restore.step == RestoreStep::kReplaceFiles && restore.presentDate >= restore.packedDate) {
        question += u'\n' + TextId::kNotThatProject.text();
    }
    return showBackupMessageBox(question, MessageKind::kYesNo) == IDYES;
}

const LanguageText& outcomeOf(RestoreStep step) {
    switch (step) {
        case RestoreStep::kKeepFiles:
            return TextId::kProjectFilesKept;
        case RestoreStep::kListDrawing:
            return TextId::kConnectedToNewerProject;
        default:
            return TextId::kProjectFilesRestored;
    }
}

struct UnpackedProject {
    std::string name;  ///< Of the project file.
    PackedProject content;
};

/// The archive lies in `folder` meanwhile.
std::optional<UnpackedProject> unpackProject(std::string_view blob, const std::string& folder) {
    if (folder.empty()) {
        return std::nullopt;
    }
    const win::TemporaryFile file(kTemporaryPrefix, folder);
    if (!file || !writeBackupBlobToFile(blob, file.path())) {
        return std::nullopt;
    }
    const ustr archive = narrowToUstr(file.path());
    const auto names = asProjectFiles(entryNames(archive));
    if (!names) {
        return std::nullopt;
    }
    UnpackedProject project{.name = names->front(), .content = {}};
    for (std::size_t each = 0; each < names->size(); ++each) {
        std::optional<UnpackedFile> unpacked = unpack(archive, (*names)[each]);
        if (!unpacked) {
            return std::nullopt;
        }
        project.content.files[each] = std::move(unpacked->bytes);
        // The project's date is that of its newest file: with days 3, 7 and 5 it is 7.
        project.content.date = std::max(project.content.date, unpacked->date);
    }
    return project;
}

/// A drawing that has never left its place cannot find its project. Unpacked there, the files would
/// split that for everybody.
bool hasItsProjectElsewhere(std::string_view blob, const std::string& folder) {
    // A drawing already tied to a project, or one without a floor origin, is ruled out first,
    // which spares the unpacking.
    if (findDatabaseRecord()->binding.hasProject() || floorOriginId().isNull()) {
        return false;
    }
    const std::optional<UnpackedProject> project = unpackProject(blob, folder);
    return project && vyp_isAtHome(project->content, getDrawingFileName(acdbWorkingDatabase()));
}

}  // namespace

bool backupProjectToDrawing() {
    const std::string projectFile = wideToAstr(vyp_projectFilePath());
    if (projectFile.empty()) {
        return false;
    }
    if (win::stemOf(projectFile).empty()) {
        showBackupMessage(TextId::kProjectFileUnnamed);
        return false;
    }
    std::string blob;
    if (!packFilesIntoBlob(projectFiles(projectFile), blob)) {
        showBackupMessage(TextId::kCannotPackProject);
        return false;
    }
    AcDbObjectId record = findDataRecord(kProjectBackupRecord);
    if (record.isNull()) {
        record = createDataRecord(kProjectBackupRecord);
    }
    if (!storeBlob(record, blob)) {
        showBackupMessage(TextId::kCannotStoreBackup);
        return false;
    }
    return true;
}

void removeProjectBackup() {
    storeBlob(findDataRecord(kProjectBackupRecord), kNoBackup);
}

bool restoreProjectBackup() {
    const std::string blob = storedBlob();
    if (blob.empty()) {
        showBackupMessageBox(errorText(TextId::kNoBackup));
        return false;
    }
    const std::string folder = win::folderOf(getDrawingFileName(acdbWorkingDatabase()));
    // When the user selects a project here, nothing is restored from the backup and the answer is
    // still true. Otherwise the restore goes on as usual.
    if (hasItsProjectElsewhere(blob, folder) && selectProject() == 0) {
        return true;
    }

    // A result above the allowed step is a question to the user. After a Yes the allowance rises
    // to that step and the extraction is tried afresh, so a situation that has changed meanwhile
    // leads to another question if it needs a higher step. The allowance grows with each round, so
    // the loop ends.
    RestoreStep allowed = RestoreStep::kWriteFiles;
    std::optional<RestoreResult> restored = extractBackupBlob(blob, folder, allowed);
    // A colleague may restore it too while the question stands.
    while (restored && restored->step > allowed) {
        if (!isAgreedTo(*restored, folder)) {
            return false;
        }
        allowed = restored->step;
        restored = extractBackupBlob(blob, folder, allowed);
    }
    // Reached after a failed extraction too, but not after a No, which has returned already.
    followWorkingDrawing();
    showBackupMessageBox(restored ? withFolder(outcomeOf(restored->step), folder)
                                  : errorText(TextId::kCannotUnpackProject));
    return restored.has_value();
}

bool packFilesIntoBlob(std::span<const std::string> paths, std::string& blob) {
    blob.clear();
    const win::TemporaryFile archive(kTemporaryPrefix);
    if (!archive || paths.empty() || !std::all_of(paths.begin(), paths.end(), hasPackableSize)) {
        return false;
    }
    // The first file creates the archive and the others are added: three paths go in with
    // kZipCreate, kZipAdd and kZipAdd.
    int mode = kZipCreate;
    for (const std::string& path : paths) {
        if (!addToArchive(narrowToUstr(archive.path()), narrowToUstr(path), mode)) {
            return false;
        }
        mode = kZipAdd;
    }
    return readFileAsBackupBlob(archive.path(), blob);
}

// On failure the blob is left empty, so earlier content cannot pass for a backup. On success it is
// 32 bytes longer than the file.
bool readFileAsBackupBlob(const std::string& path, std::string& blob) {
    blob.clear();
    const auto bytes = hasPackableSize(path) ? win::readFile(path) : std::nullopt;
    if (bytes) {
        blob.append(kStartMarker).append(*bytes).append(kEndMarker);
    }
    return bytes.has_value();
}

bool writeBackupBlobToFile(std::string_view blob, const std::string& path) {
    const std::size_t markers = kStartMarker.size() + kEndMarker.size();
    // A blob must be longer than its 32 marker bytes, which also keeps the two markers from
    // overlapping. Of 1032 bytes, the 1000 that start at offset 16 are written.
    return blob.size() > markers && blob.starts_with(kStartMarker) && blob.ends_with(kEndMarker) &&
           win::writeFile(path, blob.substr(kStartMarker.size(), blob.size() - markers));
}

std::optional<RestoreResult> extractBackupBlob(std::string_view blob, const std::string& folder,
                                               RestoreStep allowed) {
    const std::optional<UnpackedProject> project = unpackProject(blob, folder);
    // describeFile goes in as a callback, so other drawings are looked at when the library asks
    // for them. The project file keeps the name it had in the archive, whatever the drawing is
    // called.
    return project ? vyp_restoreProject(win::joinPath(folder, project->name), project->content,
                                        allowed, workingDrawing(), describeFile)
                   : std::nullopt;
}
