/*
 * Checks the smaller modules from outside: the archive functions and the application setting of
 * the common module, the COM server, and a set of libraries that must load under given names.
 * Functions are looked up in the loaded module rather than linked, so the exports themselves are
 * tested. Each archive test starts with two packed files from SetUp and extracts to C:\out. User
 * settings go through the registry, where the modules read them.
 */
#include <gmock/gmock.h>

#include "platform/host/editor/dynamic_linker.h"
#include "platform/siblings/com_server/com_server.h"
#include "platform/siblings/common/common_module.h"
#include "platform/windows/files.h"
#include "platform/windows/modules.h"
#include "platform/windows/registry.h"
#include "tests/support/host/host_fixture.h"

#define COMMON(name) win::findExport<decltype(name)>(win::moduleByName("DEVurize16.ved"), #name)

namespace {

using namespace testing;

// Creates the key if necessary, so a test can set a value that no one has stored before.
void setUserValue(const char* name, std::uint32_t value) {
    win::RegistryKey::create(win::RegistryRoot::CurrentUser, "SOFTWARE\\Saldera\\Korvex")
        ->setDword(name, value);
}

class CommonModule : public HostFixture {
protected:
    void SetUp() override {
        ASSERT_TRUE(acrxDynamicLinker()->loadModule("QMCommon17.arx"));
        writeWholeFile(driveC() / "p/työ.epj", project);
        writeWholeFile(driveC() / "p/työ.lin", "layers");
        // The temporary file already exists and is empty, so the first add uses kZipCreate to
        // begin an archive in it and the second kZipAdd to extend that.
        archive = win::toUtf16(win::createTemporaryFile("qmpb").value());
        ASSERT_TRUE(add(u"C:\\p\\työ.epj", kZipCreate) && add(u"C:\\p\\työ.lin", kZipAdd));
    }

    bool add(const char16_t* file, int mode) {
        return COMMON(ZipArchive_AddFileW)(archive.c_str(), u"", file, mode);
    }
    bool extract(const char16_t* entry) {
        return COMMON(ZipArchive_GetFileW)(archive.c_str(), entry, u"C:\\out");
    }

    // The zero byte before the end shows whether the content is treated as bytes; handled as a C
    // string it would lose its last part.
    const std::string project = std::string(50'000, 'x') + '\0' + "end";
    std::u16string archive;
};

TEST_F(CommonModule, HasAllItsExports) {
    for (const std::string_view name : kCommonModuleExports) {
        EXPECT_TRUE(win::procAddress(win::moduleByName("QMCommon17.arx"), name.data())) << name;
    }
}

TEST_F(CommonModule, PackedFilesAreListedByBaseNameAndComeBack) {
    EXPECT_FALSE(add(u"C:\\p\\missing.zpk", kZipAdd));

    // The size counts UTF-16 units with all zeros: 7 + 1 for each of the two names and 1 to end
    // the list, which makes 17. A buffer one unit shorter is refused.
    std::uint32_t size = 0;
    ASSERT_TRUE(COMMON(ZipArchive_GetFileListSizeW)(archive.c_str(), &size));
    std::u16string names(size, u'?');
    EXPECT_FALSE(COMMON(ZipArchive_GetFileListW)(archive.c_str(), names.data(), size - 1));
    EXPECT_TRUE(COMMON(ZipArchive_GetFileListW)(archive.c_str(), names.data(), size));
    EXPECT_EQ(names, std::u16string(u"työ.epj\0työ.lin\0\0", 17));

    EXPECT_TRUE(extract(u"työ.epj"));
    EXPECT_EQ(readWholeFile(driveC() / "out"), project);
}

TEST_F(CommonModule, AnUnpackedFileHasTheDateOfThePackedOne) {
    // ZIP stores times in steps of two seconds, so the odd second set below comes back as the even
    // one before it.
    constexpr std::time_t kEvenSecond = 1'209'643'202;
    win::setLastChangeTime(u"C:\\p\\työ.epj", win::fileTimeOf(kEvenSecond + 1));
    ASSERT_TRUE(add(u"C:\\p\\työ.epj", kZipAdd) && extract(u"työ.epj"));
    EXPECT_EQ(win::lastChangeTime(u"C:\\out"), win::fileTimeOf(kEvenSecond));
}

TEST_F(CommonModule, ADamagedEntryLeavesTheTargetAlone) {
    std::string bytes = win::readFile(archive).value();
    // The name first occurs in the header of its own entry, and 40 bytes further on, past the 8
    // bytes of the name, one bit is flipped.
    bytes.at(bytes.find("työ.epj") + 40) ^= 1;
    win::writeFile(archive, bytes);
    // An extraction that fails must not have emptied or replaced a file that was already there.
    writeWholeFile(driveC() / "out", "mine");

    EXPECT_FALSE(extract(u"työ.epj"));
    EXPECT_FALSE(extract(u"absent"));
    EXPECT_EQ(readWholeFile(driveC() / "out"), "mine");
}

TEST_F(CommonModule, TheActiveApplicationIsTheUsersSetting) {
    // Starting from -1 shows that the default is really written when the user has no setting.
    int application = -1;
    EXPECT_EQ(COMMON(commonPrj_selectApp)(&application), 0);
    EXPECT_EQ(application, kDesignApplication);
    setUserValue("ActiveApplication", kElectricalApplication);
    // The setting is read anew on each call, so the change takes effect without reloading the
    // module.
    COMMON(commonPrj_selectApp)(&application);
    EXPECT_EQ(application, kElectricalApplication);
}

using Libraries = HostFixture;

TEST_F(Libraries, TheComServerServesItsClassesWhileLoadedAndSwitchedOn) {
    HMODULE server = win::loadLibrary("ZirnComSrv.dll");
    CLSID classId;
    ComPtr<IUnknown> object;
    EXPECT_EQ(CLSIDFromProgID("ZirnComSrv.Korvex", classId), S_OK);
    EXPECT_EQ(CoCreateInstance(classId, object), S_OK);
    // Unloading withdraws the classes, so the id obtained before no longer creates an object.
    win::freeLibrary(server);
    EXPECT_EQ(CoCreateInstance(classId, object), REGDB_E_CLASSNOTREG);

    // The switch is set before the library is loaded again; with 0 the library loads but offers no
    // classes.
    setUserValue("RegisterComClasses", 0);
    server = win::loadLibrary("ZirnComSrv.dll");
    EXPECT_EQ(CLSIDFromProgID("ZirnComSrv.Drawing", classId), CO_E_CLASSSTRING);
    EXPECT_TRUE(win::freeLibrary(server));
}

TEST_F(Libraries, LoadUnderTheLoadersNamesAndTellTheirVersions) {
    // The number is the version with its sign turned, since the exported function returns it as a
    // negative value. A 0 is expected of libraries that do not export the function.
    const std::pair<std::string, int> libraries[] = {
        {"zirnqbase", 2005090}, {"zirnqdraw", 2005090}, {"tobrel2d", 20080500},
        {"zirnvent", 20080500}, {"zirnpmv", 20080500},  {"zirnzor", 20080500},
        {"zirnepj", 20080500},  {"msvcr70", 0},         {"msvcp70", 0},
        {"qmeui", 0},           {"zirnmrp", 0},         {"zirnspace", 0}};
    for (const auto& [stem, version] : libraries) {
        // Loading by the name in capitals shows that case does not matter, while the exported name
        // keeps the stem as written in the table.
        const HMODULE library = win::loadLibrary(win::toUpper(stem + ".dll"));
        auto* ask = win::findExport<int(int)>(library, (stem + "enabler_version_nmb").c_str());
        EXPECT_EQ(ask ? -ask(1) : 0, version) << stem;
        EXPECT_TRUE(win::freeLibrary(library)) << stem;
    }
}

}  // namespace
