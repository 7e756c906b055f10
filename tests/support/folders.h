#pragma once

#include <filesystem>
#include <string>
#include <string_view>

/// A fresh, empty folder that is removed with all its content when the object goes.
class TemporaryFolder {
public:
    TemporaryFolder();
    ~TemporaryFolder();
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::filesystem::path& path() const { return path_; }
    std::filesystem::path operator/(std::string_view name) const { return path_ / name; }

private:
    std::filesystem::path path_;
};

/// The root of the checkout, for examples and files of expected results.
std::filesystem::path sourceFolder();

/// Where the host program, the libraries and the modules of this build lie.
std::filesystem::path binaryFolder();

/// All bytes of a file. Throws when it cannot be read.
std::string readWholeFile(const std::filesystem::path& file);

/// Writes a file and the folders that lead to it. Throws when that fails.
void writeWholeFile(const std::filesystem::path& file, std::string_view bytes);
