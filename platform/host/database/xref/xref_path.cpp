#include "platform/host/database/xref/xref_path.h"

#include <algorithm>
#include <filesystem>
#include <optional>

#include "platform/host/database/file/file_filer.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

namespace {

/// The last one, which a drawing knows from home.
std::string_view homeWayOf(std::string_view path) {
    const std::size_t start = path.rfind(win::kStartOfWay);
    return start == path.npos ? std::string_view() : path.substr(start);
}

/// Where the drawing was last saved. Empty for a plain path.
std::string_view lastFolderOf(std::string_view path) {
    const std::size_t start = path.find(win::kStartOfWay);
    return start == path.npos ? std::string_view() : path.substr(0, start);
}

std::optional<std::string> fileSeenFrom(const std::string& folder, std::string_view path) {
    auto seen = win::pathSeenFrom(folder, path);
    return seen && win::fileExists(*seen) ? seen : std::nullopt;
}

/// How many folders of this machine lead to both, whichever drives do.
std::ptrdiff_t foldersShared(std::string_view folder, std::string_view file) {
    const std::filesystem::path a = win::nativePath(folder).value_or("");
    const std::filesystem::path b = win::nativePath(file).value_or("");
    return std::distance(a.begin(), std::ranges::mismatch(a, b).in1);
}

}  // namespace

std::string XrefPath::plain() const {
    return readIn_.empty() ? path_ : win::fullPathFrom(readIn_, path_);
}

std::string XrefPath::locate() const {
    return seenFile().value_or(plain());
}

std::optional<std::string> XrefPath::seenFile() const {
    if (readIn_.empty()) {
        return std::nullopt;
    }
    if (auto fromHome = fileSeenFrom(readIn_, homeWayOf(path_))) {
        return fromHome;
    }
    // The shortest way. That by home may lead out of a job and back into it by its old name.
    return fileSeenFrom(readIn_, win::pathByWayOf(lastFolderOf(path_), path_));
}

bool XrefPath::isLeftBehind() const {
    const std::string file = plain();
    return !readIn_.empty() && !seenFile() && win::fileExists(file) &&
           foldersShared(readIn_, file) < foldersShared(lastFolderOf(path_), file);
}

std::string XrefPath::rememberedIn(const std::string& folder) const {
    const std::string file = win::fullPathFrom(folder, locate());
    if (!readIn_.empty() && !win::fileExists(file)) {
        return path_;
    }
    const std::string_view homeWay = homeWayOf(path_);
    const bool mayBeAway = !homeWay.empty() && win::equalsIgnoringCase(folder, readIn_) &&
                           !fileSeenFrom(readIn_, homeWay);
    return mayBeAway ? pathFromAway(homeWay, file) : win::pathByWayOf(folder, file);
}

/// By way of home, so that it holds where the drawing is now and where it was.
std::string XrefPath::pathFromAway(std::string_view homeWay, const std::string& file) const {
    const std::string home = path_.substr(0, path_.size() - homeWay.size());
    const std::string movedAlong = win::pathSeenFrom(readIn_, home).value_or(home);
    for (const std::string& present : {movedAlong, home}) {
        const std::string path = win::pathByWayOf(readIn_, present) + std::string(homeWay);
        if (win::equalsIgnoringCase(win::fullPath(path), file)) {
            return path;
        }
    }
    // It neither moved along nor stayed: the drawing had only been sent there.
    return win::pathByWayOf(readIn_, file);
}

void XrefPath::settleIn(const std::string& folder) {
    const auto seen = win::pathSeenFrom(folder, homeWayOf(path_));
    const bool isHere =
        seen && (win::equalsIgnoringCase(*seen, win::fullPath(path_)) || win::fileExists(*seen));
    path_ = isHere ? *seen : path_;
    readIn_ = isHere ? std::string() : folder;
}

void XrefPath::dwgOut(AcDbDwgFiler& filer) const {
    if (filer.filerType() != AcDb::kFileFiler) {
        filer.writeString(path_);
        filer.writeString(readIn_);
    } else {
        filer.writeString(isEmpty() ? path_ : rememberedIn(win::folderOf(drawingFileOf(filer))));
    }
}

void XrefPath::dwgIn(AcDbDwgFiler& filer) {
    filer.readString(path_);
    if (filer.filerType() != AcDb::kFileFiler) {
        filer.readString(readIn_);
    } else if (!isEmpty()) {
        settleIn(win::folderOf(drawingFileOf(filer)));
    }
}
