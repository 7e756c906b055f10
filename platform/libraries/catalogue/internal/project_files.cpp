/*
 * Locks a project and swaps its three files for new texts. `replaceFiles` asks `writingOrder` for
 * an order in which the three still parse together after each single write, writes those that
 * differ, and puts the earlier texts back if a write fails. Both the order and the way back rest
 * on `before`, so it must still be what the files hold: nothing may change them between
 * `readFiles` and `replaceFiles`.
 */
#include "platform/libraries/catalogue/internal/project_files.h"

#include <algorithm>
#include <chrono>
#include <ranges>
#include <thread>
#include <vector>

#include "platform/libraries/frame/call_log.h"
#include "platform/windows/files.h"

namespace {

using Order = std::array<std::size_t, 3>;

/// Whoever finds a new project finds its companions too.
constexpr Order kProjectFileLast = {0, 2, 1};

/// Whether the files can be read after each single write.
bool staysReadable(const Order& order, const CatalogueTexts& before, const CatalogueTexts& after) {
    CatalogueTexts texts = before;
    return std::ranges::all_of(order, [&](std::size_t file) {
        texts[file] = after[file];
        // The old and the new state pass without parsing; only mixtures of the two have to prove
        // themselves.
        return texts == before || texts == after || parseCatalogue(texts).has_value();
    });
}

Order writingOrder(const FileContents& before, const CatalogueTexts& after) {
    // One absent text is enough, which also makes the dereferences below valid.
    const bool isNew = !std::ranges::all_of(before, &std::optional<std::string>::has_value);
    if (isNew) {
        return kProjectFileLast;
    }
    const CatalogueTexts present = {*before[0], *before[1], *before[2]};
    // A file names rows of those before it only. So what is added goes in the first of these
    // orders, and what is removed in the last.
    Order order = {0, 1, 2};
    // Starting from the ascending order, this tries all six, with {2, 1, 0} as the last.
    do {
        if (staysReadable(order, present, after)) {
            return order;
        }
    } while (std::ranges::next_permutation(order).found);
    return kProjectFileLast;
}

void putBack(const std::string& path, const std::optional<std::string>& text) {
    // No earlier text means there was no file, so the new one is deleted.
    if (text ? !win::writeFile(path, *text) : !win::deleteFile(path)) {
        reportLibraryProblem(path + ": cannot be put back");
    }
}

}  // namespace

std::optional<win::FileLock> lockProject(const std::string& projectFile) {
    using Clock = std::chrono::steady_clock;
    constexpr auto kLongestWait = std::chrono::seconds(5);
    constexpr auto kPause = std::chrono::milliseconds(10);
    const auto deadline = Clock::now() + kLongestWait;
    while (true) {
        auto lock = win::FileLock::take(projectFile, win::FileLock::Kind::Exclusive);
        if (lock) {
            return lock;
        }
        // Looked at only after a failed try, so there is at least one.
        if (Clock::now() > deadline) {
            reportLibraryProblem(projectFile + ": is being changed by another program");
            return std::nullopt;
        }
        std::this_thread::sleep_for(kPause);
    }
}

FileContents readFiles(const CatalogueTexts& paths) {
    return {win::readFile(paths[0]), win::readFile(paths[1]), win::readFile(paths[2])};
}

bool replaceFiles(const CatalogueTexts& paths, const FileContents& before,
                  const CatalogueTexts& after) {
    std::vector<std::size_t> written;
    for (const std::size_t file : writingOrder(before, after)) {
        // An absent text equals no string, so a missing file is written even when its new text is
        // empty.
        if (after[file] == before[file]) {
            continue;
        }
        if (!win::writeFile(paths[file], after[file])) {
            reportLibraryProblem(paths[file] + ": cannot be written");
            for (const std::size_t each : written | std::views::reverse) {
                putBack(paths[each], before[each]);
            }
            return false;
        }
        written.push_back(file);
    }
    return true;
}
