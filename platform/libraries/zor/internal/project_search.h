#pragma once

// Which project a drawing belongs to. Whoever wants to know asks here.

#include <span>
#include <string>

#include "platform/libraries/catalogue/catalogue.h"
#include "platform/libraries/zor/drawing_of_project.h"
#include "platform/windows/file_watch.h"

void rememberProject(const std::string& projectFile);

struct ProjectSearch {
    /// Not open when the drawing has none.
    Catalogue project;
    /// Else it is a revision of a drawing of that project, or their folder was moved.
    bool isListed = false;
    /// The file of its project while that is refused. No other project takes its place.
    std::string damagedFile;
    /// Only for the user to choose. If there is a project of the name that the drawing remembers,
    /// which may be another's: that, or a nearer one that lists any drawing.
    std::string proposal;
    /// All that was looked at. Until one of them changes, another search would find the same.
    win::FileWatch watch;
};

/// Looks where the drawing remembers its project, in its folder and those above, and among the
/// user's projects. Of all these, those of the remembered name come first. The first one that lists
/// the drawing is its project.
///
/// Where none does, it is the first of that name that the drawing remembers, that lies in its
/// folder or above, or that lists a drawing of its number there. Other projects are never taken by
/// their name alone. Those in `passedOver` are not looked at.
ProjectSearch searchProjectOf(DrawingOfProject drawing,
                              std::span<const std::string> passedOver = {});
