// What the project builds with: series, insulations and products.

#include <algorithm>
#include <iterator>
#include <vector>

#include "api/attributes/project/project_attributes.h"
#include "api/attributes/project/project_query.h"
#include "api/last_error.h"
#include "platform/libraries/duc/zirn_duc.h"
#include "platform/libraries/ser/project_lists.h"
#include "platform/libraries/ser/zirn_ser.h"
#include "platform/libraries/zpk/zpk124.h"

namespace {

using enum ProjectQuery::Refusal;

astr twoDecimals(double number) {
    return formatText("%0.2f", number);
}

/// A round duct goes by its diameter, a pipe by its DN.
astr nameOf(SizeTriple size) {
    const int first = size.first;
    return size.isRectangular() ? formatText("%dx%d", first, int{size.second})
                                : formatText("%d", first);
}

void getSerieSize(ProjectQuery& query, const SerieRow& serie) {
    if (const std::optional<int> position = query.enter(serie.sizes.size())) {
        const SerieSizeRow& row = serie.sizes[*position];
        query.answer({{"name", nameOf(row.size)},
                      {"bend_r_d", twoDecimals(row.bendRd)},
                      {"fitonlength", twoDecimals(row.fitOnLength)},
                      {"din", twoDecimals(row.innerDiameter)},
                      {"dout", twoDecimals(row.outerDiameter)},
                      {"dnvalve", twoDecimals(row.valveDn)}});
    }
}

void getFittingRule(ProjectQuery& query, const SerieRow& serie) {
    if (const std::optional<int> position = query.enter(serie.fittings.size())) {
        const FittingRuleRow& rule = serie.fittings[*position];
        query.answer({{"type/name", duc_typeName(rule.type)},
                      {"type/id", int{rule.type}},
                      {"productkey", rule.productKey}});
    }
}

void getSerie(AttributeAccessContext& context, SerieKind kind, int count) {
    ProjectQuery query(context);
    const std::optional<int> position = query.enter(count);
    if (!position) {
        return;
    }
    const SerieRow& serie = *ser_serieAt(kind, *position);
    if (query.leadsInto("size")) {
        return getSerieSize(query, serie);
    }
    if (query.leadsInto("product")) {
        return getFittingRule(query, serie);
    }
    const astr roughness = twoDecimals(serie.roughness);
    query.answer({{"id", serie.code},
                  {"name", serie.name},
                  {"usercode", serie.userCode},
                  {"nationalcode", serie.nationalCode},
                  {"material", serie.material},
                  {"k", roughness},
                  {"k_heating", roughness},
                  {"k_water", roughness},
                  {"isflexible", serie.continuous}});
}

void getThickness(ProjectQuery& query, const InsulationRow& insulation, bool rectangular) {
    std::vector<InsulationThicknessRow> rows;
    std::ranges::copy_if(insulation.thicknesses, std::back_inserter(rows),
                         [&](const auto& row) { return row.upTo.isRectangular() == rectangular; });
    if (const std::optional<int> position = query.enter(rows.size())) {
        const InsulationThicknessRow& row = rows[*position];
        query.answer({{"dmax", int{row.upTo.first}},
                      {"bmax", int{row.upTo.first}},
                      {"hmax", int{row.upTo.second}},
                      {"s", row.thickness}});
    }
}

void getInsulation(AttributeAccessContext& context, SerieKind kind) {
    ProjectQuery query(context);
    const auto insulations = vyl_insuserie_read(kind);
    const std::optional<int> position = query.enter(insulations.size());
    if (!position) {
        return;
    }
    const InsulationRow& insulation = *insulations[*position];
    if (const bool rectangular = query.leadsInto("rectangular");
        rectangular || query.leadsInto("circular")) {
        return getThickness(query, insulation, rectangular);
    }
    query.answer({{"id", insulation.id},
                  {"usercode", insulation.userCode},
                  {"name", insulation.name},
                  {"nationalcode", insulation.nationalCode},
                  {"material", insulation.material}});
}

void getProduct(ProjectQuery& query, std::span<const ProductRow> products) {
    const std::optional<int> position = query.enter(products.size(), kIllegalIndex);
    if (!position) {
        return;
    }
    const ProductRow& product = products[*position];
    const SizeTriple size = product.size;
    if (query.leadsInto("ductsize/diameter") && !zpk_isRound(size)) {
        setLastError(ApiError::kExpectedCircular);
    } else if ((query.leadsInto("ductsize/width") || query.leadsInto("ductsize/height")) &&
               !zpk_isRectangular(size)) {
        setLastError(ApiError::kExpectedRectangular);
    } else {
        query.answer({{"productkey", product.key},
                      {"productcode", product.shownCode},
                      {"note", product.note},
                      {"ductsize/shape/id", int{size.shape}},
                      {"ductsize/diameter", int{size.first}},
                      {"ductsize/width", int{size.first}},
                      {"ductsize/height", int{size.second}}});
    }
}

}  // namespace

void getDuctSerieAttribute(AttributeAccessContext& context) {
    getSerie(context, SerieKind::kDuct, vyl_ductserie_get_count());
}

void getPipeSerieAttribute(AttributeAccessContext& context) {
    getSerie(context, SerieKind::kPipe, vyl_tubeserie_get_count(SerieKind::kPipe));
}

void getSewerSerieAttribute(AttributeAccessContext& context) {
    getSerie(context, SerieKind::kSewer, vyl_tubeserie_get_count(SerieKind::kSewer));
}

void getDuctInsulationAttribute(AttributeAccessContext& context) {
    getInsulation(context, SerieKind::kDuct);
}

void getPipeInsulationAttribute(AttributeAccessContext& context) {
    getInsulation(context, SerieKind::kPipe);
}

void getSewerInsulationAttribute(AttributeAccessContext& context) {
    getInsulation(context, SerieKind::kSewer);
}

// The interface calls a listed family a "part", and a product of it a "size".
void getListedProductAttribute(AttributeAccessContext& context) {
    ProjectQuery query(context);
    if (!query.requireOpenProject()) {
        return;
    }
    const astr classId = zpkb_zpkclassfromclearname(query.takeName());
    if (classId.empty()) {
        return query.refuseIndex();
    }
    const std::span<const ProductListRow> list = zppg_get_grp_data(ser_productClassNumber(classId));
    const std::optional<int> position = query.enter(list.size(), kIllegalIndex);
    if (!position) {
        return;
    }
    const ProductListRow& entry = list[*position];
    if (query.leadsInto("size")) {
        return getProduct(query, ser_productsOfFamily(classId, entry.family));
    }
    query.answer({{"name", entry.text},
                  {"productkey", entry.family},
                  {"productcode", entry.productCode},
                  {"usercode", entry.userCode},
                  {"pv1", entry.productVariable1},
                  {"nationalcode", entry.nationalCode},
                  {"manufacturer", entry.manufacturer},
                  {"deviceid/formatid", entry.deviceIdFormat}});
}
