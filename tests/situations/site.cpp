/*
 * Sets up the drawings and projects that a job is played on, and turns the job's floor coordinates
 * into what the command line takes. The constructor connects the main drawing and alters its
 * catalogue before it makes the other two drawings, then restarts. Scripts go through `type`,
 * which fills in coordinates and kept handles and then runs the text; `edit` wraps that in a
 * switch to the layout's viewport if the site is set so.
 */
#include "tests/situations/site.h"

#include <cctype>
#include <cstdio>
#include <filesystem>

#include "drawing/coordinates/user_coordinates.h"
#include "platform/libraries/catalogue/catalogue.h"
#include "store/variable_ids.h"

namespace {

void makeUnlike(CatalogueContent& school) {
    for (SystemRow& system : school.systems) {
        system.name += " of the school";
        system.colours = {40, 50, 60};
    }
    // Renames rooms of the first floor alone, and needs at least one floor.
    for (RoomRow& room : school.floors.front().rooms) {
        room.name = "Classroom " + room.code;
    }
    for (SerieRow& serie : school.series) {
        for (auto& size : serie.sizes) {
            size.bendRd *= 1.5;
        }
    }
}

/// Unlike what a fitting takes where nothing tells.
void makeTelling(CatalogueContent& office) {
    for (SerieRow& serie : office.series) {
        if (serie.code == "SPIRO") {
            serie.deviceIdFormat = office.deviceIdFormats.front().id;
            for (SerieSizeRow& size : serie.sizes) {
                size.bendRd = 2;
            }
        }
    }
}

void moveProjectFiles(const std::filesystem::path& from, const std::filesystem::path& to) {
    std::filesystem::create_directories(to);
    for (const char* name : {"office.epj", "office.lin", "office.zpk"}) {
        // Throws if a file is missing, with the files before it already moved. The drawings
        // themselves stay in the folder.
        std::filesystem::rename(from / name, to / name);
    }
}

}  // namespace

Site::Site(const AcGeMatrix3d& floorToWorld) : floorToWorld_(floorToWorld) {
    // Unique ids are made of it, and would differ from play to play.
    project().variables().set(Var::kDrawingGuid, ustr(u"0123456789ABCDEF0123456789ABCDEF"));
    run("LAYOUT New Sheet\nLAYOUT Set Sheet\nMVIEW 10,10 280,200\nLAYOUT Set Model");
    connect(kDrawing, point(0, 0, 0), floorToWorld.xAxis());
    EXPECT_TRUE(Catalogue::current().change(makeTelling));
    makeOtherDrawings();
    restartAndOpen();
}

void Site::moveProjectAway() const {
    moveProjectFiles(driveC() / "p", driveC() / "elsewhere");
}

void Site::bringProjectBack() const {
    moveProjectFiles(driveC() / "elsewhere", driveC() / "p");
}

void Site::makeOtherDrawings() {
    run(formatText("NEW\nSAVEAS %s\nZIRNCONNECT %s 2 0,0,2800 1,0,0\nQSAVE", kUpperFloor,
                   kProjectFile));
    run("NEW");
    connect(kOtherProjectsDrawing, {}, AcGeVector3d::kXAxis, "C:\\q\\school.epj");
    // Has to follow the connect, as the change goes to the catalogue that is current.
    EXPECT_TRUE(Catalogue::current().change(makeUnlike));
}

AcGePoint3d Site::point(double x, double y, double z) const {
    return floorToWorld_ * AcGePoint3d(x, y, z);
}

AcGePoint3d Site::direction(double x, double y, double z) const {
    // A vector takes the turn of the floor but not its shift, so a unit direction stays one even
    // on a floor far from the origin.
    return AcGePoint3d::kOrigin + floorToWorld_ * AcGeVector3d(x, y, z);
}

request::Handle Site::last() {
    return modelSpaceEntities().last().handle().ascii();
}

std::string Site::typedFormOf(std::string_view floorCoordinates, bool isPoint) const {
    double x = 0;
    double y = 0;
    double z = 0;
    std::sscanf(std::string(floorCoordinates).c_str(), "%lf,%lf,%lf", &x, &y, &z);
    AcGePoint3d place = point(x, y, z);
    AcGePoint3d origin = point(0, 0, 0);
    wcsToUcs(place);
    wcsToUcs(origin);
    // Subtracting the converted origin takes out the shifts of both floor and UCS, which leaves a
    // pure direction.
    const AcGeVector3d typed = isPoint ? place.asVector() : place - origin;
    return formatText("%.17g,%.17g,%.17g", typed.x, typed.y, typed.z);
}

std::string Site::type(std::string_view lines) {
    // The whole script is translated before any of it runs. A UCS command in it therefore doesn't
    // affect the coordinates behind it, and a `$name` must have been kept by an earlier call.
    std::string script;
    for (std::size_t at = 0; at < lines.size();) {
        if (lines[at] == '[') {
            const std::size_t end = lines.find_first_of("]>", at);
            // `at` throws if the bracket is never closed.
            script += typedFormOf(lines.substr(at + 1, end - at - 1), lines.at(end) == ']');
            at = end + 1;
        } else if (lines[at] == '$') {
            std::string name;
            while (++at < lines.size() && std::isalnum(static_cast<unsigned char>(lines[at]))) {
                name += lines[at];
            }
            script += handles_.at(name);
        } else {
            script += lines[at++];
        }
    }
    return run(script);
}

void Site::edit(std::string_view lines) {
    if (editsThroughLayout_) {
        run("LAYOUT Set Sheet\nMSPACE");
    }
    type(lines);
    if (editsThroughLayout_) {
        run("LAYOUT Set Model");
    }
}
