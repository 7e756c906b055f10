#include "platform/host/database/xref/xref_path.h"

#include "platform/host/database/file/file_filer.h"
#include "platform/windows/files.h"
#include "platform/windows/paths.h"

namespace {

/// The end of such a path: what leads down to the file from the nearest folder above both it and
/// the drawing.
std::string_view wayDown(std::string_view rememberedPath) {
    return rememberedPath.substr(rememberedPath.rfind(".\\") + 2);
}

}  // namespace

std::string XrefPath::plain() const {
    return awayIn_.empty() ? path_ : win::fullPath(path_);
}

std::string XrefPath::locate() const {
    const auto seen = awayIn_.empty() ? std::nullopt : win::pathSeenFrom(awayIn_, path_);
    return seen && win::fileExists(*seen) ? *seen : plain();
}

std::string XrefPath::rememberedIn(const std::string& folder) const {
    const std::string file = win::fullPathFrom(folder, locate());
    const std::string made = win::pathByWayOf(folder, file);
    if (awayIn_.empty()) {
        return made;
    }
    // A drawing that lies as near to the file as when the path was made has only moved within its
    // job. One that lies farther off may come back, and then needs the path as it was.
    const bool isStillAway =
        win::equalsIgnoringCase(folder, awayIn_) && wayDown(made).size() > wayDown(path_).size();
    return isStillAway || !win::fileExists(file) ? path_ : made;
}

void XrefPath::settleIn(const std::string& folder) {
    const std::string home = win::fullPathFrom(folder, path_);
    const std::string seen = win::pathSeenFrom(folder, path_).value_or(home);
    const bool isAway = !win::equalsIgnoringCase(seen, home) && !win::fileExists(seen);
    awayIn_ = isAway ? folder : std::string();
    path_ = isAway ? path_ : seen;
}

void XrefPath::dwgOut(AcDbDwgFiler& filer) const {
    if (filer.filerType() != AcDb::kFileFiler) {
        filer.writeString(path_);
        filer.writeString(awayIn_);
    } else {
        filer.writeString(isEmpty() ? path_ : rememberedIn(win::folderOf(drawingFileOf(filer))));
    }
}

void XrefPath::dwgIn(AcDbDwgFiler& filer) {
    filer.readString(path_);
    if (filer.filerType() != AcDb::kFileFiler) {
        filer.readString(awayIn_);
    } else if (!isEmpty()) {
        settleIn(win::folderOf(drawingFileOf(filer)));
    }
}
