#include "platform/host/database/xref/xref_path.h"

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

std::optional<std::string> fileSeenFrom(const std::string& folder, std::string_view path) {
    auto seen = win::pathSeenFrom(folder, path);
    return seen && win::fileExists(*seen) ? seen : std::nullopt;
}

}  // namespace

std::string XrefPath::plain() const {
    return readIn_.empty() ? path_ : win::fullPathFrom(readIn_, path_);
}

std::string XrefPath::locate() const {
    if (readIn_.empty()) {
        return path_;
    }
    if (const auto fromHome = fileSeenFrom(readIn_, homeWayOf(path_))) {
        return *fromHome;
    }
    return fileSeenFrom(readIn_, path_).value_or(plain());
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
    const std::string path =
        win::pathByWayOf(readIn_, win::pathSeenFrom(readIn_, home).value_or(home)) +
        std::string(homeWay);
    return win::equalsIgnoringCase(win::fullPath(path), file) ? path : path_;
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
