/*
 * Checks whether the modules of the product carry the versions expected of them, and writes
 * version numbers as text. For each row of the table the check looks up the loaded module, finds
 * its exported function and hands it the expected number; a negative answer marks a conflict,
 * which is printed with both numbers. The two exported functions give this module's own answer to
 * the same question.
 */
#include "shell/versions.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>

#include "drawing/text/messages.h"
#include "platform/libraries/frame/version_protocol.h"
#include "platform/windows/modules.h"
#include "platform/windows/ui/message_box.h"
#include "store/format_versions.h"

namespace {

using VersionFunction = int(int);

struct LibraryVersion {
    std::string_view fileName;
    // Rows that give only a file name expect this release.
    int expected = kLibraryRelease;
};

constexpr LibraryVersion kLibraries[] = {
    {"ZirnQbase.dll", 2005090},
    {"ZirnQgeom.dll", 2006010},
    {"ZirnQdraw.dll", 2005090},
    {"ZirnQmodel.dll", 2005090},
    {"ZPK124.DLL", 124},
    {"ZIRNUTIL.DLL"},
    {"ZIRNEPJ.DLL"},
    {"Tobrel2D.dll"},
    {"ZIRNA2D.DLL"},
    {"ZIRNPMV.DLL"},
    {"ZIRNSER.DLL"},
    {"ZIRNDUC.DLL"},
    {"ZIRNVENT.DLL"},
    {"ZIRNPIPE.DLL"},
};

/// Below the first a version has one digit behind its month, then two; from the second on it is no
/// date at all.
constexpr long long kFirstLongVersion = 2'999'999;
constexpr long long kFirstImpossibleVersion = 29'999'999;

// Tries two names made of the file name without its extension, in lower case: for "ZirnQbase.dll"
// first zirnqbase_version_nmb, then zirnqbaseenabler_version_nmb. Null when the module exports
// neither.
VersionFunction* findVersionFunction(HMODULE module, std::string_view fileName) {
    std::string stem(fileName.substr(0, fileName.rfind('.')));
    std::transform(stem.begin(), stem.end(), stem.begin(),
                   [](unsigned char letter) { return std::tolower(letter); });
    auto* function = win::findExport<VersionFunction>(module, (stem + "_version_nmb").c_str());
    return function
               ? function
               : win::findExport<VersionFunction>(module, (stem + "enabler_version_nmb").c_str());
}

}  // namespace

int qmtav16_version_nmb(int expected) {
    return answerVersion(ReleaseStamp::kCurrentRelease, expected);
}

int qmtavenabler_version_nmb(int expected) {
    return qmtav16_version_nmb(expected);
}

ustr versionText(int version) {
    // A conflicting answer comes in negated, so the sign is dropped.
    long long number = std::llabs(version);
    if (number >= kFirstImpossibleVersion) {
        number = 0;
    }
    // 20080501 is split by 100 into 200805 and 1, the older 2008050 by 10 into 200805 and 0.
    const int revisions = number < kFirstLongVersion ? 10 : 100;
    const long long yearAndMonth = number / revisions;
    ustr text = formatText(u"%04d.%02d", yearAndMonth / 100, yearAndMonth % 100);
    if (const long long revision = number % revisions; revision != 0) {
        // Revision 0 adds no letter, so the first letter in use is b.
        text += static_cast<char16_t>(u'a' + revision);
    }
    return text;
}

bool checkModuleVersion(std::string_view fileName, int expected) {
    const HMODULE module = win::moduleByName(fileName);
    if (!module) {
        return false;
    }
    VersionFunction* ask = findVersionFunction(module, fileName);
    if (!ask) {
        win::beep();
        printMessage("\nError in %s: module version number not available\n", fileName);
        return false;
    }
    // With 2005090 expected, an answer of -2006010 is printed as 2005.09 against 2006.01.
    if (const int answer = ask(expected); answer < 0) {
        win::beep();
        printMessage("\nError in %s : version conflict (%s <> %s)\n", fileName,
                     versionText(expected), versionText(answer));
    }
    return true;
}

void checkLibraryVersions() {
    for (const LibraryVersion& library : kLibraries) {
        checkModuleVersion(library.fileName, library.expected);
    }
}
