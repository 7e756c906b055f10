/*
 * Answers questions about the series and insulations of the open project by looking up a row in
 * the current catalogue and turning one of its fields into the form that the caller wants. Series
 * are found through ser_findSerie and their sizes through sizeRowOf, so an unknown code ends as an
 * empty text, 0, -1 or nothing. Insulation keys are also built here, from an insulation's number
 * and the thickness that it has at a size. No row is kept between calls, so an answer follows the
 * catalogue that is current at that moment.
 */
#include "platform/libraries/ser/zirn_ser.h"

#include "platform/libraries/catalogue/catalogue.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

namespace {

// The member pointer chooses the column, so the callers share one null check.
ustr serieText(SerieKind kind, std::string_view code, std::string SerieRow::*text) {
    const SerieRow* serie = ser_findSerie(kind, code);
    return serie ? utf82TCHAR(serie->*text) : ustr();
}

/// An empty row for an unknown series.
const SerieSizeRow& sizeRowOf(SerieKind kind, std::string_view code, auto size) {
    // Static because a reference is returned, which must outlive the call. Its default values are
    // what the size functions answer for an unknown code.
    static const SerieSizeRow none;
    const SerieRow* serie = ser_findSerie(kind, code);
    return serie ? serie->sizeRow(size) : none;
}

ustr insulationText(SerieKind kind, const SerieKey& key, std::string InsulationRow::*text) {
    const InsulationRow* insulation = Catalogue::current().insulation(kind, key);
    return insulation ? utf82TCHAR(insulation->*text) : ustr();
}

}  // namespace

const SerieRow* ser_findSerie(SerieKind kind, std::string_view code) {
    return Catalogue::current().serie(kind, code);
}

int ser_indexOfSerie(SerieKind kind, std::string_view code) {
    const auto series = Catalogue::current().seriesOf(kind);
    // The search compares with the pointer that the lookup gave, not with the code. The position
    // therefore counts from 0 among the series of this kind only.
    const auto found = std::ranges::find(series, ser_findSerie(kind, code));
    return found == series.end() ? -1 : static_cast<int>(found - series.begin());
}

std::optional<ustr> ser_serieId(SerieKind kind, std::string_view code) {
    const SerieRow* serie = ser_findSerie(kind, code);
    // An unknown series gives nothing, which a caller can tell from a known series whose id is
    // empty.
    return serie ? std::optional(utf82TCHAR(serie->id)) : std::nullopt;
}

ustr ser_serieName(SerieKind kind, std::string_view code) {
    return serieText(kind, code, &SerieRow::name);
}

ustr ser_productText(SerieKind kind, std::string_view code) {
    return ser_serieName(kind, code);
}

ustr ser_fittingText(SerieKind kind, std::string_view code, char partType) {
    const SerieRow* serie = ser_findSerie(kind, code);
    if (!serie) {
        return {};
    }
    // The first rule for the part type wins. A series without a rule for it answers with its bare
    // name and no comma.
    const auto rule = std::ranges::find(serie->fittings, partType, &FittingRuleRow::type);
    return utf82TCHAR(rule == serie->fittings.end() ? serie->name
                                                    : rule->text + ", " + serie->name);
}

ustr ser_descriptionText(SerieKind kind, std::string_view code) {
    return serieText(kind, code, &SerieRow::nationalCode);
}

int ser_continuousFlag(SerieKind kind, std::string_view code) {
    const SerieRow* serie = ser_findSerie(kind, code);
    return serie && serie->continuous ? 1 : 0;
}

int ser_serieDeviceIdFormat(SerieKind kind, std::string_view code) {
    const SerieRow* serie = ser_findSerie(kind, code);
    return serie ? serie->deviceIdFormat : 0;
}

double ser_innerDiameter(SerieKind kind, std::string_view code, int firstDimension) {
    return sizeRowOf(kind, code, firstDimension).innerDiameter;
}

double ser_outerDiameter(SerieKind kind, std::string_view code, int firstDimension) {
    return sizeRowOf(kind, code, firstDimension).outerDiameter;
}

int ser_nominalSize(SerieKind kind, std::string_view code, int firstDimension) {
    return sizeRowOf(kind, code, firstDimension).size.first;
}

// A run must hold the fittings at both its ends, whether its size is locked or not.
int vyl_serie_get_min_len(SerieKind kind, std::string_view code, SizeTriple size,
                          int /*lockFlags*/) {
    // Rounded up, since the cast alone would cut off the fraction: a fitOnLength of 40.3 gives
    // 80.6 and so 81, where 80 would be too short for both fittings.
    return static_cast<int>(std::ceil(2 * sizeRowOf(kind, code, size).fitOnLength));
}

double ser_ductArea(std::string_view code, SizeTriple size) {
    // The series only decides whether there is an answer. The area comes from the size as given,
    // so no row of the series is consulted.
    if (!ser_findSerie(SerieKind::kDuct, code)) {
        return 0;
    }
    // A double, so that the products are not formed in integers. A duct of 400 x 200 gives 80000,
    // a round one of 200 gives 200 * 200 * pi / 4, about 31416.
    const double first = size.first;
    return size.isRectangular() ? first * size.second : first * first * std::numbers::pi / 4;
}

ustr zptube_userfield1(int systemType, std::string_view code, int firstDimension) {
    return utf82TCHAR(sizeRowOf(serieKindOf(systemType), code, firstDimension).userField1);
}

SizeTriple ser_completeSize(SerieKind kind, std::string_view code, SizeTriple size) {
    // Rectangular sizes, sizes whose second value is already there and sizes without a first value
    // pass through unchanged.
    if (size.isRectangular() || size.second != 0 || size.first == 0) {
        return size;
    }
    // For a duct this is the size itself, whose second value is 0 here, so the maximum below takes
    // the diameter: 125 gets 125 as its second value. A pipe of 20 whose row lists 22 gets 22. The
    // maximum also keeps the second value from falling below the first when the row lists a
    // smaller one.
    const SizeTriple listed = kind == SerieKind::kDuct ? size : sizeRowOf(kind, code, size).size;
    size.second = std::max(+size.first, +listed.second);
    return size;
}

std::optional<ustr> ser_insulationName(SerieKind kind, const SerieKey& key) {
    const InsulationRow* insulation = Catalogue::current().insulation(kind, key);
    return insulation ? std::optional(utf82TCHAR(insulation->name)) : std::nullopt;
}

ustr ser_insulationProductText(SerieKind kind, const SerieKey& key) {
    const std::optional<ustr> name = ser_insulationName(kind, key);
    // The thickness is joined to the name as a whole number, so a name "Wool" with thickness 30
    // gives "Wool 30". The unary plus hands the format a plain number instead of the record's
    // field.
    return name ? formatText(u"%s %d", *name, +key.thickness) : ustr();
}

ustr ser_insulationNationalCode(SerieKind kind, const SerieKey& key) {
    return insulationText(kind, key, &InsulationRow::nationalCode);
}

ustr ser_insulationMaterial(SerieKind kind, const SerieKey& key) {
    return insulationText(kind, key, &InsulationRow::material);
}

ustr ser_insulationUserCode(SerieKind kind, const SerieKey& key) {
    return insulationText(kind, key, &InsulationRow::userCode);
}

std::optional<InsulationStyle> zpinsu_find_STB(SerieKind kind, const SerieKey& key) {
    const InsulationRow* insulation = Catalogue::current().insulation(kind, key);
    if (!insulation) {
        return std::nullopt;
    }
    return InsulationStyle{utf82TCHAR(insulation->linetype), insulation->lineweight,
                           insulation->colour};
}

SerieKey ser_insulationKey(SerieKind kind, int insulationId, SizeTriple size) {
    const InsulationRow* insulation = Catalogue::current().insulation(insulationId);
    SerieKey key;
    // An insulation that belongs to the other kind is treated like an unknown one: the thickness
    // stays as the empty key has it.
    if (insulation && insulation->kind == kind) {
        key.thickness = static_cast<std::int16_t>(insulation->thicknessFor(size));
    }
    // The id is written only after the thickness has made the key an insulated one. The result is
    // thus either a full key or an empty one, never an id without a thickness.
    if (key.isInsulated()) {
        key.id = std::to_string(insulationId);
    }
    return key;
}

// Only the id of the given key is read. An id without leading digits makes atoi give 0, so the
// lookup then asks for insulation number 0.
SerieKey ser_completeInsulationKey(SerieKind kind, SizeTriple size, const SerieKey& key) {
    // Nine digits at most, which an int holds.
    return ser_insulationKey(kind, std::atoi(key.id.str().substr(0, 9).c_str()), size);
}
