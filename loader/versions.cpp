#include "loader/versions.h"

#include "loader/messages.h"
#include "loader/module_lists.h"
#include "platform/windows/modules.h"

namespace {

constexpr std::size_t kYearDigits = 4;
constexpr std::size_t kMonthDigits = 2;
constexpr std::size_t kRevisionDigits = 2;

std::string versionFunctionName(const std::string& fileName, bool enablerMode) {
    return win::toLower(fileName.substr(0, fileName.find('.'))) +
           (enablerMode ? "enabler_version_nmb" : "_version_nmb");
}

std::string_view takeFront(std::string_view& text, std::size_t count) {
    const std::string_view front = text.substr(0, count);
    text.remove_prefix(front.size());
    return front;
}

}  // namespace

bool checkModuleVersion(ModuleEntry& entry, bool enablerMode) {
    const std::string name = versionFunctionName(entry.fileName, enablerMode);
    auto* askVersion = win::findExport<int(int)>(entry.handle, name.c_str());
    if (!askVersion) {
        beepTwice();
        printLoaderMessage("\nerror - cannot read version number (%s) \n", name.c_str());
        return true;
    }
    // A module answers its own version, negated when that is not the expected one.
    entry.reportedVersion = askVersion(entry.expectedVersion);
    if (entry.reportedVersion < 0) {
        const auto expected = formatVersionNumber(entry.expectedVersion);
        const auto found = formatVersionNumber(-std::int64_t{entry.reportedVersion});
        beepTwice();
        printLoaderMessage("\n%s version error (%s <> %s)\n", entry.fileName.c_str(),
                           expected.value_or("").c_str(), found.value_or("").c_str());
    }
    return entry.reportedVersion > 0;
}

std::optional<std::string> formatVersionNumber(std::int64_t number) {
    const std::string digits = std::to_string(number);
    if (number < 0 || digits.size() < kYearDigits) {
        return std::nullopt;
    }
    std::string_view rest = digits;
    std::string text = std::string(takeFront(rest, kYearDigits)) + '.';
    const std::string_view month = takeFront(rest, kMonthDigits);
    text += month.starts_with('0') ? month.substr(1) : month;
    for (const char digit : takeFront(rest, kRevisionDigits)) {
        if (digit != '0') {
            text += static_cast<char>('a' + (digit - '0'));
        }
    }
    return text;
}
