#include "shell/open_save/project_backup.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "drawing/database_queries.h"
#include "drawing/text/messages.h"
#include "drawing/text/text_conversion.h"
#include "drawing/text/text_ids.h"
#include "platform/host/database/database.h"
#include "platform/host/database/open_object.h"
#include "platform/host/editor/command_line.h"
#include "platform/libraries/zor/messages.h"
#include "platform/libraries/zor/project_link.h"
#include "platform/siblings/common/common_module.h"
#include "platform/windows/files.h"
#include "platform/windows/module_names.h"
#include "platform/windows/modules.h"
#include "platform/windows/paths.h"
#include "store/data_object.h"
#include "store/data_records.h"
#include "store/variable_ids.h"

namespace {

constexpr std::string_view kStartMarker =
    "\xc6\xe7\x37\xe6\xd4\xe8\x7c\x4f\xbb\xf8\x69\x63\xdc\x6b\xec\xb5";
constexpr std::string_view kEndMarker =
    "\xa5\x1f\x4f\x19\xc2\x56\x42\x42\xae\xdf\xf2\xbc\x64\x0e\x56\x1a";
/// What stands in the record of a drawing whose backup was removed.
constexpr std::string_view kNoBackup{"\0", 1};
constexpr std::string_view kProjectExtensions[] = {".epj", ".lin", ".zpk"};
constexpr std::uint64_t kLargestFile = 100 * 1024 * 1024;

/// Deleted at the end of the scope.
class TemporaryFile {
public:
    explicit TemporaryFile(const std::string& folder = {})
        : path_(win::createTemporaryFile("qmpb", folder)) {}
    ~TemporaryFile() {
        if (path_) {
            win::deleteFile(*path_);
        }
    }
    TemporaryFile(const TemporaryFile&) = delete;
    TemporaryFile& operator=(const TemporaryFile&) = delete;

    explicit operator bool() const { return path_.has_value(); }
    const std::string& path() const { return *path_; }

private:
    std::optional<std::string> path_;
};

/// False too when the common module is not loaded, or lacks the function.
template <class Function, class... Arguments>
bool callCommonModule(const char* name, Arguments... arguments) {
    const HMODULE module = win::moduleByName(win::namesOf(win::KnownModule::Common).front());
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
    for (std::size_t at = 0; at < list.size() && list[at] != 0; at += names.back().size() + 1) {
        names.emplace_back(&list[at]);
    }
    return names;
}

/// Anything else may lead out of the folder, replace a drawing or be loaded as a module.
bool isProjectFileName(const ustr& name) {
    const auto isExtension = [extension = win::extensionOf(name)](std::string_view allowed) {
        return win::equalsIgnoringCase(extension, allowed);
    };
    return name.findFirstOf(u"/\\:") == ustr::npos &&
           std::ranges::any_of(kProjectExtensions, isExtension);
}

struct FileToWrite {
    std::string path;
    std::string bytes;
    std::optional<std::string> oldBytes;
};

/// Nothing when an entry cannot be read, or the file that it would replace cannot.
std::optional<std::vector<FileToWrite>> unpack(const ustr& archive, std::span<const ustr> names,
                                               const std::string& folder) {
    std::vector<FileToWrite> files;
    for (const ustr& name : names) {
        const TemporaryFile entry;
        const auto bytes = entry && extractEntry(archive, name, narrowToUstr(entry.path()))
                               ? win::readFile(entry.path())
                               : std::nullopt;
        const std::string path = win::joinPath(folder, name);
        const std::optional<std::string> oldBytes = win::readFile(path);
        if (!bytes || (!oldBytes && win::fileExists(path))) {
            return std::nullopt;
        }
        files.push_back({path, *bytes, oldBytes});
    }
    return files;
}

bool writeAllOrNone(std::span<const FileToWrite> files) {
    const auto failed = std::ranges::find_if_not(
        files, [](const FileToWrite& file) { return win::writeFile(file.path, file.bytes); });
    if (failed == files.end()) {
        return true;
    }
    for (const FileToWrite& file : std::span(files.begin(), failed)) {
        if (file.oldBytes) {
            win::writeFile(file.path, *file.oldBytes);
        } else {
            win::deleteFile(file.path);
        }
    }
    return false;
}

bool hasPackableSize(const std::string& path) {
    const std::optional<std::uint64_t> size = win::fileSize(path);
    return size && *size > 0 && *size <= kLargestFile;
}

/// The project file, its linetypes and its products.
std::vector<std::string> projectFiles(const std::string& projectFile) {
    const std::string withoutExtension = win::folderOf(projectFile) + win::stemOf(projectFile);
    return {projectFile, withoutExtension + ".lin", withoutExtension + ".zpk"};
}

bool storeBlob(AcDbObjectId recordId, std::string_view blob) {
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

    bool anyExists = false;
    bool extracted = extractBackupBlob(blob, folder, /*overwrite=*/false, anyExists);
    if (extracted && anyExists) {
        const ustr question = withFolder(TextId::kOverwriteProjectFiles, folder);
        if (showBackupMessageBox(question, MessageKind::kYesNo) != IDYES) {
            return false;
        }
        extracted = extractBackupBlob(blob, folder, /*overwrite=*/true, anyExists);
    }
    showBackupMessageBox(extracted ? withFolder(TextId::kProjectFilesRestored, folder)
                                   : errorText(TextId::kCannotUnpackProject));
    return extracted;
}

bool packFilesIntoBlob(std::span<const std::string> paths, std::string& blob) {
    blob.clear();
    const TemporaryFile archive;
    if (!archive || paths.empty() || !std::all_of(paths.begin(), paths.end(), hasPackableSize)) {
        return false;
    }
    int mode = kZipCreate;
    for (const std::string& path : paths) {
        if (!addToArchive(narrowToUstr(archive.path()), narrowToUstr(path), mode)) {
            return false;
        }
        mode = kZipAdd;
    }
    return readFileAsBackupBlob(archive.path(), blob);
}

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
    return blob.size() > markers && blob.starts_with(kStartMarker) && blob.ends_with(kEndMarker) &&
           win::writeFile(path, blob.substr(kStartMarker.size(), blob.size() - markers));
}

bool extractBackupBlob(std::string_view blob, const std::string& folder, bool overwrite,
                       bool& anyExists) {
    anyExists = false;
    if (folder.empty()) {
        return false;
    }
    const TemporaryFile file(folder);
    if (!file || !writeBackupBlobToFile(blob, file.path())) {
        return false;
    }
    const ustr archive = narrowToUstr(file.path());
    const std::vector<ustr> names = entryNames(archive);
    if (names.empty() || !std::all_of(names.begin(), names.end(), isProjectFileName)) {
        return false;
    }

    const auto exists = [&](const ustr& name) {
        return win::fileExists(win::joinPath(folder, name));
    };
    anyExists = !overwrite && std::any_of(names.begin(), names.end(), exists);
    if (anyExists) {
        return true;
    }
    const auto files = unpack(archive, names, folder);
    return files && writeAllOrNone(*files);
}
