// A planner who edits at random cannot tear a network.
//
// KORVEX_EDIT_SEEDS=500 tries that many seeds, and --gtest_filter=*/123 one of them. A failure
// prints the commands that lead to it from the drawing that the test begins with.

#include <algorithm>
#include <optional>
#include <set>

#include "project/edit_collectors.h"
#include "tests/editing/move/move_fixture.h"
#include "tests/editing/random/chance.h"
#include "tests/editing/random/invariants.h"

namespace {

constexpr int kUsualSeeds = 4;
// A run goes on until it has seen each kind of pass both accept and refuse.
constexpr int kLeastEdits = 200;
constexpr int kMostEdits = 1000;
constexpr double kLargestOffset = 300;
/// Above this many entities nothing more is inserted.
constexpr int kFullDrawing = 70;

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

class RandomEdits : public MoveFixture, public testing::WithParamInterface<int> {
protected:
    struct Edit {
        std::string command;
        std::string answers;
        bool mayLeaveGaps = false;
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
        labelOn(terminalOn(branch.branch, {1500, -1200, 0}), {1500, -1600, 0});
        labelOn(grille(branch.before, {600, 125, 0}), {600, 125, 0});
        grille(damped.after, {3125, 1800, 0});
        labelOn(damped.component, {3000, 1200, 0});
        labelOn(label(main.runs[3], {3800, 2400, 1400}), {3800, 2400, 1400});
        labelOn(branch.fitting, {1500, 0, 0});
        dimLine({{branch.after, {2200, 0, 0}}, {main.runs[3], {3600, 2400, 1400}}}, {2200, 0, 0});

        const Line wide = runWithDamper({0, 5000, 0}, {2400, 5000, 0}, spiro(200));
        const AcDbObjectId slant = network::run({2400, 5000, 0}, {3200, 5800, 400}, spiro(160));
        joint({2400, 5000, 0}, {wide.after, slant});
        terminalOn(wide.before, {0, 5000, 0}, 160);
        terminalOn(slant, {3200, 5800, 400});
        labelOn(wide.before, {500, 5000, 0});

        const Route flat =
            route({{0, -5000, 0}, {3600, -5000, 0}, {4800, -3800, 0}}, rectangular(400, 200));
        const Tee drop = tee(flat.runs[0], {1800, -5000, 0}, {1800, -5000, -1500}, spiro(160));
        cap(drop.before, {0, -5000, 0}, PartType::kOpenEnd);
        cap(flat.runs[1], {4800, -3800, 0});
        terminalOn(drop.branch, {1800, -5000, -1500});
        grille(drop.before, {800, -4800, 0});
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

        const Ids members{terminalOn(out.runs[1], {12400, 8000, 0}, 160), out.runs[1],
                          out.joints[0]};
        const auto mainPart = openForWrite<ZIRNPathwayObject>(terminal({14000, 8000, 0}));
        mainPart->setPackageParts(members);
        mainPart->setPackageBehaviour(PackageBehaviour::kMoveAll);
    }

    Edit nextEdit() {
        const Ids all = editable();
        const int kind = all.size() < 10 ? 19 : below(20);
        if (kind < 7) {
            const Ids ids = someOf(all);
            return {"MOVE", selection(ids) + "0,0,0 " + text(offset(oneOf(ids)))};
        }
        if (kind < 12) {
            const AcDbObjectId id = oneOf(all);
            const std::string corners = windowAround(id);
            return {"STRETCH", " \"\" " + corners + " 0,0,0 " + text(offset(id))};
        }
        if (kind < 14) {
            const Ids ids = someOf(all);
            const double angle = oneIn(2) ? 90.0 * (1 + below(3)) : within(180);
            const std::string base = text(placeOfAny(oneOf(ids)));
            return {"ROTATE", selection(ids) + base + formatText(" %.3f", angle)};
        }
        if (kind < 16) {
            const Ids ids = someOf(all);
            return {"MIRROR", selection(ids) + mirrorLine(ids) + " Yes", !areWholeNetworks(ids)};
        }
        if (kind < 18) {
            return {"ERASE", selection(someOf(all))};
        }
        if (kind < 19 || std::ssize(all) > kFullDrawing) {
            return {"OOPS", ""};
        }
        if (!all.empty() && oneIn(2)) {
            enter("WBLOCK C:\\p\\piece" + std::to_string(++pieces_) + " \"\" 0,0" +
                  selection(someOf(all)) + "No");
        }
        const std::string file = " *C:\\p\\piece" + std::to_string(oneIn(2) ? pieces_ : 0);
        const AcGeVector3d place{within(40000), within(40000), 0};
        const char* const scalesAndTurns[] = {"1 1 0",  "1 1 0",      "1 1 30",
                                              "-1 1 0", "1.5 1.5 90", "0.9 1.4 0"};
        return {"INSERT", file + " " + text(place) + " " + scalesAndTurns[below(6)]};
    }

    /// At times the planner pushes on, which is how runs get short and bends sharp.
    void editOnce() {
        if (!(pushing_ && !oneIn(8))) {
            edit_ = nextEdit();
            pushing_ = (edit_.command == "MOVE" || edit_.command == "STRETCH") && oneIn(4);
        }
        tryEdit(edit_);
    }

    /// Makes the edit, checks it, and at times takes it back.
    void tryEdit(const Edit& edit) {
        const Bytes before = filed_.empty() ? filedEntities() : std::move(filed_);
        enter(edit.command + edit.answers);
        filed_ = filedEntities();
        const bool changed = filed_ != before;
        if (passAnswer_) {
            (*passAnswer_ ? accepted : refusals).insert(edit.command);
        }
        ASSERT_THAT(flawsOfData(modelSpaceEntities()), IsEmpty());
        if (passAnswer_ == false || edit.command == "OOPS") {
            ASSERT_FALSE(changed) << "the drawing has changed";
        }

        const bool mayHaveGaps = changed && (edit.mayLeaveGaps || hasCrampedRun());
        if (!mayHaveGaps) {
            ASSERT_THAT(gaps(), IsEmpty());
        }
        pushing_ &= changed && !mayHaveGaps;
        if (mayHaveGaps || (changed && oneIn(edit.command == "ERASE" ? 2 : 6))) {
            enter("U");
            filed_ = filedEntities();
            ASSERT_TRUE(filed_ == before) << "U has not brought the drawing back";
        }
    }

    void enter(const std::string& line) {
        script += line + '\n';
        passAnswer_.reset();
        warn_reset();
        run(line);
        EXPECT_EQ(drawing().transactionManager()->numActiveTransactions(), 0);
        EXPECT_THAT(reports(), IsEmpty());
    }

    /// All but the floor origin.
    static Ids editable() {
        Ids ids = modelSpaceEntities();
        std::erase_if(ids, [](AcDbObjectId id) {
            return entityKindOf(openForRead(id).get()) == EntityKind::kFloorOrigin;
        });
        return ids;
    }

    std::string script;
    std::set<std::string> accepted;
    std::set<std::string> refusals;

private:
    int below(std::size_t count) { return chance_.below(count); }
    bool oneIn(int count) { return chance_.oneIn(count); }
    double within(double limit) { return limit * (below(2001) - 1000) / 1000; }
    AcDbObjectId oneOf(const Ids& ids) { return ids[below(ids.size())]; }

    template <class Triple>
    static std::string text(const Triple& value) {
        return formatText("%.9f,%.9f,%.9f", value.x, value.y, value.z);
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

    static bool areWholeNetworks(const Ids& ids) {
        const std::set<AcDbObjectId> chosen(ids.begin(), ids.end());
        return std::ranges::all_of(ids, [&](AcDbObjectId id) {
            const AcDbObjectPointer<ZIRNPathwayObject> part(id);
            return !part || std::ranges::all_of(part->connections(), [&](AcDbObjectId other) {
                return chosen.contains(other);
            });
        });
    }

    /// One entity, a stretch of a network, a scattering over one, or all of one; in any order.
    Ids someOf(const Ids& all) {
        Ids ids = around(oneOf(all));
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

    /// Along an axis, along that part, in the plan or in space. Some are as small as a slip of the
    /// hand, which the passes treat in ways of their own.
    AcGeVector3d offset(AcDbObjectId part) {
        const double limit = oneIn(5) ? (oneIn(3) ? 0.3 : 6) : kLargestOffset;
        AcGeVector3d offset{within(limit), within(limit), within(limit)};
        const AcDbObjectPointer<ZIRNPart> guide(part);
        switch (below(6)) {
            case 0:
                return {offset.x, 0, 0};
            case 1:
                return {0, offset.y, 0};
            case 2:
                return {0, 0, offset.z};
            case 3:
                return {offset.x, offset.y, 0};
            case 4:
                return guide ? guide->getXDirection() * offset.x : offset;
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
        const std::string first = text(centre + diagonal());
        return first + " " + text(centre - diagonal());
    }

    std::string mirrorLine(const Ids& ids) {
        const AcGePoint3d place = placeOfAny(oneOf(ids));
        const AcGePoint3d point = place + AcGeVector3d{within(300), within(300), -place.z};
        const AcGeVector3d ways[] = {{1000, 0, 0}, {0, 1000, 0}, {within(1000), 500, 0}};
        return text(point) + " " + text(point + ways[below(3)]);
    }

    const EditCollectorMakers unwatched_ = editCollectorMakers();
    Chance chance_{GetParam()};
    std::optional<bool> passAnswer_;
    int pieces_ = 0;
    Edit edit_;
    bool pushing_ = false;
    /// The drawing after the last command.
    Bytes filed_;
};

TEST_P(RandomEdits, KeepTheNetworksWhole) {
    drawNetworks();
    if (GetParam() % 2 != 0) {
        drawRarerParts();
    }
    if (GetParam() / 2 % 2 != 0) {
        drawEquipment();
    }
    reports().clear();
    ASSERT_THAT(flawsOfData(modelSpaceEntities()), IsEmpty());
    ASSERT_THAT(gaps(), IsEmpty());
    ASSERT_FALSE(hasCrampedRun());
    enter("WBLOCK C:\\p\\piece0 \"\" 0,0" + selection(editable()) + "No");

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
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomEdits, testing::Range(0, seedCount(kUsualSeeds)));
/// A refitted bend swings a run that nobody has moved, under its grille.
INSTANTIATE_TEST_SUITE_P(OnceFailed, RandomEdits, testing::Values(173));

}  // namespace
