#include "platform/libraries/util/user_settings.h"

#include "platform/libraries/catalogue/internal/table_text.h"
#include "platform/libraries/util/texts.h"
#include "platform/windows/registry.h"

namespace {

constexpr double kUsualSewerFall = 16.0;
constexpr double kUsualSprinklerFall = 2.0;

/// A number of the user's key, whether that holds it as such or as text.
template <class Number>
Number userSetting(const char* name, Number fallback) {
    const auto key =
        win::RegistryKey::open(win::RegistryRoot::CurrentUser, "SOFTWARE\\Saldera\\Korvex");
    if (!key) {
        return fallback;
    }
    if (const auto number = key->dword(name)) {
        return static_cast<Number>(*number);
    }
    Number number{};
    return parseCell(key->text(name).value_or(""), number) ? number : fallback;
}

}  // namespace

int Reg_GetActiveLanguageID() {
    return userSetting("InterfaceLng", Qlg::kEnglish);
}

double Reg_GetSewerFall() {
    return userSetting("SewerFall", kUsualSewerFall);
}

double Reg_GetSprinklerFall() {
    return userSetting("SprinklerFall", kUsualSprinklerFall);
}
