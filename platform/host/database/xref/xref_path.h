#pragma once

#include <optional>
#include <string>
#include <string_view>

class AcDbDwgFiler;

/// Where the file of an external reference is. A drawing file tells by one path both where that
/// was at the last save and how it was seen from the drawing (`win::pathByWayOf`), so that drawings
/// which are moved or copied together find each other. One that was saved away from home tells a
/// second way, from there to its home: "C:\job\old\.\..\vent\.\..\heat\ground.dwg".
class XrefPath {
public:
    XrefPath() = default;
    /// One that is relative counts from the folder of the drawing, wherever that is saved.
    explicit XrefPath(std::string_view path) : path_(path) {}

    bool isEmpty() const { return path_.empty(); }
    /// Without the way from the drawing. Asks no disk.
    std::string plain() const;
    /// The file as seen from the drawing, else the one at the full path, be it there or not.
    std::string locate() const;
    /// The file is only at its full path, and the drawing has left the folder in which both lay
    /// when it was saved. So it may be another job's, as in a copy where the files have new names.
    bool isLeftBehind() const;

    /// A drawing file gets the path that is right for its own folder. Other filers are for this
    /// process, and lose nothing.
    void dwgOut(AcDbDwgFiler& filer) const;
    void dwgIn(AcDbDwgFiler& filer);

private:
    std::optional<std::string> seenFile() const;
    std::string rememberedIn(const std::string& folder) const;
    std::string pathFromAway(std::string_view homeWay, const std::string& file) const;
    void settleIn(const std::string& folder);

    std::string path_;
    /// The folder of the drawing from which `path_` was read, unless the file was found as seen
    /// from there. Then the drawing may only be away from home, and will need the path as it is.
    std::string readIn_;
};
