#include "platform/host/database/xref/xref_path.h"

#include "platform/host/database/file/file_filer.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

std::string XrefPath::plain() const {
    return readIn_.empty() ? path_ : win::fullPathFrom(readIn_, path_);
}

std::string XrefPath::locate() const {
    const auto seen = readIn_.empty() ? std::nullopt : win::pathSeenFrom(readIn_, path_);
    return seen && win::fileExists(*seen) ? *seen : plain();
}

std::string XrefPath::rememberedIn(const std::string& folder) const {
    const std::string file = win::fullPathFrom(folder, locate());
    if (!readIn_.empty()) {
        const bool knowsAWay = path_ != plain();
        const bool mayBeAway = knowsAWay && win::equalsIgnoringCase(folder, readIn_);
        if (mayBeAway || !win::fileExists(file)) {
            return path_;
        }
    }
    return win::pathByWayOf(folder, file);
}

void XrefPath::settleIn(const std::string& folder) {
    const auto seen = win::pathSeenFrom(folder, path_);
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
