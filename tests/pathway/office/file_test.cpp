// The office in drawing files: sound ones, older ones, newer ones and damaged ones.

#include <limits>
#include <random>

#include "parts/part_pick.h"
#include "platform/host/database/proxy.h"
#include "platform/host/editor/command_line.h"
#include "platform/host/graphics/pipeline.h"
#include "platform/host/graphics/svg.h"
#include "store/product_error.h"
#include "tests/pathway/office/office_fixture.h"
#include "tests/support/host/host_process.h"
#include "tests/support/host/stored_drawing.h"
#include "tests/support/product/property_text.h"
#include "tests/support/product/stream.h"

using namespace testing;

namespace {

/// Both from the first byte on that differs; empty when none does.
std::string differenceOf(const std::string& first, const std::string& second) {
    constexpr std::size_t kShown = 24;
    const std::size_t at = std::ranges::mismatch(first, second).in1 - first.begin();
    return first == second ? ""
                           : formatText("at %d of %d: ", int(at), int(first.size())) +
                                 PrintToString(first.substr(at, kShown)) + " against " +
                                 PrintToString(second.substr(at, kShown));
}

class OfficeFile : public OfficeFixture {
protected:
    OfficeFile() {
        for (const AcDbObjectId id : oneOfEachClass()) {
            openForWrite<ZIRNPart>(id)->setDescription(u"säätö");
            handles.push_back(id.handle());
        }
        for (const AcDbObjectId id : network::partsOfClass(ZIRNPathwayObject::desc())) {
            openForWrite<ZIRNPathwayObject>(id)->reloadSerieData();  // As opening will.
        }
        present(Presentation::kDoubleLine);
        run("QSAVE");
    }

    void expectSavedAs(StoredDrawing& expected) {
        run("QSAVE");
        StoredDrawing saved(kDrawing);
        for (const AcDbHandle handle : handles) {
            EXPECT_EQ(differenceOf(saved[handle].fields, expected[handle].fields), "")
                << saved[handle].storedClass.name;
        }
    }

    /// Of one part of each class.
    std::vector<AcDbHandle> handles;
};

TEST_F(OfficeFile, AnotherProcessDrawsAndSavesTheSame) {
    const std::string picture = svgOfView(drawing(), kPlan);
    StoredDrawing before(kDrawing);

    const HostRun other = runHostScript(
        "LOAD Korvex17.arx\nOPEN a.dwg\nSVGOUT a.svg Plan\nSAVEAS b.dwg\n", driveC() / "p");

    ASSERT_EQ(other.exitCode, 0) << other.output;
    EXPECT_TRUE(readWholeFile(driveC() / "p/a.svg") == picture) << other.output;
    StoredDrawing after("C:\\p\\b.dwg");
    for (const AcDbObjectId id : network::partsOfClass(ZIRNPart::desc())) {
        EXPECT_EQ(differenceOf(after[id.handle()].fields, before[id.handle()].fields), "")
            << network::typeOf(id);
    }
}

TEST_F(OfficeFile, InThePreviousReleasesLayoutComesBackEqual) {
    StoredDrawing current(kDrawing);
    {
        const PreviousReleaseScope scope;
        run("QSAVE");
    }
    StoredDrawing previous(kDrawing);
    for (const AcDbHandle handle : handles) {
        EXPECT_THAT(previous[handle].stream(), StartsWith(Stream().i16(20054).bytes()));
        EXPECT_THAT(previous[handle].stream(),
                    HasSubstr(Stream().text16("s\xE4\xE4t\xF6").bytes()));
    }

    restartAndOpen();

    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    EXPECT_EQ(field(idOf(handles.front()), "DD"), "Ø400");
    expectSavedAs(current);
}

TEST_F(OfficeFile, NewerAndCutPartsOpenAsProxiesAndAreSavedUnchanged) {
    using Damage = void (*)(StoredDrawing::Object&);
    const Damage newer = [](StoredDrawing::Object& part) {
        part.fields.replace(part.streamOffset(), 2, Stream().i16(20086).bytes());
    };
    const Damage cut = [](StoredDrawing::Object& part) {
        part.fields.resize(part.fields.size() - 3);
        std::erase_if(part.references, [&](const StoredReference& reference) {
            return reference.offset + sizeof(std::uint64_t) > part.fields.size();
        });
    };
    const StoredDrawing sound(kDrawing);
    for (const Damage damage : {newer, cut}) {
        StoredDrawing stored = sound;
        for (const AcDbHandle handle : handles) {
            damage(stored[handle]);
        }
        stored.writeTo(kDrawing);

        restartAndOpen();

        for (const AcDbHandle handle : handles) {
            EXPECT_TRUE(AcDbProxyEntity::cast(openForRead(idOf(handle)).get()))
                << stored[handle].storedClass.name;
        }
        recordView(drawing());
        for (const AcDbObjectId id : network::partsOfClass(ZIRNPathwayObject::desc())) {
            network::redimension(id);
        }
        expectSavedAs(stored);
    }
}

TEST_F(OfficeFile, PartsWrittenOutWithoutSomeNeighboursStayASoundNetwork) {
    const network::Tee& tee = office.supply.tees[1];
    std::string selection;
    for (const AcDbObjectId id : {tee.fitting, tee.after, tee.branch, office.supply.terminals[0],
                                  office.supply.damper, office.heating.radiator}) {
        selection += " Handle " + std::string(id.handle().ascii());
    }

    run("WBLOCK C:\\p\\part.dwg \"\" 0,0" + selection + " \"\" No");
    restartAndOpen("C:\\p\\part.dwg");

    EXPECT_THAT(network::workingDrawing(), IsSoundNetwork());
    EXPECT_EQ(network::typeOf(network::connectors().at(0)), PartType::kBend);
}

/// Overwrites a stretch of each part's stream with what readers and geometry dislike most.
class DamagedOffice : public OfficeFixture {
protected:
    std::string damaged(std::string stream) {
        static const std::string kPoisons[] = {
            Stream().zeros(2).bytes(),
            Stream().zeros(24).bytes(),
            Stream().i8(-1).bytes(),
            Stream().i16(-1).bytes(),
            Stream().i16(60).bytes(),
            Stream().i16(32767).bytes(),
            Stream().f64(1e300).bytes(),
            Stream().f64(std::numeric_limits<double>::quiet_NaN()).bytes()};
        // A class keeps its geometry at the start and the end; texts and styles lie between.
        constexpr std::size_t kHead = 130;
        constexpr std::size_t kTail = 280;
        const std::size_t place =
            random_() % 3 == 0   ? random_() % stream.size()
            : random_() % 3 == 0 ? random_() % kHead
                                 : stream.size() - 1 - random_() % std::min(kTail, stream.size());
        const std::string poison =
            kPoisons[random_() % std::size(kPoisons)].substr(0, stream.size() - place);
        return stream.replace(place, poison.size(), poison);
    }

    static Acad::ErrorStatus refile(AcDbObjectId id, const std::string& stream) {
        return Stream().raw(stream).readInto(*openForWrite(id));
    }

    static void drawListAndSnap(AcDbObjectId id) {
        recordEntity(id, kOblique);
        const auto part = openForRead<ZIRNPart>(id);
        part->list();
        takePrintedText();
        AcGePoint3d point = part->position();
        AcGePoint3dArray snaps;
        AcDbIntArray geometryIds;
        part->getOsnapPoints(AcDb::kOsModeNear, 0, point, point, {}, snaps, geometryIds);
        PartPick pick;
        part->isEditable(point, 10, -AcGeVector3d::kZAxis, pick, false, true);
    }

private:
    std::mt19937 random_{3};
};

TEST_F(DamagedOffice, NoStreamThatWasReadCrashesOrHangsAPartOrItsNeighbours) {
    constexpr int kRounds = 60;
    std::vector<AcDbObjectId> victims = oneOfEachClass();
    victims.insert(victims.end(), {office.supply.bend, office.supply.plug, office.extract.grille,
                                   office.heating.radiator});
    for (const AcDbObjectId victim : victims) {
        std::map<AcDbObjectId, std::string> sound{{victim, filedFields(*openForRead(victim))}};
        if (const AcDbObjectPointer<ZIRNPathwayObject> part(victim); part) {
            for (const AcDbObjectId neighbour : part->connections()) {
                sound[neighbour] = filedFields(*openForRead(neighbour));
            }
        }
        int accepted = 0;
        for (int round = 0; round < kRounds; ++round) {
            present(Presentation::kSingleLine + round % 3);
            if (refile(victim, damaged(sound[victim])) == Acad::eOk) {
                ++accepted;
                for (const auto& [id, stream] : sound) {
                    drawListAndSnap(id);
                    if (id != office.supply.accessory) {
                        network::redimension(id);
                    }
                }
            }
            for (const auto& [id, stream] : sound) {
                ASSERT_EQ(refile(id, stream), Acad::eOk);
            }
        }
        EXPECT_GT(accepted, kRounds / 4) << network::typeOf(victim);
    }
}

TEST_F(DamagedOffice, AReductionOnAPortThatIsNotThereStopsOnlyWhoAsksForThePorts) {
    for (const AcDbObjectId id :
         {office.supply.tees[0].fitting, office.supply.box, office.supply.terminals[0]}) {
        PortArray ports;
        const auto part = openForWrite<ZIRNPathwayObject>(id);
        SCOPED_TRACE(part->isA()->name());
        // No operation makes one: only a stream does.
        const_cast<std::vector<PortReduction>&>(part->getPortReductions())
            .assign(1, {.portIndex = 9});
        ASSERT_EQ(Stream().raw(filedFields(*part)).readInto(*part), Acad::eOk);
        EXPECT_THROW(part->getConnectionInfos(ports), BoundsError);
    }
    for (const AcDbObjectId id : network::partsOfClass(ZIRNPathwayObject::desc())) {
        EXPECT_NO_THROW(drawListAndSnap(id)) << network::typeOf(id);
    }
    for (const AcDbObjectId id : network::partsOfClass(ZIRNPathwayObject::desc())) {
        EXPECT_NO_THROW(network::redimension(id)) << network::typeOf(id);
    }
}

}  // namespace
