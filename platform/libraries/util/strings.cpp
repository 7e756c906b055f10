#include "platform/libraries/util/strings.h"

#include "platform/records/packed_fields.h"
#include "platform/windows/code_pages.h"

#include <algorithm>

namespace {

template <class Char>
std::size_t copyAndPad(std::span<Char> destination, std::basic_string_view<Char> fitting) {
    std::fill(std::copy(fitting.begin(), fitting.end(), destination.begin()), destination.end(),
              Char{});
    return fitting.size();
}

std::size_t roomForText(std::size_t size) {
    return size > 0 ? size - 1 : 0;
}

}  // namespace

ustr ustr::from8bit(std::string_view bytes, CodePage8 codePage) {
    return win::decode(bytes, static_cast<unsigned>(codePage));
}

astr ustr::to8bit(CodePage8 codePage) const {
    return win::encode(*this, static_cast<unsigned>(codePage));
}

astr TCHAR2utf8(std::u16string_view text) {
    return win::toUtf8(text);
}

ustr utf82TCHAR(std::string_view text) {
    return win::toUtf16(text);
}

astr TCHAR2char(std::u16string_view text) {
    return win::encode(text, win::kCodePageAnsi);
}

ustr char2TCHAR(std::string_view ansiBytes) {
    return win::decode(ansiBytes, win::kCodePageAnsi);
}

std::size_t QM_strcpy_s(std::span<char> destination, std::string_view source) {
    return copyAndPad(destination, cutAtCharacter(source, roomForText(destination.size())));
}

std::size_t QM_wcscpy_s(std::span<char16_t> destination, std::u16string_view source) {
    return copyAndPad(destination, cutAtCharacter(source, roomForText(destination.size())));
}

std::size_t gwmakesz(std::span<char> destination, std::string_view source) {
    return copyAndPad(destination, source.substr(0, roomForText(destination.size())));
}

int qm_wcsicmp(std::u16string_view first, std::u16string_view second) {
    return win::toLower(first).compare(win::toLower(second));
}
