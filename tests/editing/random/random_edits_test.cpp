// A planner who edits at random cannot tear a network, whatever else is going on.
//
// KORVEX_EDIT_SEEDS=500 tries that many seeds, and --gtest_filter=*/123 one of them. A failure
// prints the commands that lead to it from the drawing that the test begins with.

#include <algorithm>
#include <optional>
#include <set>

#include "drawing/coordinates/user_coordinates.h"
#include "project/edit_collectors.h"
#include "tests/editing/move/move_fixture.h"
#include "tests/editing/random/chance.h"
#include "tests/editing/random/invariants.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/network_office.h"
#include "tests/support/product/requests.h"

namespace {

constexpr int kUsualSeeds = 4;
// A run goes on until it has seen each kind of pass both accept and refuse.
constexpr int kLeastEdits = 200;
constexpr int kMostEdits = 1000;
constexpr double kUsualOffset = 300;
/// Parts that travel further than their neighbours are long.
constexpr double kLargestOffset = 3000;
/// Above this many entities nothing more is inserted.
constexpr int kFullDrawing = 150;

/// Hands everything on to the product's collector, and notes what its pass answers.
class WatchedMove : public IMoveCollector {
public:
    WatchedMove(std::unique_ptr<IMoveCollector> real, std::optional<bool>& answer)
        : real_(std::move(real)), answer_(answer) {}

    bool recordObject(const AcDbObject& object) override { return real_->recordObject(object); }
    bool apply(bool mirror) override { return answer_.emplace(real_->apply(mirror)); }
    bool applyRotation() override { return answer_.emplace(real_->applyRotation()); }
    void refreshGraphics() override { real_->refreshGraphics(); }
    void restoreObjects() override { real_->restoreObjects(); }

private:
    std::unique_ptr<IMoveCollector> real_;
    std::optional<bool>& answer_;
};

class WatchedErase : public IEraseCollector {
public:
    WatchedErase(std::unique_ptr<IEraseCollector> real, std::optional<bool>& answer)
        : real_(std::move(real)), answer_(answer) {}

    void recordObject(const AcDbObject& object) override { real_->recordObject(object); }
    void markErased() override { real_->markErased(); }
    bool hasErased() const override { return real_->hasErased(); }
    AcDbObjectIdArray erased() const override { return real_->erased(); }
    bool apply(bool skipFloorOrigo) override {
        return answer_.emplace(real_->apply(skipFloorOrigo));
    }
    void undoErase() override { real_->undoErase(); }

private:
    std::unique_ptr<IEraseCollector> real_;
    std::optional<bool>& answer_;
};

/// What else may be going on while the planner edits.
struct Situation {
    const char* name;
    const char* lines = "";
    AcGePoint3d floorOrigin{};
    /// Some commands want the model tab.
    bool isInLayout = false;
};

const Situation kSituations[] = {
    {"nothing else"},
    {"a second drawing and project open",
     "NEW\nSAVEAS C:\\p\\b.dwg\nZIRNCONNECT C:\\p\\school.epj 1 0,0,0 1,0,0\nOPEN C:\\p\\a.dwg"},
    {"a layout current",
     "LAYOUT New Sheet\nLAYOUT Set Sheet\nMVIEW 10,10 280,200\nMSPACE\nZOOM Extents",
     {},
     true},
    {"a turned UCS", "UCS 3point 1000,2000,300 1800,2600,300 400,2800,300"},
    {"a raised floor", "", {12000, -7000, 5600}},
};

/// What commands that are no passes print when they have changed nothing.
constexpr std::string_view kRefusals[] = {"Not moved.", "Not resized.", "ITAVMovePart -1048"};
constexpr std::string_view kMadeInVain = "Made, but not connected.";

class RandomEdits : public MoveFixture, public testing::WithParamInterface<int> {
protected:
    struct Edit {
        std::string name;
        std::string line;
        /// It changes something or is refused; there is nothing in between.
        bool alwaysShows = false;
        /// It may change runs, but turns none of them round.
        bool keepsWays = false;
    };

    RandomEdits() {
        EditCollectorMakers& makers = editCollectorMakers();
        for (auto* maker : {&makers.move, &makers.stretch}) {
            *maker = [this, make = *maker] {
                return std::make_unique<WatchedMove>(make(), passAnswer_);
            };
        }
        makers.erase = [this, make = makers.erase] {
            return std::make_unique<WatchedErase>(make(), passAnswer_);
        };
    }
    ~RandomEdits() override { editCollectorMakers() = unwatched_; }

    /// Three, of which the last has no damper and can so be mirrored about any line.
    static void drawNetworks() {
        using namespace network;
        const Route main = route({{0, 0, 0},
                                  {3000, 0, 0},
                                  {3000, 2400, 0},
                                  {3000, 2400, 1400},
                                  {4400, 2400, 1400},
                                  {5400, 2400, 1400}});
        const Tee branch = tee(main.runs[0], {1500, 0, 0}, {1500, -1200, 0}, spiro(160));
        const Line damped = insert(damper({3000, 1200, 0}, spiro(250)), main.runs[1]);
        const AcDbObjectId narrow =
            network::run({5400, 2400, 1400}, {6400, 2400, 1400}, spiro(160));
        joint({5400, 2400, 1400}, {main.runs[4], narrow});
        cap(branch.before, {0, 0, 0});
        terminalOn(narrow, {6400, 2400, 1400}, 125);
        const AcDbObjectId outlet = terminalOn(branch.branch, {1500, -1200, 0});
        labelOn(outlet, {1500, -1600, 0});
        const AcDbObjectId mounted = grille(branch.before, {600, 125, 0});
        labelOn(mounted, {600, 125, 0});
        grille(damped.after, {3125, 1800, 0});
        labelOn(damped.component, {3000, 1200, 0});
        dimLine({{outlet, {1500, -1600, 0}},
                 {mounted, {600, 125, 0}},
                 {damped.component, {3000, 1200, 0}}},
                {1500, -1600, 0});
        labelOn(accessory(main.runs[3], {3800, 2400, 1400}), {3800, 2400, 1400});
        labelOn(branch.fitting, {1500, 0, 0});
        dimLine({{branch.after, {2200, 0, 0}}, {main.runs[3], {3600, 2400, 1400}}}, {2200, 0, 0});

        const Line wide = runWithDamper({0, 5000, 0}, {2400, 5000, 0}, spiro(200));
        const AcDbObjectId slant = network::run({2400, 5000, 0}, {3200, 5800, 400}, spiro(160));
        joint({2400, 5000, 0}, {wide.after, slant});
        terminalOn(wide.before, {0, 5000, 0}, 160);
        terminalOn(slant, {3200, 5800, 400});
        labelOn(wide.before, {500, 5000, 0});

        // So short that larger fittings find no room.
        const Route cramped =
            route({{0, 9000, 0}, {800, 9000, 0}, {800, 9600, 0}, {800, 9600, 500}}, spiro(160));
        cap(cramped.runs[0], {0, 9000, 0});
        terminalOn(cramped.runs[2], {800, 9600, 500});

        const Route flat =
            route({{0, -5000, 0}, {3600, -5000, 0}, {4800, -3800, 0}}, rectangular(400, 200));
        const Tee drop = tee(flat.runs[0], {1800, -5000, 0}, {1800, -5000, -1500}, spiro(160));
        cap(drop.before, {0, -5000, 0}, PartType::kOpenEnd);
        cap(flat.runs[1], {4800, -3800, 0});
        terminalOn(drop.branch, {1800, -5000, -1500});
        grille(drop.before, {800, -4800, 0});
        grille(drop.after, {3150, -4800, 0});
        grille(main.runs[1], {3125, 300, 0});
        network::accessory(branch.after, {2700, 0, 0});
        dimLine({{drop.before, {500, -5000, 0}}, {drop.after, {2600, -5000, 0}}}, {500, -5000, 0});
    }

    /// A cross, a collar, parts that touch without a run between them, and pipes with a valve.
    static void drawRarerParts() {
        using namespace network;
        const AcGePoint3d centre{10000, 0, 0};
        Ids arms;
        for (const AcGeVector3d& way :
             {AcGeVector3d(3000, 0, 0), {-1500, 0, 0}, {0, 1500, 0}, {0, -1500, 0}}) {
            arms.push_back(network::run(centre, centre + way, spiro(way.x != 0 ? 250 : 200)));
        }
        joint(centre, arms);
        cap(arms[0], {13000, 0, 0});
        const AcDbObjectId side = network::run({11500, 0, 0}, {11500, 1200, 0}, spiro(125));
        labelOn(collar(arms[0], side), {11500, 0, 0});
        terminalOn(side, {11500, 1200, 0});
        const AcDbObjectId last = network::run({12800, 0, 0}, {12800, -900, 0}, spiro(100));
        collar(arms[0], last);
        cap(last, {12800, -900, 0});
        labelOn(network::accessory(arms[3], {10000, -1300, 0}), {10000, -1300, 0});
        cap(arms[1], {8500, 0, 0});
        cap(arms[2], {10000, 1500, 0});

        const AcDbObjectId bend = cap(arms[3], {10000, -1500, 0}, PartType::kOpenEnd);
        const AcDbObjectId outlet = terminal({10700, -1500, 0}, spiro(160));
        openForWrite<ZIRNPathwayDevice>(outlet)->connectAtPoint(bend, AcGeVector3d::kXAxis,
                                                                portOf(outlet));
        openForWrite<ZIRNPathwayConnector>(bend)->connectAtPoint(outlet, AcGeVector3d::kXAxis);
        redimension(bend);

        const Route pipes =
            route({{9000, -5000, 0}, {10000, -5000, 0}, {10000, -5000, 600}}, steelPipe(20));
        const Line shut = insert(valve({9500, -5000, 0}, steelPipe(15)), pipes.runs[0]);
        cap(shut.before, {9000, -5000, 0});
        cap(pipes.runs[1], {10000, -5000, 600});
    }

    /// A box, a radiator, and a package that moves and goes as one.
    static void drawEquipment() {
        using namespace network;
        const AcDbObjectId plenum = box({10000, 6000, 0}, 800, 800, 600);
        const Route out = route({{10400, 6000, 0}, {12400, 6000, 0}, {12400, 8000, 0}});
        const AcDbObjectId in =
            network::run({9600, 6000, 0}, {7600, 6000, 0}, rectangular(400, 200));
        linkToBox(plenum, out.runs[0]);
        linkToBox(plenum, in);
        redimension(plenum);
        cap(in, {7600, 6000, 0});
        grille(in, {8600, 6200, 0});
        grille(out.runs[0], {11200, 6000, -125});

        const AcDbObjectId heater = radiator({-5000, 0, 500});
        const Route flow =
            route({{-4700, 0, 700}, {-4000, 0, 700}, {-4000, 0, 2000}}, steelPipe(15));
        const AcDbObjectId back = network::run({-4700, 0, 300}, {-3500, 0, 300},
                                               steelPipe(15).ofType(SystemType::kHeatingReturn));
        linkToDevice(heater, flow.runs[0]);
        linkToDevice(heater, back);
        cap(flow.runs[1], {-4000, 0, 2000});
        cap(back, {-3500, 0, 300});
        drawRiser();

        const Ids members{terminalOn(out.runs[1], {12400, 8000, 0}, 160), out.runs[1],
                          out.joints[0]};
        const auto mainPart = openForWrite<ZIRNPathwayObject>(terminal({14000, 8000, 0}));
        mainPart->setPackageParts(members);
        mainPart->setPackageBehaviour(PackageBehaviour::kMoveAll);
    }

    /// From a main in the floor past the centre of its radiator, and through two valves.
    static void drawRiser() {
        using namespace network;
        const AcDbObjectId heater = radiator({-5000, 3000, 500});
        const Tee riser = tee(network::run({-7000, 3000, 0}, {-3000, 3000, 0}, steelPipe(20)),
                              {-4700, 3000, 0}, {-4700, 3000, 700}, steelPipe(15));
        cap(riser.before, {-7000, 3000, 0});
        cap(riser.after, {-3000, 3000, 0});
        linkToDevice(heater, riser.branch);
        const Line lower = insert(valve({-4700, 3000, 300}), riser.branch);
        insert(valve({-4700, 3000, 500}), lower.after);
    }

    /// Insulated ducts, a flow node, and a radiator with both its pipes.
    static void drawOffice() {
        const network::Office::Heating heating = network::office().heating;
        network::cap(heating.flowPipe, {9600, 600, 100});
        network::cap(heating.returnPipe, {9600, 950, 300});
    }

    /// Whether the edit is one of the host's, behind which a pass follows.
    static bool isFollowed(const Edit& edit) {
        return edit.name == "MOVE" || edit.name == "ROTATE" || edit.name == "MIRROR" ||
               edit.name.ends_with("STRETCH");
    }

    Edit nextEdit() {
        const Ids all = editable();
        if (all.size() < 10) {
            return insertion(all);
        }
        const int kind = below(33);
        if (kind < 8) {
            const Ids ids = someOf(all);
            return {"MOVE", "MOVE" + selection(ids) + "0,0,0 " + typed(offset(chance_.oneOf(ids)))};
        }
        if (kind < 13) {
            const AcDbObjectId id = chance_.oneOf(all);
            if (const AcDbObjectPointer<ZIRNPathwaySegment> run(id); run && oneIn(2)) {
                const AcGePoint3d end = oneIn(2) ? run->startPoint() : run->endPoint();
                return {"GRIP_STRETCH", "GRIP_STRETCH" + selection({id}) + typed(end) + " " +
                                            typed(end + offset(id))};
            }
            return {"STRETCH", "STRETCH \"\" " + windowAround(id) + " 0,0,0 " + typed(offset(id))};
        }
        if (kind < 15) {
            const Ids ids = someOf(all);
            const double angle = oneIn(2) ? 90.0 * (1 + below(3)) : within(180);
            const std::string base = typed(placeOfAny(chance_.oneOf(ids)));
            return {"ROTATE", "ROTATE" + selection(ids) + base + formatText(" %.3f", angle)};
        }
        if (kind < 17) {
            const Ids ids = someOf(all);
            return {"MIRROR", "MIRROR" + selection(ids) + mirrorLine(ids) + " Yes"};
        }
        if (kind < 19) {
            return {"ERASE", "ERASE" + selection(someOf(all))};
        }
        if (kind < 20) {
            return oneIn(2) && std::ssize(all) < kFullDrawing ? insertion(all)
                                                              : Edit{"OOPS", "OOPS"};
        }
        if (kind < 24) {
            return resizing(chance_.oneOf(network::runs()));
        }
        if (kind < 25) {
            return equipmentSizing();
        }
        if (kind < 26) {
            return anotherProduct();
        }
        const AcDbObjectId part = chance_.oneOf(network::partsOfClass(ZIRNPathwayObject::desc()));
        if (kind < 27 && !situation_.isInLayout) {
            return {"ZIRNRAISE",
                    "ZIRNRAISE" + selection({part}) + formatText("%.3f", 1 + std::abs(reach())),
                    true};
        }
        if (kind < 30 || situation_.isInLayout) {
            return request(someOf(all));
        }
        return cut(chance_.oneOf(network::runs()));
    }

    /// Mostly one edit of the first drawing. At times the planner goes on from there, or pushes on
    /// in the same way, which is how runs get short and bends sharp.
    void editOnce() {
        if (!isPushing_) {
            edit_ = nextEdit();
        }
        tryEdit(edit_);
        if (HasFailure()) {
            return;
        }
        const int length = static_cast<int>(states_.size()) - 1;
        const bool goesOn =
            length == 1 ? oneIn(4) : length > 1 && length < kLongestChain && !oneIn(8);
        isPushing_ = goesOn && (edit_.name == "MOVE" || edit_.name == "STRETCH") && !oneIn(4);
        if (!goesOn) {
            goBack();
        }
    }

    void tryEdit(const Edit& edit) {
        const Ways ways = waysOfRuns();
        const LeaderGaps leaders = leaderGaps(modelSpaceEntities());
        const std::string shown = edit.name == "Cut" ? picture() : "";
        const Places places = placesBesideRuns();
        const std::string printed = enter(edit.line);
        if (printed.find(kMadeInVain) != printed.npos) {
            enter("U");
            ASSERT_EQ(difference(states_.back(), filedEntities()), "");
            return;
        }
        const auto saysSo = [&](std::string_view refusal) {
            return printed.find(refusal) != printed.npos;
        };
        const bool isRefused =
            passAnswer_ == false || !takenBoxes_.empty() || std::ranges::any_of(kRefusals, saysSo);
        (isRefused ? refusals : accepted).insert(edit.name);
        Bytes filed = filedEntities();
        const std::string change = difference(states_.back(), filed);
        const bool changed = !change.empty();
        ASSERT_THAT(flawsOfData(modelSpaceEntities()), IsEmpty());
        ASSERT_THAT(flawsOfShape(), IsEmpty());
        if (isRefused || edit.name == "OOPS") {
            ASSERT_EQ(change, "");
        }
        if (isRefused) {
            ASSERT_TRUE(tellsReason(printed)) << "no reason in " << printed;
        } else {
            ASSERT_TRUE(changed || !edit.alwaysShows) << "nothing has happened: " << printed;
        }
        if (edit.name == "Cut") {
            ASSERT_THAT(change, Not(HasSubstr("lacks")));
        }
        const Ways now = waysOfRuns();
        ASSERT_THAT(turnedBranches(ways, now), IsEmpty());
        if (edit.keepsWays) {
            ASSERT_THAT(turnedRuns(ways, now), IsEmpty());
        }
        LeaderGaps leadersNow = leaderGaps(modelSpaceEntities());
        if (!isFollowed(edit)) {
            // A leader on a run may begin where a fitting or damper stands now.
            std::erase_if(leadersNow, [](const auto& leader) {
                return !AcDbObjectPointer<ZIRNPathwayDevice>(leader.first.second) &&
                       !AcDbObjectPointer<ZIRNAccessory>(leader.first.second);
            });
        }
        // Another product is written also where a lock holds the part's label.
        if (edit.name != "Product" || !hasLocks_) {
            ASSERT_THAT(strayLeaders(leaders, leadersNow), IsEmpty());
        }
        if (!changed && edit.name == "INSERT") {
            // Of a piece of which nothing can stay, U may find a step or not.
            states_ = {std::move(filed)};
        } else if (changed) {
            states_.push_back(std::move(filed));
        }
        // What had to make room for a tee or a damper does not come back, and a fitting beside a
        // run on a locked layer may get another shape.
        if (edit.name == "Cut" && changed && !hasLocks_ && placesBesideRuns() == places) {
            constexpr std::string_view kMade = "ITAVCreatePart 0 ";
            const std::string handle = printed.substr(printed.find(kMade) + kMade.size());
            takeOutAgain(handle.substr(0, handle.find('\n')), shown);
        }
    }

    /// Where grilles and accessories stand.
    using Places = std::map<AcDbObjectId, AcGePoint3d>;
    static Places placesBesideRuns() {
        Places places;
        for (const AcDbObjectId run : network::runs()) {
            AcDbObjectIdArray ids;
            openForRead<ZIRNPathwayObject>(run)->getAttachedDevices(ids);
            openForRead<ZIRNPathwayObject>(run)->getAttachedAccessories(ids);
            for (const AcDbObjectId id : ids) {
                places[id] = placeOf(id);
            }
        }
        return places;
    }

    /// What a cut puts in, ERASE takes out without a trace.
    void takeOutAgain(const std::string& part, const std::string& shownBefore) {
        enter("ERASE H " + part + " \"\"");
        ASSERT_EQ(picture(), shownBefore);
        enter("U");
        ASSERT_EQ(difference(states_.back(), filedEntities()), "");
    }

    /// The handles of what differs; empty for equal drawings.
    static std::string difference(const Bytes& expected, const Bytes& found) {
        std::string handles;
        const auto compare = [&](const Bytes& some, const Bytes& others, const char* without) {
            for (const auto& [id, bytes] : some) {
                const auto other = others.find(id);
                if (other == others.end()) {
                    handles += without + id.handle().ascii();
                } else if (&some == &expected && other->second != bytes) {
                    handles += " changed " + id.handle().ascii();
                }
            }
        };
        compare(expected, found, " lacks ");
        compare(found, expected, " has also ");
        return handles;
    }

    /// To the first drawing, by one U for each change.
    void goBack() {
        if (states_.size() > 1 && oneIn(4)) {
            enter("U");
            enter("REDO");
            ASSERT_EQ(difference(states_.back(), filedEntities()), "") << "after REDO";
        }
        while (states_.size() > 1) {
            enter("U");
            states_.pop_back();
            ASSERT_EQ(difference(states_.back(), filedEntities()), "") << "after U";
        }
        script.clear();
    }

    std::string enter(const std::string& line) {
        script += line + '\n';
        passAnswer_.reset();
        warn_reset();
        const std::string printed = run(line);
        takenBoxes_ = takeBoxes();
        EXPECT_EQ(drawing().transactionManager()->numActiveTransactions(), 0);
        // What commands and dialogs print is reported too.
        std::erase_if(reports(), [&](const std::string& report) {
            return printed.find(report) != printed.npos;
        });
        EXPECT_THAT(reports(), IsEmpty());
        return printed;
    }

    std::string picture() {
        std::string lines = run("DRAWLIST Plan");
        reports().clear();
        return lines;
    }

    /// In a message box, in the list of warnings, or on the command line.
    bool tellsReason(const std::string& printed) const {
        for (int number = 0; number < warn_count(); ++number) {
            if (warn_at(number)->text() != TextId::kCommandAborted.text()) {
                return true;
            }
        }
        const std::vector<std::string> lines = linesOf(printed);
        return !takenBoxes_.empty() ||
               (lines.size() > 1 && lines.back().starts_with("Not moved")) ||
               printed.find("-1048") != printed.npos;
    }

    /// All but the floor origin.
    static Ids editable() {
        Ids ids = modelSpaceEntities();
        std::erase_if(ids, [](AcDbObjectId id) {
            return entityKindOf(openForRead(id).get()) == EntityKind::kFloorOrigin;
        });
        return ids;
    }

    void beginFrom() { states_ = {filedEntities()}; }

    /// One of six, which no edit may change.
    void lockSome() {
        Chance chance(GetParam());
        Ids ids = editable();
        std::erase_if(ids, [&](AcDbObjectId) { return !chance.oneIn(6); });
        run("LAYER New Kept \"\"\nCHPROP" + selection(ids) +
            "LAyer Kept \"\"\nLAYER LOck Kept \"\"");
    }

    std::string script;
    std::set<std::string> accepted;
    std::set<std::string> refusals;

private:
    static constexpr int kLongestChain = 12;

    int below(std::size_t count) { return chance_.below(count); }
    bool oneIn(int count) { return chance_.oneIn(count); }
    double within(double limit) { return limit * (below(2001) - 1000) / 1000; }

    template <class Triple>
    static std::string text(const Triple& value) {
        return formatText("%.9f,%.9f,%.9f", value.x, value.y, value.z);
    }
    /// As the user enters it.
    static std::string typed(AcGePoint3d point) {
        wcsToUcs(point);
        return text(point);
    }
    static std::string typed(AcGeVector3d vector) {
        wcsToUcsVector(vector);
        return text(vector);
    }

    static AcGePoint3d placeOfAny(AcDbObjectId id) {
        const AcDbObjectPointer<ZIRNPart> part(id);
        return part ? part->position() : openForRead<ZIRNDimLine>(id)->position();
    }

    /// What is linked to the entity, the nearest first.
    static Ids around(AcDbObjectId start) {
        Ids ids{start};
        for (std::size_t index = 0; index < ids.size(); ++index) {
            for (const AcDbObjectId id : linksOf(ids[index])) {
                if (std::ranges::find(ids, id) == ids.end()) {
                    ids.push_back(id);
                }
            }
        }
        return ids;
    }

    /// One entity, a stretch of a network, a scattering over one, or all of one; in any order.
    Ids someOf(const Ids& all) {
        Ids ids = around(chance_.oneOf(all));
        const int kind = below(4);
        if (kind < 2) {
            ids.resize(kind == 0 ? 1 : 1 + below(std::min<std::size_t>(ids.size(), 8)));
        }
        for (std::size_t count = ids.size(); count > 1; --count) {
            std::swap(ids[count - 1], ids[below(count)]);
        }
        if (kind == 2) {
            ids.resize(1 + below(ids.size()));
        }
        return ids;
    }

    /// Some are as small as a slip of the hand, which the passes treat in ways of their own.
    double reach() {
        if (oneIn(5)) {
            return within(oneIn(3) ? 0.3 : 6);
        }
        return within(oneIn(3) ? kLargestOffset : kUsualOffset);
    }

    /// Along an axis, along that part, in the plan or in space.
    AcGeVector3d offset(AcDbObjectId part) {
        const double limit = reach();
        AcGeVector3d offset{within(limit), within(limit), within(limit)};
        const AcDbObjectPointer<ZIRNPart> guide(part);
        switch (below(6)) {
            case 0:
                return {limit, 0, 0};
            case 1:
                return {0, limit, 0};
            case 2:
                return {0, 0, limit};
            case 3:
                return {offset.x, offset.y, 0};
            case 4:
                return guide ? guide->getXDirection() * limit : offset;
            default:
                return offset;
        }
    }

    std::string windowAround(AcDbObjectId id) {
        const AcGePoint3d centre = placeOfAny(id);
        const double reach = oneIn(2) ? 500 : 3000;
        const auto diagonal = [&] {
            return AcGeVector3d{50 + std::abs(within(reach)), 50 + std::abs(within(reach)), 0};
        };
        const std::string first = typed(centre + diagonal());
        return first + " " + typed(centre - diagonal());
    }

    std::string mirrorLine(const Ids& ids) {
        const AcGePoint3d place = placeOfAny(chance_.oneOf(ids));
        const AcGePoint3d point = place + AcGeVector3d{within(300), within(300), -place.z};
        const AcGeVector3d ways[] = {{1000, 0, 0}, {0, 1000, 0}, {within(1000), 500, 0}};
        return typed(point) + " " + typed(point + chance_.oneOf(ways));
    }

    /// Of the first drawing, or of a piece of the present one.
    Edit insertion(const Ids& all) {
        std::string file = "C:\\p\\first";
        std::string lines;
        if (!all.empty() && oneIn(2)) {
            file = "C:\\p\\piece" + std::to_string(++pieces_);
            lines = "WBLOCK " + file + " \"\" 0,0" + selection(someOf(all)) + "No\n";
        }
        const AcGeVector3d place{within(40000), within(40000), 0};
        const char* const scalesAndTurns[] = {"1 1 0",  "1 1 0",      "1 1 30",
                                              "-1 1 0", "1.5 1.5 90", "0.9 1.4 0"};
        return {"INSERT", lines + "INSERT *" + file + " " + text(place) + " " +
                              chance_.oneOf(scalesAndTurns)};
    }

    Edit resizing(AcDbObjectId id) {
        const auto run = openForRead<ZIRNPathwaySegment>(id);
        const int present = run->getDuctSize().first;
        std::string serie = "SPIRO";
        std::string size;
        if (serieKindOf(run->baseSystemType()) == SerieKind::kPipe) {
            constexpr int kSizes[] = {15, 20, 25, 32, 50, 80};
            serie = "STEEL";
            size = std::to_string(chance_.oneOf(kSizes));
        } else if (oneIn(3)) {
            const char* const sizes[] = {"200x100", "400x200", "600x300"};
            serie = "RECT";
            size = chance_.oneOf(sizes);
        } else {
            constexpr int kSizes[] = {100, 125, 160, 200, 250, 315, 400, 500};
            size = std::to_string(chance_.oneOf(kSizes));
        }
        return {"Size",
                "SELECT" + selection({id}) + "\nZIRNPPX\nbutton Size\nfield serie = " + serie +
                    "\nfield size = " + size + "\nbutton OK\nbutton OK",
                !size.starts_with(std::to_string(present)), true};
    }

    /// Other dimensions for a box or a radiator; where there is neither, another size for a run.
    Edit equipmentSizing() {
        Ids ids = network::partsOfClass(ZIRNPathwayBox::desc());
        for (const AcDbObjectId id : network::partsOfClass(ZIRNPathwayDevice::desc())) {
            if (network::typeOf(id) == PartType::kRadiator && !situation_.isInLayout) {
                ids.push_back(id);
            }
        }
        if (ids.empty()) {
            return resizing(chance_.oneOf(network::runs()));
        }
        const AcDbObjectId id = chance_.oneOf(ids);
        if (network::typeOf(id) == PartType::kRadiator) {
            const char* const codes[] = {"\"\" \"\"", "\"\" \"\"", "303 304", "301 304"};
            return {"ZIRNRADSIZE",
                    "ZIRNRADSIZE" + selection({id}) +
                        formatText("%d %d ", 300 + below(1500), 200 + below(1200)) +
                        chance_.oneOf(codes),
                    true, true};
        }
        std::string lines;
        for (const char* const name : {"length", "width", "height"}) {
            if (oneIn(2)) {
                lines += formatText("field %s = %d\n", name, 200 + below(oneIn(3) ? 4000 : 1200));
            }
        }
        return {"Apply",
                "SELECT" + selection({id}) + "\nZIRNPPX\n" + lines + "button Apply\nbutton OK",
                false, true};
    }

    /// For a terminal; where there is none, another size for a run.
    Edit anotherProduct() {
        Ids terminals = network::partsOfClass(ZIRNPathwayDevice::desc());
        std::erase_if(terminals, [](AcDbObjectId id) {
            const auto device = openForRead<ZIRNPathwayDevice>(id);
            return device->isSegmentMounted() || device->partType() == PartType::kRadiator;
        });
        if (terminals.empty()) {
            return resizing(chance_.oneOf(network::runs()));
        }
        const char* const products[] = {"ATD-R-100", "ATD-R-125", "ATD-R-160"};
        return {"Product",
                "SELECT" + selection({chance_.oneOf(terminals)}) +
                    "\nZIRNPPX\nfield product = " + chance_.oneOf(products) +
                    formatText("\nfield collarLength = %d\nbutton OK", below(301)),
                false, true};
    }

    /// With or without a turn.
    Edit request(const Ids& ids) {
        const AcDbObjectId guide = chance_.oneOf(ids);
        const AcGePoint3d place = placeOfAny(guide);
        std::string handles;
        for (const AcDbObjectId id : ids) {
            handles += ' ' + id.handle().ascii();
        }
        const auto frame = [](const char* name, const AcGePoint3d& point,
                              const std::string& direction) {
            return formatText("<%s><Position><WCS>%.6f %.6f %.6f</WCS></Position>%s</%s>\n", name,
                              point.x, point.y, point.z, direction, name);
        };
        const char* const turns[] = {"0 1 0", "0 -1 0", "-1 0 0", "1 1 0", "0 0 1"};
        const std::string turn =
            oneIn(2) ? ""
                     : formatText("<Direction><WCS>%s</WCS></Direction>", chance_.oneOf(turns));
        return {"ITAVMovePart", "ITAV ITAVMovePart <<END\n<MovePart><PartList>" + handles +
                                    "</PartList>\n" + frame("FromPosition", place, "") +
                                    frame("ToPosition", place + offset(guide), turn) +
                                    "</MovePart>\nEND"};
    }

    /// Puts a damper into a run, or leads a branch off it.
    Edit cut(AcDbObjectId id) {
        const auto run = openForRead<ZIRNPathwaySegment>(id);
        const request::Handle main = id.handle().ascii();
        const AcGePoint3d place =
            run->startPoint() + (run->endPoint() - run->startPoint()) * (below(101) / 100.0);
        request::Xml wanted = request::damper(250, place, main);
        if (!oneIn(3)) {
            constexpr int kDucts[] = {100, 125, 160, 200, 250};
            const request::Xml kind = serieKindOf(run->baseSystemType()) == SerieKind::kPipe
                                          ? request::steelPipe(15, run->baseSystemType())
                                          : request::spiro(chance_.oneOf(kDucts));
            const AcGeVector3d up = run->direction();
            const AcGeVector3d ways[] = {up, -up, up.crossProduct(run->getXDirection())};
            const AcGePoint3d end = place + chance_.oneOf(ways) * (200 + below(1500));
            wanted = request::duct(kind, request::on(main, place), request::at(end));
        }
        return {"Cut", "ITAV ITAVCreatePart <<END\n" + wanted + "\nEND", false, true};
    }

protected:
    const Situation& situation_ = kSituations[GetParam() % std::size(kSituations)];
    const bool hasLocks_ = GetParam() / 16 % 2 != 0;

private:
    const EditCollectorMakers unwatched_ = editCollectorMakers();
    Chance chance_{GetParam()};
    std::optional<bool> passAnswer_;
    std::vector<std::string> takenBoxes_;
    int pieces_ = 0;
    Edit edit_;
    bool isPushing_ = false;
    /// The first drawing, and behind it what each change has made of it.
    std::vector<Bytes> states_;
};

/// The streams of all parts, as the drawing's file has them.
std::map<std::string, std::string> storedParts(const std::string& path) {
    std::map<std::string, std::string> parts;
    for (const StoredDrawing::Object& object : StoredDrawing(path).objects) {
        if (object.storedClass.name.starts_with("ZIRNPathway")) {
            parts[object.handle.ascii()] = object.fields;
        }
    }
    return parts;
}

TEST_P(RandomEdits, KeepTheNetworksWhole) {
    if (situation_.floorOrigin != AcGePoint3d()) {
        run("NEW");
        connect("C:\\p\\upper.dwg", situation_.floorOrigin, AcGeVector3d::kYAxis);
    }
    drawNetworks();
    if (GetParam() % 2 != 0) {
        drawRarerParts();
    }
    if (GetParam() / 2 % 2 != 0) {
        drawEquipment();
    }
    if (GetParam() / 4 % 2 != 0) {
        drawOffice();
    }
    reports().clear();
    enter("WBLOCK C:\\p\\first \"\" 0,0" + selection(editable()) + "No\nQSAVE");
    run(situation_.lines);
    if (hasLocks_) {
        lockSome();
    }
    reports().clear();
    ASSERT_THAT(flawsOfData(modelSpaceEntities()), IsEmpty());
    ASSERT_THAT(flawsOfShape(), IsEmpty());
    SCOPED_TRACE(situation_.name);

    script.clear();
    beginFrom();
    const auto everyPass = testing::IsSupersetOf({"MOVE", "STRETCH", "ROTATE", "MIRROR"});
    const auto hasSeenAll = [&] {
        return testing::Value(accepted, everyPass) && testing::Value(refusals, everyPass);
    };
    for (int count = 0; count < (hasSeenAll() ? kLeastEdits : kMostEdits); ++count) {
        EXPECT_NO_THROW(editOnce());
        ASSERT_FALSE(HasFailure()) << "seed " << GetParam() << ", after\n" << script;
    }
    EXPECT_THAT(accepted, everyPass);
    EXPECT_THAT(refusals, everyPass);

    const std::string path = curDoc()->fileName();
    run("QSAVE");
    const auto stored = storedParts(path);
    restartAndOpen(path);
    EXPECT_THAT(flawsOfData(modelSpaceEntities()), IsEmpty());
    EXPECT_THAT(flawsOfShape(), IsEmpty());
    run("SAVEAS C:\\p\\again.dwg");
    EXPECT_TRUE(storedParts("C:\\p\\again.dwg") == stored) << "after\n" << script;
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomEdits, testing::Range(0, seedCount(kUsualSeeds)));
/// A MOVE that changes nothing left a step of U; a duct swings a little away from a grille on a
/// locked layer; the leader of a label beyond the end of its duct went further off with each
/// lengthening; a window over the middle and a face of a box moved that face twice; a duct that its
/// branch had bent by a hair stayed cut when that was erased; a request turned parts away from a
/// label on a locked layer, and a label away from such a part.
INSTANTIATE_TEST_SUITE_P(OnceFailed, RandomEdits,
                         testing::Values(60, 208, 320, 398, 200, 309, 441));

}  // namespace
