/*
 * Keeps each registry root as a text file and works on it as a map from key paths to maps of
 * values. Nothing is cached: reads go through `load`, and changes through `update`, which loads,
 * edits a copy and hands it to `store`. Keys are flat full paths, not a tree, so `below` works out
 * from the text which key lies under which. A damaged file stops `update` before it writes, while
 * reads see no keys.
 */
#include "platform/windows/registry.h"

#include <algorithm>
#include <iomanip>
#include <map>
#include <sstream>
#include <utility>
#include <variant>

#include "platform/windows/files.h"
#include "platform/windows/internal/state.h"
#include "platform/windows/paths.h"
#include "platform/windows/text.h"
#include "platform/windows/ui/user.h"

// The file of a root:
//
//     key "Software\\Maker"
//     dword "Count" 3
//     text "Name" "a \"quoted\" word"
//     end
//
// The last line tells a whole file from one that was cut.

namespace win {
namespace {

using Value = std::variant<std::uint32_t, std::string>;

// Orders both maps, so names that differ only in case share one entry, which keeps the spelling it
// was first given.
struct LessIgnoringCase {
    bool operator()(const std::string& a, const std::string& b) const {
        return toUpper(a) < toUpper(b);
    }
};

using Values = std::map<std::string, Value, LessIgnoringCase>;
using Keys = std::map<std::string, Values, LessIgnoringCase>;

/// Every look-up reads the file anew, but the same damage is worth only one message.
struct DamagedFiles {
    std::map<std::string, std::optional<std::string>> bytesByPath;
};

std::string fileOf(RegistryRoot root) {
    return settingsFolder() +
           (root == RegistryRoot::CurrentUser ? "current-user.registry" : "local-machine.registry");
}

std::string tidied(std::string path) {
    std::ranges::replace(path, '/', '\\');
    // "/Software/Maker/" ends up as "Software\Maker". With slashes alone, `npos + 1` is 0 and the
    // path becomes empty.
    path.erase(path.find_last_not_of('\\') + 1);
    return path.erase(0, path.find_first_not_of('\\'));
}

/// What follows `parent` in `path`; nothing when the path is not below it.
std::optional<std::string> below(const std::string& parent, const std::string& path) {
    std::size_t start = 0;
    // Skips as many steps as `parent` has: for "A\B" and "a\b\C\D" the rest starts at 4 and is
    // "C\D". Comparing whole steps keeps "A\BC\D" out. When the backslashes run out, `npos + 1` is
    // 0, so "A\B" is not below itself.
    for (auto steps = parent.empty() ? 0 : std::ranges::count(parent, '\\') + 1; steps; --steps) {
        if ((start = path.find('\\', start) + 1) == 0) {
            return std::nullopt;
        }
    }
    if (start > 0 && !equalsIgnoringCase(path.substr(0, start - 1), parent)) {
        return std::nullopt;
    }
    return path.substr(start);
}

/// False when the stream does not go on with an entry of this kind.
bool readEntry(std::istream& in, const std::string& kind, Keys& keys, Values*& current) {
    std::string name;
    std::string text;
    if (!(in >> std::quoted(name))) {
        return false;
    }
    if (kind == "key") {
        // The pointer stays valid while more keys are added, since a `std::map` does not move its
        // elements. A key that comes twice goes on filling the same values.
        current = &keys[name];
        return true;
    }
    // `std::quoted` also reads a bare word, so it serves for the number of a "dword" too.
    if (!current || !(in >> std::quoted(text))) {
        return false;
    }
    if (kind == "text") {
        (*current)[name] = text;
        return true;
    }
    const std::optional<std::uint32_t> number = strictNumber<std::uint32_t>(text);
    (*current)[name] = number.value_or(0);
    // An unknown kind fails here as well; what was stored for it is lost, as `load` drops all keys
    // on false.
    return kind == "dword" && number;
}

/// Nothing for a file that is there but cannot be used.
std::optional<Keys> load(RegistryRoot root) {
    const std::string file = fileOf(root);
    if (!fileExists(file)) {
        return Keys();
    }
    const std::string bytes = readFile(file).value_or("");
    std::istringstream in(bytes);
    Keys keys;
    Values* current = nullptr;
    std::streamoff position = 0;
    for (std::string kind; in >> kind;) {
        if (kind == "end") {
            return keys;
        }
        // Remembers where the current entry begins, for the message. At the end of the data
        // `tellg` would return -1, hence the size.
        position = in.eof() ? std::streamoff(bytes.size()) : std::streamoff(in.tellg());
        if (!readEntry(in, kind, keys, current)) {
            break;
        }
    }
    const auto line = std::count(bytes.begin(), bytes.begin() + position, '\n') + 1;
    // The remembered bytes are unset at first, so even an empty file is reported once, and again
    // only when its bytes have changed.
    if (std::exchange(internal::the<DamagedFiles>().bytesByPath[file], bytes) != bytes) {
        show(file + ", line " + std::to_string(line) +
             ": damaged or cut off; the file is not used");
    }
    return std::nullopt;
}

bool store(RegistryRoot root, const Keys& keys) {
    std::ostringstream out;
    for (const auto& [path, values] : keys) {
        out << "key " << std::quoted(path) << '\n';
        for (const auto& [name, value] : values) {
            if (const auto* text = std::get_if<std::string>(&value)) {
                out << "text " << std::quoted(name) << ' ' << std::quoted(*text) << '\n';
            } else {
                out << "dword " << std::quoted(name) << ' '
                    << std::to_string(std::get<std::uint32_t>(value)) << '\n';
            }
        }
    }
    out << "end\n";
    return createFolder(settingsFolder()) && writeFile(fileOf(root), out.str());
}

/// Reads the file anew for each change, so that those of other processes are kept.
template <class Change>
bool update(RegistryRoot root, Change change) {
    const std::optional<Keys> before = load(root);
    if (!before) {
        return false;
    }
    Keys after = *before;
    change(after);
    return after == *before || store(root, after);
}

template <class Type>
std::optional<Type> valueOf(RegistryRoot root, const std::string& path, const std::string& name) {
    // For a missing key, `[]` adds an empty entry to a temporary map only, so nothing reaches the
    // file.
    Values values = load(root).value_or(Keys())[path];
    const auto found = values.find(name);
    if (found == values.end() || !std::holds_alternative<Type>(found->second)) {
        return std::nullopt;
    }
    return std::get<Type>(found->second);
}

}  // namespace

std::optional<RegistryKey> RegistryKey::open(RegistryRoot root, const Text& path) {
    const RegistryKey key(root, tidied(path));
    // "Software\Maker" opens even if only "Software\Maker\Product" has an entry.
    const bool exists = std::ranges::any_of(load(root).value_or(Keys()), [&](const auto& entry) {
        return equalsIgnoringCase(entry.first, key.path_) || below(key.path_, entry.first);
    });
    return exists ? std::optional(key) : std::nullopt;
}

std::optional<RegistryKey> RegistryKey::create(RegistryRoot root, const Text& path) {
    const RegistryKey key(root, tidied(path));
    const bool exists = update(root, [&](Keys& keys) { keys.try_emplace(key.path_); });
    return exists ? std::optional(key) : std::nullopt;
}

std::optional<std::uint32_t> RegistryKey::dword(const Text& name) const {
    return valueOf<std::uint32_t>(root_, path_, name);
}

std::optional<std::string> RegistryKey::text(const Text& name) const {
    return valueOf<std::string>(root_, path_, name);
}

bool RegistryKey::setDword(const Text& name, std::uint32_t value) const {
    // Makes the key again if it was removed meanwhile, and replaces a value of either type.
    return update(root_, [&](Keys& keys) { keys[path_][name] = value; });
}

bool RegistryKey::setText(const Text& name, const Text& value) const {
    return update(root_, [&](Keys& keys) { keys[path_][name] = std::string(value); });
}

bool RegistryKey::remove() const {
    return update(root_, [&](Keys& keys) {
        keys.erase(path_);
        std::erase_if(keys,
                      [&](const auto& entry) { return below(path_, entry.first).has_value(); });
    });
}

std::vector<std::string> RegistryKey::subkeys() const {
    // Serves as a sorted set that ignores case: "Maker\A", "maker\B" and "Other" give two names.
    Keys children;
    for (const auto& [path, values] : load(root_).value_or(Keys())) {
        if (const auto rest = below(path_, path)) {
            children.try_emplace(rest->substr(0, rest->find('\\')));
        }
    }
    std::vector<std::string> names;
    for (const auto& [name, values] : children) {
        names.push_back(name);
    }
    return names;
}

}  // namespace win
