/*
 * Holds a project's three text files, in the order layers, project and products, as parsed rows
 * with an index for lookups. A Catalogue is a handle on a shared State: handles made by share or
 * readShared see the same rows, and current() is the handle for the whole process. Reading runs
 * from refresh through readFiles to adopt, which replaces texts, rows and index together. Writing
 * takes the project's lock, refreshes, edits a copy of the rows, prints and parses it, and then
 * replaces the files. Lookups return pointers into the State's rows, so they hold until the next
 * adopt.
 */
#include "platform/libraries/catalogue/catalogue.h"

#include <algorithm>
#include <map>

#include "platform/libraries/catalogue/internal/catalogue_files.h"
#include "platform/libraries/catalogue/internal/catalogue_index.h"
#include "platform/libraries/catalogue/internal/lookup_key.h"
#include "platform/libraries/catalogue/internal/project_files.h"
#include "platform/libraries/catalogue/internal/table_text.h"
#include "platform/libraries/frame/call_log.h"
#include "platform/windows/file_watch.h"
#include "platform/windows/files.h"
#include "platform/windows/modules.h"
#include "platform/windows/paths.h"

namespace {

bool productReadsAreForbidden = false;

// A forbidden read is logged and still answered; the flag changes no result.
void noteProductRead() {
    if (productReadsAreForbidden) {
        CallLog::enter("ZirnSer", "readForbiddenProduct");
    }
}

/// The value under a key, or an empty one.
template <class Index, class Key>
typename Index::mapped_type found(const Index& index, const Key& key) {
    // For an index of pointers the empty value is a null pointer, which is how the lookups below
    // say that there is no such row.
    const auto entry = index.find(key);
    return entry == index.end() ? typename Index::mapped_type{} : entry->second;
}

// The span looks into the index's own vector and copies nothing, so it holds as long as that index
// does. An unknown key gives an empty span.
template <class Key, class Row>
std::span<const Row* const> rowsUnder(const std::map<Key, std::vector<const Row*>>& index,
                                      Key key) {
    const auto entry = index.find(key);
    return entry == index.end() ? std::span<const Row* const>() : entry->second;
}

/// The texts of a project whose rows have been edited. A file whose rows stay the same keeps the
/// layout that a planner gave it.
CatalogueTexts editedTexts(const CatalogueTexts& texts, const CatalogueContent& content,
                           const std::function<void(CatalogueContent&)>& edit) {
    CatalogueContent edited = content;
    edit(edited);
    CatalogueTexts result = printCatalogue(std::move(edited));
    // The old rows are printed too, because the text on disk may be laid out differently from what
    // printing gives. Comparing print with print shows whether rows changed. If an edit touches
    // the project file alone, layers and products keep their text to the letter.
    const CatalogueTexts unedited = printCatalogue(content);
    for (std::size_t file = 0; file < result.size(); ++file) {
        if (result[file] == unedited[file]) {
            result[file] = texts[file];
        }
    }
    return result;
}

std::optional<CatalogueContent> parseOrReport(const FileContents& files,
                                              const CatalogueTexts& paths) {
    // All three files have to be readable before anything is parsed, and the first that is not
    // gets reported.
    for (std::size_t file = 0; file < files.size(); ++file) {
        if (!files[file]) {
            reportLibraryProblem(paths[file] + ": cannot be read");
            return std::nullopt;
        }
    }
    return parseCatalogue({*files[0], *files[1], *files[2]}, paths);
}

bool isWhole(const FileContents& files) {
    const auto& [layers, project, products] = files;
    return layers && project && products && parseCatalogue({*layers, *project, *products});
}

/// Texts that are refused, or would be then, stay as they are.
CatalogueTexts withEditedList(const CatalogueTexts& texts, const CatalogueTexts& paths,
                              const std::function<void(CatalogueContent&)>& edit) {
    // Both the texts and the result of the edit have to parse. A caller learns that nothing was
    // changed by comparing the result with what it passed in.
    if (const auto content = parseCatalogue(texts, paths)) {
        CatalogueTexts edited = editedTexts(texts, *content, edit);
        if (parseCatalogue(edited, paths)) {
            return edited;
        }
    }
    return texts;
}

/// Project row, floors and drawings of the project file that is there, if the packed one is a state
/// of the same project.
std::optional<CatalogueContent> listOfSameProject(const std::optional<std::string>& present,
                                                  std::string_view packed) {
    auto list = present ? parseDrawingList(*present) : std::nullopt;
    const auto packedList = list ? parseDrawingList(packed) : std::nullopt;
    // Both the id and the name have to match. An id alone could be shared by projects that started
    // from the same files.
    const bool isSame = packedList && packedList->project.id == list->project.id &&
                        packedList->project.name == list->project.name;
    return isSame ? std::move(list) : std::nullopt;
}

/// The project is no newer for that.
bool differOnlyInDrawings(const CatalogueContent& before, CatalogueContent after) {
    // Gives the later state the earlier drawings and prints both: if the texts are equal, nothing
    // else has changed.
    after.drawings = before.drawings;
    return printCatalogue(std::move(after)) == printCatalogue(before);
}

/// Files that were refused the last time, and are the same still, are refused without a word.
std::optional<CatalogueContent> parseUnlessRefused(const FileContents& files,
                                                   const CatalogueTexts& paths) {
    // Remembers the contents of the last refusal for each catalogue, missing files included. The
    // native path serves as key where there is one, so that different spellings of a path lead to
    // the same entry.
    static std::map<std::string, FileContents> refused;
    const std::string key = win::nativePath(paths.front()).value_or(paths.front());
    if (const auto last = refused.find(key); last != refused.end() && last->second == files) {
        return std::nullopt;
    }
    std::optional<CatalogueContent> content = parseOrReport(files, paths);
    if (content) {
        // Forgotten once the files parse, so that the same fault is reported again if it comes
        // back later.
        refused.erase(key);
    } else {
        refused[key] = files;
    }
    return content;
}

}  // namespace

// What the handles of one project share. The texts, the rows and the index belong together and are
// replaced by adopt alone.
struct Catalogue::State {
    // Empty as long as no project is open; isOpen relies on that.
    std::string projectFile;
    CatalogueTexts texts;  ///< As they were read or written last.
    CatalogueContent content;
    CatalogueIndex index;
    // Goes up with each adopt, so whoever keeps something derived from the rows can tell that it
    // is out of date.
    std::uint64_t revision = 0;
    win::FileWatch watch;
    bool filesAreWhole = false;  ///< As of the watch's start.
    // Zero stands for no listed drawing. The two setters see to it that this and the floor below
    // are not both set.
    int currentDrawing = 0;
    int unlistedFloor = 0;

    void adopt(CatalogueTexts newTexts, CatalogueContent newContent) {
        texts = std::move(newTexts);
        content = std::move(newContent);
        // Built after the rows have moved to their final place, because it points to them.
        index = CatalogueIndex(content);
        ++revision;
    }

    bool readFiles() {
        const CatalogueTexts paths = cataloguePaths(projectFile);
        FileContents files;
        // The watch is renewed before the files are read, and each file is watched before it is
        // opened. A change during the reading is then noticed at the next refresh.
        watch = {};
        for (std::size_t file = 0; file < paths.size(); ++file) {
            watch.add(paths[file]);
            files[file] = win::readFile(paths[file]);
            if (!files[file]) {
                // It may come back with its name in another case.
                watch.add(win::folderOf(projectFile));
            }
        }
        // When nothing has changed the rows stay where they are, so pointers to them and the
        // revision remain good. After a failed reading the short cut is not taken and the files
        // are parsed again. A missing file never equals a text.
        if (filesAreWhole && std::ranges::equal(files, texts, std::equal_to())) {
            return true;
        }
        std::optional<CatalogueContent> parsed = parseUnlessRefused(files, paths);
        // If the files cannot be used, the previous texts and rows stay in place and the failure
        // shows in the result alone.
        if (parsed) {
            adopt({*files[0], *files[1], *files[2]}, std::move(*parsed));
        }
        return parsed.has_value();
    }
};

// Even a closed catalogue has a State, so the lookups need no test for one and simply find
// nothing.
Catalogue::Catalogue() : Catalogue(std::make_shared<State>()) {}
Catalogue::Catalogue(std::shared_ptr<State> state) : state_(std::move(state)) {}
Catalogue::Catalogue(Catalogue&&) noexcept = default;
Catalogue& Catalogue::operator=(Catalogue&&) noexcept = default;
Catalogue::~Catalogue() = default;

Catalogue& Catalogue::current() {
    static Catalogue catalogue;
    return catalogue;
}

// Weak pointers, so the list keeps no project alive. Entries whose last handle is gone are cleared
// out at each call.
std::vector<std::weak_ptr<Catalogue::State>>& Catalogue::sharedStates() {
    static std::vector<std::weak_ptr<State>> states;
    std::erase_if(states, [](const auto& state) { return state.expired(); });
    return states;
}

// A project that some handle still holds is not read a second time: its State is refreshed and
// shared. Two handles on one file thus cannot drift apart.
std::optional<Catalogue> Catalogue::readShared(std::string_view projectFile) {
    for (const std::weak_ptr<State>& state : sharedStates()) {
        if (Catalogue known(state.lock()); win::isSamePath(projectFile, known.projectFile())) {
            return known.refresh() ? std::optional(std::move(known)) : std::nullopt;
        }
    }
    std::optional<Catalogue> project = read(projectFile);
    if (project) {
        sharedStates().push_back(project->state_);
    }
    return project;
}

// If the project cannot be read, the current one stays open.
bool Catalogue::open(std::string_view projectFile) {
    const std::optional<Catalogue> project = readShared(projectFile);
    if (project) {
        project->makeCurrent();
    }
    return project.has_value();
}

void Catalogue::close() {
    if (current().isOpen()) {
        // The current handle gets a fresh, empty State. Other handles on the project keep theirs
        // and go on working.
        current() = Catalogue();
    }
}

// Copies the minimal set to the new project's three paths. Each path is checked before the first
// file is written, so a refusal leaves the folder as it was.
bool Catalogue::create(std::string_view projectFile) {
    const std::optional<Catalogue> minimalSet = read(minimalSetFile());
    const std::string fullPath = win::fullPath(projectFile);
    const auto lock = minimalSet ? lockProject(fullPath) : std::nullopt;
    if (!lock) {
        return false;
    }
    const CatalogueTexts& texts = minimalSet->state_->texts;
    const CatalogueTexts paths = cataloguePaths(fullPath);
    const FileContents present = readFiles(paths);
    for (std::size_t file = 0; file < paths.size(); ++file) {
        // A layers or products file that equals the minimal set to the letter may be replaced,
        // since nothing is lost by it. The project file itself always counts as taken when it
        // exists.
        const bool isLeftOver = paths[file] != fullPath && present[file] == texts[file];
        if (win::fileExists(paths[file]) && !isLeftOver) {
            reportLibraryProblem(paths[file] + ": exists already");
            return false;
        }
    }
    return replaceFiles(paths, present, texts);
}

// Brings a packed project back to disk, or keeps the files that are there if they are the same
// project and no older. The caller names the furthest step it allows. If more is needed, the
// result says which step that is and nothing is written, so the caller can ask and call again. No
// result means that the lock, the reading or the writing failed.
std::optional<RestoreResult> Catalogue::restore(
    std::string_view projectFile, const PackedProject& packed, RestoreStep allowed,
    const std::function<void(CatalogueContent&, const CatalogueContent*)>& edit) {
    const std::string fullPath = win::fullPath(projectFile);
    const auto lock = lockProject(fullPath);
    if (!lock) {
        return std::nullopt;
    }
    const CatalogueTexts paths = cataloguePaths(fullPath);
    const FileContents present = readFiles(paths);
    RestoreResult result{.packedDate = packed.date};
    for (std::size_t file = 0; file < paths.size(); ++file) {
        if (!win::fileExists(paths[file])) {
            continue;
        }
        // A file that exists but cannot be read ends the restoring, because it could be neither
        // compared nor kept.
        if (!present[file]) {
            reportLibraryProblem(paths[file] + ": cannot be read");
            return std::nullopt;
        }
        result.presentFiles.push_back(paths[file]);
        // The newest of the three files gives the date of the whole project.
        result.presentDate =
            std::max(result.presentDate, win::lastChangeTime(paths[file]).value_or(0));
    }

    // The packed files have the project first, unlike the order of layers, project and products
    // used elsewhere here, so they are put in that order further down.
    const auto& [project, layers, products] = packed.files;
    const auto list = listOfSameProject(present[1], project);
    // With files of date 1200 and a pack of 1000 the present ones stay, and equal dates favour
    // them too. They also have to parse as a whole, or the pack replaces them.
    const bool presentStays = list && result.presentDate >= packed.date && isWhole(present);
    if (!presentStays && !result.presentFiles.empty()) {
        result.step = RestoreStep::kReplaceFiles;
    }
    // Ends here before the edit is run, so a step that is not allowed has no side effects.
    if (result.step > allowed) {
        return result;
    }

    const CatalogueTexts staying = presentStays
                                       ? CatalogueTexts{*present[0], *present[1], *present[2]}
                                       : CatalogueTexts{layers, project, products};
    // The edit is given the list of the same project on disk, if there is one, so that it can
    // carry over what the pack does not know.
    const CatalogueTexts texts = withEditedList(
        staying, paths, [&](CatalogueContent& content) { edit(content, list ? &*list : nullptr); });
    if (presentStays) {
        result.step = texts == staying ? RestoreStep::kKeepFiles : RestoreStep::kListDrawing;
    }
    // Asked a second time because the edit has just decided between keeping the files and listing
    // a drawing.
    if (result.step > allowed || result.step == RestoreStep::kKeepFiles) {
        return result;
    }
    if (!replaceFiles(paths, present, texts)) {
        return std::nullopt;
    }
    if (presentStays) {
        // Listing a drawing must not make the project newer. Its file gets the newest date found
        // before, so the next comparison with a pack comes out the same.
        win::setLastChangeTime(fullPath, result.presentDate);
    } else {
        // Also of one that was the same already: a later date would make the whole project newer.
        for (const std::string& path : paths) {
            win::setLastChangeTime(path, packed.date);
        }
    }
    return result;
}

// Puts the project file first, unlike cataloguePaths, which starts with the layers.
std::array<std::string, 3> Catalogue::filesOf(const std::string& projectFile) {
    const auto [layers, project, products] = cataloguePaths(projectFile);
    return {project, layers, products};
}

// A new State has an empty watch, so this refresh is certain to read the files.
std::optional<Catalogue> Catalogue::read(std::string_view projectFile) {
    Catalogue catalogue;
    catalogue.state_->projectFile = win::fullPath(projectFile);
    return catalogue.refresh() ? std::optional(std::move(catalogue)) : std::nullopt;
}

std::optional<CatalogueContent> Catalogue::parseProductSource(std::string_view text,
                                                              std::string_view name) {
    return parseSourceFile(text, std::string(name));
}

std::string Catalogue::minimalSetFile() {
    // The address of a variable in this code leads to the module that contains it, so the set is
    // found beside that module and not beside the program that loaded it.
    return win::moduleFolder(win::moduleAt(&productReadsAreForbidden)) + "catalogue\\minimal.epj";
}

void Catalogue::forbidProductReads(bool forbid) {
    productReadsAreForbidden = forbid;
}

// Not a copy: a change made through one handle shows in the other.
Catalogue Catalogue::share() const {
    return Catalogue(state_);
}

// Other handles stay as they are; just the process-wide one is pointed at this State.
void Catalogue::makeCurrent() const {
    current().state_ = state_;
}

bool Catalogue::isCurrent() const {
    return current().state_ == state_;
}

bool Catalogue::isOpen() const {
    return !state_->projectFile.empty();
}

const std::string& Catalogue::projectFile() const {
    return state_->projectFile;
}

std::string Catalogue::folder() const {
    return win::folderOf(state_->projectFile);
}

std::string Catalogue::baseName() const {
    return win::stemOf(state_->projectFile);
}

const CatalogueContent& Catalogue::content() const {
    return state_->content;
}

std::uint64_t Catalogue::revision() const {
    return state_->revision;
}

// Reads the disk only when there is no watch yet or the watch may have seen a change. Otherwise it
// repeats the last answer, so it can be called often. A new reading may replace the rows and end
// the pointers to them.
bool Catalogue::refresh() {
    if (!isOpen()) {
        return false;
    }
    if (state_->watch.isEmpty() || state_->watch.mayHaveChanged()) {
        state_->filesAreWhole = state_->readFiles();
    }
    return state_->filesAreWhole;
}

// The edit works on a copy of the rows. If the lock, the reading, the check or the writing fails,
// the State keeps its texts and rows.
bool Catalogue::change(const std::function<void(CatalogueContent&)>& edit) {
    const auto lock = isOpen() ? lockProject(state_->projectFile) : std::nullopt;
    // The lock comes before the refresh, so that the edit starts from rows that no other holder of
    // the lock can change in the meantime.
    if (!lock || !refresh()) {
        return false;
    }
    CatalogueTexts texts = editedTexts(state_->texts, state_->content, edit);

    // Only what has been read back is written.
    const CatalogueTexts paths = cataloguePaths(state_->projectFile);
    std::optional<CatalogueContent> content = parseCatalogue(texts, paths);
    const auto& [layers, project, products] = state_->texts;
    // Has to be asked before the files are replaced, which gives them a new date.
    const auto date = win::lastChangeTime(state_->projectFile);
    if (!content || !replaceFiles(paths, {layers, project, products}, texts)) {
        return false;
    }
    // When the drawings are all that changed, the old date is put back, so that listing a drawing
    // does not make the project look newer than a packed copy.
    if (date && texts[1] != project && differOnlyInDrawings(state_->content, *content)) {
        win::setLastChangeTime(state_->projectFile, *date);
    }
    // Comes last, because it overwrites the old texts that project refers to. The watch may
    // afterwards report this very write; readFiles then finds the same texts and keeps the rows.
    state_->adopt(std::move(texts), std::move(*content));
    return true;
}

const DrawingRow* Catalogue::currentDrawing() const {
    return drawing(state_->currentDrawing);
}

// Clears the floor of an unlisted drawing, which would otherwise answer for a number that is not
// in the list.
void Catalogue::setCurrentDrawing(int number) {
    state_->currentDrawing = number;
    state_->unlistedFloor = 0;
}

void Catalogue::setUnlistedDrawing(int floorId) {
    state_->currentDrawing = 0;
    state_->unlistedFloor = floorId;
}

// A listed drawing answers with its own floor. Without one it is the floor given to
// setUnlistedDrawing, or 0 if there was none.
int Catalogue::currentFloorId() const {
    const DrawingRow* listed = currentDrawing();
    return listed ? listed->floor : state_->unlistedFloor;
}

const DrawingRow* Catalogue::drawing(int number) const {
    return found(state_->index.drawings, number);
}

const DrawingRow* Catalogue::drawingAt(std::string_view path) const {
    return findDrawing(state_->content.drawings, folder(), path);
}

const DrawingRow* Catalogue::findDrawing(std::span<const DrawingRow> drawings,
                                         const std::string& projectFolder, std::string_view path) {
    // One file may have several paths, so no key would find it. Its name spares most questions to
    // the disk, which are slow.
    const std::string name = win::fileNameOf(path);
    // The cheap comparison of names stands first, so the disk is asked just for drawings of the
    // same name. The first match in the order of the rows wins.
    const auto found = std::ranges::find_if(drawings, [&](const DrawingRow& drawing) {
        return win::equalsIgnoringCase(win::fileNameOf(drawing.path), name) &&
               win::isSamePath(fullPathOf(drawing, projectFolder), path);
    });
    return found == drawings.end() ? nullptr : &*found;
}

std::string Catalogue::fullPathOf(const DrawingRow& drawing) const {
    return fullPathOf(drawing, folder());
}

std::string Catalogue::fullPathOf(const DrawingRow& drawing, const std::string& projectFolder) {
    return win::fullPathFrom(projectFolder, drawing.path);
}

const SystemRow* Catalogue::system(int id) const {
    return found(state_->index.systems, id);
}

const SystemRow* Catalogue::systemNamed(std::string_view name) const {
    return found(state_->index.systemsByName, lookupKey(name));
}

std::span<const SystemRow* const> Catalogue::systemsOf(Discipline discipline) const {
    return rowsUnder(state_->index.systemsByDiscipline, discipline);
}

const FloorRow* Catalogue::floor(int id) const {
    return found(state_->index.floors, id);
}

const FloorRow* Catalogue::floorNamed(std::string_view name) const {
    return found(state_->index.floorsByName, lookupKey(name));
}

const StatusRow* Catalogue::status(int id) const {
    return found(state_->index.statuses, id);
}

const MediumRow* Catalogue::medium(int id) const {
    return found(state_->index.media, id);
}

const DeviceIdFormatRow* Catalogue::deviceIdFormat(int id) const {
    return found(state_->index.deviceIdFormats, id);
}

// The index knows codes but not kinds, so a code that belongs to another kind is found and then
// turned down.
const SerieRow* Catalogue::serie(SerieKind kind, std::string_view code) const {
    const SerieRow* serie = found(state_->index.series, lookupKey(code));
    return serie && serie->kind == kind ? serie : nullptr;
}

std::span<const SerieRow* const> Catalogue::seriesOf(SerieKind kind) const {
    return rowsUnder(state_->index.seriesByKind, kind);
}

// An empty span for a kind without rows, so callers can loop over it without a test.
std::span<const InsulationRow* const> Catalogue::insulationsOf(SerieKind kind) const {
    return rowsUnder(state_->index.insulationsByKind, kind);
}

const InsulationRow* Catalogue::insulation(int id) const {
    return found(state_->index.insulations, id);
}

// The key carries the id as text. A key without insulation, an id that is no number and a row of
// another kind all give null.
const InsulationRow* Catalogue::insulation(SerieKind kind, const SerieKey& key) const {
    int id = 0;
    if (!key.isInsulated() || !parseCell(key.id.str(), id)) {
        return nullptr;
    }
    const InsulationRow* row = insulation(id);
    return row && row->kind == kind ? row : nullptr;
}

const LayerRow* Catalogue::layer(std::string_view name) const {
    return found(state_->index.layers, lookupKey(name));
}

const LayerRow* Catalogue::layerOfClass(char classCode) const {
    return found(state_->index.layersByClass, classCode);
}

// This and the product lookups below note the read before they search, so one that finds nothing
// is logged as well.
const ProductClassRow* Catalogue::productClass(int number) const {
    noteProductRead();
    return found(state_->index.classes, number);
}

const ProductClassRow* Catalogue::productClassWithId(std::string_view id) const {
    noteProductRead();
    return found(state_->index.classesById, lookupKey(id));
}

const ProductClassRow* Catalogue::productClassNamed(std::string_view name) const {
    noteProductRead();
    return found(state_->index.classesByName, lookupKey(name));
}

const FamilyRow* Catalogue::family(std::string_view classId, std::string_view key) const {
    noteProductRead();
    return found(state_->index.families, lookupKey(classId, key));
}

const ProductListRow* Catalogue::listEntry(int classNumber, std::string_view userCode,
                                           std::string_view familyKey) const {
    noteProductRead();
    return found(state_->index.listEntries, lookupKey(classNumber, userCode, familyKey));
}

// For callers that have no user code; listEntry needs one as part of its key.
const ProductListRow* Catalogue::firstListEntry(int classNumber, std::string_view familyKey) const {
    noteProductRead();
    return found(state_->index.firstListEntries, lookupKey(classNumber, familyKey));
}

// Returned by value, unlike the rows. A product that is not listed gives an empty ListedProduct
// and not a null pointer.
ListedProduct Catalogue::product(int classNumber, std::string_view userCode,
                                 std::string_view key) const {
    noteProductRead();
    return found(state_->index.listedProducts, lookupKey(classNumber, userCode, key));
}

const ProductRow* Catalogue::productWithKey(std::string_view key) const {
    noteProductRead();
    return found(state_->index.products, lookupKey(key));
}

const SymbolRow* Catalogue::symbol(std::string_view name) const {
    noteProductRead();
    return found(state_->index.symbols, lookupKey(name));
}
