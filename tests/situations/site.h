#pragma once

#include <functional>
#include <map>
#include <ostream>
#include <string>
#include <vector>

#include "platform/host/geometry/matrix.h"
#include "tests/support/product/product_fixture.h"
#include "tests/support/product/requests.h"

/// The building site of one play: a host of its own with the product, and these connected drawings.
/// `kDrawing` is open and empty. It has a layout "Sheet" with one viewport.
///
/// A job gives all places in floor coordinates, so that it can be played on any floor and under any
/// UCS. In the lines of a script, `[x,y,z]` is such a point, `[x,y,z>` such a direction, and
/// `$name` the handle that is kept under that name.
class Site : public LoadedProductFixture {
public:
    using LoadedProductFixture::kDrawing;
    /// Floor 2 of the same project.
    static constexpr char kUpperFloor[] = "C:\\p\\upper.dwg";
    /// Of a project with other rooms, colours and bend radii.
    static constexpr char kOtherProjectsDrawing[] = "C:\\q\\school.dwg";

    explicit Site(const AcGeMatrix3d& floorToWorld);

    // For jobs

    /// In world coordinates, as requests want them.
    AcGePoint3d point(double x, double y, double z) const;
    AcGePoint3d direction(double x, double y, double z) const;
    request::Handle& operator[](const std::string& name) { return handles_[name]; }
    /// The entity that was made last.
    static request::Handle last();

    /// Plays the lines, and answers what they print.
    std::string type(std::string_view lines);
    /// The same for lines that edit the model, which a planner may also do through the viewport
    /// of a layout.
    void edit(std::string_view lines);

    // For situations

    /// From now on `edit` works through the layout's viewport.
    void editThroughLayout() { editsThroughLayout_ = true; }
    /// Takes the project's files out of its folder, or puts them back.
    void moveProjectAway() const;
    void bringProjectBack() const;
    using LoadedProductFixture::drawing;
    using LoadedProductFixture::loadProduct;
    using LoadedProductFixture::modelSpaceEntities;
    using LoadedProductFixture::restartWithoutProduct;
    using LoadedProductFixture::saveAndRestart;

    const AcGeMatrix3d& floorToWorld() const { return floorToWorld_; }

private:
    void TestBody() override {}

    static void makeOtherDrawings();
    std::string typedFormOf(std::string_view floorCoordinates, bool isPoint) const;

    AcGeMatrix3d floorToWorld_;
    std::map<std::string, request::Handle> handles_;
    bool editsThroughLayout_ = false;
};

/// What a planner does in one go. It starts and ends on the model tab.
struct Step {
    const char* name;
    std::function<void(Site&)> play;
    bool needsCatalogue = false;
};
/// Of a step that makes parts, or asks the project for more than it has told the drawing.
inline constexpr bool kNeedsCatalogue = true;
using Steps = std::vector<Step>;

inline Steps operator+(Steps first, const Steps& second) {
    first.insert(first.end(), second.begin(), second.end());
    return first;
}

struct Job {
    const char* name;
    Steps (*steps)();
};

inline void PrintTo(const Job& job, std::ostream* out) {
    *out << job.name;
}

/// The table in jobs.cpp.
std::vector<Job> allJobs();

/// Ducts with riser, tee, damper and terminals, a radiator with its pipes, and labels: a start for
/// any job. It keeps the handles "riser", "main", "branch", "terminal", "farTerminal", "damper",
/// "radiator", "flow" and "label".
Steps buildOffice();

/// Cuts that office, and keeps the section up to date.
Steps makeAndUpdateSection();
/// Stubs, added products and running indexes.
Steps standEquipment();
