#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/libraries/catalogue/rows.h"

/// A product together with the entry under which the project lists its family.
struct ListedProduct {
    const ProductListRow* entry = nullptr;
    const ProductRow* product = nullptr;

    explicit operator bool() const { return product != nullptr; }
};

/// A project's files as a drawing carries them.
struct PackedProject {
    std::array<std::string, 3> files;  ///< In the order of `Catalogue::filesOf`.
    std::uint64_t date = 0;            ///< The latest of theirs, as a file time.
};

/// What a restore does in its folder, from the least to what its user must know best.
enum class RestoreStep {
    kWriteFiles,    ///< There is no file of that name yet.
    kKeepFiles,     ///< The project is there and not older, and its list of drawings is right.
    kListDrawing,   ///< The project is there and not older. Only its list of drawings changes.
    kReplaceFiles,  ///< What is there is older, damaged or another project's.
};

struct RestoreResult {
    RestoreStep step = RestoreStep::kWriteFiles;
    std::vector<std::string> presentFiles = {};  ///< Those that were there, by full path.
    std::uint64_t presentDate = 0;               ///< The latest of theirs.
    std::uint64_t packedDate = 0;
};

/// One project's data: three text files with one stem, held in memory and indexed.
///
/// Look-ups take constant time, read no file and answer null for what is unknown. Codes, keys and
/// names match without regard to case. Rows stay valid until the catalogue is changed, refreshed
/// or closed. Whatever is refused is reported to the log with file and line, once for each state of
/// the files. Main thread only.
class Catalogue {
public:
    /// The open project; while there is none, a catalogue without rows.
    static Catalogue& current();

    /// Makes a project the current one. When a file is refused, the current one stays. Opening the
    /// current project again refreshes it, and so does opening one that is still shared.
    static bool open(std::string_view projectFile);
    static void close();

    /// Writes a new project as a copy of the minimal set. False when one of its files exists, but
    /// for companions that an interrupted call has left.
    static bool create(std::string_view projectFile);

    /// Puts a packed project where files of that name may lie already. Of two states of a project
    /// the newer one stays, with its date. `edit` may change its list of drawings; the second
    /// argument has project row, floors and drawings of the files that are there, and is null
    /// unless they are the same project's. Packed files that would be refused are written as they
    /// are, unedited.
    ///
    /// A step beyond `allowed` is only told, not done. Answers nothing, with all as it was, when a
    /// file cannot be read or written.
    static std::optional<RestoreResult> restore(
        std::string_view projectFile, const PackedProject& packed, RestoreStep allowed,
        const std::function<void(CatalogueContent&, const CatalogueContent* present)>& edit);

    /// Reads a project without opening it. `projectFile` is the path of its ".epj".
    static std::optional<Catalogue> read(std::string_view projectFile);
    /// The same, but whoever reads or opens it so has the same rows. They are read only once.
    static std::optional<Catalogue> readShared(std::string_view projectFile);

    /// The project file and its two companions.
    static std::array<std::string, 3> filesOf(const std::string& projectFile);

    /// A file of products to choose from: a ".zpk" that may also hold series and their sizes.
    /// `name` only serves the log.
    static std::optional<CatalogueContent> parseProductSource(std::string_view text,
                                                              std::string_view name);

    /// The project file of the minimal set, which lies beside the libraries.
    static std::string minimalSetFile();

    /// While set, every look-up of a product goes to the call log as "readForbiddenProduct":
    /// drawing should not need one.
    static void forbidProductReads(bool forbid);

    Catalogue();
    Catalogue(Catalogue&&) noexcept;
    Catalogue& operator=(Catalogue&&) noexcept;
    ~Catalogue();

    /// Another handle on the same rows, which keeps them in memory while other projects are
    /// current.
    Catalogue share() const;
    void makeCurrent() const;
    bool isCurrent() const;

    bool isOpen() const;
    /// The full path of the ".epj", its folder with the closing backslash, and its stem. All are
    /// empty while no project is open.
    const std::string& projectFile() const;
    std::string folder() const;
    std::string baseName() const;

    const CatalogueContent& content() const;
    /// Rises whenever the rows are replaced.
    std::uint64_t revision() const;

    /// Takes in what others have changed in the files. False, with the rows as they were, when
    /// one is refused. Files that have not changed are not read.
    bool refresh();

    /// Refreshes, applies `edit` and writes the files that differ. What others change meanwhile
    /// waits, so whatever `edit` relies on must be looked up inside it. False, with nothing
    /// changed, when the files on disk or the edited rows would be refused, when writing fails, or
    /// when another program does not let go of the project within a few seconds.
    bool change(const std::function<void(CatalogueContent&)>& edit);

    /// The list entry of the drawing that the libraries work for; null while there is none.
    const DrawingRow* currentDrawing() const;
    void setCurrentDrawing(int number);
    /// For a drawing that works with the project without being on its list.
    void setUnlistedDrawing(int floorId);
    /// Of either kind of drawing; 0 while there is none.
    int currentFloorId() const;

    const DrawingRow* drawing(int number) const;
    /// The one look-up that walks a list and asks the disk.
    const DrawingRow* drawingAt(std::string_view path) const;
    static const DrawingRow* findDrawing(std::span<const DrawingRow> drawings,
                                         const std::string& projectFolder, std::string_view path);
    std::string fullPathOf(const DrawingRow& drawing) const;
    static std::string fullPathOf(const DrawingRow& drawing, const std::string& projectFolder);

    const SystemRow* system(int id) const;
    const SystemRow* systemNamed(std::string_view name) const;
    std::span<const SystemRow* const> systemsOf(Discipline discipline) const;
    const FloorRow* floor(int id) const;
    const FloorRow* floorNamed(std::string_view name) const;
    const StatusRow* status(int id) const;
    const MediumRow* medium(int id) const;
    const DeviceIdFormatRow* deviceIdFormat(int id) const;

    const SerieRow* serie(SerieKind kind, std::string_view code) const;
    std::span<const SerieRow* const> seriesOf(SerieKind kind) const;
    std::span<const InsulationRow* const> insulationsOf(SerieKind kind) const;
    const InsulationRow* insulation(int id) const;
    /// Null also for a key without thickness, and for an insulation of another kind.
    const InsulationRow* insulation(SerieKind kind, const SerieKey& key) const;

    const LayerRow* layer(std::string_view name) const;
    const LayerRow* layerOfClass(char classCode) const;

    const ProductClassRow* productClass(int number) const;
    const ProductClassRow* productClassWithId(std::string_view id) const;
    const ProductClassRow* productClassNamed(std::string_view name) const;
    const FamilyRow* family(std::string_view classId, std::string_view key) const;
    const ProductListRow* listEntry(int classNumber, std::string_view userCode,
                                    std::string_view familyKey) const;
    /// The family's first entry in the class's list, under whatever user code.
    const ProductListRow* firstListEntry(int classNumber, std::string_view familyKey) const;
    ListedProduct product(int classNumber, std::string_view userCode, std::string_view key) const;
    /// The first product of any family with that key.
    const ProductRow* productWithKey(std::string_view key) const;
    const SymbolRow* symbol(std::string_view name) const;

private:
    struct State;
    explicit Catalogue(std::shared_ptr<State> state);
    static std::vector<std::weak_ptr<State>>& sharedStates();

    std::shared_ptr<State> state_;
};
