#pragma once

// ZirnSer: the open project's lists, for callers that go through them by position. No call copies
// a list. Positions count from 0; what is not there is null. Rows stay valid until the project
// changes.

#include <span>
#include <string_view>
#include <vector>

#include "platform/libraries/catalogue/rows.h"
#include "platform/libraries/util/strings.h"

int vyl_ductserie_get_count();
/// Of pipes, or of sewers.
int vyl_tubeserie_get_count(SerieKind kind);
const SerieRow* ser_serieAt(SerieKind kind, int position);

std::span<const InsulationRow* const> vyl_insuserie_read(SerieKind kind);

int vylliquid_count();
const MediumRow* vylliquid_index_getproperties(int position);

int vyllayer_get_layer_count();
const LayerRow* vyllayer_index_get_layer(std::string_view name);

/// The families that the project lists in a product class.
std::span<const ProductListRow> zppg_get_grp_data(int productIndex);
std::span<const ProductRow> ser_productsOfFamily(std::string_view classId,
                                                 std::string_view familyKey);

/// The full paths of the project's drawings. False while no project is open.
bool modeldwg_read_list(std::vector<ustr>& paths);
