/*
 * Gives tests temporary folders, the places of sources and binaries, and whole-file reading and
 * writing that throws on failure.
 */
#include "tests/support/folders.h"

#include <cstdlib>
#include <fstream>
#include <iterator>
#include <stdexcept>

namespace fs = std::filesystem;

TemporaryFolder::TemporaryFolder() {
    std::string pattern = fs::temp_directory_path() / "korvex-test-XXXXXX";
    // mkdtemp replaces the X's in place, so the pattern must be writable and afterwards holds the
    // real name.
    if (mkdtemp(pattern.data()) == nullptr) {
        throw std::runtime_error("cannot make " + pattern);
    }
    path_ = pattern;
}

TemporaryFolder::~TemporaryFolder() {
    // With an error code remove_all reports failure without throwing, which a destructor must not
    // do.
    std::error_code ignored;
    fs::remove_all(path_, ignored);
}

fs::path sourceFolder() {
    return KORVEX_SOURCE_DIR;
}

fs::path binaryFolder() {
    return fs::read_symlink("/proc/self/exe").parent_path();
}

std::string readWholeFile(const fs::path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream) {
        throw std::runtime_error("cannot read " + file.string());
    }
    return {std::istreambuf_iterator<char>(stream), {}};
}

void writeWholeFile(const fs::path& file, std::string_view bytes) {
    fs::create_directories(file.parent_path());
    std::ofstream stream(file, std::ios::binary);
    // Flushing before the check brings out errors that closing would swallow.
    if (!(stream << bytes).flush()) {
        throw std::runtime_error("cannot write " + file.string());
    }
}
