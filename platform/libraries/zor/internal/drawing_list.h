#pragma once

#include <string>

#include "platform/libraries/catalogue/rows.h"
#include "platform/windows/code_pages.h"

/// The list of drawings of a project that is being changed.
class DrawingList {
public:
    /// `projectFolder` ends in a backslash.
    DrawingList(CatalogueContent& content, std::string projectFolder)
        : content_(content), folder_(std::move(projectFolder)) {}

    DrawingRow* find(const win::Text& drawingPath) const;
    DrawingRow* find(int number) const;

    /// Lists a drawing on that floor. It keeps the row that it has, else takes the one of `number`,
    /// else a new one: where that number is missing, or another drawing lies at its path.
    void enter(const win::Text& drawingPath, int number, int floorId);

    /// Drawings below the project's folder are listed from there, so that it can be moved.
    bool liesBelowFolder(const std::string& fullPath) const;

private:
    CatalogueContent& content_;
    std::string folder_;
};
